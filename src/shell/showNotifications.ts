import { scheduleNotifications, setAppIconBadge } from '../core/device/notifications'
import { persistent } from '../core/storage/stores'
import { notificationListCodec } from '../core/wire/shell'

/** If the user has turned notifications off, only shows their number on the app's icon. */
export const showNotifications = async (encodedList: string): Promise<void> => {
  const notifications = notificationListCodec.read(encodedList).filter(({ title, text }) => title || text)
  if (notifications.length === 0) return
  void setAppIconBadge(notifications.length)
  if (persistent.notifications !== 'on') return
  await scheduleNotifications(
    notifications.map(({ title, text, target, action }) => ({ title, text, tap: { target, action } })),
  )
}
