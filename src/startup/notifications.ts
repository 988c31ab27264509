// Asks the user to allow notifications, and then returns to the shell in any case.
import { logSection, Function_console as writeLog } from '../core/console'
import { Function_getAndroidVersion } from '../core/device/info'
import {
  hasExactAlarmPermission,
  hasNotificationPermission,
  requestBatteryExemption,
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

/** Requests a permission unless the app already has it. Returns whether the app has it now. */
const ensurePermission = async ({ name, isGranted, request }: Permission) => {
  const hasPermission = await isGranted()
    .then(granted => granted || request())
    .catch(() => false)
  writeLog(logSection.general, `${name} : ${hasPermission} : Android ${Function_getAndroidVersion()}`)
  return hasPermission
}

const logBatteryExemption = (result: unknown) =>
  writeLog(logSection.general, `IGNORE_BATTERY_OPTIMIZATIONS : ${result}`)

const showTestNotification = () =>
  scheduleNotifications([{ title: 'autorisation', text: 'notification' }]).catch(() => {})

/** Asks the user for the permissions, one after the other, and then returns to the shell, whatever the answers are. */
const askForPermissions = async (): Promise<void> => {
  const granted = await ensurePermission(notificationPermission)
  // After a refusal, the shell counts from "0" how often the app is opened, and asks again at the third start.
  persistent.notificationPermission = granted ? 'y' : '0'
  // Also after a refusal: this is the switch in the app's own settings, which doesn't depend on the phone's permission.
  persistent.notifications = 'on'
  const hasAskedForExactAlarms = persistent.exactAlarmPermission !== ''
  if (!hasAskedForExactAlarms) {
    await ensurePermission(exactAlarmPermission)
    // "y" only means that the user was asked, so that this question isn't repeated.
    persistent.exactAlarmPermission = 'y'
    persistent.exactAlarms = 'on'
  }
  // Without this exemption, Android may delay the notifications to save energy.
  void requestBatteryExemption().then(logBatteryExemption, logBatteryExemption)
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

// The names in the platform's documents.
export { askForPermissions as Click_permissions }
