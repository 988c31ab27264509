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

type PermissionCall = () => Promise<boolean>

const ensurePermission = async (name: string, isGranted: PermissionCall, request: PermissionCall) => {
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

const askForPermissions = async (): Promise<void> => {
  const isGranted = await ensurePermission(
    'POST_NOTIFICATIONS',
    hasNotificationPermission,
    requestNotificationPermission,
  )
  // After a refusal, the shell counts the next starts of the app, and asks again at the third one.
  persistent.notificationPermission = isGranted ? 'granted' : 0
  // The app's own setting, which is turned on whatever the answer is.
  persistent.notifications = true

  // Ask only once to allow notifications at exact times, whatever the answer is.
  if (!persistent.hasAskedForExactAlarms) {
    await ensurePermission('SCHEDULE_EXACT_ALARM', hasExactAlarmPermission, requestExactAlarmPermission)
    persistent.hasAskedForExactAlarms = true
    persistent.exactAlarms = true
  }

  // Android's energy saving may delay notifications. Don't wait for the answer.
  void requestBatteryOptimizationExemption().then(logBatteryExemption, logBatteryExemption)

  // Open the shell a second after the test notification.
  setTimeout(showTestNotification, 100)
  openScreen('HomeAplication', { delayMs: 1100 })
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
