// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import settings from '../../../release.json'
import { doneResponse, nothingToDoResponse, registerHandler } from '../../../server/handlers'
import { createPlatform } from '../../../server/platform'
import { allowAnyMember } from '../../../server/requesters'
import { sampleWorld } from '../../../server/world'
import type { ReleaseSettings } from '../wire/releaseSettings'

const opened = vi.hoisted(() => vi.fn())
vi.mock('../navigation', async original => ({
  ...(await original<object>()),
  openScreen: opened,
  replaceAppWithScreen: opened,
}))

import { onBackKeyDown3 } from '../back'
import { cacheList, readCachedList } from '../storage/listCache'
import { persistent, session } from '../storage/stores'
import { signInRequest } from '../wire/accounts'
import { outcome, text } from '../wire/codec'
import { decrypt, encrypt } from '../wire/envelope'
import { changePinRequest } from '../wire/settings'
import { reads, readsInBackground, type Verb, writes, writesOnce } from '../wire/verb'
import { type RequestOptions, sendRequest } from './sendRequest'
import { currentCountryServerUrls, encryptServerList, encryptWebAddresses } from './servers'
import { deleteUnsavedInput, trackUnsavedInput } from './unsavedInput'

const release = settings as ReleaseSettings
type Trouble = NonNullable<ReturnType<typeof createPlatform>['state']['trouble']>
const declaration = ['RD3', 'Test=ECHO', { word: text }, { echo: text }] as const
const ECHO = reads(...declaration)
const SAVE = writes(...declaration)
const ORDER = writesOnce(...declaration)
registerHandler(ECHO, allowAnyMember, ({ word }) => ({ echo: word, code: word === 'odd' ? '1149' : '1174' }))

const encrypted = (content: string) => encrypt(release.Divor_CodInstallID, content)
const tokens = { TVG: 'g1', TVU: 'u1', TVC: 'c1', TVCU: 'l401' }

let platform: ReturnType<typeof createPlatform>

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  opened.mockClear()
  platform = createPlatform(sampleWorld(), release)
  Object.assign(platform.world.users[0] ?? {}, {
    sessions: [{ token: 's1', device: 'd', link: '401', notifiedUpTo: 0 }],
  })
  vi.stubGlobal('fetch', async (address: string) => {
    const reply = platform.receive(address.slice(address.indexOf('?') + 1), 'local')
    return typeof reply === 'number' ? new Response('', { status: reply }) : Response.json(reply)
  })
  persistent.servers = encryptServerList('/')
  persistent.latestInstallCode = release.Divor_CodInstallID
  persistent.appChangeToken = 'g1'
  persistent.userChangeToken = 'u1'
  persistent.accountChangeToken = 'c1'
  persistent.linkChangeToken = 'l401'
  session.sessionToken = 's1'
})

/** Waits for a screen to open, and returns its name. The long timeout allows for a busy machine. */
const openedScreen = () =>
  vi.waitFor(
    () => {
      expect(opened).toHaveBeenCalled()
      return opened.mock.calls[0]?.[0] as string
    },
    { timeout: 50_000 },
  )

/** The text of the response, or the name of the screen that opened instead. */
const resultOf = (word: string, options?: RequestOptions, verb = ECHO) =>
  Promise.race([sendRequest(verb, () => ({ word }), options).then(({ echo }) => echo), openedScreen()])

const requestCount = (verb: Verb = ECHO) => platform.log.filter(name => name === verb.name).length

/** Replaces the platform's responses to a verb. With `undefined`, the platform responds as usual. */
const respondWith = (getResponse: () => ReturnType<Trouble>, verb: Verb = ECHO) => {
  platform.state.trouble = name => (name === verb.name ? getResponse() : undefined)
}

