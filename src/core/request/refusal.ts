// Somebody may not see or do what they asked for, or the servers no longer know them: entering the account anew tells.
import { isGuest } from '../account'
import { switchAccountButton } from '../exitButtons'
import { Lang_txt, loadTexts } from '../langjs'
import * as txt from '../langjs/txt'
import { notAllowedState } from '../notAllowedState'
import { showPage } from '../reveal'
import { replaceView } from '../screen'
import { openAlert } from '../ui/popup'
import { showAnew } from './fallbacks'

export const tellRefused = async ({ writes }: { writes?: boolean }) => {
  await loadTexts(document.documentElement.lang, 'both')
  showPage(true)
  const way = isGuest() ? undefined : switchAccountButton()
  if (writes) openAlert(Lang_txt[txt.missingRights], way).addEventListener('close', showAnew)
  else replaceView(notAllowedState(way))
}
