// The local platform stands in for the application servers, so that the app runs on one machine. It keeps its own data (the
// "world"). Like the real servers, it checks the session and the rights for every request that isn't public.
import { decrypt, ERROR_DECRYPTED } from '../src/core/wire/envelope'
import { setValidScreenNames } from '../src/core/wire/knownScreens'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import { screenNames } from '../src/core/wire/screenNames'
import { answerRequest, type JsonResponse, rejectInvalidRequest } from './requests'
import type { World } from './world'

setValidScreenNames(screenNames)

/** A number is an HTTP status. */
type ResponseOrStatus = JsonResponse | number

/**
 * Lets tests simulate failures. For each verb, the function can return another response. If it returns 'lost', the platform
 * processes the request, but responds with the status 504.
 */
type Trouble = (verb: string) => ResponseOrStatus | 'lost' | undefined

/** `print` writes to the terminal. */
export const createPlatform = (world: World, release: ReleaseSettings, print: (text: string) => void = () => {}) => {
  /** Everything that `showMessage` has shown, such as verification codes. */
  const messages: string[] = []
  const showMessage = (text: string) => {
    messages.push(text)
    print(text)
  }

  /** The names of all received requests, in order. */
  const log: string[] = []
  /** Tests set `trouble` to simulate failures. */
  const state: { trouble?: Trouble } = {}

  const respond = (query: string, host: string): ResponseOrStatus => {
    const environment = { world, release, print, showMessage }
    const text = decrypt(release.passphrases.envelope, query)
    if (text === ERROR_DECRYPTED) return rejectInvalidRequest(environment, 'A request', 'it can’t be decrypted')
    const [, name = ''] = text.split('@')
    log.push(name)
    const trouble = state.trouble?.(name)
    if (trouble !== undefined && trouble !== 'lost') return trouble
    const response = answerRequest(environment, text, host)
    return trouble === 'lost' ? 504 : response
  }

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

  /** Replaces the world, and clears what the platform remembers of earlier requests. */
  const reset = (newWorld: World) => {
    Object.assign(world, newWorld)
    log.length = 0
    messages.length = 0
    recentResponses.length = 0
    state.trouble = undefined
    notifyListeners()
  }

  return { world, release, log, messages, state, showMessage, receive, onChange, notifyListeners, reset }
}

export type Platform = ReturnType<typeof createPlatform>
