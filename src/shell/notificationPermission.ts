import { openScreen, redirectDelayMs } from '../core/navigation'
import { persistent } from '../core/storage/stores'

/** Called when the app starts. Every third time, opens the screen that asks for the permission to show notifications. */
export const askForNotificationPermission = (): void => {
  // "y" if the user has allowed notifications. Otherwise, how often the app has started since it last asked.
  const { notificationPermission: permissionOrStartCount } = persistent
  if (permissionOrStartCount === 'y') return
  const earlierStarts = Number(permissionOrStartCount)
  // `PageEvents_notifications` asks for the permission, and resets the count to "0" if the user refuses.
  if (earlierStarts >= 2) openScreen('PageEvents_notifications', { delayMs: redirectDelayMs })
  else persistent.notificationPermission = String(earlierStarts + 1)
}
