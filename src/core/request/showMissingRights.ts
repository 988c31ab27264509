import { missingRightsMessage } from '../account/rights'
import { loadTexts } from '../langjs'
import { setPageVisible } from '../loadingOverlay'
import { replaceScreenContent } from '../screen'

/** Replaces the screen's content with a message that the user doesn't have the necessary permission. */
export const showMissingRights = async (): Promise<void> => {
  await loadTexts(document.documentElement.lang, 'all')
  // Some screens are hidden until their data has loaded.
  setPageVisible(true)
  replaceScreenContent(missingRightsMessage())
}
