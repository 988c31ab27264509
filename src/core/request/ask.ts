// The one road of a request: values are read anew at every attempt, a server is drawn, the reply is tested in a fixed
// order, and after five failures a fall-back takes over.
import { onBackKeyDown3 } from '../back'
import { Divor_CodInstallID, release } from '../constants'
import { forgetList } from '../lists/listCache'
import { isLeaving, openScreen, reopen, untilNextScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { b64_replace_decrypted, decipherReply, Function_checkDataReturn } from '../wire/envelope'
import type { Fields, ValuesOf } from '../wire/notation'
import type { ScreenName } from '../wire/screenNames'
import { passphraseOf, type Reply, type Road, readReply, requestText, type Verb, writeValues } from '../wire/verb'
import type { WindowMode } from './changes'
import { Function_TestConnexion_IX_General, Function_TestConnexion_IX_Pays } from './connectivity'
import { Function_console, type Section } from './console'
import { countryServers, installServers, send } from './servers'
import { change, changeTokens } from './tokens'
import { type Control, forgetSaved } from './typed'
import { noteOnItsWay } from './unanswered'

/** A reply as it arrives. */
type Members = Record<string, string>

/** Where the calling screen runs and logs, and whether it only stands there again. The screen's start sets them. */
export const caller: { mode: WindowMode; section: Section; reopened: boolean } = {
  mode: 'n',
  section: 5,
  reopened: false,
}

// ---- The change tokens ----

const { appWide, user, account, link } = changeTokens
type Token = (typeof changeTokens)[keyof typeof changeTokens]
/** Gives the token that the reply no longer agrees with. */
type TokenRule = (reply: Members) => Token | undefined

const same =
  (...tokens: Token[]): TokenRule =>
  reply =>
    tokens.find(({ member, key }) => persistent[key] === '' || persistent[key] !== reply[member])

const candidate = 'Temp___LS_CompteUser_TokenVariableGENERAL'
const announced = () => persistent[appWide.key] === '' || persistent[appWide.key] === 'isvide'

/** During an install the token is the one that the install data announced. */
const installed: TokenRule = reply =>
  (announced() ? persistent[candidate] : persistent[appWide.key]) === reply.TVG ? undefined : appWide

const tokenRules = {
  none: () => undefined,
  session: same(appWide, user, account, link),
  appWide: same(appWide),
  signIn: same(appWide, user),
  /** The first sign-in on a phone takes the device user's token from the reply. */
  firstSignIn: (reply: Members) => {
    const refused = same(appWide)(reply)
    if (refused || persistent[user.key]) return refused ?? same(user)(reply)
    persistent[user.key] = reply.TVU ?? ''
  },
  installed,
  /** The install data announces the token. */
  announcing: (reply: Members) => {
    const stored = persistent[appWide.key]
    if (stored === 'isvide' || (stored === '' && persistent[candidate] === '')) persistent[candidate] = reply.TVG ?? ''
    return installed(reply)
  },
  /** The list of device users takes it over for good. */
  adopting: (reply: Members) => {
    const refused = installed(reply)
    if (!refused) persistent[appWide.key] = reply.TVG ?? ''
    return refused
  },
  /** Behind that list a missing token is a changed one. */
  adopted: (reply: Members) => (persistent[appWide.key] === '' ? appWide : installed(reply)),
} satisfies Record<Road['tokens'], TokenRule>

// ---- What follows when a request does not succeed ----

const openUpdate = () => {
  persistent.LS_PageGoINSTALL = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { after: 100 })
}

/** A reply that can't be read is a broken connection when this release is current, and an old release otherwise. */
export const Function_DECRYPTED = (mode: WindowMode) =>
  persistent.LS_CodInstallID === Divor_CodInstallID ? Function_TestConnexion_IX_Pays(mode) : openUpdate()

