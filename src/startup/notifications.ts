// Asks the user to allow notifications, and then returns to the shell, whatever the answer is.
import { logSection, writeLog } from '../core/console'
import { androidVersion } from '../core/device/info'
import {
  hasExactAlarmPermission,
  hasNotificationPermission,
  requestBatteryOptimizationExemption,
  requestExactAlarmPermission,
  requestNotificationPermission,
  scheduleNotifications,
} from '../core/device/notifications'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { defineScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { statusPage } from './statusPage'

interface Permission {
  name: string
  isGranted: () => Promise<boolean>
  request: () => Promise<boolean>
}

const notificationPermission: Permission = {
  name: 'POST_NOTIFICATIONS',
  isGranted: hasNotificationPermission,
  request: requestNotificationPermission,
}

const exactAlarmPermission: Permission = {
  name: 'SCHEDULE_EXACT_ALARM',
  isGranted: hasExactAlarmPermission,
  request: requestExactAlarmPermission,
}

/** Requests a permission if the app doesn't have it yet. Returns whether the app has it now. */
const ensurePermission = async ({ name, isGranted, request }: Permission) => {
  const hasPermission = await isGranted()
    .then(granted => granted || request())
    .catch(() => false)
  writeLog(logSection.general, `${name} : ${hasPermission} : Android ${androidVersion()}`)
  return hasPermission
}

const logBatteryExemption = (result: unknown) =>
  writeLog(logSection.general, `IGNORE_BATTERY_OPTIMIZATIONS : ${result}`)

const showTestNotification = () =>
  scheduleNotifications([{ title: 'autorisation', text: 'notification' }]).catch(() => {})

/** Asks the user to allow notifications, and turns them on in the app's own settings, whatever the answer is. */
const askForNotifications = async () => {
  const isGranted = await ensurePermission(notificationPermission)
  // After a refusal, "0" makes the shell count the next starts of the app, and ask again at the third one.
  persistent.notificationPermission = isGranted ? 'y' : '0'
  persistent.notifications = 'on'
}

/** Asks the user to allow notifications at exact times. This question is never repeated, whatever the answer is. */
const askForExactAlarmsOnce = async () => {
  const hasAsked = persistent.exactAlarmPermission !== ''
  if (hasAsked) return
  await ensurePermission(exactAlarmPermission)
  persistent.exactAlarmPermission = 'y'
  persistent.exactAlarms = 'on'
}

/** Asks the user to exempt the app from Android's energy saving, which may delay notifications. Doesn't wait for the answer. */
const askForBatteryExemption = () => {
  void requestBatteryOptimizationExemption().then(logBatteryExemption, logBatteryExemption)
}

/** Shows a test notification, and opens the shell a second later. */
const showTestNotificationAndOpenShell = () => {
  setTimeout(showTestNotification, 100)
  openScreen('HomeAplication', { delayMs: 1100 })
}

/** Asks the user for all permissions that notifications need. Then returns to the shell, whatever the answers are. */
const askForPermissions = async (): Promise<void> => {
  await askForNotifications()
  await askForExactAlarmsOnce()
  askForBatteryExemption()
  showTestNotificationAndOpenShell()
}

export default defineScreen({
  window: 'whole',
  section: logSection.status,
  onOffline: () => {},
  view: () =>
    statusPage({
      title: Lang_txt_G[txtG.notifications],
      picture: 'img/svg/notification-log.svg',
      message: Lang_txt_G[txtG.activateNotifications],
      lines: [Lang_txt_G[txtG.notificationsPurpose]],
    }),
  onFirstRender: () => void setTimeout(askForPermissions, 2000),
})

// Exported under the name that the platform's documentation uses.
export { askForPermissions as Click_permissions }
