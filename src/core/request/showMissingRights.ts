// Tells the user about a refusal. The servers may no longer know them, so a button lets them enter the account again.
import { isGuest } from '../account'
import { switchAccountButton } from '../exitButtons'
import { Lang_txt, loadTexts } from '../langjs'
import * as txt from '../langjs/txt'
import { setPageVisible } from '../loadingOverlay'
import { missingRightsMessage } from '../missingRightsMessage'
import { replaceScreenContent } from '../screen'
import { openAlert } from '../ui/popup'
import { reloadOrCloseScreen } from './fallbacks'

/**
 * Tells the user that they don't have the right to do this. After a refused change, shows a dialog, and reloads the
 * screen when the dialog closes. If the servers have refused the screen's own data, the message replaces the screen's
 * content.
 */
export const showMissingRightsMessage = async ({ writes: isChangeRefused }: { writes?: boolean }): Promise<void> => {
  // The message is in the table `Lang_txt`, which some screens haven't loaded.
  await loadTexts(document.documentElement.lang, 'all')
  // The page may still be hidden, because the screen was waiting for the response.
  setPageVisible(true)
  const switchButton = isGuest() ? undefined : switchAccountButton()
  if (!isChangeRefused) return replaceScreenContent(missingRightsMessage(switchButton))
  const dialog = openAlert(Lang_txt[txt.missingRights], switchButton)
  dialog.addEventListener('close', reloadOrCloseScreen)
}
