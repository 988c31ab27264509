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

/** Some phones show up to 25 notifications per app, and drop any further ones. */
const maxNotifications = 24

/** Reuses the ids in turn, so that a new notification replaces the oldest one. */
const nextId = () => {
  const id = (Number(persistent.lastNotificationId) + 1) % maxNotifications
  persistent.lastNotificationId = `${id}`
  return id
}

const toPhoneNotification = ({ title, text, target, action }: AppNotification) => {
  const id = nextId()
  // Identifies the tap, because Android may report it twice. Includes the time, because each `id` is reused.
  const tapId = `${id} ${Date.now()}`
  return {
    id,
    title,
    body: text,
    largeBody: text,
    channelId: urgentChannelId,
    // The app receives this object when the user taps the notification.
    extra: { target, action, shown: tapId },
    // An exact notification would first open the phone's settings if the user hasn't allowed exact alarms.
    isExactNotification: false,
  }
}

/** Shows notifications on the phone if the user has allowed them. */
export const scheduleNotifications = async (notifications: AppNotification[]): Promise<void> => {
  // Without this check, the phone might interrupt the user with its permission prompt.
  if (!(await hasNotificationPermission())) return
  // Android only shows notifications in an existing channel. Ignore errors, because it may exist from an earlier time.
  await createUrgentChannel().catch(() => {})
  await LocalNotifications.schedule({ notifications: notifications.map(toPhoneNotification) })
}

/** Some phones can't show a number on the app's icon, so errors are ignored. */
export const setAppIconBadge = (count: number): Promise<void> => Badge.set({ count }).catch(() => {})

/** Removes all notifications, so that the phone's next user doesn't see them. */
export const clearNotifications = (): void => {
  void setAppIconBadge(0)
  void LocalNotifications.removeAllDeliveredNotifications().catch(() => {})
}

// ---- Taps ----

const maxHandledTaps = 20

const readHandledTaps = () => persistent.handledNotifications.split(',')

/**
 * Whether the app has already handled this tap on a notification. When Android restarts the app, perhaps hours later,
 * it repeats the tap that first started the app. Taps without an id always count as new.
 */
const isHandledTap = (tapId: string) => tapId !== '' && readHandledTaps().includes(tapId)

const rememberHandledTap = (tapId: string) => {
  persistent.handledNotifications = [tapId, ...readHandledTaps()].slice(0, maxHandledTaps).join()
}

/** Calls `onTap` once for each tap. If a tap has started the app, resolves after `onTap` has received it. */
export const onNotificationTap = async (onTap: (target: string, action: string) => void): Promise<void> => {
  await LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) => {
    const tap: Record<string, string> = notification.extra ?? {}
    const { target = '', action = '' } = tap
    // Other apps can send taps with any content, so limit the length of the id.
    const tapId = `${tap.shown ?? ''}`.slice(0, 20)
    if (isHandledTap(tapId)) return
    rememberHandledTap(tapId)
    onTap(target, action)
  })
  // The phone answers calls in order, so it reports a tap that started the app before it answers this call.
  await hasNotificationPermission().catch(() => {})
}
