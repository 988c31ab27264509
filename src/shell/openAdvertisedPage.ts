import { openExternalPage } from '../core/device/links'
import { sendRequest } from '../core/request/sendRequest'
import { findContentFrame } from '../core/shell'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { advertisementGoneCode, countAdvertisementTapRequest, type popupRecord } from '../core/wire/shell'
import { openNotificationOrAdScreen } from './openNotification'

/** `link` is the screen's name, a separator, and the item to show there, which can contain the same separator. */
const openAdvertisedScreen = (link: string) => {
  const separator = '<___>'
  const [screenName = '', ...itemParts] = link.split(separator)
  openNotificationOrAdScreen(screenName, itemParts.join(separator), { isAdvertisement: true })
}

/** Opens what a popup advertises: a web page ("url<_-_>https://…") or a screen of the app ("data<_-_>…"). */
export const openAdvertisedPage = async ({ action, id, audience }: Decoded<typeof popupRecord>): Promise<void> => {
  const [kind, link = ''] = action.split('<_-_>')
  if (kind !== 'url' && kind !== 'data') return
  const screenAtTap = findContentFrame()?.contentDocument
  // Count the tap. If the servers don't respond, this never resolves, so nothing opens.
  const { code } = await sendRequest(countAdvertisementTapRequest, () => ({ id, audience }), {
    codes: [successCode, advertisementGoneCode],
  })
  // The response can take many seconds, and the user may have opened another screen since.
  const hasLeftScreen = findContentFrame()?.contentDocument !== screenAtTap
  if (code === advertisementGoneCode || hasLeftScreen) return
  if (kind === 'data') return openAdvertisedScreen(link)
  // Other addresses could contain scripts.
  if (/^https?:/i.test(link)) openExternalPage(link)
}

// Exported under the name that the platform's documentation uses.
export { openAdvertisedPage as fonction_btn_action_pub }
