// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import settings from '../../../release.json'
import { createPlatform, done, handle, nothingThere } from '../../../server/platform'
import { anyMember } from '../../../server/rights'
import { sampleWorld } from '../../../server/world'
import type { ReleaseSettings } from '../wire/releaseSettings'

const opened = vi.hoisted(() => vi.fn())
vi.mock('../navigation', async original => ({ ...(await original<object>()), openScreen: opened, redirectApp: opened }))

import { onBackKeyDown3 } from '../back'
import { cacheList, readCachedList } from '../lists/listCache'
import { persistent, session } from '../storage/stores'
import { CompteUser_Login } from '../wire/accounts'
import { text, writeOutcome } from '../wire/codec'
import { b64_replace_decrypted, encrypted_replace_b64 } from '../wire/envelope'
import { InstallDivor_CodActivationCompte_mail } from '../wire/install'
import { ADSCountClick } from '../wire/shell'
import { reads, setsHeart, type Verb, writes, writesOnce } from '../wire/verb'
import { type AskOptions, ask } from './ask'
import { Function_TestConnexion_IX_Pays } from './connectivity'
import { encryptForStorage, encryptServerAddresses, serversForCountry } from './servers'
import { forgetUnanswered, screenToCheck } from './unanswered'
import { markSent, trackTyped } from './unsavedInput'

const release = settings as ReleaseSettings
const say = ['RD3', 'Test=SAY', { word: text }, { echo: text }] as const
const SAY = reads(...say)
const SAVE = writes(...say)
const ORDER = writesOnce(...say)
handle(SAY, anyMember, ({ word }) => ({ echo: word, code: word === 'odd' ? '1149' : '1174' }))

const ajx = (payload: string) => encrypted_replace_b64(release.Divor_CodInstallID, payload)
const tokens = { TVG: 'g1', TVU: 'u1', TVC: 'c1', TVCU: 'l401' }

let platform: ReturnType<typeof createPlatform>

beforeEach(() => {
  forgetUnanswered('HomeAplication_p2_HistoryListCommand')
  localStorage.clear()
  sessionStorage.clear()
  opened.mockClear()
  platform = createPlatform(sampleWorld(), release)
  Object.assign(platform.world.users[0] ?? {}, { sessions: [{ token: 's1', device: 'd', link: '401', heard: 0 }] })
  vi.stubGlobal('fetch', async (address: string) => {
    const reply = platform.receive(address.slice(address.indexOf('?') + 1), 'local')
    return typeof reply === 'number' ? new Response('', { status: reply }) : Response.json(reply)
  })
  persistent.servers = encryptForStorage('/')
  persistent.latestVersionId = release.Divor_CodInstallID
  persistent.appChangeToken = 'g1'
  persistent.userChangeToken = 'u1'
  persistent.accountChangeToken = 'c1'
  persistent.linkChangeToken = 'l401'
  session.sessionToken = 's1'
})

/** Waits for a screen to open, and returns its name. The long timeout allows for a busy machine. */
const somethingOpens = () =>
  vi.waitFor(
    () => {
      expect(opened).toHaveBeenCalled()
      return opened.mock.calls[0]?.[0] as string
    },
    { timeout: 50_000 },
  )

/** The text of the reply, or the name of the screen that opened instead. */
const outcome = (word: string, options?: AskOptions, verb = SAY) =>
  Promise.race([ask(verb, () => ({ word }), options).then(({ echo }) => echo), somethingOpens()])

const sentTo = (verb: Verb) => platform.log.filter(name => name === verb.name).length
const sent = () => sentTo(SAY)

test('returns the reply, whatever the user typed', async () => {
  expect(await outcome('é <@> مرحبا')).toBe('é < @> مرحبا')
  expect(sent()).toBe(1)

  // Some servers write a token of digits as a number.
  persistent.appChangeToken = '7'
  vi.stubGlobal('fetch', async () => Response.json({ ...tokens, TVG: 7, ajx: ajx('on<@>1174<@>é') }))
  expect(await outcome('é')).toBe('é')
})

/** What goes wrong, the platform's reply, and whether the request may have been carried out all the same. */
const troubles: [string, Record<string, string> | number, boolean][] = [
  ['an HTTP error', 500, true],
  ['an empty reply', {}, true],
  ['no database', { ajx: 'vide', ajxER: 'vide200', ...tokens }, false],
  [
    'an error instead of a payload',
    { ajx: 'vide', ajxER: encrypted_replace_b64(release.passphrases.error, 'ER<@>1122'), ...tokens },
    false,
  ],
  ['a payload without fields', { ajx: ajx('on'), ...tokens }, true],
  ['a state other than "on"', { ajx: ajx('off<@>1174<@>x'), ...tokens }, true],
  ['an unexpected code', { ajx: ajx('on<@>1149'), ...tokens }, true],
  ['a database that refuses the change', { ajx: ajx('on<@>1132'), ...tokens }, false],
]

