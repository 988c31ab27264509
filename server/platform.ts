// The local platform stands in for the application servers, so that the app runs on one machine. It keeps its own data (the
// "world"). Like the real servers, it checks the session and the rights for every request that isn't public.
import { type Fields, safeDecodeUri, type ValuesOf } from '../src/core/wire/codec'
import { decrypt, ERROR_DECRYPTED, encrypt } from '../src/core/wire/envelope'
import { setValidScreenNames } from '../src/core/wire/knownScreens'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import { invalidRequestCode, notAllowedCode, successCode } from '../src/core/wire/responseCodes'
import { screenNames } from '../src/core/wire/screenNames'
import type { Verb } from '../src/core/wire/verb'
import {
  encodeResponse,
  readFields,
  responsePassphrase,
  sentNameOf,
  sessionFields,
} from '../src/core/wire/verbEncoding'
import { type AnyResponse, notAllowedResponse, publicAccess, type Route, routes } from './handlers'
import { changeTokens, findRequester, isMember, type Requester } from './requesters'
import type { World } from './world'
// These files are only imported because they register handlers.
import './answers/accounts'
import './answers/ads'
import './answers/advertisements'
import './answers/appointments'
import './answers/bookings'
import './answers/deviceUsers'
import './answers/director'
import './answers/guide'
import './answers/home'
import './answers/install'
import './answers/laboratories'
import './answers/catalogues'
import './answers/notifications'
import './answers/orders'
import './answers/patients'
import './answers/reviews'
import './answers/settings'
import './answers/signIn'
import './answers/store'
import './answers/suppliers'
import './answers/trades'
import './answers/unions'

setValidScreenNames(screenNames)

/** Splits an address at its first question mark. The query of a request is its encrypted text. */
export const splitAddress = (address: string): { path: string; query: string } => {
  const [path = ''] = address.split('?')
  return { path, query: address.slice(path.length + 1) }
}

interface Environment {
  world: World
  release: ReleaseSettings
  /** Writes to the terminal. */
  print: (text: string) => void
  /** Also writes to the terminal, but a real platform would send this message by SMS or e-mail, or to its staff. */
  showMessage: (text: string) => void
}

// In each response, `ajx` is the encrypted content and `ajxER` an error. "vide" stands for none.
type JsonResponse = Record<string, string>
/** Tests simulate failures with a number, which is an HTTP status. */
type ResponseOrStatus = JsonResponse | number

/** `print` writes to the terminal. */
export const createPlatform = (world: World, release: ReleaseSettings, print: (text: string) => void = () => {}) => {
  /** The latest requests, as encrypted text (`query`), with their responses. */
  const recentResponses: { query: string; response: ResponseOrStatus }[] = []
  /** Responds to a request to "Apps.php" with this query. */
  const receive = (query: string, host: string): ResponseOrStatus => {
    // When the connection breaks, browsers repeat a request by themselves, and the platform must not process it twice. An
    // identical query always comes from the browser, because the app encrypts each attempt differently.
    const repeated = recentResponses.find(recent => recent.query === query)
    if (repeated) return repeated.response
    const response = respond(query, host)
    recentResponses.push({ query, response })
    if (recentResponses.length > 100) recentResponses.shift()
    notifyListeners()
    return response
  }

  const respond = (query: string, host: string): ResponseOrStatus => {
    const text = decrypt(release.passphrases.envelope, query)
    if (text === ERROR_DECRYPTED) return rejectInvalidRequest(environment, 'A request', 'it can’t be decrypted')
    const [, name = ''] = text.split('@')
    log.push(name)
    const trouble = state.trouble?.(name)
    if (trouble !== undefined && trouble !== 'lost') return trouble
    const response = answerRequest(environment, text, host)
    return trouble === 'lost' ? 504 : response
  }

  const showMessage = (text: string) => {
    messages.push(text)
    print(text)
  }
  const environment: Environment = { world, release, print, showMessage }

  // ---- Changes of the world ----

  const listeners = new Set<() => void>()
  /** Tells the listeners that the world may have changed. Tests call this after they have changed the world directly. */
  const notifyListeners = () => {
    for (const listener of listeners) listener()
  }
  /** Calls the listener whenever the world may have changed, until the returned function is called. */
  const onChange = (listener: () => void) => {
    listeners.add(listener)
    return () => listeners.delete(listener)
  }

  // ---- Only for tests ----

  /** The names of all received requests, in order. */
  const log: string[] = []
  /** Everything that `showMessage` has shown, such as verification codes. */
  const messages: string[] = []
  /** `trouble` can replace the response to a verb. If it returns 'lost', the request is processed, but the app gets a 504. */
  const state: { trouble?: (verb: string) => ResponseOrStatus | 'lost' | undefined } = {}
  /** Replaces the world, and clears what the platform remembers of earlier requests. */
  const reset = (newWorld: World) => {
    Object.assign(world, newWorld)
    log.length = 0
    messages.length = 0
    recentResponses.length = 0
    state.trouble = undefined
    notifyListeners()
  }

  return { world, release, receive, onChange, notifyListeners, log, messages, state, reset }
}

