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
import { sendEmailCodeRequest } from '../wire/install'
import { countAdvertisementTapRequest } from '../wire/shell'
import { addFavouriteRequest } from '../wire/store'
import { reads, setsHeart, type Verb, writes, writesOnce } from '../wire/verb'
import { testCountryServer } from './connectivity'
import { type RequestOptions, sendRequest } from './sendRequest'
import { currentCountryServerUrls, encryptServerList, encryptWebAddresses } from './servers'
import { findUnconfirmedChange, markUnconfirmedChangesAsShown, type UnconfirmedChange } from './unconfirmedChanges'
import { discardUnsavedInput, markInput, recordInputToSave, trackUnsavedInput } from './unsavedInput'

const release = settings as ReleaseSettings
type Trouble = NonNullable<ReturnType<typeof createPlatform>['state']['trouble']>
const ordersScreen = 'HomeAplication_p2_HistoryListCommand'
const declaration = ['RD3', 'Test=ECHO', { word: text }, { echo: text }] as const
const ECHO = reads(...declaration)
const SAVE = writes(...declaration)
const ORDER = writesOnce(...declaration)
registerHandler(ECHO, allowAnyMember, ({ word }) => ({ echo: word, code: word === 'odd' ? '1149' : '1174' }))

const encrypted = (content: string) => encrypt(release.Divor_CodInstallID, content)
const tokens = { TVG: 'g1', TVU: 'u1', TVC: 'c1', TVCU: 'l401' }

let platform: ReturnType<typeof createPlatform>

