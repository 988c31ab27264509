// Tells the user that they don't have the necessary permission. A button lets them enter the account again, because the
// servers may no longer recognise the user.
import type { TemplateResult } from 'lit-html'
import { isGuest } from '../account'
import { switchAccountButton } from '../exitButtons'
import { Lang_txt, loadTexts } from '../langjs'
import * as txt from '../langjs/txt'
import { setPageVisible } from '../loadingOverlay'
import { missingRightsMessage } from '../missingRightsMessage'
import { replaceScreenContent } from '../screen'
import { openAlert } from '../ui/popup'
import { reloadScreenOrReturnToShell } from './fallbacks'

/** Loads the texts, and makes the screen visible, so that it can show a message. */
const loadTextsAndShowScreen = async () => {
  await loadTexts(document.documentElement.lang, 'all')
  // Some screens are hidden until their data has loaded.
  setPageVisible(true)
}

/**
 * Shows a dialog that says that the user doesn't have permission. When it closes, reloads the screen, or returns to the
 * shell if the screen has replaced it.
 */
const openMissingRightsDialog = (switchButton?: TemplateResult) =>
  openAlert(Lang_txt[txt.missingRights], switchButton).addEventListener('close', reloadScreenOrReturnToShell)

/**
 * Tells the user that they don't have permission for what they wanted to do. If the servers have refused a change, opens
 * a dialog. If they have refused to send data, shows the message in place of the screen's content.
 */
export const showMissingRightsMessage = async ({ isChangeRefused }: { isChangeRefused: boolean }): Promise<void> => {
  await loadTextsAndShowScreen()
  const switchButton = isGuest() ? undefined : switchAccountButton()
  if (isChangeRefused) openMissingRightsDialog(switchButton)
  else replaceScreenContent(missingRightsMessage(switchButton))
}