const fallBacks = {
  country: () => Function_TestConnexion_IX_Pays(caller.mode),
  general: () => Function_TestConnexion_IX_General(),
  shell: onBackKeyDown3,
  /** The shell opens the screen again. One that fails a second time would do so for ever, so the home opens instead. */
  shellOnce: () => {
    if (caller.reopened) session.Lastpage_HomeAplication = ''
    onBackKeyDown3()
  },
  silence: () => {},
} satisfies Record<string, () => unknown>
type FallBack = keyof typeof fallBacks

/** What a reply code means that the screen doesn't expect. */
const otherCodes = {
  again: undefined,
  leaveAccount: () => change(({ Logout_compte }) => Logout_compte(caller.mode)),
  signOut: () => change(({ Logout_user }) => Logout_user(caller.mode)),
  shell: onBackKeyDown3,
  silence: () => {},
} satisfies Record<string, undefined | (() => unknown)>
type OtherCode = keyof typeof otherCodes

/** Until the install is done, there may be no country whose servers could be asked. Help comes later. */
const installs = ({ servers, tokens }: Road) => servers === 'install' && tokens !== 'appWide'

/** What follows a payload that can't be read; 'again' counts as a failed attempt. */
const unreadable = (road: Road, reply: Members) => {
  if (road.silent) return
  if (road.passphrase === 'update') return Function_TestConnexion_IX_General()
  if (!installs(road)) return Function_DECRYPTED(caller.mode)
  return reply.CIID === Divor_CodInstallID ? 'again' : openUpdate()
}

// ---- The road ----

export interface AskOptions<Answer = unknown> {
  /** The reply codes that the screen acts on, or a test of the whole reply. */
  codes?: readonly string[] | 'any' | ((reply: Answer) => boolean)
  /** True when the reply's state tells nothing: only its code and what follows do. */
  anyState?: boolean
  /** What any other code means; 'again' tries once more. */
  otherCode?: OtherCode
  /** What follows the fifth failure, where the screen differs from its family. */
  fallBack?: FallBack
  /** The same when it was the reply's state or code that failed the last attempt. */
  codeFallBack?: FallBack | (() => void)
  /** Runs before each attempt, and before a reading one falls back; false gives the request up in silence. */
  before?: () => boolean | undefined
  /** Runs after a code that means another attempt, which waits for it. */
  between?: () => Promise<unknown>
  /** False for a reply that holds what must not be logged. */
  logged?: boolean
  /** Where the person can see what a write has left, when the screen that stands there afterwards doesn't show it. */
  seenOn?: ScreenName
  /** The fields that a write saves, when others on the screen have a save of their own. */
  saves?: Control[]
}

const attempts = 5

/** Answers a person who lacks the right, as long as the tokens say that nothing has changed. */
const notAllowed = '1002'

/** A database that refuses a change may take it a moment later, so it never means anything else. */
const notChanged = '1132'

/** Whether it says more than which thing it means. What does no more, like a heart, shows by itself how it went. */
const tells = ({ writes, values }: Verb) => writes && Object.keys(values).join() !== 'id'

/** Whether a write has saved what was typed. */
const saves = (verb: Verb, { code, outcome = 'on' }: { code: string; outcome?: unknown }) =>
  tells(verb) && outcome === 'on' && code !== notChanged

/**
 * Sends a verb and gives its reply. Never answers when something else took over: a changed token, a fall-back, a screen
 * that is being left.
 */