beforeEach(() => {
  markUnconfirmedChangesAsShown(ordersScreen)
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

/** The screen that the notice about an unconfirmed change links to. Undefined if there is no such change. */
const linkOf = (change?: UnconfirmedChange) => change && (change.screenToCheck ?? 'no link')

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
  ['content without fields', { ajx: encrypted('on'), ...tokens }, true],
  ['a state other than "on"', { ajx: encrypted('off<@>1174<@>x'), ...tokens }, true],
  ['an unexpected code', { ajx: encrypted('on<@>1149'), ...tokens }, true],
  ['a database that refuses the change', { ajx: encrypted('on<@>1132'), ...tokens }, false],
]

test.each(failures)('tests the connection once after five attempts that fail because of %s', async (_, response) => {
  respondWith(() => response)
  expect(await resultOf('a')).toBe('PageEvents_ConnectionServer')
  expect(requestCount()).toBe(5)
  expect(platform.log.filter(name => name === 'checkConnection')).toHaveLength(1)
  expect(session.connectionError).toBe('1100')
})

/** Opens a form with a text field, and returns a function that types into it. */
const openForm = () => {
  // An earlier test has typed into the same field.
  discardUnsavedInput()
  document.body.innerHTML = '<div id="AllPage"><input type="hidden" id="section" value="a"><input id="name"></div>'
  trackUnsavedInput('')
  const name = document.getElementById('name') as HTMLInputElement
  name.dispatchEvent(new Event('focusin', { bubbles: true }))
  return (text: string) => {
    name.value = text
    name.dispatchEvent(new Event('input', { bubbles: true }))
  }
}

test('doesn’t mark sent input as unsent when a later request for data fails', async () => {
  openForm()('b')
  markInput('sent', recordInputToSave())
  respondWith(() => 500)
  await resultOf('a')
  expect(session.unsavedInput).toContain('"sent":"b"')
})

test('keeps what the user types in the same field while a change is being sent', async () => {
  const type = openForm()
  type('0655001122')
  const response = resultOf('a', {}, SAVE)
  type('0655003344')
  await response
  expect(session.unsavedInput).toContain('{"now":"0655003344"}')
  await resultOf('a', {}, SAVE)
  expect(session.unsavedInput).toBe('{}')
})

test('deletes the stored unsaved input when the user restores the original text of a field', () => {
  const type = openForm()
  const kept = ['b', ''].map(text => {
    type(text)
    return session.unsavedInput !== '{}'
  })
  expect(kept).toEqual([true, false])
})

test.each([...failures, ['an unreadable response', { ajx: 'AAAA', ...tokens }, true] as const])(
  'after %s, repeats an order only if the order certainly wasn’t placed',
  async (_, response, mayBeSaved) => {
    respondWith(() => (requestCount() < 2 ? response : undefined))
    expect(await resultOf('a', { screenToCheck: ordersScreen }, ORDER)).toBe(mayBeSaved ? ordersScreen : 'a')
    expect(requestCount()).toBe(mayBeSaved ? 1 : 2)
    expect(linkOf(findUnconfirmedChange())).toBe(mayBeSaved ? ordersScreen : undefined)
  },
)

test.each([
  ['repeats an order if the phone is offline and the request fails at once', 0, 5],
  ['doesn’t repeat an order that fails later, because the phone may have found a network again', 5000, 1],
])('%s', async (_, failsAfterMs, expectedAttempts) => {
  vi.useFakeTimers()
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const fetch = vi.fn(() => new Promise((_, reject) => setTimeout(() => reject(new TypeError('lost')), failsAfterMs)))
  vi.stubGlobal('fetch', fetch)
  void sendRequest(ORDER, () => ({ word: 'a' }), { fallback: opened, screenToCheck: ordersScreen })
  await vi.advanceTimersByTimeAsync(30_000)
  vi.useRealTimers()
  onLine.mockRestore()
  expect(fetch).toHaveBeenCalledTimes(expectedAttempts)
  expect(opened).toHaveBeenCalledOnce()
})

test('opens no error screen when the user leaves while an order is being sent', async () => {
  const fetch = vi.fn(() => {
    Object.assign(window, { isLeaving: true })
    return Promise.reject(new TypeError('left'))
  })
  vi.stubGlobal('fetch', fetch)
  void sendRequest(ORDER, () => ({ word: 'a' }), { screenToCheck: ordersScreen })
  await vi.waitFor(() => expect(fetch).toHaveBeenCalled())
  await new Promise(done => setTimeout(done))
  Object.assign(window, { isLeaving: false })
  expect(opened).not.toHaveBeenCalled()
  expect(linkOf(findUnconfirmedChange())).toBe(ordersScreen)
})

test('warns about a possibly unsaved change for a week, or until the user has checked the change', async () => {
  const [ad, order] = ['HomeAplication_p7-JobeStageArticle_myarticle_e', ordersScreen] as const
  const nextScreen = async () => {
    vi.resetModules()
    const { setValidScreenNames } = await import('../wire/knownScreens')
    setValidScreenNames([ad, order])
    return import('./unconfirmedChanges')
  }
  const { recordUnconfirmedChange } = await nextScreen()
  recordUnconfirmedChange()
  recordUnconfirmedChange(ad)
  recordUnconfirmedChange(order)
  const { findUnconfirmedChange, markUnconfirmedChangesAsShown } = await nextScreen()
  expect([linkOf(findUnconfirmedChange()), linkOf(findUnconfirmedChange(order))]).toEqual(['no link', order])
  // The notice isn't displayed in another account of the user.
  persistent.accountAccess = '2<_>admin'
  expect(linkOf(findUnconfirmedChange(order))).toBeUndefined()
  recordUnconfirmedChange(order)
  markUnconfirmedChangesAsShown(order)
  persistent.accountAccess = ''
  expect(linkOf(findUnconfirmedChange(order))).toBe(order)
  markUnconfirmedChangesAsShown(order)
  expect([linkOf(findUnconfirmedChange()), linkOf(findUnconfirmedChange(order))]).toEqual([ad, ad])
  vi.setSystemTime(Date.now() + 8 * 24 * 3600_000)
  expect(linkOf(findUnconfirmedChange())).toBeUndefined()
  vi.useRealTimers()
})

const REMOVE = writes('RD3', 'Test=REMOVE', {}, outcome, { nothingToDoMeansDone: true })
const SUBMIT = writes('RD3', 'Test=SUBMIT', {}, outcome)
let isStored = true
registerHandler(REMOVE, allowAnyMember, () => {
  if (!isStored) return nothingToDoResponse
  isStored = false
  return doneResponse
})

test('reports a deletion as successful if the second attempt finds nothing to delete', async () => {
  cacheList('HomeAplication_p4', 'rows', '')
  const fetch = window.fetch
  const responses: Response[] = []
  vi.stubGlobal('fetch', async (address: string) => {
    expect(linkOf(findUnconfirmedChange())).toBe('no link')
    responses.push(await fetch(address))
    if (responses.length === 1) throw new TypeError('lost')
    return responses.at(-1)
  })
  expect((await sendRequest(REMOVE, () => ({}))).outcome).toBe('on')
  expect(responses).toHaveLength(2)
  expect([linkOf(findUnconfirmedChange()), readCachedList('HomeAplication_p4').rows]).toEqual([undefined, ''])
})

test('doesn’t report a favourite as added if the second attempt finds no product', async () => {
  respondWith(() => (requestCount(addFavouriteRequest) < 2 ? 'lost' : undefined), addFavouriteRequest)
  expect((await sendRequest(addFavouriteRequest, () => ({ id: 'deleted' }))).outcome).toBe('vide')
  expect(requestCount(addFavouriteRequest)).toBe(2)
})

test.each([
  ['on<@>1174<@>off', ordersScreen],
  // The item may have been deleted before the first attempt.
  ['on<@>1174<@>vide', ordersScreen],
  ['on<@>1149', 'Compte_UserLogin'],
])('asks the user to check the result if the second attempt gets the response "%s"', async (content, screen) => {
  const refusals = ['lost', { ajx: encrypted(content), ...tokens }] as const
  respondWith(() => refusals[requestCount(SUBMIT) - 1], SUBMIT)
  void sendRequest(SUBMIT, () => ({}), { screenToCheck: ordersScreen, unexpectedCodeAction: 'leaveAccount' })
  expect(await openedScreen()).toBe(screen)
  expect([requestCount(SUBMIT), linkOf(findUnconfirmedChange())]).toEqual([2, ordersScreen])
})

test('doesn’t warn about a change if the response to the second attempt confirms it, but the app has to reload its data', async () => {
  const responses = ['lost', { ajx: encrypted('on<@>1174<@>a'), ...tokens, TVU: 'new' }] as const
  respondWith(() => responses[requestCount(SAVE) - 1], SAVE)
  expect(await resultOf('a', {}, SAVE)).toBe('index')
  expect([requestCount(SAVE), linkOf(findUnconfirmedChange())]).toEqual([2, undefined])
})

test('tests the connection after one minute without a response', async () => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'fetch',
    vi.fn(
      (_: string, { signal }: RequestInit) =>
        new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new TypeError('silent')))),
    ),
  )
  void sendRequest(ECHO, () => ({ word: 'a' }))
  await vi.advanceTimersByTimeAsync(59_000)
  expect(fetch).toHaveBeenCalledTimes(2)
  // Now the connection is tested, with a shorter timeout, because the user has already been waiting.
  await vi.advanceTimersByTimeAsync(17_000)
  vi.useRealTimers()
  expect(await openedScreen()).toBe('PageEvents_ConnectionServer')
  expect(fetch).toHaveBeenCalledTimes(3)
})

