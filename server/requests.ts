// Answers a request in the format of the real servers: finds out who sent it, checks whether they may send it, calls the
// handler, and encrypts the response.
import { type Fields, safeDecodeUri, type ValuesOf } from '../src/core/wire/codec'
import { encrypt } from '../src/core/wire/envelope'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import { invalidRequestCode, notAllowedCode, successCode } from '../src/core/wire/responseCodes'
import type { Verb } from '../src/core/wire/verb'
import {
  encodeResponse,
  readFields,
  responsePassphrase,
  sentNameOf,
  sessionFields,
} from '../src/core/wire/verbEncoding'
import { type AnyResponse, type Context, isRequestAllowed, notAllowedResponse, routes } from './handlers'
import { changeTokens, findRequester, type Requester } from './requesters'
import type { World } from './world'

/** Splits an address at its first question mark. */
export const splitAddress = (address: string): { path: string; query: string } => {
  const [path = ''] = address.split('?')
  return { path, query: address.slice(path.length + 1) }
}

export type JsonResponse = Record<string, string>

/** What the platform provides to answer requests. */
interface Environment extends Pick<Context, 'world' | 'showMessage'> {
  release: ReleaseSettings
  /** Writes to the terminal. */
  print: (text: string) => void
}

/** Shows why a request was refused. The browser's tools can't show it, because the response is encrypted. */
const printRefusal = ({ print }: Environment, verb: string, reason: string) => print(`${verb} was refused: ${reason}.`)

// In each response, `ajx` is the encrypted content and `ajxER` an error. "vide" stands for none.

export const rejectInvalidRequest = (environment: Environment, verb: string, reason: string): JsonResponse => {
  printRefusal(environment, verb, reason)
  return { ajx: 'vide', ajxER: encrypt(environment.release.passphrases.error, `ER<@>${invalidRequestCode}`) }
}

/** Some requests, such as the sign-in, have no session. */
const readRequest = ({ family, requestFields }: Verb, encodedText: string) => {
  const texts = safeDecodeUri(encodedText).split('<@>')
  const session = Object.fromEntries(sessionFields[family].map(name => [name, texts.shift()]))
  return { session, values: readFields(requestFields, texts) }
}

/** Real servers depend on both values, so the local platform checks them. Requests without these fields are allowed. */
const hasKnownLanguageAndCountry = ({ language = 'fr', country }: ValuesOf<Fields>, { countries }: World) =>
  ['fr', 'ar', 'en'].includes(language) && (country === undefined || countries.some(known => known.country === country))

const rejectWithoutAccount = (environment: Environment, verb: Verb, requester: Requester): JsonResponse => {
  printRefusal(environment, verb.name, 'the user isn’t signed in to an account')
  const content = encrypt(responsePassphrase(verb, environment.release), `off<@>${notAllowedCode}`)
  // The change tokens make the app sign in again. Without them, it would repeat the request forever.
  return { ajx: content, ajxER: 'vide', ...changeTokens(environment.world, requester) }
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

/** `text` is the decrypted request, and `host` the name by which the app reached the platform. */
export const answerRequest = (environment: Environment, text: string, host: string): JsonResponse => {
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
  // Requests for app updates are exempt: new phones send them before the user has selected a language and a country.
  if (route.verb.transport.passphrase !== 'update' && !hasKnownLanguageAndCountry(values, world))
    return rejectInvalidRequest(environment, name, 'its language or country is unknown')

  const language = session.language || 'fr'
  const context = { world, requester, language, host, installCode: release.Divor_CodInstallID, showMessage }
  const isAllowed = isRequestAllowed(route, requester, values, world)
  const response = isAllowed ? route.handler(values, context) : notAllowedResponse
  if (response.code === notAllowedCode) printRefusal(environment, name, 'the user has no right to it')
  return encryptResponse(environment, route.verb, requester, response)
}
