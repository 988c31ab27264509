// Encrypts and decrypts requests, responses and stored values with AES-256 in CBC mode. As in OpenSSL, the key and the
// initialization vector are derived from a passphrase and a random salt, with one round of MD5. The servers rely on this format. Its
// envelopes also contain the vector, which the app derives instead.
import { cbc } from '@noble/ciphers/aes.js'
import { md5 } from '@noble/hashes/legacy.js'

export const ERROR_DECRYPTED = 'ERROR_DECRYPTED'

// Written by hand, because the encryption library's converters would add more code to every screen.
const bytesOf = (text: string) => new TextEncoder().encode(text)
const toHex = (bytes: Uint8Array) => Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
const fromHex = (text: string) => Uint8Array.from(text.match(/../g) ?? [], pair => Number.parseInt(pair, 16))

const deriveKeyAndVector = (passphrase: string, salt: Uint8Array) => {
  const secret = [...bytesOf(passphrase), ...salt]
  // Each hash has 16 bytes. The key needs 32, and the initialization vector 16.
  const first = md5(Uint8Array.from(secret))
  const second = md5(Uint8Array.from([...first, ...secret]))
  const third = md5(Uint8Array.from([...second, ...secret]))
  return { key: Uint8Array.from([...first, ...second]), iv: Uint8Array.from(third) }
}

const toBase64 = (bytes: Uint8Array) => {
  let text = ''
  for (const byte of bytes) text += String.fromCharCode(byte)
  return btoa(text)
}

const fromBase64 = (text: string) => {
  // Only newer browsers can decode Base64 themselves.
  const browserDecoder = Uint8Array as { fromBase64?: (text: string) => Uint8Array<ArrayBuffer> }
  if (browserDecoder.fromBase64) return browserDecoder.fromBase64(text)
  const binary = atob(text)
  const bytes = new Uint8Array(binary.length)
  // A plain loop, because `Uint8Array.from` can take half a second on old phones.
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index)
  return bytes
}

/** Returns an envelope in Base64: "encrypted text@1@vector@2@salt". */
export const encrypt = (passphrase: string, value: string): string => {
  const salt = globalThis.crypto.getRandomValues(new Uint8Array(8))
  const { key, iv } = deriveKeyAndVector(passphrase, salt)
  const encrypted = toBase64(cbc(key, iv).encrypt(bytesOf(JSON.stringify(value))))
  return btoa(`${encrypted}@1@${toHex(iv)}@2@${toHex(salt)}`)
}

const parseEnvelope = (passphrase: string, envelope: string) => {
  const [encrypted = '', rest = ''] = atob(envelope).split('@1@')
  const [, salt = ''] = rest.split('@2@')
  return { ...deriveKeyAndVector(passphrase, fromHex(salt)), encrypted: fromBase64(encrypted) }
}

const parseDecrypted = (decrypted: BufferSource) => {
  const value: unknown = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(decrypted))
  return typeof value === 'string' ? value : ERROR_DECRYPTED
}

/** Returns `ERROR_DECRYPTED` if the passphrase is wrong or the envelope is damaged. */
export const decrypt = (passphrase: string, envelope: string): string => {
  try {
    const { key, iv, encrypted } = parseEnvelope(passphrase, envelope)
    return parseDecrypted(cbc(key, iv).decrypt(encrypted))
  } catch {
    return ERROR_DECRYPTED
  }
}

/** Like `decrypt`, but faster for long texts. */
export const decryptResponse = async (passphrase: string, envelope: string): Promise<string> => {
  // The browser's own decryption, which is only available on secure connections. The library is faster for short texts.
  const { subtle } = globalThis.crypto
  if (envelope.length < 20_000 || !subtle) return decrypt(passphrase, envelope)
  try {
    const { key, iv, encrypted } = parseEnvelope(passphrase, envelope)
    const cryptoKey = await subtle.importKey('raw', key, 'AES-CBC', false, ['decrypt'])
    return parseDecrypted(await subtle.decrypt({ name: 'AES-CBC', iv }, cryptoKey, encrypted))
  } catch {
    return ERROR_DECRYPTED
  }
}

/** Returns "off" if `decrypt` couldn't read the data. */
const checkDecryption = (text: string) => (text === ERROR_DECRYPTED ? 'off' : 'on')

/** The app uses such hashes to notice changed settings, and to check a code sent by SMS. */
export const md5Hex = (text: string): string => toHex(md5(bytesOf(text)))

// Exported under the names that the platform's documentation uses.
export {
  checkDecryption as Function_checkDataReturn,
  decrypt as b64_replace_decrypted,
  encrypt as encrypted_replace_b64,
}
