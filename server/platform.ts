// The local platform stands in for the application servers, so that the app runs on one machine. It answers verbs from a
// world of its own, and it is strict: it checks the session and the rights of every request.

import { type Fields, outcomes, safeDecodeUri, type ValuesOf } from '../src/core/wire/codec'
import {
  b64_replace_decrypted,
  encrypted_replace_b64,
  Function_checkDataReturn,
  unreadableData,
} from '../src/core/wire/envelope'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import { invalidRequestCode, notAllowedCode, successCode } from '../src/core/wire/responseCodes'
import { screenNames } from '../src/core/wire/screenNames'
import { setKnownScreens } from '../src/core/wire/screenOf'
import {
  passphraseOf,
  sessionCodec,
  sessionFieldCounts,
  type Verb,
  type VerbResponse,
  writeResponse,
} from '../src/core/wire/verb'
import type { Access, Account, Session, User } from './people'
import type { World } from './world'

setKnownScreens(screenNames)

/** Who asks, and what the platform knows of them. A sign-in fills it in for the tokens of its reply. */
export interface Asker {
  user?: User
  phone?: Session
  account?: Account
  link?: Access
  /** Somebody who only looks around. All guests share one person and one account. */
  guest?: boolean
}

/** Somebody who works in an account. */
export type Member = Required<Asker>

export interface Context<By extends Asker = Member> {
  world: World
  asker: By
  language: string
  /** The host that the app reached the platform by. */
  host: string
  /** The install code of the app's release. */
  installCode: string
  /** Tells something in the terminal that a real platform would send by SMS or e-mail. */
  tell: (text: string) => void
}

/** Whether somebody may ask, by who they are and by what they ask for. */
export type AccessRule<V extends Fields = Fields> = (asker: Member, values: ValuesOf<V>, world: World) => boolean

/** Also those who haven't entered an account yet: such a verb tells by itself who asks. */
export const publicAccess = 'anybody'

/** The reply to whoever may not ask. */
const refused = { code: notAllowedCode }

/** How a write ends. */
export const done = { outcome: outcomes.done } as const
export const denied = { outcome: outcomes.refused } as const
export const nothingThere = { outcome: outcomes.nothingToDo } as const

export interface Route {
  verb: Verb
  who: AccessRule | typeof publicAccess
  handler: (values: never, context: Context) => Partial<VerbResponse<Fields, Fields>>
  guests: boolean
}

export const routes = new Map<string, Route>()

/** Guests write nothing but what they are offered. */
export const mayAsk = ({ verb, who, guests }: Route, asker: Member, values: ValuesOf<Fields>, world: World) =>
  who === publicAccess || ((!asker.guest || guests || !verb.writes) && who(asker, values, world))

/**
 * Answers a verb for those who may ask it; guests write nothing unless `guests` says that they are offered it. What the app
 * sends twice is done twice.
 */
export const handle = <
  V extends Fields,
  R extends Fields,
  P extends Fields,
  W extends AccessRule<V> | typeof publicAccess,
>(
  verb: Verb<V, R, P>,
  who: W,
  handler: (
    values: ValuesOf<V>,
    context: Context<W extends typeof publicAccess ? Asker : Member>,
  ) => Partial<VerbResponse<R, P>>,
  { guests = false } = {},
) => {
  routes.set(`${verb.family}@${verb.name}`, { verb, who, handler, guests } as unknown as Route)
}

/** What a test lets go wrong with a verb: a reply in place of the platform's own, an HTTP status, or its answer gets lost. */
type Trouble = (verb: string) => Record<string, string> | number | 'lost' | undefined

/** What a phone says of itself in many requests. Real servers rely on it where this one doesn't. */
const isKnown = ({ language = 'fr', country }: ValuesOf<Fields>, { startup }: World) =>
  ['fr', 'ar', 'en'].includes(language) &&
  (country === undefined || startup.countries.some(known => known.country === country))

