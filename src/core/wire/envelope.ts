// Encrypts and decrypts requests, responses and stored values: AES-256 in CBC mode. As in OpenSSL, the key and the
// initialization vector are derived from the passphrase and a random salt, with one round of MD5.
import { cbc } from '@noble/ciphers/aes.js'
import { md5 } from '@noble/hashes/legacy.js'

export const ERROR_DECRYPTED = 'ERROR_DECRYPTED'

// The functions of the library would add more code to every screen than these lines.
const bytesOf = (text: string) => new TextEncoder().encode(text)
const toHex = (bytes: Uint8Array) => Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
const fromHex = (text: string) => Uint8Array.from(text.match(/../g) ?? [], pair => Number.parseInt(pair, 16))

const deriveKeyAndVector = (passphrase: string, salt: Uint8Array) => {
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

/** Uses the browser's function if there is one. The loop has no callbacks, which would take half a second on old phones. */
const fromBase64 = (text: string) => {
  const { fromBase64: builtIn } = Uint8Array as { fromBase64?: (text: string) => Uint8Array<ArrayBuffer> }
  if (builtIn) return builtIn(text)
  const binary = atob(text)
  const bytes = new Uint8Array(binary.length)
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index)
  return bytes
}

/** Encrypts a text. The result is the Base64 of "encrypted text@1@vector@2@salt". */
export const encrypted_replace_b64 = (passphrase: string, value: string) => {
  const salt = globalThis.crypto.getRandomValues(new Uint8Array(8))
  const { key, iv } = deriveKeyAndVector(passphrase, salt)
  const encrypted = toBase64(cbc(key, iv).encrypt(bytesOf(JSON.stringify(value))))
  return btoa(`${encrypted}@1@${toHex(iv)}@2@${toHex(salt)}`)
}

/** Returns the encrypted text, and the key and the vector that decrypt it. */
const parseEnvelope = (passphrase: string, envelope: string) => {
  const [encrypted = '', rest = ''] = atob(envelope).split('@1@')
  const [, salt = ''] = rest.split('@2@')
  return { ...deriveKeyAndVector(passphrase, fromHex(salt)), encrypted: fromBase64(encrypted) }
}

const parseDecrypted = (decrypted: BufferSource) => {
  const value: unknown = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(decrypted))
  return typeof value === 'string' ? value : ERROR_DECRYPTED
}

/** Decrypts a text. Returns `ERROR_DECRYPTED` if that isn't possible. */
export const b64_replace_decrypted = (passphrase: string, envelope: string): string => {
  try {
    const { key, iv, encrypted } = parseEnvelope(passphrase, envelope)
    return parseDecrypted(cbc(key, iv).decrypt(encrypted))
  } catch {
    return ERROR_DECRYPTED
  }
}

/** For texts of this length or more, the browser's own decryption is faster than the library. */
const longTextLength = 20_000

/** Like `b64_replace_decrypted`, but faster for long texts. Browsers offer their own decryption only over HTTPS. */
export const decryptResponse = async (passphrase: string, envelope: string) => {
  const { subtle } = globalThis.crypto
  if (envelope.length < longTextLength || !subtle) return b64_replace_decrypted(passphrase, envelope)
  try {
    const { key, iv, encrypted } = parseEnvelope(passphrase, envelope)
    const cryptoKey = await subtle.importKey('raw', key, 'AES-CBC', false, ['decrypt'])
    return parseDecrypted(await subtle.decrypt({ name: 'AES-CBC', iv }, cryptoKey, encrypted))
  } catch {
    return ERROR_DECRYPTED
  }
}

/** The result of `Function_checkDataReturn` for data that `b64_replace_decrypted` could not read. */
export const unreadableData = 'off'

export const Function_checkDataReturn = (text: string) => (text === ERROR_DECRYPTED ? unreadableData : 'on')

/** Returns the MD5 hash of a text. The app stores hashes to notice changed settings, and to check a code sent by SMS. */
export const md5Hex = (text: string) => toHex(md5(bytesOf(text)))
