// Sends a request to one server. Its encrypted text is the whole query and always differs, so no address is used twice.
import { releaseSettings, Url_InstallDivor } from '../constants'
import { defaultIdleTimeoutMs, fetchJson, type SendOptions } from '../device/http'
import { isWebAddress } from '../navigation'
import { persistent } from '../storage/stores'
import { b64_replace_decrypted as decrypt, ERROR_DECRYPTED, encrypted_replace_b64 as encrypt } from '../wire/envelope'

export const serversForInstall = () => Url_InstallDivor

const parseAddresses = (list: string) => (list === ERROR_DECRYPTED ? [] : list.split('<@@>').filter(isWebAddress))

/** The servers of the user's country, stored during the installation; none after an update with another passphrase. */
export const serversForCountry = () => parseAddresses(decrypt(releaseSettings.passphrases.storage, persistent.servers))

export const encryptForStorage = (list: string) => encrypt(releaseSettings.passphrases.storage, list)
export const encryptServerAddresses = (list: string) => encryptForStorage(parseAddresses(list).join('<@@>'))

/** Picks a server at random, to spread the requests. */
export const randomServer = (servers: readonly string[]) => servers[Math.floor(Math.random() * servers.length)] ?? ''

export const requestUrl = (server: string, text: string) =>
  `${server}Apps.php?${encrypt(releaseSettings.passphrases.envelope, text)}`

/** A response as the server sends it: `ajx` is the encrypted content, and `TVG` is one of the change tokens. */
export type RawResponse = Record<string, string>

/** Returns the fields of the response. Throws an error if the response isn't a JSON object, or takes too long. */
export const send = async (servers: readonly string[], text: string, options: SendOptions = {}) => {
  if (!servers.length) throw new Error('no servers')
  const response = await fetchJson(requestUrl(randomServer(servers), text), options)
  if (typeof response !== 'object') throw new Error('no members')
  // Some servers send numbers as JSON numbers, but the phone stores strings.
  return response && Object.fromEntries(Object.entries(response).map(([name, value]) => [name, `${value ?? ''}`]))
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

/** After this time without a response, the connection may be dead, while a new one might get a response at once. */
export const retryDelayMs = 20_000

/**
 * Like `send`, but if there is no response after `retryDelayMs`, also sends the request on new connections until one
 * gets a response. The first connection may only be slow, so it stays open, and the first response counts.
 */
export const sendHedged: typeof send = async (servers, text, { idleTimeoutMs = defaultIdleTimeoutMs } = {}) => {
  const firstResponse = send(servers, text, { idleTimeoutMs })
  if (await settlesWithin(firstResponse, retryDelayMs)) return firstResponse

  const endsAt = performance.now() + idleTimeoutMs - retryDelayMs
  const sendAgain = async () => {
    for (let pauseMs = 1000; ; pauseMs *= 2) {
      const timeLeft = endsAt - performance.now()
      if (timeLeft <= 0) return firstResponse
      try {
        return await send(servers, text, { idleTimeoutMs: timeLeft })
      } catch {
        if (await settlesWithin(firstResponse, pauseMs)) return firstResponse
      }
    }
  }
  // If all connections fail, throws the error of the first one.
  return Promise.any([firstResponse, sendAgain()]).catch(() => firstResponse)
}