export const createPlatform = (world: World, release: ReleaseSettings, show: (text: string) => void = () => {}) => {
  const { passphrases } = release
  /** The verbs that arrived, in order. */
  const log: string[] = []
  /** What was told, in order. */
  const messages: string[] = []
  const state: { trouble?: Trouble } = {}
  const tell = (text: string) => {
    messages.push(text)
    show(text)
  }
  const listeners = new Set<() => void>()
  const lastAnswers: { query: string; reply: Record<string, string> | number }[] = []

  /** Says that the world may have changed: phones with news hear of it, and a kept world is written. */
  const changed = () => {
    for (const listener of listeners) listener()
  }

  /** What travels is enciphered: only the terminal can tell why something isn't answered. */
  const tellRefusal = (verb: string, why: string) => show(`${verb} was refused: ${why}.`)

  const refuse = (verb: string, why: string) => {
    tellRefusal(verb, why)
    return { ajx: 'vide', ajxER: encrypted_replace_b64(passphrases.error, `ER<@>${invalidRequestCode}`) }
  }

  const tokens = ({ user, account, link }: Asker) => ({
    TVG: world.token,
    TVU: user?.token ?? 'vide',
    TVC: account?.token ?? 'vide',
    TVCU: link?.token ?? 'vide',
  })

  /** The person behind a session token, and where they work. Whoever or whatever was closed is gone. */
  const askerOf = (token: string): Asker => {
    const user = world.users.find(({ state, sessions }) => state === '1' && sessions.some(one => one.token === token))
    if (user) user.seen = Date.now()
    const phone = user?.sessions.find(one => one.token === token)
    const link = world.links.find(({ id, user: owner, open }) => id === phone?.link && owner === user?.id && open)
    const account = world.accounts.find(({ id, state }) => id === link?.account && state === '1')
    return { user, phone, account, link: account && link, guest: user?.id === world.startup.guest.user }
  }

  const respond = (text: string, host: string) => {
    const [, name = ''] = text.split('@')
    log.push(name)
    const trouble = state.trouble?.(name)
    const reply = trouble === undefined || trouble === 'lost' ? replyTo(text, host) : trouble
    return trouble === 'lost' ? 504 : reply
  }

  const replyTo = (text: string, host: string): Record<string, string> | number => {
    const [family = '', name = '', , values = ''] = text.split('@')
    if (name === 'checkConnection') return { datainfo: 'Connection_SR_on<@@>Connection_SQL_on' }
    const found = routes.get(`${family}@${name}`)
    if (!found) return refuse(JSON.stringify(`${family}@${name}`), 'nothing here answers it')

    const { verb } = found
    const parts = safeDecodeUri(values).split('<@>')
    const opening = parts.splice(0, sessionFieldCounts[verb.family])
    const session = opening.length ? sessionCodec.read(opening.join('<@>')) : undefined
    const asker = session ? askerOf(session.token) : {}
    const passphrase = passphraseOf(verb, release)
    // Changed tokens lead the app back to the sign-in; a bare refusal would be tried again and again.
    if (session && !asker.link) {
      tellRefusal(name, 'whoever asks is signed in to no account')
      return { ajx: encrypted_replace_b64(passphrase, `off<@>${notAllowedCode}`), ajxER: 'vide', ...tokens(asker) }
    }
    const read: ValuesOf<Fields> = Object.fromEntries(
      Object.entries(verb.requestFields).map(([key, codec], index) => [key, codec.read(parts[index] ?? '')]),
    )
    // A new phone asks for the update before anybody has chosen either.
    if (verb.transport.passphrase !== 'update' && !isKnown(read, world))
      return refuse(name, 'it comes in a language, or from a country, that isn’t here')
    const installCode = release.Divor_CodInstallID
    const context = { world, asker: asker as Member, language: session?.language || 'fr', host, installCode, tell }
    const answered: Partial<VerbResponse<Fields, Fields>> = mayAsk(found, context.asker, read, world)
      ? found.handler(read as never, context)
      : refused
    const { code = successCode, ...data } = answered
    if (code === refused.code) tellRefusal(name, 'whoever asks has no right to it')

    const plain = Object.entries(verb.plainFields).map(([key, codec]) => [
      key,
      key in data ? codec.write(data[key]) : 'vide',
    ])
    return {
      ajx: encrypted_replace_b64(passphrase, writeResponse(verb, code, data)),
      ajxER: 'vide',
      ...tokens(context.asker),
      ...Object.fromEntries(plain),
    }
  }

  return {
    world,
    release,
    log,
    messages,
    state,
    tell,
    askerOf,
    tokens,
    changed,
    /** The answer ends it. */
    onChange: (listener: () => void) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    /** Answers the raw query of "Apps.php": the members of the reply, or an HTTP status. */
    receive: (query: string, host: string) => {
      // The app asks by a new one each time. A browser sends one anew when its connection broke off before the answer.
      const answered = lastAnswers.find(one => one.query === query)
      if (answered) return answered.reply
      const text = b64_replace_decrypted(passphrases.envelope, query)
      const reply =
        Function_checkDataReturn(text) === unreadableData
          ? refuse('A request', 'it can’t be deciphered')
          : respond(text, host)
      if (lastAnswers.push({ query, reply }) > 100) lastAnswers.shift()
      changed()
      return reply
    },
    /** Starts over with another world, as if nothing had happened. */
    reset: (fresh: World) => {
      Object.assign(world, fresh)
      log.length = 0
      messages.length = 0
      lastAnswers.length = 0
      state.trouble = undefined
      changed()
    },
  }
}

export type Platform = ReturnType<typeof createPlatform>
