import { sendRequest } from '../core/request/sendRequest'
import { mainWindow } from '../core/shell'
import { clearListCache } from '../core/storage/listCache'
import { persistent } from '../core/storage/stores'
import { optionalText } from '../core/wire/codec'
import { fetchNewNotificationsRequest } from '../core/wire/shell'

let requestCount = 0
/** The number of the request that returned the stored key. */
let storedKeyRequest = 0

/** Fetches the latest notifications, and shows them unless the app has fetched them before. */
export const fetchNotifications = async (): Promise<void> => {
  // Number the requests, because their responses may arrive in another order.
  requestCount++
  const requestNumber = requestCount
  const { key, notifications } = await sendRequest(fetchNewNotificationsRequest, () => ({}))
  const isAlreadyFetched = key === persistent.notificationKey
  if (isAlreadyFetched) return
  // If a later request has already stored its key, keep that one. With an outdated key, the app would fetch and show the
  // same notifications again.
  if (requestNumber >= storedKeyRequest) {
    persistent.notificationKey = key
    storedKeyRequest = requestNumber
  }
  const hasContent = optionalText.read(notifications) !== ''
  if (!hasContent) return
  // The items in the cached list may have changed.
  clearListCache()
  mainWindow().NOTIFICATION_globalfonction(notifications)
}

// Exported under the name that the platform's documentation uses.
export { fetchNotifications as GET_NOTIFICATION }
