// Fetches notifications, shows them on the phone, and opens what they are about when the user taps them.
import { dialNumber, openExternalPage } from '../core/device/links'
import { onNotificationTap, scheduleNotifications, setAppIconBadge } from '../core/device/notifications'
import { openScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { toScreenName } from '../core/wire/knownScreens'
import {
  announcedScreenCodec,
  externalLinkCodec,
  fetchNewNotificationsRequest,
  notificationListCodec,
} from '../core/wire/shell'

export const fetchNotifications = async (): Promise<void> => {
  const { key, notifications } = await sendRequest(fetchNewNotificationsRequest, () => ({}))
  // Two messages from the real-time server can fetch the same notifications.
  if (key === persistent.notificationKey) return
  persistent.notificationKey = key
  if (notifications) void showNotifications(notifications)
}

/** If the user has turned notifications off, only shows their number on the app's icon. */
export const showNotifications = async (encodedList: string): Promise<void> => {
  const notifications = notificationListCodec.read(encodedList)
  void setAppIconBadge(notifications.length)
  if (persistent.notifications) await scheduleNotifications(notifications)
}

/** Opens each notification that the user taps, including one that has started the app. */
export const openTappedNotifications = (): void => {
  void onNotificationTap((target, action) => openNotification(target, action, 400))
  const [target = '', action = ''] = session.pendingNotification.split('<@>')
  session.pendingNotification = ''
  openNotification(target, action, 1000)
}

/** `notificationRecord` says what `target` and `action` are. */
const openNotification = (target: string, action: string, delayMs: number) => {
  if (target !== 'goto') return openAnnouncedScreen(`${target}<___>${action}`, delayMs)
  const { kind, value } = externalLinkCodec.read(action)
  if (kind === 'tel') dialNumber(value)
  else openExternalPage(`http://${value}`)
}

/** Opens the screen that a notification or an advertisement is about. */
export const openAnnouncedScreen = (encodedScreen: string, delayMs?: number): void => {
  const { name, store, key, value } = announcedScreenCodec.read(encodedScreen)
  const screen = toScreenName(name)
  // The servers may only set the screen's parameters, which are in the session storage ("SS").
  const params = store === 'SS' && key === 'PAGE_TempValue' ? value : undefined
  if (screen) openScreen(screen, { target: 'content', params, delayMs })
}

// Exported under the name that the platform's documentation uses.
export { fetchNotifications as GET_NOTIFICATION }