test('the connection test waits longer for a response on the server-error screen than on other screens', async () => {
  vi.useFakeTimers()
  const respond = fetch
  const slowFetch = (address: string, { signal }: RequestInit) =>
    new Promise((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(new TypeError('silent')))
      setTimeout(() => resolve(respond(address)), 45_000)
    })
  vi.stubGlobal('fetch', slowFetch)
  for (const [screen, code] of [
    ['HomeAplication_p4', '1108'],
    ['PageEvents_ConnectionServer', '1100'],
  ] as const) {
    window.history.replaceState(null, '', `/?${screen}`)
    void testCountryServer()
    await vi.advanceTimersByTimeAsync(46_000)
    expect(session.connectionError).toBe(code)
  }
  window.history.replaceState(null, '', '/')
  vi.useRealTimers()
})

/** For each request, how many milliseconds the server takes to respond, or -1 if the server has failed. */
type Delays = number[]

test.each<[string, Verb, Delays]>([
  ['repeats a request for data if the first connection is dead', ECHO, [90_000, 30_000]],
  ['accepts a slow response to a request for data after sending the request twice', ECHO, [45_000, 90_000]],
  [
    'reports a tap on an advertisement again after 20 seconds without a response',
    countAdvertisementTapRequest,
    [90_000, 0],
  ],
  ['doesn’t repeat an order, even if the server is slow', ORDER, [50_000]],
  ['requests only one verification code, even from a slow server', sendEmailCodeRequest, [50_000]],
  ['accepts a late response to a request for data even if all retries have failed', ECHO, [25_000, -1, -1, -1]],
  ['repeats a request for data until a failing server responds again', ECHO, [90_000, -1, -1, -1, -1, 0]],
])('%s', async (_, verb, delays) => {
  vi.useFakeTimers()
  const respond = fetch
  const slowFetch = vi.fn((address: string, { signal }: RequestInit) => {
    const delay = delays[slowFetch.mock.calls.length - 1] ?? 0
    return new Promise((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(new TypeError('silent')))
      setTimeout(() => resolve(delay < 0 ? new Response('', { status: 503 }) : respond(address)), delay)
    })
  })
  vi.stubGlobal('fetch', slowFetch)
  const values = { word: 'a', contact: 'a@b.ma', language: 'fr', device: 'd' }
  const response = sendRequest(verb, () => values, { codes: 'any' })
  await vi.advanceTimersByTimeAsync(51_000)
  vi.useRealTimers()
  await response
  expect(slowFetch).toHaveBeenCalledTimes(delays.length)
})

