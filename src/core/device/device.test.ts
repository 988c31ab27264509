// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { toVCard } from './contacts'
import { dial, openExternalPage } from './links'
import { onNotificationTap, scheduleNotifications } from './notifications'
import { toVersionCode } from './webView'

const phone = vi.hoisted(() => ({ display: 'granted', tap: (_: unknown) => {}, shown: [] as { id: number }[] }))
vi.mock('@capacitor/local-notifications', () => ({
  LocalNotifications: {
    addListener: (_: string, tap: typeof phone.tap) => Object.assign(phone, { tap }),
    checkPermissions: async () => phone,
    schedule: async ({ notifications }: { notifications: typeof phone.shown }) => phone.shown.push(...notifications),
  },
}))

test('a tap that the phone tells again, because it started the app, leads nowhere any more', async () => {
  const opened: string[] = []
  onNotificationTap(target => opened.push(target))
  await scheduleNotifications(['first', 'second'].map(target => ({ title: '', text: '', tap: { target, action: '' } })))
  const [first, second] = phone.shown.map(notification => ({ notification }))
  for (const tapped of [first, first, second, first]) phone.tap(tapped)
  expect(opened).toEqual(['first', 'second'])
})

test('whoever looks in the morning finds all that came at night, one by one', async () => {
  phone.shown.length = 0
  for (let hour = 0; hour < 30; hour++) await scheduleNotifications([{ title: '', text: '' }])
  expect(new Set(phone.shown.slice(-24).map(({ id }) => id)).size).toBe(24)
  // The phone would drop the next ones.
  expect(new Set(phone.shown.map(({ id }) => id)).size).toBeLessThan(25)
})

test('news alone never makes the phone ask whether the app may notify', async () => {
  Object.assign(phone, { display: 'prompt', shown: [] })
  await scheduleNotifications([{ title: '', text: '' }])
  expect(phone.shown).toEqual([])
})

test('only pages and plain numbers lead out of the app', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  expect(['javascript:alert(1)', 'file:///etc', 'data:text/html,x'].map(openExternalPage)).toEqual([
    false,
    false,
    false,
  ])
  expect(['*#06#', '**21*06#', 'abc', ''].map(dial)).toEqual([false, false, false, false])
  expect(open).not.toHaveBeenCalled()
  expect(openExternalPage('https://example.com/a?b=c')).toBe(true)
  const copied = '\u2068\u202a+212\u00a06\u20116\u20111\u202c\u2069'
  expect(['(+212) 6-6 1', copied, '٠٦٦١', '+212 (0)661'].map(dial)).toEqual([true, true, true, true])
  const opened = open.mock.calls.map(([address]) => address)
  expect(opened).toEqual(['https://example.com/a?b=c', 'tel:+212661', 'tel:+212661', 'tel:0661', 'tel:+212661'])
})

test('a contact card holds one contact, whatever the name', () => {
  const card = toVCard('Lab; Nord,\nTEL:1', '+33 (0)6').split('\r\n')
  expect(card.slice(3, 5)).toEqual(['FN:Lab\\; Nord\\, TEL:1', 'TEL;TYPE=CELL,PREF:+33 6'])
})

test('the WebView’s version counts as the app store counts it', () => {
  expect(toVersionCode('95.0.4638.74')).toBe(463807400)
  expect(toVersionCode('120.0.0.0')).toBeGreaterThan(463807400)
})
