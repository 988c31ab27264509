// The texts in the person's language, loaded anew by every screen.
import { Divor_lang } from '../constants'
import { persistent } from '../storage/stores'
import type { Lang_txt_G as general } from './en/General'
import type { Lang_txt as feature } from './en/lang'

/** As many texts as stated: an index beyond them does not compile. */
export type Texts<Length extends number, List extends string[] = []> = List['length'] extends Length
  ? readonly [...List]
  : Texts<Length, [...List, string]>

/** The same texts as the packs write them, each behind its index. */
export type Numbered<Length extends number> = Record<Exclude<keyof Texts<Length>, keyof string[]>, string>

/** An editor shows the English words wherever a text is used. */
type InEnglish<Table, List extends readonly string[]> = {
  readonly [At in keyof List]: At extends `${infer Index extends keyof Table & number}` ? Table[Index] : never
}

export let Lang_txt_G = [] as unknown as InEnglish<typeof general, Texts<238>>
export let Lang_txt = [] as unknown as InEnglish<typeof feature, Texts<473>>
/** What kinds of accounts are called in short; `wire/kindWords` has them in full. */
export let langCC: Readonly<Record<string, string>> = {}
export let txt_sex_arry = [] as unknown as Texts<4>
export let txt_Months_arry = [] as unknown as Texts<14>
export let txt_Days_arry = [] as unknown as Texts<9>

const languages = { ar: 'العربية', en: 'English', fr: 'Français', sp: 'Español', amz: 'Amazigh' }

const packs = {
  fr: { general: () => import('./fr/General'), feature: () => import('./fr/lang'), codes: () => import('./fr/codes') },
  ar: { general: () => import('./ar/General'), feature: () => import('./ar/lang'), codes: () => import('./ar/codes') },
  en: { general: () => import('./en/General'), feature: () => import('./en/lang'), codes: () => import('./en/codes') },
}

/** What a language says that is only begun. */
type Begun<Pack> = { [Table in keyof Pack]?: Partial<Pack[Table]> }

/** Languages that don't say everything yet read French for the rest: `es: { general: () => import('./es/General') }`. */
export const begun: Record<
  string,
  {
    general?: () => Promise<Begun<typeof import('./fr/General')>>
    feature?: () => Promise<Begun<typeof import('./fr/lang')>>
    codes?: () => Promise<Begun<typeof import('./fr/codes')>>
  }
> = {}

export const find = <T>(table: Readonly<Record<string, T>>, key: string) =>
  Object.hasOwn(table, key) ? table[key] : undefined

export const Function_Lang_sex = (code: string) => txt_sex_arry[['M', 'F', 'O'].indexOf(code)] ?? ''

export const Function_Lang_List = (code: string) => find(languages, code) ?? Divor_lang

/** Each language of a pack has its words; one that is only begun may have them. */
type Words<T> = Record<keyof typeof packs, T> & Readonly<Record<string, T>>

/** A language without a pack reads French. */
const inLanguage = <T>(words: Words<T>, code: string) => find(words, code) ?? words[Divor_lang]

/** The person's own among the few words that the tables lack. */
export const ownWords = <T>(words: Words<T>) => inLanguage(words, persistent.LSL_CG_lang)

const whole = async <Pack extends object>(all: () => Promise<Pack>, own?: () => Promise<Begun<Pack>>) => {
  const pack = await all()
  if (!own) return pack
  const said = Object.entries(await own()).map(([table, texts]) => [
    table,
    Array.isArray(texts) ? texts : Object.assign({}, pack[table as keyof Pack], texts),
  ])
  return { ...pack, ...Object.fromEntries(said) } as Pack
}

export const loadTexts = async (code: string, tables: 'none' | 'general' | 'both') => {
  if (tables === 'none') return
  const pack = inLanguage(packs, code)
  const more = find(begun, code)
  const [general, feature] = await Promise.all([
    whole(pack.general, more?.general),
    tables === 'both' ? whole(pack.feature, more?.feature) : undefined,
  ])
  ;({ txt_sex_arry, txt_Months_arry, txt_Days_arry } = general)
  Lang_txt_G = Object.values(general.Lang_txt_G) as unknown as typeof Lang_txt_G
  if (!feature) return
  langCC = feature.langCC
  Lang_txt = Object.values(feature.Lang_txt) as unknown as typeof Lang_txt
}

/** Few screens say what a reply code means: see `codes.ts`. */
export const loadCodes = async (code: string) => {
  const { codeErrors } = await whole(inLanguage(packs, code).codes, find(begun, code)?.codes)
  return codeErrors
}
