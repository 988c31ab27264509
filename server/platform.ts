// The local platform stands in for the application servers, so that the app runs on one machine. It keeps its own data (the
// "world"). Like the real servers, it checks the session and the rights for every request that isn't public.
import { type Fields, outcomes, safeDecodeUri, type ValuesOf } from '../src/core/wire/codec'
import { decrypt, ERROR_DECRYPTED, encrypt } from '../src/core/wire/envelope'
import { setValidScreenNames } from '../src/core/wire/knownScreens'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import {
  changedCode,
  invalidRequestCode,
  notAllowedCode,
  successCode,
  writeFailedCode,
} from '../src/core/wire/responseCodes'
import { screenNames } from '../src/core/wire/screenNames'
import {
  encodeResponse,
  type ResponseOf,
  readFields,
  responsePassphrase,
  sessionFields,
  type Verb,
  type VerbResponse,
} from '../src/core/wire/verb'
import { type Account, type AccountLink, guestId, isActive, type Session, type User } from './people'
import type { World } from './world'

setValidScreenNames(screenNames)

/**
 * The user who sent a request, and the account in which they work. Fields are missing if the user isn't signed in. The handlers
 * for signing in set `user` themselves, because the response has to contain the user's change token.
 */
export interface Requester {
  user?: User
  session?: Session
  account?: Account
  /** The link between the user and the account. */
  link?: AccountLink
  /** True for visitors without an account of their own. All guests share one user and one account. */
  isGuest?: boolean
}

/** A requester who is signed in to an account. */
export type Member = Required<Requester>

/** What a handler gets in addition to the values of the request. */
export interface Context<R extends Requester = Member> {
  world: World
  requester: R
  language: string
  /** The host name by which the app reached the platform. */
  host: string
  /** Identifies the app's release. This code is also the passphrase for most responses. */
  installCode: string
  /** Shows a message in the terminal. A real platform would send it by SMS or e-mail, or to its staff. */
  showMessage: (text: string) => void
}

type AccessRule<V extends Fields = Fields> = (requester: Member, values: ValuesOf<V>, world: World) => boolean

/** Used in place of an access rule for requests that need no session, such as the sign-in. */
export const publicAccess = 'anybody'

export const notAllowedResponse = { code: notAllowedCode }

// The responses to requests that change something. Depending on the request, the result is in `code` or in `outcome`.
export const changedResponse = { code: changedCode }
export const writeFailedResponse = { code: writeFailedCode }
export const doneResponse = { outcome: outcomes.done } as const
export const refusedResponse = { outcome: outcomes.refused } as const
/** The response if the item that should be changed doesn't exist. */
export const nothingToDoResponse = { outcome: outcomes.nothingToDo } as const

type AnyResponse = Partial<VerbResponse<Fields, Fields>>

export interface Route {
  verb: Verb
  accessRule: AccessRule | typeof publicAccess
  handler: (values: never, context: Context) => AnyResponse
  /** True if guests may also use a verb that changes something. */
  guestsMayWrite: boolean
}

/**
 * All routes, by the family and the name of their verb. `Route` doesn't specify the types of the fields, because they differ
 * between verbs. `registerHandler` checks that each handler fits its verb.
 */
export const routes = new Map<string, Route>()

export const isRequestAllowed = (
  { verb, accessRule, guestsMayWrite }: Route,
  requester: Member,
  values: ValuesOf<Fields>,
  world: World,
): boolean => {
  if (accessRule === publicAccess) return true
  if (requester.isGuest && verb.writes && !guestsMayWrite) return false
  return accessRule(requester, values, world)
}

/** Only handlers with public access get requesters who aren't signed in to an account. */
type RequesterAllowedBy<Rule> = Rule extends typeof publicAccess ? Requester : Member

/** The app may send a request again after a failure, so handlers have to allow for repeated requests. */
export const registerHandler = <V extends Verb, Rule extends AccessRule<V['requestFields']> | typeof publicAccess>(
  verb: V,
  accessRule: Rule,
  handler: (values: ValuesOf<V['requestFields']>, context: Context<RequesterAllowedBy<Rule>>) => Partial<ResponseOf<V>>,
  { guestsMayWrite = false } = {},
): void => {
  // Each verb has its own types of fields, but all entries of `routes` need the same type, so cast the route.
  const route = { verb, accessRule, handler, guestsMayWrite } as Route
  routes.set(`${verb.family}@${verb.name}`, route)
}