export type Platform = ReturnType<typeof createPlatform>

// ---- Answering a request ----

/** `text` is the decrypted request, and `host` the name by which the app reached the platform. */
const answerRequest = (environment: Environment, text: string, host: string): JsonResponse => {
  const { world, release, showMessage } = environment
  const [family = '', name = '', _appName, encodedText = ''] = text.split('@')
  // This request only tests the connection, so it has no handler.
  if (name === 'checkConnection') return { datainfo: 'Connection_SR_on<@@>Connection_SQL_on' }
  const route = routes.get(`${family}@${name}`)
  if (!route)
    return rejectInvalidRequest(environment, JSON.stringify(`${family}@${name}`), 'the platform doesn’t know this verb')

  const { session, values } = readRequest(route.verb, encodedText)
  const requester = findRequester(world, session.token)
  // The director sees who is online.
  if (requester.user) requester.user.seen = Date.now()
  if (session.token !== undefined && !requester.link) return rejectWithoutAccount(environment, route.verb, requester)
  const language = session.language || 'fr'
  const context = { world, requester, language, host, installCode: release.Divor_CodInstallID, showMessage }
  const isAllowed = isRequestAllowed(route, requester, values, world)
  const response = isAllowed ? route.handler(values, context) : notAllowedResponse
  if (response.code === notAllowedCode) printRefusal(environment, name, 'the user has no right to it')
  return encryptResponse(environment, route.verb, requester, response)
}

/** Some requests, such as the sign-in, have no session. */
const readRequest = ({ family, requestFields }: Verb, encodedText: string) => {
  const texts = safeDecodeUri(encodedText).split('<@>')
  const session = Object.fromEntries(sessionFields[family].map(name => [name, texts.shift()]))
  return { session, values: readFields(requestFields, texts) }
}

export const isRequestAllowed = (
  { verb, accessRule, guestsMayWrite }: Route,
  requester: Requester,
  values: ValuesOf<Fields>,
  world: World,
): boolean => {
  if (accessRule === publicAccess) return true
  if (!isMember(requester)) return false
  if (requester.isGuest && verb.writes && !guestsMayWrite) return false
  return accessRule(requester, values, world)
}

const encryptResponse = (
  { world, release }: Environment,
  verb: Verb,
  requester: Requester,
  { code = successCode, ...values }: AnyResponse,
): JsonResponse => {
  const plainFields = Object.entries(verb.plainFields).map(([name, codec]) => [
    sentNameOf(name, codec),
    name in values ? codec.write(values[name]) : 'vide',
  ])
  return {
    ajx: encrypt(responsePassphrase(verb, release), encodeResponse(verb, code, values)),
    ajxER: 'vide',
    ...changeTokens(world, requester),
    ...Object.fromEntries(plainFields),
  }
}

// ---- Refusing a request ----

/** Shows why a request was refused. The browser's tools can't show it, because the response is encrypted. */
const printRefusal = ({ print }: Environment, verb: string, reason: string) => print(`${verb} was refused: ${reason}.`)

const rejectInvalidRequest = (environment: Environment, verb: string, reason: string): JsonResponse => {
  printRefusal(environment, verb, reason)
  return { ajx: 'vide', ajxER: encrypt(environment.release.passphrases.error, `ER<@>${invalidRequestCode}`) }
}

const rejectWithoutAccount = (environment: Environment, verb: Verb, requester: Requester): JsonResponse => {
  printRefusal(environment, verb.name, 'the user isn’t signed in to an account')
  const content = encrypt(responsePassphrase(verb, environment.release), `off<@>${notAllowedCode}`)
  // The change tokens make the app sign in again. Without them, it would repeat the request forever.
  return { ajx: content, ajxER: 'vide', ...changeTokens(environment.world, requester) }
}