export const ask = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  values: () => ValuesOf<V>,
  options: AskOptions<Reply<R, P>> = {},
): Promise<Reply<R, P>> => {
  const { road, writes, once } = verb
  const { codes = ['1174'], otherCode = 'again', logged = true, seenOn } = options
  const never = untilNextScreen()
  const log = (text: string) => Function_console(caller.section, `${verb.name} : ${text}`)
  const usual = road.silent ? 'silence' : installs(road) ? 'general' : 'country'
  let fallBack: FallBack | (() => void) = usual
  /** Whether an attempt may have been carried out although no answer said so. */
  let mayBeDone = false
  let settle = () => {}
  if (writes && !verb.unlisted) forgetList()

  for (let attempt = 0; attempt < attempts; attempt++) {
    // Leaving a screen ends its requests.
    if (isLeaving()) return never
    if (once && mayBeDone) break
    const fail = (reason: string) => log(`${reason} (${attempt})`)
    const lose = (reason: string) => {
      fail(reason)
      mayBeDone = true
    }
    if (options.before?.() === false) return never
    fallBack = usual

    const own = {
      token: session.LS_CompteUser_TokenData,
      language: persistent.LSL_CG_lang,
      install: Divor_CodInstallID,
    }
    const text = requestText(verb.family, verb.name, writeValues(verb, values(), own))
    settle()
    // Whoever taps a heart and goes on needs no word about it.
    if (seenOn || tells(verb)) settle = noteOnItsWay(seenOn)
    let reply: Members | null
    try {
      reply = await send(road.servers === 'install' ? installServers() : countryServers(), text, { keepalive: writes })
    } catch (reason) {
      lose(String(reason))
      continue
    }
    if (isLeaving()) return never
    if (!reply || Object.keys(reply).length === 0) {
      lose('no reply')
      continue
    }
    if (reply.ajx === 'vide' && road.passphrase !== 'update') {
      const error = b64_replace_decrypted(release.passphrases.error, reply.ajxER ?? '')
      fail(reply.ajxER === 'vide200' ? 'no database' : `error ${error.split('<@>')[1] ?? error}`)
      continue
    }

    const token = tokenRules[road.tokens](reply)
    if (token) {
      token.changed(caller.mode)
      return never
    }

    const payload = await decipherReply(passphraseOf(verb, release), reply.ajx ?? '')
    if (isLeaving()) return never
    if (Function_checkDataReturn(payload) === 'off') {
      lose('unreadable')
      if (!once && unreadable(road, reply) !== 'again') return never
      continue
    }
    const fields = payload.split('<@>')
    if (fields.length < 2) {
      lose('no data')
      continue
    }
    if (fields[0] !== 'on' && !options.anyState) {
      if (once) lose('refused')
      else fail('refused')
      fallBack = options.codeFallBack ?? fallBack
      continue
    }
    const answer = readReply(verb, fields, reply)
    if (!once) settle()
    // There is nothing left to do, because an attempt whose answer got lost has done it.
    if (mayBeDone && 'outcome' in answer && answer.outcome === 'vide') Object.assign(answer, { outcome: 'on' })
    log(logged ? `code ${answer.code || 'none'}` : 'answered')
    if (answer.code === notAllowed && caller.mode === 'y' && verb.family !== 'RD') {
      settle()
      const { tellRefused } = await import('./refusal')
      await tellRefused(verb)
      return never
    }
    const expected =
      typeof codes === 'function' ? codes(answer) : !verb.coded || codes === 'any' || codes.includes(answer.code)
    if (expected) {
      settle()
      if (saves(verb, answer)) forgetSaved(options.saves)
      return answer
    }

    const reaction = answer.code === notChanged ? undefined : otherCodes[otherCode]
    if (reaction) {
      // A log-out forgets all news.
      await reaction()
      if (writes) session.news = 'failed'
      return never
    }
    if (once) lose(`code ${answer.code}`)
    else fail(`code ${answer.code}`)
    fallBack = options.codeFallBack ?? (verb.family === 'RDcom' ? 'shellOnce' : usual)
    await options.between?.()
  }
  settle()
  if (writes && mayBeDone) noteOnItsWay(seenOn)
  if (once && mayBeDone) {
    if (seenOn) openScreen(seenOn, { in: 'content' })
    else reopen()
    return never
  }
  if (!verb.writes && options.before?.() === false) return never
  const next = options.fallBack ?? fallBack
  if (writes && !mayBeDone && next !== 'silence') session.news = 'failed'
  if (typeof next === 'function') next()
  else fallBacks[next]()
  return never
}
