// Tells the user about a refusal. The servers may no longer know them, so a button lets them enter the account again.
import { isGuest } from '../account'
import { switchAccountButton } from '../exitButtons'
import { Lang_txt, loadTexts } from '../langjs'
import * as txt from '../langjs/txt'
import { setPageVisible } from '../loadingOverlay'
import { notAllowedState } from '../notAllowedState'
import { replaceView } from '../screen'
import { openAlert } from '../ui/popup'
import { reloadScreenOrShell } from './fallbacks'

export const showRefusal = async ({ writes }: { writes?: boolean }) => {
  await loadTexts(document.documentElement.lang, 'both')
  setPageVisible(true)
  const switchButton = isGuest() ? undefined : switchAccountButton()
  if (writes) openAlert(Lang_txt[txt.missingRights], switchButton).addEventListener('close', reloadScreenOrShell)
  else replaceView(notAllowedState(switchButton))
}