test.each<[string, Verb]>([
  ['a change', REMOVE],
  // A late sign-in would sign the user out of the account that they have entered in the meantime.
  ['a sign-in', signInRequest],
])('cancels and repeats %s after 20 seconds without a response', async (_, verb) => {
  vi.useFakeTimers()
  const sent: AbortSignal[] = []
  vi.stubGlobal('fetch', (_: string, { signal }: { signal: AbortSignal }) => {
    expect(sent.every(({ aborted }) => aborted)).toBe(true)
    sent.push(signal)
    return new Promise((_, reject) => signal.addEventListener('abort', () => reject(new TypeError('silent'))))
  })
  void sendRequest(verb, async () => ({}))
  await vi.advanceTimersByTimeAsync(21_000)
  expect(sent).toHaveLength(2)
  // The server may only be slow, so the second request has a full minute.
  await vi.advanceTimersByTimeAsync(55_000)
  vi.useRealTimers()
  expect(sent.map(({ aborted }) => aborted)).toEqual([true, false])
})

test('saves nothing if the user leaves the screen while the values to save are still being prepared', async () => {
  const NAME = writes('RD3', 'Test=REMOVE', { name: text, place: text }, outcome)
  // If nothing differs, there is nothing to save.
  expect(await sendRequest(NAME, async () => 'alreadySaved' as const, { codes: ['1175'] })).toMatchObject({
    code: '1175',
    outcome: 'on',
  })
  void sendRequest(NAME, async () => {
    Object.assign(window, { isLeaving: true })
    return { name: '', place: '' }
  })
  await new Promise(done => setTimeout(done))
  Object.assign(window, { isLeaving: false })
  expect([requestCount(NAME), linkOf(findUnconfirmedChange())]).toEqual([0, undefined])
})

test('shows the warning about a possibly unsaved change only to the user who made the change', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('lost')))
  void sendRequest(REMOVE, () => ({}))
  await openedScreen()
  expect(linkOf(findUnconfirmedChange())).toBe('no link')
  persistent.userId = 'another'
  expect(linkOf(findUnconfirmedChange())).toBeUndefined()
})

test('doesn’t warn that a favourite may not have been saved until the request has failed', async () => {
  const HEART = setsHeart('RD3', 'Test=HEART', { id: text }, outcome)
  const notedScreens: unknown[] = []
  vi.stubGlobal('fetch', () => {
    notedScreens.push(linkOf(findUnconfirmedChange()))
    return Promise.reject(new TypeError('lost'))
  })
  void sendRequest(HEART, () => ({ id: '7' }))
  await openedScreen()
  expect([notedScreens.at(0), linkOf(findUnconfirmedChange())]).toEqual([undefined, 'no link'])

  for (const [response, notice] of [
    [{ ajx: 'AAAA', ...tokens }, 'no link'], // The app can't decrypt this.
    [{ ajx: encrypted('on<@>1174<@>on'), ...tokens, TVU: 'new' }, undefined],
  ] as const) {
    persistent.unconfirmedChanges = ''
    opened.mockClear()
    vi.stubGlobal('fetch', async () => Response.json(response))
    void sendRequest(HEART, () => ({ id: '7' }))
    await openedScreen()
    expect(linkOf(findUnconfirmedChange())).toBe(notice)
  }
})