/** Splits an address at its first question mark. */
export const splitAddress = (address: string): { path: string; query: string } => {
  const [path = ''] = address.split('?')
  return { path, query: address.slice(path.length + 1) }
}

/** The fields of a JSON response, or an HTTP status in place of a response. */
type HttpResponse = Record<string, string> | number

/** Real servers depend on both values, so the local platform checks them. Requests without these fields are allowed. */
const hasKnownLanguageAndCountry = ({ language = 'fr', country }: ValuesOf<Fields>, { countries }: World) =>
  ['fr', 'ar', 'en'].includes(language) && (country === undefined || countries.some(known => known.country === country))

/** Some requests, such as the sign-in, have no session. */
const readRequest = ({ family, requestFields }: Verb, encodedText: string) => {
  const texts = safeDecodeUri(encodedText).split('<@>')
  const session = Object.fromEntries(sessionFields[family].map(name => [name, texts.shift()]))
  return { session, values: readFields(requestFields, texts) }
}

/**
 * The change tokens of the whole app (`TVG`), the user (`TVU`), the account (`TVC`), and the link between user and account
 * (`TVCU`). When one of them differs from the token that the app has stored, the app signs in again.
 */
const changeTokens = (world: World, { user, account, link }: Requester) => ({
  TVG: world.token,
  TVU: user?.token ?? 'vide',
  TVC: account?.token ?? 'vide',
  TVCU: link?.token ?? 'vide',
})

/** Inactive users and accounts, and suspended links, count as missing. */
const findRequester = (world: World, token?: string): Requester => {
  const user = world.users.find(user => isActive(user) && user.sessions.some(item => item.token === token))
  const session = user?.sessions.find(item => item.token === token)
  const link = world.links.find(({ id, user: owner, open }) => id === session?.link && owner === user?.id && open)
  const account = world.accounts.find(account => account.id === link?.account && isActive(account))
  return { user, session, account, link: account && link, isGuest: user?.id === guestId }
}

const createRequestProcessor = (
  world: World,
  release: ReleaseSettings,
  print: (text: string) => void,
  showMessage: Context['showMessage'],
) => {
  /** Shows why a request was refused. The browser's tools can't show it, because the response is encrypted. */
  const printRefusal = (verb: string, reason: string) => print(`${verb} was refused: ${reason}.`)

  const rejectInvalidRequest = (verb: string, reason: string) => {
    printRefusal(verb, reason)
    return { ajx: 'vide', ajxER: encrypt(release.passphrases.error, `ER<@>${invalidRequestCode}`) }
  }

  /** The field `ajxER` is for errors, and "vide" means that no error has occurred. */
  const encryptResponse = (verb: Verb, { code = successCode, ...data }: AnyResponse, requester: Requester) => {
    const plainFields = Object.entries(verb.plainFields).map(([name, codec]) => [
      name,
      name in data ? codec.write(data[name]) : 'vide',
    ])
    return {
      ajx: encrypt(responsePassphrase(verb, release), encodeResponse(verb, code, data)),
      ajxER: 'vide',
      ...changeTokens(world, requester),
      ...Object.fromEntries(plainFields),
    }
  }

  /** The change tokens in the response make the app sign in again. Without them, it would repeat the request forever. */
  const rejectWithoutAccount = (verb: Verb, requester: Requester) => {
    printRefusal(verb.name, 'the user isn’t signed in to an account')
    const refusal = encrypt(responsePassphrase(verb, release), `off<@>${notAllowedCode}`)
    return { ajx: refusal, ajxER: 'vide', ...changeTokens(world, requester) }
  }

  const processRequest = (text: string, host: string): HttpResponse => {
    const [family = '', name = '', _appName, encodedText = ''] = text.split('@')
    // This request only tests the connection, so it has no handler.
    if (name === 'checkConnection') return { datainfo: 'Connection_SR_on<@@>Connection_SQL_on' }
    const route = routes.get(`${family}@${name}`)
    if (!route) return rejectInvalidRequest(JSON.stringify(`${family}@${name}`), 'the platform doesn’t know this verb')

    const { verb } = route
    const { session, values } = readRequest(verb, encodedText)
    const requester = findRequester(world, session.token)
    // The director sees who is online.
    if (requester.user) requester.user.seen = Date.now()
    if (session.token !== undefined && !requester.link) return rejectWithoutAccount(verb, requester)
    // Requests for app updates are exempt: new phones send them before the user has selected a language and a country.
    if (verb.transport.passphrase !== 'update' && !hasKnownLanguageAndCountry(values, world))
      return rejectInvalidRequest(name, 'its language or country is unknown')

    const context: Context = {
      world,
      // The cast is safe: only handlers of public verbs get a requester without an account, and they allow for that.
      requester: requester as Member,
      language: session.language || 'fr',
      host,
      installCode: release.Divor_CodInstallID,
      showMessage,
    }
    const isAllowed = isRequestAllowed(route, context.requester, values, world)
    const response: AnyResponse = isAllowed ? route.handler(values as never, context) : notAllowedResponse
    if (response.code === notAllowedCode) printRefusal(name, 'the user has no right to it')
    return encryptResponse(verb, response, requester)
  }

  return { rejectInvalidRequest, processRequest }
}

