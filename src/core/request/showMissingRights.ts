// Tells the user that they lack a right. A button lets them enter the account again, because the servers may no longer
// recognise the user.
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

/**
 * Prepares the screen for a message: loads the texts, and shows the screen if it's still hidden while it waits for
 * data.
 */
const loadTextsAndShowScreen = async () => {
  await loadTexts(document.documentElement.lang, 'all')
  setPageVisible(true)
}

/** Shows a dialog that says that the user lacks a right. Reloads the screen when the dialog closes. */
const openMissingRightsDialog = (switchButton?: TemplateResult) =>
  openAlert(Lang_txt[txt.missingRights], switchButton).addEventListener('close', reloadScreenOrReturnToShell)

/**
 * Tells the user that the servers have refused a request because of a missing right. If the request was a change, opens
 * a dialog. If it was a request for data, shows the message in place of the screen's content.
 */
export const showMissingRightsMessage = async ({ isChangeRefused }: { isChangeRefused: boolean }): Promise<void> => {
  await loadTextsAndShowScreen()
  const switchButton = isGuest() ? undefined : switchAccountButton()
  if (isChangeRefused) openMissingRightsDialog(switchButton)
  else replaceScreenContent(missingRightsMessage(switchButton))
}
