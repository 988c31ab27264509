// Notifications that the app shows by itself, with what a tap on them opens.
import { Capacitor } from '@capacitor/core'
import { LocalNotifications, type PermissionStatus } from '@capacitor/local-notifications'
import { Badge } from '@capawesome/capacitor-badge'
import { BatteryOptimization } from '@capawesome-team/capacitor-android-battery-optimization'
import { persistent } from '../storage/stores'

export interface Notice {
  title: string
  text: string
  /** What a tap gets back: the target and its action. */
  tap?: { target: string; action: string }
}

const channel = 'urgent'
const allowed = ({ display }: PermissionStatus) => display === 'granted'

export const hasNotificationPermission = async () => allowed(await LocalNotifications.checkPermissions())
export const requestNotificationPermission = async () => allowed(await LocalNotifications.requestPermissions())

/** Exact times need a permission of their own on a phone; a browser knows none. */
export const hasExactAlarmPermission = async () =>
  !Capacitor.isNativePlatform() || (await LocalNotifications.checkExactNotificationSetting()).exact_alarm === 'granted'
export const requestExactAlarmPermission = async () =>
  !Capacitor.isNativePlatform() || (await LocalNotifications.changeExactNotificationSetting()).exact_alarm === 'granted'

/** A phone that saves its battery holds notifications back, unless the person lets this app go on. */
export const requestBatteryExemption = async () => {
  if (!Capacitor.isNativePlatform()) return true
  const { enabled } = await BatteryOptimization.isBatteryOptimizationEnabled()
  if (enabled) await BatteryOptimization.requestIgnoreBatteryOptimization()
  return !enabled
}

/** Notifications show at once, over other apps, and make the phone vibrate. */
const makeUrgent = async () => {
  if (Capacitor.isNativePlatform()) {
    await LocalNotifications.createChannel({ id: channel, name: 'MirVale', importance: 5, vibration: true })
  }
}

/** Some phones show no more than 25 of one app, and drop the next. */
const most = 24

/** Each stays until somebody has seen it; a new one takes the place of the oldest only when there are too many. */
const nextId = () => {
  const id = (Number(persistent.lastNotificationId) + 1) % most
  persistent.lastNotificationId = `${id}`
  return id
}

export const scheduleNotifications = async (notices: Notice[]) => {
  // The phone would ask for its leave with the first one, whatever the person is doing.
  if (!(await hasNotificationPermission())) return
  // Android shows nothing on a channel that isn't there yet.
  await makeUrgent().catch(() => {})
  const notifications = notices.map(({ title, text, tap }) => {
    const id = nextId()
    const extra = { ...tap, shown: `${id} ${Date.now()}` }
    // One for an exact time opens the phone's settings first, wherever such alarms aren't allowed.
    return { id, title, body: text, largeBody: text, channelId: channel, extra, isExactNotification: false }
  })
  await LocalNotifications.schedule({ notifications })
}

/** Android tells the tap that started the app again whenever it has to start it anew, perhaps the next morning. */
export const onNotificationTap = async (action: (target: string, action: string) => void) => {
  await LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) => {
    const { target = '', action: what = '', ...extra }: Record<string, string> = notification.extra ?? {}
    // Any app can claim that something was tapped: what is kept of it stays short.
    const shown = `${extra.shown ?? ''}`.slice(0, 20)
    const known = persistent.handledNotifications.split(',')
    if (shown && known.includes(shown)) return
    persistent.handledNotifications = [shown, ...known].slice(0, 20).join()
    action(target, what)
  })
  // The phone answers in order: now it has told the tap that it kept, if there was one.
  await hasNotificationPermission().catch(() => {})
}

/** The count on the app's icon, where the phone shows one. */
export const setBadge = (count: number) => Badge.set({ count }).catch(() => {})

/** Nothing that was told to one person stays on the phone for the next. */
export const clearNotifications = () => {
  void setBadge(0)
  void LocalNotifications.removeAllDeliveredNotifications().catch(() => {})
}
