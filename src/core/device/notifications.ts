import { Capacitor } from '@capacitor/core'
import { LocalNotifications, type PermissionStatus } from '@capacitor/local-notifications'
import { Badge } from '@capawesome/capacitor-badge'
import { BatteryOptimization } from '@capawesome-team/capacitor-android-battery-optimization'
import { persistent } from '../storage/stores'

interface AppNotification {
  title: string
  text: string
  /** What opens when the user taps the notification: see `notificationRecord`. */
  target?: string
  action?: string
}

// ---- Permissions ----

const isGranted = ({ display }: PermissionStatus) => display === 'granted'

export const hasNotificationPermission = async (): Promise<boolean> =>
  isGranted(await LocalNotifications.checkPermissions())
export const requestNotificationPermission = async (): Promise<boolean> =>
  isGranted(await LocalNotifications.requestPermissions())

/** Whether the app may show notifications at an exact time. */
export const hasExactAlarmPermission = async (): Promise<boolean> => {
  if (!Capacitor.isNativePlatform()) return true
  const { exact_alarm } = await LocalNotifications.checkExactNotificationSetting()
  return exact_alarm === 'granted'
}

/** Opens the phone's settings. Returns whether the user has given the permission there. */
export const requestExactAlarmPermission = async (): Promise<boolean> => {
  if (!Capacitor.isNativePlatform()) return true
  const { exact_alarm } = await LocalNotifications.changeExactNotificationSetting()
  return exact_alarm === 'granted'
}

/** Battery optimization delays notifications. Returns true if the app was already exempt. */
export const requestBatteryOptimizationExemption = async (): Promise<boolean> => {
  if (!Capacitor.isNativePlatform()) return true
  const { enabled: isOptimized } = await BatteryOptimization.isBatteryOptimizationEnabled()
  if (isOptimized) await BatteryOptimization.requestIgnoreBatteryOptimization()
  return !isOptimized
}

// ---- Showing notifications ----

const urgentChannelId = 'urgent'

const createUrgentChannel = async () => {
  if (!Capacitor.isNativePlatform()) return
  // With the importance 5, notifications appear at once, above other apps.
  await LocalNotifications.createChannel({ id: urgentChannelId, name: 'MirVale', importance: 5, vibration: true })
}

const toPhoneNotification = ({ title, text, target, action }: AppNotification, id: number) => ({
  id,
  title,
  body: text,
  largeBody: text,
  channelId: urgentChannelId,
  // The app receives this object when the user taps the notification. `shown` identifies the tap.
  extra: { target, action, shown: `${id} ${Date.now()}` },
  // An exact notification would first open the phone's settings if the user hasn't allowed exact alarms.
  isExactNotification: false,
})

/** Shows notifications on the phone if the user has allowed them. */
export const scheduleNotifications = async (notifications: AppNotification[]): Promise<void> => {
  // Without this check, the phone might interrupt the user with its permission prompt.
  if (!(await hasNotificationPermission())) return
  // Android only shows notifications in an existing channel. Ignore errors, because it may exist from an earlier time.
  await createUrgentChannel().catch(() => {})
  // Notifications with the ids of earlier ones would replace them in the phone's list. If the list is empty, the ids are those that
  // the platform's documentation defines.
  const { notifications: earlier } = await LocalNotifications.getDeliveredNotifications()
  const firstId = Math.max(notifications.length === 1 ? 1 : 0, ...earlier.map(({ id }) => id + 1))
  await LocalNotifications.schedule({
    notifications: notifications.map((notification, index) => toPhoneNotification(notification, firstId + index)),
  })
}

/** Some phones can't show a number on the app's icon, so errors are ignored. */
export const setAppIconBadge = (count: number): Promise<void> => Badge.set({ count }).catch(() => {})

/** Removes all notifications, so that the phone's next user doesn't see them. */
export const clearNotifications = (): void => {
  void setAppIconBadge(0)
  void LocalNotifications.removeAllDeliveredNotifications().catch(() => {})
}

// ---- Taps ----

/** Calls `onTap` once for each tap. If a tap has started the app, resolves after `onTap` has received it. */
export const onNotificationTap = async (onTap: (target: string, action: string) => void): Promise<void> => {
  await LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) => {
    const { target = '', action = '', shown = '' }: Record<string, string> = notification.extra ?? {}
    // When Android restarts the app, perhaps hours later, it repeats the tap that first started the app.
    const handledTaps = persistent.handledNotifications.split(',')
    if (shown && handledTaps.includes(shown)) return
    persistent.handledNotifications = [shown, ...handledTaps].slice(0, 20).join()
    onTap(target, action)
  })
  // The phone answers calls in order, so it reports a tap that started the app before it answers this call.
  await hasNotificationPermission().catch(() => {})
}
