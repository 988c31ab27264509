// Shows the app's own notifications on the phone, and handles taps on them.
import { Capacitor } from '@capacitor/core'
import { LocalNotifications, type PermissionStatus } from '@capacitor/local-notifications'
import { Badge } from '@capawesome/capacitor-badge'
import { BatteryOptimization } from '@capawesome-team/capacitor-android-battery-optimization'
import { persistent } from '../storage/stores'

export interface AppNotification {
  title: string
  text: string
  /** What the listener of `onNotificationTap` receives when the user taps the notification. */
  tap?: { target: string; action: string }
}

// ---- Permissions ----

const isGranted = ({ display }: PermissionStatus) => display === 'granted'

export const hasNotificationPermission = async (): Promise<boolean> =>
  isGranted(await LocalNotifications.checkPermissions())
export const requestNotificationPermission = async (): Promise<boolean> =>
  isGranted(await LocalNotifications.requestPermissions())

/** Whether the app may show notifications at an exact time. On phones, this needs a separate permission. */
export const hasExactAlarmPermission = async (): Promise<boolean> => {
  if (!Capacitor.isNativePlatform()) return true
  const { exact_alarm } = await LocalNotifications.checkExactNotificationSetting()
  return exact_alarm === 'granted'
}

/** Opens the phone's settings, where the user can allow notifications at an exact time. Returns whether they did. */
export const requestExactAlarmPermission = async (): Promise<boolean> => {
  if (!Capacitor.isNativePlatform()) return true
  const { exact_alarm } = await LocalNotifications.changeExactNotificationSetting()
  return exact_alarm === 'granted'
}

/**
 * Asks the user to exempt the app from battery optimization, which delays notifications. Returns true if the app is
 * already exempt.
 */
export const requestBatteryOptimizationExemption = async (): Promise<boolean> => {
  if (!Capacitor.isNativePlatform()) return true
  const { enabled: isOptimized } = await BatteryOptimization.isBatteryOptimizationEnabled()
  if (isOptimized) await BatteryOptimization.requestIgnoreBatteryOptimization()
  return !isOptimized
}

// ---- Showing notifications ----

const urgentChannelId = 'urgent'

/** Creates a channel for notifications that appear at once, above other apps, and make the phone vibrate. */
const createUrgentChannel = async () => {
  if (!Capacitor.isNativePlatform()) return
  await LocalNotifications.createChannel({ id: urgentChannelId, name: 'MirVale', importance: 5, vibration: true })
}

/** The maximum number of notifications on the phone. Some phones show up to 25 per app, and drop any further ones. */
const maxNotifications = 24

/**
 * Returns the id of the next notification. Reuses the ids in turn, so that a new notification replaces the oldest one.
 */
const nextId = () => {
  const id = (Number(persistent.lastNotificationId) + 1) % maxNotifications
  persistent.lastNotificationId = `${id}`
  return id
}

/**
 * False, because an exact notification would first open the phone's settings if the user hasn't allowed exact alarms.
 */
const isExactNotification = false

/** Converts a notification to the format of the phone's plugin. */
const toPhoneNotification = ({ title, text, tap }: AppNotification) => {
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
    extra: { ...tap, shown: tapId },
    isExactNotification,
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

/** Shows a number on the app's icon. Some phones can't do this, so errors are ignored. */
export const setAppIconBadge = (count: number): Promise<void> => Badge.set({ count }).catch(() => {})

/** Removes all notifications, so that the phone's next user doesn't see them. */
export const clearNotifications = (): void => {
  void setAppIconBadge(0)
  void LocalNotifications.removeAllDeliveredNotifications().catch(() => {})
}

// ---- Taps ----

/** How many taps on notifications the app remembers, so that it doesn't handle them twice. */
const maxHandledTaps = 20
const maxTapIdLength = 20

const readHandledTaps = () => persistent.handledNotifications.split(',')

/**
 * Whether the app has already handled this tap on a notification. When Android restarts the app, perhaps hours later,
 * it repeats the tap that first started the app. Taps without an id always count as new.
 */
const isHandledTap = (tapId: string) => tapId !== '' && readHandledTaps().includes(tapId)

const rememberHandledTap = (tapId: string) => {
  persistent.handledNotifications = [tapId, ...readHandledTaps()].slice(0, maxHandledTaps).join()
}

/**
 * Returns the id of a tapped notification, or '' if it has none. Limits its length, because other apps can send taps
 * with any content.
 */
const readTapId = ({ shown }: Record<string, string>) => `${shown ?? ''}`.slice(0, maxTapIdLength)

/** If a tap on a notification started the app, waits until the phone has reported this tap. */
const waitForTapThatStartedApp = async () => {
  // The phone answers calls in order, so it reports the tap before it answers this call. The answer doesn't matter.
  await hasNotificationPermission().catch(() => {})
}

/**
 * Calls `onTap` once for each tap on a notification. If a tap has started the app, `onTap` receives it before the
 * returned promise resolves.
 */
export const onNotificationTap = async (onTap: (target: string, action: string) => void): Promise<void> => {
  await LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) => {
    const tap: Record<string, string> = notification.extra ?? {}
    const { target = '', action = '' } = tap
    const tapId = readTapId(tap)
    // When Android restarts the app, it may repeat an earlier tap.
    if (isHandledTap(tapId)) return
    rememberHandledTap(tapId)
    onTap(target, action)
  })
  await waitForTapThatStartedApp()
}
