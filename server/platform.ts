// The local platform stands in for the application servers, so that the app runs on one machine. It keeps its own data (the
// "world"). Like the real servers, it checks the session and the rights for every request that isn't public.
import { type Fields, safeDecodeUri, type ValuesOf } from '../src/core/wire/codec'
import { decrypt, ERROR_DECRYPTED, encrypt } from '../src/core/wire/envelope'
import { setValidScreenNames } from '../src/core/wire/knownScreens'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import { invalidRequestCode, notAllowedCode, successCode } from '../src/core/wire/responseCodes'
import { screenNames } from '../src/core/wire/screenNames'
import {
  encodeResponse,
  readFields,
  responsePassphrase,
  sentNameOf,
  sessionFields,
  type Verb,
} from '../src/core/wire/verb'
import {
  type AnyResponse,
  type Context,
  isRequestAllowed,
  type Member,
  notAllowedResponse,
  type Requester,
  routes,
} from './handlers'
import { guestId, isActive } from './people'
import type { World } from './world'

setValidScreenNames(screenNames)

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
      sentNameOf(name, codec),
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