test.each(troubles)('makes five attempts, then tests the connection once: %s', async (_, trouble) => {
  platform.state.trouble = name => (name === 'Test=SAY' ? trouble : undefined)
  expect(await outcome('a')).toBe('PageEvents_ConnectionServer')
  expect(sent()).toBe(5)
  expect(platform.log.filter(name => name === 'checkConnection')).toHaveLength(1)
  expect(session.connectionError).toBe('1100')
})

test('keeps typed text marked as sent when a later read fails', async () => {
  document.body.innerHTML = '<div id="AllPage"><input id="name"></div>'
  const typed = trackTyped('')
  document.getElementById('name')?.dispatchEvent(new Event('input', { bubbles: true }))
  markSent(true)
  platform.state.trouble = name => (name === 'Test=SAY' ? 500 : undefined)
  await outcome('a')
  expect(typed.name?.sent).toBe('')
})

test('forgets typed text once the fields hold their original values again', () => {
  document.body.innerHTML = '<div id="AllPage"><input type="hidden" id="section" value="a"><input id="name"></div>'
  trackTyped('')
  const name = document.getElementById('name') as HTMLInputElement
  name.dispatchEvent(new Event('focusin', { bubbles: true }))
  const kept = ['b', ''].map(value => {
    name.value = value
    name.dispatchEvent(new Event('input', { bubbles: true }))
    return session.unsavedInput !== '{}'
  })
  expect(kept).toEqual([true, false])
})

test.each([...troubles, ['an unreadable reply', { ajx: 'AAAA', ...tokens }, true] as const])(
  'repeats an order only if it certainly wasn’t placed: %s',
  async (_, trouble, mayBeDone) => {
    platform.state.trouble = name => (name === 'Test=SAY' && sent() < 2 ? trouble : undefined)
    const place = 'HomeAplication_p2_HistoryListCommand'
    expect(await outcome('a', { screenToCheck: place }, ORDER)).toBe(mayBeDone ? place : 'a')
    expect(sent()).toBe(mayBeDone ? 1 : 2)
    expect(screenToCheck()).toBe(mayBeDone ? place : undefined)
  },
)

test('opens no other screen when the user leaves while an order is being sent', async () => {
  const place = 'HomeAplication_p2_HistoryListCommand'
  const fetch = vi.fn(() => {
    Object.assign(window, { isLeaving: true })
    return Promise.reject(new TypeError('left'))
  })
  vi.stubGlobal('fetch', fetch)
  void ask(ORDER, () => ({ word: 'a' }), { screenToCheck: place })
  await vi.waitFor(() => expect(fetch).toHaveBeenCalled())
  await new Promise(done => setTimeout(done))
  Object.assign(window, { isLeaving: false })
  expect(opened).not.toHaveBeenCalled()
  expect(screenToCheck()).toBe(place)
})

test('reports an unanswered write to its user, in its account, until they check it or a week has passed', async () => {
  const [ad, order] = [
    'HomeAplication_p7-JobeStageArticle_myarticle_e',
    'HomeAplication_p2_HistoryListCommand',
  ] as const
  const nextScreen = async () => {
    vi.resetModules()
    const { setKnownScreens } = await import('../wire/screenOf')
    setKnownScreens([ad, order])
    return import('./unanswered')
  }
  const { noteUnanswered } = await nextScreen()
  noteUnanswered()
  noteUnanswered(ad)
  noteUnanswered(order)
  const { screenToCheck, forgetUnanswered } = await nextScreen()
  expect([screenToCheck(), screenToCheck(order)]).toEqual(['', order])
  persistent.accountAccess = '2<_>admin'
  expect(screenToCheck(order)).toBeUndefined()
  noteUnanswered(order)
  forgetUnanswered(order)
  persistent.accountAccess = ''
  expect(screenToCheck(order)).toBe(order)
  forgetUnanswered(order)
  expect([screenToCheck(), screenToCheck(order)]).toEqual([ad, ad])
  vi.setSystemTime(Date.now() + 8 * 24 * 3600_000)
  expect(screenToCheck()).toBeUndefined()
  vi.useRealTimers()
})

