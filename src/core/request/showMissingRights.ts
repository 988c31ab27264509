// Tells the user that they don't have the necessary permission.
import { missingRightsMessage } from '../account/rights'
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
  if (writes) {
    openAlert(Lang_txt[txt.missingRights]).addEventListener('close', reloadScreenOrReturnToShell)
  } else {
    replaceScreenContent(missingRightsMessage())
  }
}