/**
 * Lets tests simulate failures. For each verb, the function can return another response. If it returns 'lost', the platform
 * processes the request, but responds with the status 504.
 */
type Trouble = (verb: string) => HttpResponse | 'lost' | undefined

/** `print` writes to the terminal. */
export const createPlatform = (world: World, release: ReleaseSettings, print: (text: string) => void = () => {}) => {
  const messages: string[] = []
  const showMessage = (text: string) => {
    messages.push(text)
    print(text)
  }
  const { rejectInvalidRequest, processRequest } = createRequestProcessor(world, release, print, showMessage)

  /** The names of all received requests, in order. */
  const log: string[] = []
  /** Tests set `trouble` to simulate failures. */
  const state: { trouble?: Trouble } = {}
  const respond = (text: string, host: string) => {
    const [, name = ''] = text.split('@')
    log.push(name)
    const trouble = state.trouble?.(name)
    if (trouble !== undefined && trouble !== 'lost') return trouble
    const response = processRequest(text, host)
    // A lost response: the request was processed, but the app only gets the status of a timeout.
    return trouble === 'lost' ? 504 : response
  }

  /** The latest requests, as encrypted text (`query`), with their responses. */
  const recentResponses: { query: string; response: HttpResponse }[] = []
  const listeners = new Set<() => void>()
  /** Tells the listeners that the world may have changed. Tests call this after they have changed the world directly. */
  const notifyListeners = () => {
    for (const listener of listeners) listener()
  }

  return {
    world,
    release,
    log,
    messages,
    state,
    showMessage,
    findRequester: (token: string) => findRequester(world, token),
    tokens: (requester: Requester) => changeTokens(world, requester),
    notifyListeners,
    /** Calls the listener whenever the world may have changed, until the returned function is called. */
    onChange: (listener: () => void) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    /** Decrypts the query of a request to "Apps.php", and returns the response. */
    receive: (query: string, host: string) => {
      // When the connection breaks, browsers repeat a request by themselves, and the platform must not process it twice. An
      // identical query always comes from the browser, because the app encrypts each attempt differently.
      const repeated = recentResponses.find(recent => recent.query === query)
      if (repeated) return repeated.response
      const text = decrypt(release.passphrases.envelope, query)
      const response =
        text === ERROR_DECRYPTED ? rejectInvalidRequest('A request', 'it can’t be decrypted') : respond(text, host)
      recentResponses.push({ query, response })
      if (recentResponses.length > 100) recentResponses.shift()
      notifyListeners()
      return response
    },
    /** Replaces the world, and clears what the platform remembers of earlier requests. */
    reset: (newWorld: World) => {
      Object.assign(world, newWorld)
      log.length = 0
      messages.length = 0
      recentResponses.length = 0
      state.trouble = undefined
      notifyListeners()
    },
  }
}

export type Platform = ReturnType<typeof createPlatform>