test('sends and receives Arabic text, and escapes the field separator "<@>" in typed text', async () => {
  expect(await resultOf('é <@> مرحبا')).toBe('é < @> مرحبا')
  expect(requestCount()).toBe(1)

  // Some servers send a token that consists of digits as a number.
  persistent.appChangeToken = '7'
  vi.stubGlobal('fetch', async () => Response.json({ ...tokens, TVG: 7, ajx: encrypted('on<@>1174<@>é') }))
  expect(await resultOf('é')).toBe('é')
})

/** The failure, the platform's response, and whether the servers may have processed the request in spite of it. */
const failures: [string, Record<string, string> | number, boolean][] = [
  ['an HTTP error', 500, true],
  ['an empty response', {}, true],
  ['a missing database', { ajx: 'vide', ajxER: 'vide200', ...tokens }, false],
  [
    'an error instead of content',
    { ajx: 'vide', ajxER: encrypt(release.passphrases.error, 'ER<@>1122'), ...tokens },
    false,
  ],
  ['an error without a code', { ajx: 'vide', ajxER: 'vide', ...tokens }, false],
  ['content without fields', { ajx: encrypted('on'), ...tokens }, true],
  ['a state other than "on"', { ajx: encrypted('off<@>1174<@>x'), ...tokens }, false],
  ['an unexpected code', { ajx: encrypted('on<@>1149'), ...tokens }, false],
]

test.each(failures)('tests the connection once after five attempts that fail because of %s', async (_, response) => {
  respondWith(() => response)
  expect(await resultOf('a')).toBe('PageEvents_ConnectionServer')
  expect(requestCount()).toBe(5)
  expect(platform.log.filter(name => name === 'checkConnection')).toHaveLength(1)
  expect(session.connectionError).toBe('1100')
})

test.each([...failures, ['an unreadable response', { ajx: 'AAAA', ...tokens }, true] as const])(
  'after %s, repeats an order only if the order certainly wasn’t placed',
  async (_, response, mayBePlaced) => {
    respondWith(() => (requestCount() < 2 ? response : undefined))
    expect(await resultOf('a', {}, ORDER)).toBe(mayBePlaced ? 'PageEvents_ConnectionServer' : 'a')
    expect(requestCount()).toBe(mayBePlaced ? 1 : 2)
    // The next screen says so.
    expect(persistent.isChangeUnconfirmed).toBe(mayBePlaced)
  },
)

test('opens no error screen if the user leaves while an order is being sent, but says that it may not be placed', async () => {
  const fetch = vi.fn(() => {
    Object.assign(window, { isAppClosing: true })
    return Promise.reject(new TypeError('left'))
  })
  vi.stubGlobal('fetch', fetch)
  void sendRequest(ORDER, () => ({ word: 'a' }))
  await vi.waitFor(() => expect(fetch).toHaveBeenCalled())
  await new Promise(done => setTimeout(done))
  Object.assign(window, { isAppClosing: false })
  expect(opened).not.toHaveBeenCalled()
  expect(persistent.isChangeUnconfirmed).toBe(true)
})

test('opens no error screen if the user leaves while the connection is being tested', async () => {
  platform.state.trouble = name => {
    if (name === 'checkConnection') Object.assign(window, { isAppClosing: true })
    return 500
  }
  void sendRequest(ECHO, () => ({ word: 'a' }))
  await vi.waitFor(() => expect(platform.log).toContain('checkConnection'))
  await new Promise(done => setTimeout(done, 50))
  Object.assign(window, { isAppClosing: false })
  expect(opened).not.toHaveBeenCalled()
})

test('says that an order may not be placed even if another one was confirmed in the meantime', async () => {
  const fetch = window.fetch
  let loseOrder = () => {}
  vi.stubGlobal('fetch', () => new Promise((_, reject) => (loseOrder = () => reject(new TypeError('lost')))))
  const nextScreen = resultOf('a', {}, ORDER)
  await vi.waitFor(() => expect(persistent.isChangeUnconfirmed).toBe(true))
  vi.stubGlobal('fetch', fetch)
  await sendRequest(ORDER, () => ({ word: 'b' }))
  loseOrder()
  expect(await nextScreen).toBe('PageEvents_ConnectionServer')
  expect(persistent.isChangeUnconfirmed).toBe(true)
})

