// Tells the user that they don't have the necessary permission. A button lets them enter the account again, because the
// servers may no longer recognise the user.
import { isGuest } from '../account/currentAccount'
import { switchAccountButton } from '../account/exitButtons'
import { missingRightsMessageWithAccountOffer } from '../account/rights'
import { Lang_txt, loadTexts } from '../langjs'
import * as txt from '../langjs/txt'
import { setPageVisible } from '../loadingOverlay'
import { replaceScreenContent } from '../screen'
import { openAlert } from '../ui/popup'
import type { Verb } from '../wire/verb'
import { reloadScreenOrReturnToShell } from './unconfirmedChanges'

/** Opens a dialog after a refused change. After a refused request for data, replaces the screen's content. */
export const showMissingRights = async ({ writes }: Verb): Promise<void> => {
  await loadTexts(document.documentElement.lang, 'all')
  // Some screens are hidden until their data has loaded.
  setPageVisible(true)
  const switchButton = isGuest() ? undefined : switchAccountButton()
  if (writes) {
    const dialog = openAlert(Lang_txt[txt.missingRights], switchButton)
    dialog.addEventListener('close', reloadScreenOrReturnToShell)
  } else {
    replaceScreenContent(missingRightsMessageWithAccountOffer(switchButton))
  }
}
