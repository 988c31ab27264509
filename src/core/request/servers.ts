// One message to one server: the envelope is the whole query, and every address is used once.
import { releaseSettings, Url_InstallDivor } from '../constants'
import { defaultIdleTimeout, fetchJson, type SendOptions } from '../device/http'
import { isWebAddress } from '../navigation'
import { persistent } from '../storage/stores'
import { b64_replace_decrypted, ERROR_DECRYPTED, encrypted_replace_b64 } from '../wire/envelope'

export const serversForInstall = () => Url_InstallDivor

const addresses = (list: string) => (list === ERROR_DECRYPTED ? [] : list.split('<@@>').filter(isWebAddress))

/** The servers of the person's country, as the rules step stored them; none after an update to another passphrase. */
export const serversForCountry = () =>
  addresses(b64_replace_decrypted(releaseSettings.passphrases.storage, persistent.servers))

export const encryptForStorage = (list: string) => encrypted_replace_b64(releaseSettings.passphrases.storage, list)
export const encryptServerAddresses = (list: string) => encryptForStorage(addresses(list).join('<@@>'))

/** Requests are spread over the servers by chance. */
export const randomServer = (servers: readonly string[]) => servers[Math.floor(Math.random() * servers.length)] ?? ''

export const requestUrl = (server: string, text: string) =>
  `${server}Apps.php?${encrypted_replace_b64(releaseSettings.passphrases.envelope, text)}`

/** The members of the reply; fails when the server doesn't answer in JSON, or falls silent. */
export const send = async (servers: readonly string[], text: string, how: SendOptions = {}) => {
  if (!servers.length) throw new Error('no servers')
  const members = await fetchJson(requestUrl(randomServer(servers), text), how)
  if (typeof members !== 'object') throw new Error('no members')
  // Some servers write a number as such, and the phone keeps texts.
  return members && Object.fromEntries(Object.entries(members).map(([name, value]) => [name, `${value ?? ''}`]))
}

/** A connection that has brought no answer by then can be dead, while a new one is answered at once. */
export const retryDelay = 20_000

/**
 * Then it leaves anew for the rest of the time, and again whenever that breaks off, each time after a longer pause. But it
 * may be the server that is slow: the first answer counts.
 */
export const sendHedged: typeof send = async (servers, text, { idleTimeout = defaultIdleTimeout } = {}) => {
  const first = send(servers, text, { idleTimeout })
  /** Whatever ends the first connection ends the waiting, too. */
  const wait = (time: number) => Promise.race([first, new Promise<undefined>(end => setTimeout(end, time))])
  if ((await wait(retryDelay)) !== undefined) return first
  const end = performance.now() + idleTimeout - retryDelay
  const sendAnew = async (pause: number): typeof first => {
    const left = end - performance.now()
    if (left <= 0) return first
    return send(servers, text, { idleTimeout: left }).catch(async () =>
      (await wait(pause)) === undefined ? sendAnew(2 * pause) : first,
    )
  }
  return Promise.any([first, sendAnew(1000)]).catch(() => first)
}