test.each<[string, RequestOptions, string]>([
  ['on<@>1002', { fallback: onBackKeyDown3, fallbackAfter: ['unexpectedCode'] }, 'HomeAplication'],
  ['off<@>1002', { fallback: onBackKeyDown3, fallbackAfter: ['unexpectedState'] }, 'HomeAplication'],
  // The database failed, which doesn't mean that anything was wrong with the request.
  ['off<@>1132', { fallback: onBackKeyDown3, fallbackAfter: ['unexpectedCode'] }, 'PageEvents_ConnectionServer'],
])('after five responses "%s" with the options %o, opens the screen %s', async (content, options, screen) => {
  respondWith(() => ({ ajx: encrypted(content), ...tokens }))
  expect(await resultOf('a', options)).toBe(screen)
  expect(requestCount()).toBe(5)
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

test('accepts a response whose state isn’t "on" if the option `acceptsAnyState` is set', async () => {
  respondWith(() => ({ ajx: encrypted('off<@>1174<@>x'), ...tokens }))
  expect(await resultOf('a', { acceptsAnyState: true })).toBe('x')
})

test.each(['1149', '1002'])('leaves the account at the response code %s only if the options say so', async code => {
  respondWith(() => ({ ajx: encrypted(`on<@>${code}<@>a`), ...tokens }))
  expect(await resultOf('a', { codes: ['1174', code] }, SAVE)).toBe('a')
  expect(await resultOf('a', { unexpectedCodeAction: 'leaveAccount' }, SAVE)).toBe('Compte_UserLogin')
  expect(persistent.accountAccess).toBe('')
})

test('warns about an order, or about a change that the response doesn’t confirm, if the app has to reload its data', async () => {
  for (const [verb, content, options, screenToCheck] of [
    [SAVE, '1174<@>a', {}, undefined],
    [SAVE, '1174<@>a', { screenToCheck: ordersScreen }, ordersScreen],
    [SAVE, '1179<@>a', { codes: ['1174', '1179'] }, 'no link'],
    // Photo screens check the whole response.
    [SAVE, '1174<@>on', { screenToCheck: ordersScreen, codes: () => true }, undefined],
    // When a delivery is scanned, only the outcome says whether it was confirmed.
    [SAVE, '1174<@>ON', { screenToCheck: ordersScreen, codes: 'any' }, undefined],
    [SAVE, '1174<@>ERROR', { screenToCheck: ordersScreen, codes: 'any' }, ordersScreen],
    [SAVE, '1175<@>y', { codes: 'any' }, undefined],
    [SAVE, '1175<@>ERROR', { codes: 'any' }, 'no link'],
    [ORDER, '1174<@>a', { screenToCheck: ordersScreen }, ordersScreen],
    // The item that the save was for no longer exists.
    [SAVE, '1174<@>vide', {}, 'no link'],
  ] as const) {
    opened.mockClear()
    persistent.unconfirmedChanges = ''
    respondWith(() => ({ ajx: encrypted(`on<@>${content}`), ...tokens, TVU: 'new' }))
    expect(await resultOf('a', options, verb)).toBe('index')
    expect(linkOf(findUnconfirmedChange())).toBe(screenToCheck)
  }
})

test('removes "javascript:" and "data:" addresses from the list of servers', () => {
  const list = 'javascript:alert(1)//<@@>/<@@>data:text/html,x<@@>https://a.example/'
  for (const stored of [encryptServerList(list), encryptWebAddresses(list)]) {
    persistent.servers = stored
    expect(currentCountryServerUrls()).toEqual(['/', 'https://a.example/'])
  }
  expect(decrypt(release.passphrases.storage, persistent.servers)).not.toContain('script')
})
