// Asks the phone to let the app notify, and returns to the shell whatever the answer is.

import { Function_console, logSection } from '../core/console'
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
import { screen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { statusPage } from './statusPage'

/** A phone that can't be asked counts as one that refused. */
const allowed = async (name: string, may: () => Promise<boolean>, ask: () => Promise<boolean>) => {
  const answer = await may()
    .then(granted => granted || ask())
    .catch(() => false)
  Function_console(logSection.general, `${name} : ${answer} : Android ${Function_getAndroidVersion()}`)
  return answer
}

const Click_permissions = async () => {
  const granted = await allowed('POST_NOTIFICATIONS', hasNotificationPermission, requestNotificationPermission)
  persistent.notificationPermission = granted ? 'y' : '0'
  persistent.notifications = 'on'
  if (!persistent.exactAlarmPermission) {
    await allowed('SCHEDULE_EXACT_ALARM', hasExactAlarmPermission, requestExactAlarmPermission)
    persistent.exactAlarmPermission = 'y'
    persistent.exactAlarms = 'on'
  }
  void requestBatteryExemption().then(
    answer => Function_console(logSection.general, `IGNORE_BATTERY_OPTIMIZATIONS : ${answer}`),
    reason => Function_console(logSection.general, `IGNORE_BATTERY_OPTIMIZATIONS : ${reason}`),
  )
  const test = () => scheduleNotifications([{ title: 'autorisation', text: 'notification' }]).catch(() => {})
  setTimeout(test, 100)
  openScreen('HomeAplication', { after: 1100 })
}

export default screen({
  window: 'whole',
  section: logSection.status,
  offline: () => {},
  view: () =>
    statusPage({
      title: Lang_txt_G[txtG.notifications],
      picture: 'img/svg/notification-log.svg',
      message: Lang_txt_G[txtG.activateNotifications],
      lines: [Lang_txt_G[txtG.notificationsPurpose]],
    }),
  bind: () => void setTimeout(Click_permissions, 2000),
})
