// The texts in the person's language, loaded anew by every screen.
import { Divor_lang } from '../constants'
import { persistent } from '../storage/stores'
import type { Lang_txt_G as general } from './en/General'
import type { Lang_txt as feature } from './en/lang'

/** As many texts as stated: an index beyond them does not compile. */
export type TextTuple<Length extends number, List extends string[] = []> = List['length'] extends Length
  ? readonly [...List]
  : TextTuple<Length, [...List, string]>

/** The same texts as the packs write them, each behind its index. */
export type TextsByIndex<Length extends number> = Record<Exclude<keyof TextTuple<Length>, keyof string[]>, string>

/** Gives each text its English words as its type, so that an editor shows them for a constant that holds it. */
type InEnglish<Table, List extends readonly string[]> = {
  readonly [At in keyof List]: At extends `${infer Index extends keyof Table & number}` ? Table[Index] : never
}

export let Lang_txt_G = [] as unknown as InEnglish<typeof general, TextTuple<238>>
export let Lang_txt = [] as unknown as InEnglish<typeof feature, TextTuple<473>>
/** What kinds of accounts are called in short; `wire/kindWords` has them in full. */
export let langCC: Readonly<Record<string, string>> = {}
export let txt_sex_arry = [] as unknown as TextTuple<4>
export let txt_Months_arry = [] as unknown as TextTuple<14>
export let txt_Days_arry = [] as unknown as TextTuple<9>

const languages = { ar: 'العربية', en: 'English', fr: 'Français', sp: 'Español', amz: 'Amazigh' }

const packs = {
  fr: { general: () => import('./fr/General'), feature: () => import('./fr/lang'), codes: () => import('./fr/codes') },
  ar: { general: () => import('./ar/General'), feature: () => import('./ar/lang'), codes: () => import('./ar/codes') },
  en: { general: () => import('./en/General'), feature: () => import('./en/lang'), codes: () => import('./en/codes') },
}

export const lookUp = <T>(table: Readonly<Record<string, T>>, key: string) =>
  Object.hasOwn(table, key) ? table[key] : undefined

export const Function_Lang_sex = (code: string) => txt_sex_arry[['M', 'F', 'O'].indexOf(code)] ?? ''

export const Function_Lang_List = (code: string) => lookUp(languages, code) ?? Divor_lang

type Words<T> = Record<keyof typeof packs, T>

/** A language without a pack reads French. */
const inLanguage = <T>(words: Words<T>, code: string) => lookUp(words, code) ?? words[Divor_lang]

/** The person's own among the few words that the tables lack. */
export const localized = <T>(words: Words<T>) => inLanguage(words, persistent.language)

export const loadTexts = async (code: string, tables: 'none' | 'general' | 'both') => {
  if (tables === 'none') return
  const pack = inLanguage(packs, code)
  const [general, feature] = await Promise.all([pack.general(), tables === 'both' ? pack.feature() : undefined])
  ;({ txt_sex_arry, txt_Months_arry, txt_Days_arry } = general)
  Lang_txt_G = Object.values(general.Lang_txt_G) as unknown as typeof Lang_txt_G
  if (!feature) return
  langCC = feature.langCC
  Lang_txt = Object.values(feature.Lang_txt) as unknown as typeof Lang_txt
}

/** Few screens say what a reply code means: see `codes.ts`. */
export const loadErrorMessages = async (code: string) => (await inLanguage(packs, code).codes()).errorMessages
