// What the reply to one attempt means: that it is the answer, that nothing was done, that something may have been done, or
// that something else takes the screen's place.
import { releaseSettings } from '../constants'
import { outdatedToken } from '../storage/keys'
import { persistent } from '../storage/stores'
import type { Fields } from '../wire/codec'
import { b64_replace_decrypted, decipherReply, Function_checkDataReturn } from '../wire/envelope'
import type { ScreenName } from '../wire/screenNames'
import { passphraseOf, type Reply, readReply, type Transport, type Verb } from '../wire/verb'
import { changeTokenKinds, importLogouts } from './changeTokens'
import { type Fallback, fallbackForUnreadable, openShellOnce } from './fallbacks'
import { screenContext } from './screenContext'

/** A reply as it arrives. */
type Members = Record<string, string>

export type Judgement<Answer> =
  | { is: 'answered'; answer: Answer }
  /** Nothing was done for sure, or no word says whether it was. */
  | { is: 'failed' | 'lost'; why: string; fallback?: Fallback; code?: string }
  /** Something else takes the screen's place. `outcome` says whether a write was done, where that is known. */
  | { is: 'over'; next: () => unknown; outcome?: 'on' | 'off'; code?: string }

/** What a screen expects of an answer. */
export interface Expected<Answer = unknown> {
  /** The reply codes that the screen acts on, first the one that says "done", or a test of the whole reply. */
  codes?: readonly string[] | 'any' | ((reply: Answer) => boolean)
  /** True when the reply's state tells nothing: only its code and what follows do. */
  anyState?: boolean
  /** What any other code means; another attempt unless stated. */
  otherCode?: 'leaveAccount'
  /** What follows the fifth failure when it was the reply's code that failed the last attempt. */
  codeFallback?: Fallback
  /** The same for the reply's state, which stands before its code. */
  stateFallback?: Fallback
  /** Where the person can see what a write has left, when the screen that stands there afterwards doesn't show it. */
  seenOn?: ScreenName
}

// ---- The change tokens ----

const { appWide, user, account, link } = changeTokenKinds
type Token = (typeof changeTokenKinds)[keyof typeof changeTokenKinds]
/** Gives the token that the reply no longer agrees with. */
type TokenRule = (reply: Members) => Token | undefined

const same =
  (...tokens: Token[]): TokenRule =>
  reply =>
    tokens.find(({ member, key }) => persistent[key] === '' || persistent[key] !== reply[member])

const announced = () => persistent[appWide.key] === '' || persistent[appWide.key] === outdatedToken

/** During an install the token is the one that the install data announced. */
const installed: TokenRule = reply =>
  (announced() ? persistent.appChangeTokenPending : persistent[appWide.key]) === reply.TVG ? undefined : appWide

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
    if (stored === outdatedToken || (stored === '' && persistent.appChangeTokenPending === ''))
      persistent.appChangeTokenPending = reply.TVG ?? ''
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
} satisfies Record<Transport['tokens'], TokenRule>

// ---- The judgement ----

/** Answers a person who lacks the right, as long as the tokens say that nothing has changed. */
const notAllowed = '1002'

/** A database that refuses a change may take it a moment later, so it never means anything else. */
export const writeFailedCode = '1132'

/** Whoever signs in may be told by the same code that nobody knows them. */
const isRefused = ({ family, writes }: Verb, code: string) =>
  code === notAllowed && (writes || (screenContext.mode === 'y' && family !== 'RD'))

export const judge = async <R extends Fields, P extends Fields>(
  verb: Verb<Fields, R, P>,
  reply: Members | null,
  { codes = ['1174'], anyState, otherCode, codeFallback, stateFallback, seenOn }: Expected<Reply<R, P>>,
): Promise<Judgement<Reply<R, P>>> => {
  const { transport, writes } = verb
  const isOnce = verb.again === 'never'
  if (!reply || Object.keys(reply).length === 0) return { is: 'lost', why: 'no reply' }
  if (reply.ajx === 'vide' && transport.passphrase !== 'update') {
    const error = b64_replace_decrypted(releaseSettings.passphrases.error, reply.ajxER ?? '')
    const why = reply.ajxER === 'vide200' ? 'no database' : `error ${error.split('<@>')[1] ?? error}`
    return { is: 'failed', why }
  }
  const token = tokenRules[transport.tokens](reply)
  const payload = await decipherReply(passphraseOf(verb, releaseSettings), reply.ajx ?? '')
  const fields = payload.split('<@>')
  if (token) {
    // Some servers announce new tokens with each save. What waits for its answer, like a line of the cart, goes on waiting,
    // and whoever has published something or taken it back is led to where they see that.
    const [state, code = '', said = ''] = fields
    const isSaved = Array.isArray(codes)
      ? code === codes[0] && !/^(off|vide)$/.test(said) && !seenOn
      : // Whoever tests more than the code, like for a photo, takes no other word for it than "on", or where a switch stands.
        /^(1174on|1175[yn])$/i.test(code + said)
    const outcome = state === 'on' && isSaved && !isOnce ? 'on' : undefined
    return { is: 'over', next: () => token.changed(screenContext.mode), outcome, code: token.member }
  }
  if (Function_checkDataReturn(payload) === 'off') {
    const next = isOnce ? undefined : fallbackForUnreadable(verb, reply.CIID)
    return next ? { is: 'over', next, code: 'unreadable' } : { is: 'lost', why: 'unreadable' }
  }
  if (fields.length < 2) return { is: 'lost', why: 'no data' }
  // What must not be done twice isn't asked for again after a word that doesn't say whether it was done.
  const failed = isOnce && fields[1] !== writeFailedCode ? 'lost' : 'failed'
  if (fields[0] !== 'on' && !anyState) return { is: failed, why: 'refused', fallback: stateFallback }

  const answer = readReply(verb, fields, reply)
  const { code } = answer
  const expected = typeof codes === 'function' ? codes(answer) : !verb.coded || codes === 'any' || codes.includes(code)
  if (expected) return { is: 'answered', answer }
  if (otherCode && code !== writeFailedCode) {
    const leaveAccount = async () => {
      // A log-out forgets all news.
      await importLogouts(({ Logout_compte }) => Logout_compte(screenContext.mode))
      if (writes) persistent.flashMessage = 'failed'
    }
    return { is: 'over', next: leaveAccount, outcome: isOnce ? undefined : 'off', code }
  }
  if (isRefused(verb, code)) {
    const tell = async () => (await import('./refusal')).tellRefused(verb)
    return { is: 'over', next: tell, outcome: 'off', code }
  }
  const usual = verb.family === 'RDcom' ? openShellOnce : undefined
  return { is: failed, why: `code ${code}`, code, fallback: codeFallback ?? usual }
}
