// Starts the platform without a browser, and sends requests to it directly, in the same format as the app.
import { readFileSync } from 'node:fs'
import { createPlatform, type Platform } from '../server/platform'
import { sampleWorld } from '../server/world'
import type { Fields, ValuesOf } from '../src/core/wire/codec'
import { decrypt, encrypt } from '../src/core/wire/envelope'
import type { Verb, VerbResponse } from '../src/core/wire/verb'
import {
  buildRequestText,
  decodeResponse,
  encodeRequestValues,
  responsePassphrase,
} from '../src/core/wire/verbEncoding'

/** `print` receives what the platform would print in the terminal. */
export const startPlatform = (print?: (text: string) => void): Platform =>
  createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')), print)

/** Signs a user in to one of their accounts, and returns the session's token. */
export const openSession = ({ world }: Platform, userId: string, accountId: string): string => {
  const link = world.links.find(({ user, account }) => user === userId && account === accountId)!
  const token = `${userId} ${accountId}`
  world.users.find(({ id }) => id === userId)!.sessions.push({ token, device: token, link: link.id, notifiedUpTo: 0 })
  return token
}

/** Returns the query of a request, which follows "Apps.php?" in its URL. */
export const queryString = <V extends Fields>(
  { release }: Platform,
  verb: Verb<V>,
  values: ValuesOf<V>,
  token = '',
) => {
  const session = { token, language: 'fr', installCode: release.Divor_CodInstallID }
  const text = buildRequestText(verb.family, verb.name, encodeRequestValues(verb, values, session))
  return encrypt(release.passphrases.envelope, text)
}

/** Sends a request and returns its decrypted response. Throws if the platform responds with an HTTP error. */
export const request = <V extends Fields, R extends Fields, P extends Fields>(
  platform: Platform,
  verb: Verb<V, R, P>,
  values: ValuesOf<V>,
  token?: string,
): VerbResponse<R, P> => {
  const reply = platform.receive(queryString(platform, verb, values, token), 'localhost')
  if (typeof reply === 'number') throw new Error(`${verb.name} was answered with ${reply}.`)
  const payload = decrypt(responsePassphrase(verb, platform.release), reply.ajx ?? '')
  return decodeResponse(verb, payload.split('<@>'), reply)
}