test('sends nothing if the user leaves while the values to save are still being prepared', async () => {
  void sendRequest(SAVE, async () => {
    Object.assign(window, { isAppClosing: true })
    return { word: 'a' }
  })
  await new Promise(done => setTimeout(done))
  Object.assign(window, { isAppClosing: false })
  expect(requestCount(SAVE)).toBe(0)
})

/** The platform handles all requests, but its first response doesn't arrive. Returns a function that counts the requests. */
const loseFirstResponse = () => {
  const fetch = window.fetch
  let attempts = 0
  vi.stubGlobal('fetch', async (address: string) => {
    const response = await fetch(address)
    attempts++
    if (attempts === 1) throw new TypeError('lost')
    return response
  })
  return () => attempts
}

test('reports a deletion as successful if the second attempt finds nothing to delete', async () => {
  const REMOVE = writes('RD3', 'Test=REMOVE', {}, outcome)
  let isStored = true
  registerHandler(REMOVE, allowAnyMember, () => {
    if (!isStored) return nothingToDoResponse
    isStored = false
    return doneResponse
  })
  cacheList('HomeAplication_p4', 'rows')
  const countAttempts = loseFirstResponse()
  expect((await sendRequest(REMOVE, () => ({}))).outcome).toBe('on')
  expect(countAttempts()).toBe(2)
  expect(readCachedList('HomeAplication_p4')).toBe('')
  // Without a lost response, somebody else has deleted the item.
  expect((await sendRequest(REMOVE, () => ({}))).outcome).toBe('vide')
})

test('never reports a wrong PIN because the response to the change was lost', async () => {
  const [user] = platform.world.users
  user!.pin = '007451'
  loseFirstResponse()
  const code = sendRequest(changePinRequest, () => ({ pins: { current: '007451', next: '001234' } }), {
    codes: () => true,
  })
  expect(await Promise.race([code, openedScreen()])).toBe('PageEvents_ConnectionServer')
  expect(user!.pin).toBe('001234')
})

test('cancels an attempt after 30 seconds, and sends the request again', async () => {
  vi.useFakeTimers()
  const sent: AbortSignal[] = []
  vi.stubGlobal('fetch', (_: string, { signal }: { signal: AbortSignal }) => {
    sent.push(signal)
    return new Promise((_, reject) => signal.addEventListener('abort', () => reject(new TypeError('silent'))))
  })
  void sendRequest(ECHO, () => ({ word: 'a' }))
  await vi.advanceTimersByTimeAsync(29_000)
  expect(sent).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(2000)
  vi.useRealTimers()
  expect(sent.map(({ aborted }) => aborted)).toEqual([true, false])
})

/** Opens a form with a text field, and returns a function that types into it. */
const openForm = () => {
  // An earlier test has typed into the same field.
  deleteUnsavedInput()
  document.body.innerHTML = '<div id="AllPage"><input id="name"></div>'
  trackUnsavedInput()
  const name = document.getElementById('name') as HTMLInputElement
  return (text: string) => {
    name.value = text
    name.dispatchEvent(new Event('input', { bubbles: true }))
  }
}

test('keeps typed text until it is saved, and also what the user types while it is being saved', async () => {
  const type = openForm()
  type('0655001122')
  await resultOf('a')
  const response = resultOf('a', {}, SAVE)
  type('0655003344')
  await response
  expect(session.unsavedInput).toContain('0655003344')
  // The database refuses the change.
  respondWith(() => ({ ajx: encrypted('on<@>1132'), ...tokens }), SAVE)
  await resultOf('a', { codes: ['1132'] }, SAVE)
  expect(session.unsavedInput).toContain('0655003344')
  respondWith(() => undefined, SAVE)
  await resultOf('a', {}, SAVE)
  expect(session.unsavedInput).toBe('{}')
})

