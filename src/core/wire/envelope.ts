// What travels is enciphered with a passphrase in the form that OpenSSL writes: a fresh salt for each text,
// key and vector derived from both by one round of MD5, AES-256 in CBC mode.
import { cbc } from '@noble/ciphers/aes.js'
import { md5 } from '@noble/hashes/legacy.js'

export const ERROR_DECRYPTED = 'ERROR_DECRYPTED'

// The library's own would weigh more on every screen than these lines.
const bytesOf = (text: string) => new TextEncoder().encode(text)
const toHex = (bytes: Uint8Array) => Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
const fromHex = (text: string) => Uint8Array.from(text.match(/../g) ?? [], pair => Number.parseInt(pair, 16))

const keyAndVector = (passphrase: string, salt: Uint8Array) => {
  const secret = [...bytesOf(passphrase), ...salt]
  const derived: number[] = []
  let block: Uint8Array | undefined
  while (derived.length < 48) {
    block = md5(Uint8Array.from([...(block ?? []), ...secret]))
    derived.push(...block)
  }
  return { key: Uint8Array.from(derived.slice(0, 32)), iv: Uint8Array.from(derived.slice(32)) }
}

const toBase64 = (bytes: Uint8Array) => {
  let text = ''
  for (const byte of bytes) text += String.fromCharCode(byte)
  return btoa(text)
}

/** Recent phones do it by themselves. The others in a plain loop: a call for each letter would cost half a second. */
const fromBase64 = (text: string) => {
  const { fromBase64: native } = Uint8Array as { fromBase64?: (text: string) => Uint8Array<ArrayBuffer> }
  if (native) return native(text)
  const letters = atob(text)
  const bytes = new Uint8Array(letters.length)
  for (let at = 0; at < letters.length; at++) bytes[at] = letters.charCodeAt(at)
  return bytes
}

/** The envelope of a text: Base64 of the cipher text, "@1@", the vector, "@2@" and the salt. */
export const encrypted_replace_b64 = (passphrase: string, value: string) => {
  const salt = globalThis.crypto.getRandomValues(new Uint8Array(8))
  const { key, iv } = keyAndVector(passphrase, salt)
  const ct = toBase64(cbc(key, iv).encrypt(bytesOf(JSON.stringify(value))))
  return btoa(`${ct}@1@${toHex(iv)}@2@${toHex(salt)}`)
}

const open = (passphrase: string, envelope: string) => {
  const [ct = '', rest = ''] = atob(envelope).split('@1@')
  const [, salt = ''] = rest.split('@2@')
  return { ...keyAndVector(passphrase, fromHex(salt)), sealed: fromBase64(ct) }
}

const read = (plain: BufferSource) => {
  const value: unknown = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(plain))
  return typeof value === 'string' ? value : ERROR_DECRYPTED
}

/** The text of an envelope, or ERROR_DECRYPTED for whatever can't be turned back into a text. */
export const b64_replace_decrypted = (passphrase: string, envelope: string): string => {
  try {
    const { key, iv, sealed } = open(passphrase, envelope)
    return read(cbc(key, iv).decrypt(sealed))
  } catch {
    return ERROR_DECRYPTED
  }
}

/** From here on the phone's own cipher is quicker than the script's, which begins slowly on each screen. */
const long = 20_000

/** The same for a reply. A page that didn't come by a safe connection has no cipher of the phone's. */
export const decryptResponse = async (passphrase: string, envelope: string) => {
  const { subtle } = globalThis.crypto
  if (envelope.length < long || !subtle) return b64_replace_decrypted(passphrase, envelope)
  try {
    const { key, iv, sealed } = open(passphrase, envelope)
    const cryptoKey = await subtle.importKey('raw', key, 'AES-CBC', false, ['decrypt'])
    return read(await subtle.decrypt({ name: 'AES-CBC', iv }, cryptoKey, sealed))
  } catch {
    return ERROR_DECRYPTED
  }
}

/** The result of `Function_checkDataReturn` for data that `b64_replace_decrypted` could not read. */
export const unreadableData = 'off'

export const Function_checkDataReturn = (text: string) => (text === ERROR_DECRYPTED ? unreadableData : 'on')

/** The digest that the app keeps of a server's settings, to see whether they changed. */
export const md5Hex = (text: string) => toHex(md5(bytesOf(text)))