const REMOVE = writes('RD3', 'Test=REMOVE', {}, { outcome: writeOutcome })
let there = true
handle(REMOVE, anyMember, () => {
  if (!there) return nothingThere
  there = false
  return done
})

test('reports a removal as done when its answer was lost and the retry finds nothing to remove', async () => {
  cacheList('HomeAplication_p4', 'rows', '')
  const fetch = window.fetch
  const answers: Response[] = []
  vi.stubGlobal('fetch', async (address: string) => {
    expect(screenToCheck()).toBe('')
    answers.push(await fetch(address))
    if (answers.length === 1) throw new TypeError('lost')
    return answers.at(-1)
  })
  expect((await ask(REMOVE, () => ({}))).outcome).toBe('on')
  expect(answers).toHaveLength(2)
  expect([screenToCheck(), readCachedList('HomeAplication_p4').rows]).toEqual([undefined, ''])
})

test.each([
  ['on<@>1174<@>off', 'HomeAplication_p2_HistoryListCommand'],
  ['on<@>1149', 'Compte_UserLogin'],
])('tells the user to check when a retry after a lost answer is refused (%s)', async (reply, to) => {
  const place = 'HomeAplication_p2_HistoryListCommand'
  const refusals = ['lost', { ajx: ajx(reply), ...tokens }] as const
  platform.state.trouble = name => (name === 'Test=REMOVE' ? refusals[sentTo(REMOVE) - 1] : undefined)
  void ask(REMOVE, () => ({}), { screenToCheck: place, otherCode: 'leaveAccount' })
  expect(await somethingOpens()).toBe(to)
  expect([sentTo(REMOVE), screenToCheck()]).toEqual([2, place])
})

test('tests the connection after a minute of silence, without making all five attempts', async () => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'fetch',
    vi.fn(
      (_: string, { signal }: RequestInit) =>
        new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new TypeError('silent')))),
    ),
  )
  void ask(SAY, () => ({ word: 'a' }))
  await vi.advanceTimersByTimeAsync(59_000)
  expect(fetch).toHaveBeenCalledTimes(2)
  // Now the connection is tested, with a shorter timeout, because the user has already been waiting.
  await vi.advanceTimersByTimeAsync(17_000)
  vi.useRealTimers()
  expect(await somethingOpens()).toBe('PageEvents_ConnectionServer')
  expect(fetch).toHaveBeenCalledTimes(3)
})

test('lets a slow server pass the connection test that the server-error screen repeats', async () => {
  vi.useFakeTimers()
  const serve = fetch
  const slow = (address: string, { signal }: RequestInit) =>
    new Promise((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(new TypeError('silent')))
      setTimeout(() => resolve(serve(address)), 45_000)
    })
  vi.stubGlobal('fetch', slow)
  for (const [screen, code] of [
    ['HomeAplication_p4', '1108'],
    ['PageEvents_ConnectionServer', '1100'],
  ] as const) {
    window.history.replaceState(null, '', `/?${screen}`)
    void Function_TestConnexion_IX_Pays()
    await vi.advanceTimersByTimeAsync(46_000)
    expect(session.connectionError).toBe(code)
  }
  window.history.replaceState(null, '', '/')
  vi.useRealTimers()
})

test.each<[string, Verb, number[]]>([
  ['sends a read again when the connection is dead, and gives a slow server time to answer', SAY, [90_000, 30_000]],
  ['accepts the first answer of a slow server after sending a read twice', SAY, [45_000, 90_000]],
  ['sends the tap on an advertisement again after 20 seconds without an answer', ADSCountClick, [90_000, 0]],
  ['sends an order only once, even to a slow server', ORDER, [50_000]],
  ['requests no second code before the first is answered', InstallDivor_CodActivationCompte_mail, [50_000]],
  ['accepts a late answer to a read although its retries have failed', SAY, [25_000, -1, -1, -1]],
  ['retries a read until a server works again when the first connection is dead', SAY, [90_000, -1, -1, -1, -1, 0]],
])('%s', async (_, verb, waits) => {
  vi.useFakeTimers()
  const serve = fetch
  const silent = vi.fn((address: string, { signal }: RequestInit) => {
    const wait = waits[silent.mock.calls.length - 1] ?? 0
    return new Promise((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(new TypeError('silent')))
      setTimeout(() => resolve(wait < 0 ? new Response('', { status: 503 }) : serve(address)), wait)
    })
  })
  vi.stubGlobal('fetch', silent)
  const values = { word: 'a', contact: 'a@b.ma', language: 'fr', device: 'd' }
  const asked = ask(verb, () => values, { codes: 'any' })
  await vi.advanceTimersByTimeAsync(51_000)
  vi.useRealTimers()
  await asked
  expect(silent).toHaveBeenCalledTimes(waits.length)
})

