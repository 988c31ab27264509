// Asks the platform as the app does, without a phone.
import type { Platform } from '../server/platform'
import { b64_replace_decrypted, encrypted_replace_b64 } from '../src/core/wire/envelope'
import type { Fields, ValuesOf } from '../src/core/wire/forms'
import { type Outcome, readReply, requestText, type Verb, writeValues } from '../src/core/wire/verb'

export const request = <V extends Fields, R extends Fields, P extends Fields>(
  platform: Platform,
  verb: Verb<V, R, P>,
  values: ValuesOf<V>,
  token = '',
): Outcome<R, P> => {
  const { passphrases, Divor_CodInstallID: install } = platform.release
  const text = requestText(verb.family, verb.name, writeValues(verb, values, { token, language: 'fr', install }))
  const reply = platform.receive(encrypted_replace_b64(passphrases.envelope, text), 'localhost')
  if (typeof reply === 'number') throw new Error(`${verb.name} was answered with ${reply}.`)
  return readReply(verb, b64_replace_decrypted(install, reply.ajx ?? '').split('<@>'), reply)
}
