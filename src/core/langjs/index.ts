// The texts in the person's language, loaded anew by every screen.
import { Divor_lang } from '../constants'
import { persistent } from '../storage/stores'

/** As many texts as stated: an index beyond them does not compile. */
export type Texts<Length extends number, List extends string[] = []> = List['length'] extends Length
  ? readonly [...List]
  : Texts<Length, [...List, string]>

/** The same texts as the packs write them, each behind its index. */
export type Numbered<Length extends number> = Record<Exclude<keyof Texts<Length>, keyof string[]>, string>

export let Lang_txt_G = [] as unknown as Texts<238>
export let Lang_txt = [] as unknown as Texts<473>
export let langCC: Readonly<Record<string, string>> = {}
export let txt_sex_arry = [] as unknown as Texts<4>
export let txt_Months_arry = [] as unknown as Texts<14>
export let txt_Days_arry = [] as unknown as Texts<9>
let codeErrors: Readonly<Record<string, string>> = {}

const languages = { ar: 'العربية', en: 'English', fr: 'Français', sp: 'Español', amz: 'Amazigh' }

const packs = {
  fr: { general: () => import('./fr/General'), feature: () => import('./fr/lang') },
  ar: { general: () => import('./ar/General'), feature: () => import('./ar/lang') },
  en: { general: () => import('./en/General'), feature: () => import('./en/lang') },
}

const find = <T>(table: Readonly<Record<string, T>>, key: string) =>
  Object.hasOwn(table, key) ? table[key] : undefined

export const Function_Lang_CODEERROR = (code: string) => find(codeErrors, code) ?? codeErrors.other ?? ''

export const Function_Lang_sex = (code: string) => txt_sex_arry[['M', 'F', 'O'].indexOf(code)] ?? ''

export const Function_Lang_List = (code: string) => find(languages, code) ?? Divor_lang

/** A language without a pack reads French. */
const inLanguage = <T>(words: Record<keyof typeof packs, T>, code: string) => find(words, code) ?? words[Divor_lang]

/** The person's own among the few words that the tables lack. */
export const ownWords = <T>(words: Record<keyof typeof packs, T>) => inLanguage(words, persistent.LSL_CG_lang)

export const loadTexts = async (code: string, tables: 'none' | 'general' | 'both') => {
  if (tables === 'none') return
  const pack = inLanguage(packs, code)
  const [general, feature] = await Promise.all([pack.general(), tables === 'both' ? pack.feature() : undefined])
  ;({ txt_sex_arry, txt_Months_arry, txt_Days_arry, codeErrors } = general)
  Lang_txt_G = Object.values(general.Lang_txt_G) as unknown as typeof Lang_txt_G
  if (!feature) return
  langCC = feature.langCC
  Lang_txt = Object.values(feature.Lang_txt) as unknown as typeof Lang_txt
}