test.each<[string, Verb]>([
  ['a change', REMOVE],
  // A late sign-in would sign the user out of the account that they have entered in the meantime.
  ['a sign-in', CompteUser_Login],
])('cancels %s after 20 seconds without an answer, then sends it again', async (_, verb) => {
  vi.useFakeTimers()
  const sent: AbortSignal[] = []
  vi.stubGlobal('fetch', (_: string, { signal }: { signal: AbortSignal }) => {
    expect(sent.every(({ aborted }) => aborted)).toBe(true)
    sent.push(signal)
    return new Promise((_, reject) => signal.addEventListener('abort', () => reject(new TypeError('silent'))))
  })
  void ask(verb, async () => ({}))
  await vi.advanceTimersByTimeAsync(21_000)
  expect(sent).toHaveLength(2)
  // The server may only be slow, so the second request has a full minute.
  await vi.advanceTimersByTimeAsync(55_000)
  vi.useRealTimers()
  expect(sent.map(({ aborted }) => aborted)).toEqual([true, false])
})

test('sends no save when the user leaves while its values are being fetched, or when nothing differs', async () => {
  const NAME = writes('RD3', 'Test=REMOVE', { name: text, place: text }, { outcome: writeOutcome })
  expect(await ask(NAME, async () => undefined, { codes: ['1175'] })).toEqual({ code: '1175', outcome: 'on' })
  void ask(NAME, async () => {
    Object.assign(window, { isLeaving: true })
    return { name: '', place: '' }
  })
  await new Promise(done => setTimeout(done))
  Object.assign(window, { isLeaving: false })
  expect([sentTo(NAME), persistent.flashMessage, screenToCheck()]).toEqual([
    0,
    expect.stringMatching(/^failed,/),
    undefined,
  ])
})

test('stops reporting a save as failed once it may have been done, and drops the note once it is saved', async () => {
  const NAME = writes('RD3', 'Test=REMOVE', { name: text, place: text }, { outcome: writeOutcome })
  platform.state.trouble = name => (name === 'Test=REMOVE' ? 500 : undefined)
  const told: string[] = []
  const save = ask(NAME, async again => {
    await Promise.resolve()
    told.push(persistent.flashMessage)
    return again ? undefined : { name: '', place: '' }
  })
  expect((await save).outcome).toBe('on')
  expect([told, screenToCheck()]).toEqual([[expect.stringMatching(/^failed,/), ''], undefined])
})

test('notes an unanswered change, for its user only', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('lost')))
  void ask(REMOVE, () => ({}))
  await somethingOpens()
  expect(screenToCheck()).toBe('')
  persistent.userId = 'another'
  expect(screenToCheck()).toBeUndefined()
})

test('notes a heart as unanswered only when its answer is lost, not while it is being sent', async () => {
  const HEART = setsHeart('RD3', 'Test=HEART', { id: text }, { outcome: writeOutcome })
  const noted: unknown[] = []
  vi.stubGlobal('fetch', () => {
    noted.push(screenToCheck())
    return Promise.reject(new TypeError('lost'))
  })
  void ask(HEART, () => ({ id: '7' }))
  await somethingOpens()
  expect([noted.at(0), screenToCheck()]).toEqual([undefined, ''])

  forgetUnanswered('HomeAplication')
  opened.mockClear()
  vi.stubGlobal('fetch', async () => Response.json({ ajx: ajx('on<@>1174<@>on'), ...tokens, TVU: 'new' }))
  void ask(HEART, () => ({ id: '7' }))
  await somethingOpens()
  expect(screenToCheck()).toBeUndefined()
})

test.each<[string, AskOptions, string]>([
  ['on<@>1002', { codeFallback: onBackKeyDown3 }, 'HomeAplication'],
  ['off<@>1002', { stateFallback: onBackKeyDown3 }, 'HomeAplication'],
  // The database failed, which doesn't mean that anything was wrong with the request.
  ['off<@>1132', { codeFallback: onBackKeyDown3 }, 'PageEvents_ConnectionServer'],
])('after five replies of %s with the options %o, opens %s', async (payload, options, screen) => {
  platform.state.trouble = name => (name === 'Test=SAY' ? { ajx: ajx(payload), ...tokens } : undefined)
  expect(await outcome('a', options)).toBe(screen)
  expect(sent()).toBe(5)
})

