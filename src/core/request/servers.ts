// Sends requests to the servers. The URL contains the encrypted request. Encryption gives a different result each time,
// so the browser never has an old response for the same URL in its cache.
import { releaseSettings } from '../constants'
import { fetchJson } from '../device/http'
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
export const sendToRandomServer = async (servers: readonly string[], text: string): Promise<RawResponse> => {
  if (!servers.length) throw new Error('no servers')
  return toRawResponse(await fetchJson(buildRequestUrl(randomServer(servers), text)))
}
