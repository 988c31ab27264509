import { currentAccountScreenNames } from '../core/account/accountScreens'
import { screenUrl } from '../core/navigation'
import { session } from '../core/storage/stores'
import { toScreenName } from '../core/wire/knownScreens'
import type { ScreenName } from '../core/wire/screenNames'
import { restoreScrollPositions } from './scrollPositions'

const createFrame = (id: string, screen: ScreenName) => {
  const frame = document.createElement('iframe')
  frame.id = id
  frame.name = id
  frame.title = document.title
  frame.allowFullscreen = true
  frame.src = screenUrl(screen)
  return frame
}

/** Opens the frames for the header and for the screen where the user left off. */
export const openFrames = (): void => {
  const { startScreen, screenInfix } = currentAccountScreenNames()
  // `openScreenForAccountKind` reads this infix, for example "_fournisseur_" for suppliers.
  session.screenInfix = screenInfix
  const contentScreen = toScreenName(session.contentScreen) ?? startScreen
  session.contentScreen = contentScreen
  const header = createFrame('idHomeconfig', 'HomeAplication_config')
  const content = createFrame('idHomeframe', contentScreen)
  restoreScrollPositions(content)
  const page = document.getElementById('AllPage') as HTMLElement
  page.classList.remove('AllPage_animation')
  page.append(header, content)
  page.hidden = false
}
