// Sends requests to the servers. The URL contains the encrypted request. Encryption gives a different result each time,
// so the browser never has an old response for the same URL in its cache.
import { releaseSettings } from '../constants'
import { defaultIdleTimeoutMs, fetchJson, type SendOptions } from '../device/http'
import { isWebAddress } from '../formats/isWebAddress'
import { persistent } from '../storage/stores'
import { decrypt, ERROR_DECRYPTED, encrypt } from '../wire/envelope'

const parseAddresses = (list: string) => (list === ERROR_DECRYPTED ? [] : list.split('<@@>').filter(isWebAddress))

/**
 * Returns the servers of the user's country, which the installation has stored. The list is empty if an update of the
 * app has changed the passphrase, because the stored addresses can no longer be decrypted.
 */
export const currentCountryServerUrls = (): string[] =>
  parseAddresses(decrypt(releaseSettings.passphrases.storage, persistent.servers))

/** For real-time servers, whose addresses don't begin with "https://". */
export const encryptServerList = (list: string): string => encrypt(releaseSettings.passphrases.storage, list)
/** For all other servers. Leaves out everything that isn't a web address, such as "javascript:…". */
export const encryptWebAddresses = (list: string): string => encryptServerList(parseAddresses(list).join('<@@>'))

/** Returns a random server, to distribute the load. */
export const randomServer = (servers: readonly string[]): string =>
  servers[Math.floor(Math.random() * servers.length)] ?? ''

export const buildRequestUrl = (server: string, requestText: string): string =>
  `${server}Apps.php?${encrypt(releaseSettings.passphrases.envelope, requestText)}`

/** A response as the server sends it. `ajx` is the encrypted content, and fields such as `TVG` are change tokens. */
export type RawResponse = Record<string, string>

/** Returns the fields of a response as strings. Some servers send numbers, or `null` if there are no fields. */
const toRawResponse = (json: unknown): RawResponse => {
  const response = json === null ? {} : json
  if (typeof response !== 'object') throw new Error('not a JSON object')
  return Object.fromEntries(Object.entries(response).map(([name, value]) => [name, `${value ?? ''}`]))
}

/** Throws an error if no response arrives in time. */
export const sendToRandomServer = async (
  servers: readonly string[],
  text: string,
  options: SendOptions = {},
): Promise<RawResponse> => {
  if (!servers.length) throw new Error('no servers')
  return toRawResponse(await fetchJson(buildRequestUrl(randomServer(servers), text), options))
}

// ---- Slow connections ----
// Mobile connections can be dead without an error, while a new one would get a response at once. So a request for data is
// sent several times, and the first response counts:
//
//   at once             on the first connection
//   after 20 seconds    on a new connection, and again after each failure
//   after a minute      all connections end without a response

/** After this time without a response, a request can be sent again. */
export const slowResponseMs = 20_000

const settlesWithin = (promise: Promise<unknown>, maxTimeMs: number) => {
  const onSettled = () => true
  const timeout = new Promise<boolean>(resolve => setTimeout(() => resolve(false), maxTimeMs))
  return Promise.race([promise.then(onSettled, onSettled), timeout])
}

/** Gives up after `maxTimeMs`, or when the first connection has ended, whose response or error then counts. */
const sendOnNewConnections = async (
  servers: readonly string[],
  text: string,
  maxTimeMs: number,
  firstResponse: Promise<RawResponse>,
) => {
  const endsAt = performance.now() + maxTimeMs
  const timeLeftMs = () => endsAt - performance.now()
  // Pause after each failure: for a second at first, and then twice as long each time.
  for (let pauseMs = 1000; timeLeftMs() > 0; pauseMs *= 2) {
    try {
      return await sendToRandomServer(servers, text, { idleTimeoutMs: timeLeftMs() })
    } catch {
      const hasFirstConnectionEnded = await settlesWithin(firstResponse, pauseMs)
      if (hasFirstConnectionEnded) break
    }
  }
  throw new Error('no response')
}

export const sendAndRepeatIfSlow: typeof sendToRandomServer = async (
  servers,
  text,
  { idleTimeoutMs = defaultIdleTimeoutMs } = {},
) => {
  const firstResponse = sendToRandomServer(servers, text, { idleTimeoutMs })
  if (await settlesWithin(firstResponse, slowResponseMs)) return firstResponse
  // The first connection stays open in the meantime, because its response may still arrive.
  const laterResponse = sendOnNewConnections(servers, text, idleTimeoutMs - slowResponseMs, firstResponse)
  try {
    return await Promise.any([firstResponse, laterResponse])
  } catch {
    // All connections have failed. This throws the error of the first one.
    return firstResponse
  }
}