test('succeeds at the next attempt when the server has recovered', async () => {
  platform.state.trouble = name => (name === 'Test=SAY' && sent() < 3 ? 503 : undefined)
  expect(await outcome('a')).toBe('a')
  expect(sent()).toBe(3)
})

test.each([
  ['TVG', 'index', 'ToknV'],
  ['TVU', 'index', ''],
  ['TVC', 'Compte_UserLogin', ''],
  ['TVCU', 'Compte_UserLogin', ''],
])('a changed %s ends the request at once and leads to %s', async (member, screen, state) => {
  platform.state.trouble = () => ({ ajx: ajx('on<@>1174<@>a'), ...tokens, [member]: 'new' })
  expect(await outcome('a')).toBe(screen)
  expect(sent()).toBe(1)
  expect(persistent.installState).toBe(state)
})

test('returns the code of a refused sign-in, even when the reply names no user', async () => {
  persistent.userChangeToken = ''
  platform.state.trouble = () => ({ ajx: ajx('on<@>1150'), ...tokens, TVU: '' })
  const values = { device: 'd', user: '1', language: 'fr', loggedOut: 'OFF', guestMode: '1' }
  expect((await ask(CompteUser_Login, () => values, { codes: ['1150'] })).code).toBe('1150')
})

test('takes an unreadable reply for a bad connection, or for an outdated app if the install code differs', async () => {
  platform.state.trouble = name => (name === 'Test=SAY' ? { ajx: 'AAAA', ...tokens } : undefined)
  expect(await outcome('a')).toBe('PageEvents_ConnectionServer')
  expect(sent()).toBe(1)
  opened.mockClear()
  persistent.latestVersionId = 'older'
  expect(await outcome('a')).toBe('PageEvents_MiseAjour')
})

test('ignores the reply’s state with `anyState`', async () => {
  platform.state.trouble = () => ({ ajx: ajx('off<@>1174<@>x'), ...tokens })
  expect(await outcome('a', { anyState: true })).toBe('x')
})

test.each(['1149', '1002'])('accepts the code %s or leaves the account, as the screen chooses', async code => {
  platform.state.trouble = name => (name === 'Test=SAY' ? { ajx: ajx(`on<@>${code}<@>a`), ...tokens } : undefined)
  expect(await outcome('a', { codes: ['1174', code] }, SAVE)).toBe('a')
  expect(await outcome('a', { otherCode: 'leaveAccount' }, SAVE)).toBe('Compte_UserLogin')
  expect(persistent.accountAccess).toBe('')
  await vi.waitFor(() => expect(persistent.flashMessage).toBe('failed'))
})

test('a reply with new tokens can confirm a save, but never an order', async () => {
  const place = 'HomeAplication_p2_HistoryListCommand'
  for (const [verb, said, options, left] of [
    [SAVE, '1174<@>a', {}, undefined],
    [SAVE, '1174<@>a', { screenToCheck: place }, place],
    [SAVE, '1179<@>a', { codes: ['1174', '1179'] }, ''],
    // Photo screens check the whole reply.
    [SAVE, '1174<@>on', { screenToCheck: place, codes: () => true }, undefined],
    // When a delivery is scanned, only the outcome says whether it was confirmed.
    [SAVE, '1174<@>ON', { screenToCheck: place, codes: 'any' }, undefined],
    [SAVE, '1174<@>ERROR', { screenToCheck: place, codes: 'any' }, place],
    [SAVE, '1175<@>y', { codes: 'any' }, undefined],
    [SAVE, '1175<@>ERROR', { codes: 'any' }, ''],
    [ORDER, '1174<@>a', { screenToCheck: place }, place],
    // The item that the save was for no longer exists.
    [SAVE, '1174<@>vide', {}, ''],
  ] as const) {
    opened.mockClear()
    persistent.unansweredWrites = ''
    platform.state.trouble = () => ({ ajx: ajx(`on<@>${said}`), ...tokens, TVU: 'new' })
    expect(await outcome('a', options, verb)).toBe('index')
    expect(screenToCheck()).toBe(left)
  }
})

test('neither stores nor contacts a server whose address is a script', () => {
  const list = 'javascript:alert(1)//<@@>/<@@>data:text/html,x<@@>https://a.example/'
  for (const stored of [encryptForStorage(list), encryptServerAddresses(list)]) {
    persistent.servers = stored
    expect(serversForCountry()).toEqual(['/', 'https://a.example/'])
  }
  expect(b64_replace_decrypted(release.passphrases.storage, persistent.servers)).not.toContain('script')
})
