// Shows notifications on the phone, and opens what they are about when the user taps them.
import { dialNumber, openExternalPage } from '../core/device/links'
import { onNotificationTap, scheduleNotifications, setAppIconBadge } from '../core/device/notifications'
import { openScreen } from '../core/navigation'
import { persistent, session } from '../core/storage/stores'
import { externalLinkCodec, notificationListCodec, screenForNotification, storageEntryCodec } from '../core/wire/shell'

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

/** Opens a screen. If the target is "goto", opens a website or calls a phone number instead. */
const openNotification = (target: string, action: string, delayMs: number) => {
  if (target !== 'goto') return openNotificationOrAdScreen(target, action, delayMs)
  const { kind, value } = externalLinkCodec.read(action)
  if (kind === 'tel') dialNumber(value)
  else openExternalPage(`http://${value}`)
}

/** `encodedItem` selects the item that the screen shows. */
export const openNotificationOrAdScreen = (screenName: string, encodedItem: string, delayMs?: number): void => {
  const screen = screenForNotification(screenName)
  if (!screen) return
  const { store, key, value } = storageEntryCodec.read(encodedItem)
  // A notification can only change the parameters of its screen, which are in the session storage ("SS").
  const params = store === 'SS' && key === 'PAGE_TempValue' ? value : undefined
  openScreen(screen, { target: 'content', params, delayMs })
}
