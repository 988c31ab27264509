// Sends a request to one server. Its encrypted text is the whole query and always differs, so no address is used twice.
import { releaseSettings, Url_InstallDivor } from '../constants'
import { defaultIdleTimeoutMs, fetchJson, type SendOptions } from '../device/http'
import { isWebAddress } from '../navigation'
import { persistent } from '../storage/stores'
import { b64_replace_decrypted as decrypt, ERROR_DECRYPTED, encrypted_replace_b64 as encrypt } from '../wire/envelope'

/** Returns the install servers, which are built into the app. */
export const installationServerUrls = (): readonly string[] => Url_InstallDivor

const parseAddresses = (list: string) => (list === ERROR_DECRYPTED ? [] : list.split('<@@>').filter(isWebAddress))

/**
 * Returns the servers of the user's country, which were stored during the installation. Returns none if an update of
 * the app has changed the passphrase, because the stored addresses can't be decrypted then.
 */
export const currentCountryServerUrls = (): string[] =>
  parseAddresses(decrypt(releaseSettings.passphrases.storage, persistent.servers))

export const encryptServerList = (list: string): string => encrypt(releaseSettings.passphrases.storage, list)
export const encryptServerAddresses = (list: string): string => encryptServerList(parseAddresses(list).join('<@@>'))

/** Picks a server at random, to spread the requests. */
export const randomServer = (servers: readonly string[]): string =>
  servers[Math.floor(Math.random() * servers.length)] ?? ''

/** Returns the address of a request. The encrypted text is its whole query. */
export const buildRequestUrl = (server: string, requestText: string): string =>
  `${server}Apps.php?${encrypt(releaseSettings.passphrases.envelope, requestText)}`

/** A response as the server sends it: `ajx` is the encrypted content, and `TVG` is one of the change tokens. */
export type RawResponse = Record<string, string>

/**
 * Sends a request to one of these servers, and returns the fields of the response, or null if the server responds with
 * `null`. Throws an error if there is no response in time, or if it isn't a JSON object.
 */
export const sendToRandomServer = async (
  servers: readonly string[],
  text: string,
  options: SendOptions = {},
): Promise<RawResponse | null> => {
  if (!servers.length) throw new Error('no servers')
  const response = await fetchJson(buildRequestUrl(randomServer(servers), text), options)
  if (response === null) return null
  if (typeof response !== 'object') throw new Error('not a JSON object')
  // Some servers send numbers as JSON numbers, but the phone stores strings.
  const fields = Object.entries(response).map(([name, value]) => [name, `${value ?? ''}`])
  return Object.fromEntries(fields) as RawResponse
}

/** Returns true as soon as the promise settles, successfully or not, or false after `timeoutMs`. */
const settlesWithin = (promise: Promise<unknown>, timeoutMs: number) => {
  const settled = promise.then(
    () => true,
    () => true,
  )
  const timeout = new Promise<boolean>(resolve => setTimeout(resolve, timeoutMs, false))
  return Promise.race([settled, timeout])
}

/**
 * If there is no response after this time, a request can be sent again on a new connection. Mobile connections can be
 * dead without an error, while a new one would get a response at once.
 */
export const slowResponseMs = 20_000

/**
 * Sends a request again, each time on a new connection and after a longer pause, until there is a response. Gives up
 * when the time is over, or when the first connection has ended. Then its result counts: `firstResponse`.
 */
const sendOnNewConnections = async (
  servers: readonly string[],
  text: string,
  maxTimeMs: number,
  firstResponse: Promise<RawResponse | null>,
) => {
  const endsAt = performance.now() + maxTimeMs
  let timeLeftMs = maxTimeMs
  for (let pauseMs = 1000; timeLeftMs > 0; pauseMs *= 2) {
    try {
      return await sendToRandomServer(servers, text, { idleTimeoutMs: timeLeftMs })
    } catch {
      // Waits before the next attempt, unless the first connection ends.
      const hasFirstEnded = await settlesWithin(firstResponse, pauseMs)
      if (hasFirstEnded) break
    }
    timeLeftMs = endsAt - performance.now()
  }
  return firstResponse
}

/**
 * Sends a request like `sendToRandomServer`. If there is no response after 20 seconds, also sends it on new
 * connections, because the first one may be dead. The first one stays open, because it may just be slow. The response
 * that arrives first counts.
 */
export const sendAndRepeatIfSlow: typeof sendToRandomServer = async (
  servers,
  text,
  { idleTimeoutMs = defaultIdleTimeoutMs } = {},
) => {
  const firstResponse = sendToRandomServer(servers, text, { idleTimeoutMs })
  const hasEndedInTime = await settlesWithin(firstResponse, slowResponseMs)
  if (hasEndedInTime) return firstResponse
  const laterResponse = sendOnNewConnections(servers, text, idleTimeoutMs - slowResponseMs, firstResponse)
  // If all connections fail, throws the error of the first one.
  return Promise.any([firstResponse, laterResponse]).catch(() => firstResponse)
}