test.each<[string, RequestOptions, string]>([
  ['on<@>1149', { unexpectedCodeAction: 'openShell' }, 'HomeAplication'],
  ['off<@>1174', { unexpectedCodeAction: 'openShell' }, 'HomeAplication'],
  ['on<@>1149', { fallback: onBackKeyDown3 }, 'HomeAplication'],
  // The database may be able to save the change a moment later.
  ['on<@>1132', { unexpectedCodeAction: 'leaveAccount' }, 'PageEvents_ConnectionServer'],
])('after five responses "%s" with the options %o, opens the screen %s', async (content, options, screen) => {
  respondWith(() => ({ ajx: encrypted(content), ...tokens }))
  expect(await resultOf('a', options)).toBe(screen)
  expect(requestCount()).toBe(5)
})

test('doesn’t tell the user about a failed request in the background', async () => {
  const FETCH = readsInBackground(...declaration)
  for (const [response, attempts] of [
    [500, 5],
    [{ ajx: 'AAAA', ...tokens }, 6],
  ] as const) {
    respondWith(() => response, FETCH)
    void sendRequest(FETCH, () => ({ word: 'a' }))
    await vi.waitFor(() => expect(requestCount(FETCH)).toBe(attempts))
  }
  await new Promise(done => setTimeout(done))
  expect(opened).not.toHaveBeenCalled()
})

test('repeats a failed request until the server has recovered', async () => {
  respondWith(() => (requestCount() < 3 ? 503 : undefined))
  expect(await resultOf('a')).toBe('a')
  expect(requestCount()).toBe(3)
})

test.each([
  ['TVG', 'index', 'ToknV'],
  ['TVU', 'index', ''],
  ['TVC', 'Compte_UserLogin', ''],
  ['TVCU', 'Compte_UserLogin', ''],
])('a changed token %s ends the request at once and opens the screen %s', async (member, screen, state) => {
  respondWith(() => ({ ajx: encrypted('on<@>1174<@>a'), ...tokens, [member]: 'new' }))
  expect(await resultOf('a')).toBe(screen)
  expect(requestCount()).toBe(1)
  expect(persistent.installState).toBe(state)
})

test('returns the reason for a refused sign-in even if the response contains no user token', async () => {
  persistent.userChangeToken = ''
  respondWith(() => ({ ajx: encrypted('on<@>1150'), ...tokens, TVU: '' }), signInRequest)
  const values = { device: 'd', user: '1', language: 'fr', hasLeftAccount: false, guestMode: '1' }
  expect((await sendRequest(signInRequest, () => values, { codes: ['1150'] })).code).toBe('1150')
})

test('opens the update screen if an outdated app can’t read a response', async () => {
  respondWith(() => ({ ajx: 'AAAA', ...tokens }))
  // If the app is up to date, it tests the connection.
  expect(await resultOf('a')).toBe('PageEvents_ConnectionServer')
  expect(requestCount()).toBe(1)
  opened.mockClear()
  persistent.latestInstallCode = 'older'
  expect(await resultOf('a')).toBe('PageEvents_MiseAjour')
})

test.each(['1149', '1002'])('leaves the account at the response code %s only if the options say so', async code => {
  respondWith(() => ({ ajx: encrypted(`on<@>${code}<@>a`), ...tokens }))
  expect(await resultOf('a', { codes: ['1174', code] }, SAVE)).toBe('a')
  expect(await resultOf('a', { unexpectedCodeAction: 'leaveAccount' }, SAVE)).toBe('Compte_UserLogin')
  expect(persistent.accountAccess).toBe('')
})

test('removes "javascript:" and "data:" addresses from the list of servers', () => {
  const list = 'javascript:alert(1)//<@@>/<@@>data:text/html,x<@@>https://a.example/'
  for (const stored of [encryptServerList(list), encryptWebAddresses(list)]) {
    persistent.servers = stored
    expect(currentCountryServerUrls()).toEqual(['/', 'https://a.example/'])
  }
  expect(decrypt(release.passphrases.storage, persistent.servers)).not.toContain('script')
})
