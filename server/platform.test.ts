import { expect, test, vi } from 'vitest'
import { signInRequest } from '../src/core/wire/accounts'
import { resendSmsCodeRequest } from '../src/core/wire/install'
import { listPatientInvitationsRequest } from '../src/core/wire/patients'
import { fetchNewNotificationsRequest } from '../src/core/wire/shell'
import { fetchNewestReleaseRequest } from '../src/core/wire/update'
import { reads, writesOnce } from '../src/core/wire/verb'
import { openSession, queryString, request, startPlatform } from '../tests/request'
import { notifyUser } from './answers/notifications'
import { publicAccess, registerHandler } from './handlers'
import { firstPracticeId } from './people'
import { createLocalPlatform } from './plugin'
import { terminalCommands } from './terminal'
import { formatHash } from './world'

test('prints in the terminal which request was refused, and why', () => {
  const printed: string[] = []
  const platform = startPlatform(text => printed.push(text))
  const supplier = openSession(platform, '1', '5')
  const patientsQuery = (token: string) => queryString(platform, listPatientInvitationsRequest, {}, token)
  for (const [query, refusal] of [
    [queryString(platform, reads('RD3', 'Apps_new=verb', {}), {}), /"RD3@Apps_new=verb" .* doesn’t know this verb/],
    [patientsQuery('nobody'), /DENTISTEPATIENT_listNotinstalle .* isn’t signed in/],
    [patientsQuery(supplier), /DENTISTEPATIENT_listNotinstalle .* no right/],
    ['aGVsbG8', /A request .* can’t be decrypted/],
  ] as const) {
    platform.receive(query, 'localhost')
    expect(printed.splice(0)).toEqual([expect.stringMatching(refusal)])
  }
})

test('removes control characters from messages in the terminal, except colours and line breaks', () => {
  const log = vi.spyOn(console, 'log').mockReturnValue()
  const { platform } = createLocalPlatform()
  const contact = '\x1b]52;c;eA==\x07\x1b[2J\x1b[31mred\x0e[m\nand\ttwo'
  platform.world.installation.codes[contact] = '1234'
  request(platform, resendSmsCodeRequest, { contact, language: 'fr', device: 'd' })
  expect(log.mock.calls).toEqual([['  Code for ]52;c;eA==[2J\x1b[31mred[m\nandtwo: 1234']])
  log.mockRestore()
})

test('offers an update even before the user has selected a country and a language', () => {
  const platform = startPlatform()
  expect(request(platform, fetchNewestReleaseRequest, { country: '', language: '' }).version).toBe('2.0')
})

test('doesn’t place an order again when the browser repeats the request', () => {
  const platform = startPlatform()
  const ORDER = writesOnce('RD', 'Test=ORDER', {})
  const placeOrder = vi.fn(() => ({}))
  registerHandler(ORDER, publicAccess, placeOrder)
  // A browser repeats the same query; the app encrypts the request anew.
  const query = queryString(platform, ORDER, {})
  const response = platform.receive(query, 'localhost')
  expect(platform.receive(query, 'localhost')).toEqual(response)
  expect(placeOrder).toHaveBeenCalledTimes(1)
  request(platform, ORDER, {})
  expect(placeOrder).toHaveBeenCalledTimes(2)
})

test('the terminal command `staff` creates an invitation to the first practice even if another account’s invitation is open', () => {
  const platform = startPlatform()
  const { signIn } = platform.world
  signIn.staffInvitations = [{ code: 'c', account: '2', member: '' }]
  terminalCommands.run(platform, 'staff', [])
  expect(signIn.staffInvitations.map(({ account }) => account)).toEqual(['2', firstPracticeId])
})

test('the hash of the data schema doesn’t change when the platform restarts', async () => {
  vi.resetModules()
  // The platform deletes its saved data when this hash changes.
  expect((await import('./world')).formatHash).toBe(formatHash)
})

test('sends a notification to each of the user’s phones until that phone has received it', () => {
  const platform = startPlatform()
  const { world } = platform
  world.users[0]!.sessions = ['a', 'b'].map(token => ({
    token,
    device: token,
    link: '401',
    notifiedUpTo: world.lastId,
  }))
  const fetchNotifications = (phone: string) => request(platform, fetchNewNotificationsRequest, {}, phone).notifications
  notifyUser(world, '1', { title: 'Bonjour' })
  for (const phone of ['a', 'b', 'a']) expect(fetchNotifications(phone)).toContain('Bonjour')
  notifyUser(world, '1', { title: 'Bonsoir' })
  for (const _ of ['request', 'repeated request']) expect(fetchNotifications('a')).toMatch(/^(?!.*Bonjour).*Bonsoir/)
  request(platform, signInRequest, { device: 'a', user: '1', language: 'fr', hasLeftAccount: false, guestMode: '1' })
  expect(fetchNotifications('a')).toBe('')
})
