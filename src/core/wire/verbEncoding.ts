// Converts the values of requests and responses to text and back, in the formats that the verbs declare. For example, this
// request lists the trades in the city with the key 1, and the response contains two of them:
//
//   RD3@Apps_DL__BricolageService=BRICOLAGE_list@apps1@token<@>fr<@>install code<@>1
//   on<@>1174<@>y<@>1-electricite<_>Electricity<_>…<__>1-plomberie<_>Plumbing<_>…<@>…
//
// The request begins with its family, its name and the name of the app. The session comes before the values, and both are
// percent-encoded. The response begins with a state and a code.
import { type Fields, text, type ValuesOf } from './codec'
import type { ReleaseSettings } from './releaseSettings'
import { successState } from './responseCodes'
import type { Family } from './transport'
import type { PlainField, ResponseOf, Verb } from './verb'

export const responsePassphrase = (
  { transport }: Verb,
  { Divor_CodInstallID, passphrases }: ReleaseSettings,
): string => (transport.passphrase === 'installCode' ? Divor_CodInstallID : passphrases[transport.passphrase])

export type Session = Record<'token' | 'language' | 'installCode', string>

const wholeSession = ['token', 'language', 'installCode'] as const
/** What each request contains of the session, before its own values. */
export const sessionFields: Record<Family, readonly (keyof Session)[]> = {
  RD: [],
  RD1: wholeSession,
  RD2: wholeSession,
  RD3: wholeSession,
  RDcom: ['token'],
}

/** The third part of every request. */
export const name_apps = 'apps1'

/** Returns the text to encrypt. `values` comes from `encodeRequestValues`. */
export const buildRequestText = (family: Family, name: string, values: string): string =>
  // If a typed text was shortened in the middle of an emoji, `encodeURIComponent` can't encode the remaining half.
  [family, name, name_apps, encodeURIComponent(values.replace(/\p{Surrogate}/gu, ''))].join('@')

export const encodeRequestValues = <V extends Fields>(
  verb: Verb<V>,
  values: ValuesOf<V>,
  session?: Session,
): string => {
  const sessionTexts = session ? sessionFields[verb.family].map(name => text.write(session[name])) : []
  // The same object, typed so that values can be looked up by name.
  const valuesByName: Record<string, unknown> = values
  const fields = Object.entries(verb.requestFields).map(([name, codec]) => ({ codec, value: valuesByName[name] }))
  // Missing values can only be left out at the end, because the servers identify values by their position.
  while (fields.length > 0 && fields.at(-1)?.value === undefined) fields.pop()
  return [...sessionTexts, ...fields.map(({ codec, value }) => codec.write(value))].join('<@>')
}

/** `texts` are in the order of the fields. */
export const readFields = (fields: Fields, texts: unknown[]) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, codec], index) => [name, codec.read(String(texts[index] ?? ''))]),
  )

export const sentNameOf = (name: string, { sentName = name }: PlainField<unknown>): string => sentName

/** `plainTexts` contains the values that weren't encrypted, by name. */
export const decodeResponse = <V extends Verb>(
  verb: V,
  decryptedTexts: string[],
  plainTexts: Record<string, unknown>,
): ResponseOf<V> => {
  // For example, ["on", "1174", …]: the state, the code, and the values. Callers check the state themselves.
  const [, ...valueTexts] = decryptedTexts
  const code = verb.hasCode ? valueTexts.shift() : undefined
  const plainValueTexts = Object.entries(verb.plainFields).map(([name, codec]) => plainTexts[sentNameOf(name, codec)])
  return {
    code: code ?? '',
    ...readFields(verb.responseFields, valueTexts),
    ...readFields(verb.plainFields, plainValueTexts),
  } as ResponseOf<V>
}

/** Only used by the local platform. */
export const encodeResponse = <R extends Fields>(
  verb: Verb<Fields, R>,
  code: string,
  values: Partial<ValuesOf<R>>,
): string => {
  const valuesByName: Record<string, unknown> = values
  const valueTexts = Object.entries(verb.responseFields).map(([name, codec]) =>
    name in valuesByName ? codec.write(valuesByName[name]) : 'vide',
  )
  const codeTexts = verb.hasCode ? [code] : []
  return [successState, ...codeTexts, ...valueTexts].join('<@>')
}
