// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { toVCard } from './contacts'
import { dialNumber, openExternalPage } from './links'
import { onNotificationTap, scheduleNotifications } from './notifications'
import { toVersionCode } from './webView'

/**
 * A mock phone with its notification permission, the app's tap listener, and the notifications that it has received.
 */
const phone = vi.hoisted(() => ({
  display: 'granted',
  onTap: (_: unknown) => {},
  notifications: [] as { id: number }[],
}))
vi.mock('@capacitor/local-notifications', () => ({
  LocalNotifications: {
    addListener: (_: string, onTap: typeof phone.onTap) => Object.assign(phone, { onTap }),
    checkPermissions: async () => phone,
    getDeliveredNotifications: async () => phone,
    schedule: async ({ notifications }: Pick<typeof phone, 'notifications'>) =>
      phone.notifications.push(...notifications),
  },
}))

test('handles a tap on a notification only once, even if the phone reports it again', async () => {
  const openedTargets: string[] = []
  onNotificationTap(target => openedTargets.push(target))
  await scheduleNotifications(['first', 'second'].map(target => ({ title: '', text: '', target, action: '' })))
  const [first, second] = phone.notifications.map(notification => ({ notification }))
  for (const tap of [first, first, second, first]) phone.onTap(tap)
  expect(openedTargets).toEqual(['first', 'second'])
})

test('gives new notifications other ids than those that the phone still shows', async () => {
  const notification = { title: '', text: '' }
  phone.notifications = []
  await scheduleNotifications([notification, notification, notification])
  await scheduleNotifications([notification])
  expect(phone.notifications.map(({ id }) => id)).toEqual([0, 1, 2, 3])
  phone.notifications = []
  await scheduleNotifications([notification])
  await scheduleNotifications([notification, notification])
  expect(phone.notifications.map(({ id }) => id)).toEqual([1, 2, 3])
})

test('shows no notification before the user has allowed notifications', async () => {
  Object.assign(phone, { display: 'prompt', notifications: [] })
  await scheduleNotifications([{ title: '', text: '' }])
  expect(phone.notifications).toEqual([])
})

test('opens only web addresses and valid phone numbers in other apps', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  expect(['javascript:alert(1)', 'file:///etc', 'data:text/html,x'].map(openExternalPage)).toEqual([
    false,
    false,
    false,
  ])
  expect(['*#06#', '**21*06#', 'abc', ''].map(dialNumber)).toEqual([false, false, false, false])
  expect(open).not.toHaveBeenCalled()
  expect(openExternalPage('https://example.com/a?b=c')).toBe(true)
  const copiedNumber = '\u2068\u202a+212\u00a06\u20116\u20111\u202c\u2069'
  expect(['(+212) 6-6 1', copiedNumber, '٠٦٦١', '+212 (0)661'].map(dialNumber)).toEqual([true, true, true, true])
  const openedAddresses = open.mock.calls.map(([address]) => address)
  expect(openedAddresses).toEqual([
    'https://example.com/a?b=c',
    'tel:+212661',
    'tel:+212661',
    'tel:0661',
    'tel:+212661',
  ])
})

test('escapes special characters in the name when a contact is exported as a vCard', () => {
  const card = toVCard('Lab; Nord,\nTEL:1', '+33 (0)6').split('\r\n')
  expect(card.slice(3, 5)).toEqual(['FN:Lab\\; Nord\\, TEL:1', 'TEL;TYPE=CELL,PREF:+33 6'])
})

test('converts the WebView’s version 95.0.4638.74 to the app store’s version code 463807400', () => {
  expect(toVersionCode('95.0.4638.74')).toBe(463807400)
  expect(toVersionCode('120.0.0.0')).toBeGreaterThan(463807400)
})
