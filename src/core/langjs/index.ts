// The texts in the user's language, which nearly all screens load when they start. Each text has a number, and most have
// a name for it in `txt.ts` or `txtG.ts`: `Lang_txt[txt.store]` is text 3 of the shell's screens, for example, and
// `Lang_txt_G[txtG.save]` is one of the general texts.
import { defaultLanguage } from '../constants'
import { persistent } from '../storage/stores'
import type { Lang_txt_G as englishGeneral } from './en/General'
import type { Lang_txt as englishShell } from './en/lang'
import type * as txt from './txt'
import type * as txtG from './txtG'

/** Only the texts with a name, because the build leaves out all others. Code editors show the English text as the type. */
type NamedTexts<EnglishTexts, Names> = Readonly<Pick<EnglishTexts, Extract<keyof EnglishTexts, Names[keyof Names]>>>

// ---- Empty until `loadTexts` has finished ----

/** The general texts, which nearly all screens need. */
export let Lang_txt_G = {} as NamedTexts<typeof englishGeneral, typeof txtG>
/** The texts of the screens in the shell. */
export let Lang_txt = {} as NamedTexts<typeof englishShell, typeof txt>
/** The short labels for the kinds of accounts. The servers send the full ones. */
export let accountKindNames: Readonly<Record<string, string>> = {}
/** In the order of the codes M, F and O. */
let sexLabels: readonly string[] = []
/** Begins with an empty name, so that January is number 1. */
export let monthNames: readonly string[] = []
/** Begins with an empty name, so that Sunday is number 1. */
let weekdayNames: readonly string[] = []

const textFiles = {
  fr: { general: () => import('./fr/General'), shell: () => import('./fr/lang') },
  ar: { general: () => import('./ar/General'), shell: () => import('./ar/lang') },
  en: { general: () => import('./en/General'), shell: () => import('./en/lang') },
}

type ByLanguage<T> = Record<keyof typeof textFiles, T>

/** Returns the value for a language, or the French value if the language isn't supported. */
const forLanguage = <T>(values: ByLanguage<T>, language: string) =>
  values[language as keyof typeof values] ?? values[defaultLanguage]

/** Returns the value for the user's language. Used for texts that are declared next to the code that needs them. */
export const localized = <T>(values: ByLanguage<T>) => forLanguage(values, persistent.language)

/**
 * Which texts a screen waits for when it starts:
 * - `none`: nothing, for screens that need none of these texts.
 * - `general`: the texts that nearly all screens need, such as `Lang_txt_G` and the names of the months.
 * - `all`: also the many texts of the screens in the shell: `Lang_txt`, and the names of the kinds of accounts.
 */
export type TextGroup = 'none' | 'general' | 'all'

/** Sets the variables that this file exports. */
export const loadTexts = async (language: string, textGroup: TextGroup): Promise<void> => {
  if (textGroup === 'none') return
  const files = forLanguage(textFiles, language)
  const [general, shell] = await Promise.all([files.general(), textGroup === 'all' ? files.shell() : undefined])
  Lang_txt_G = general.Lang_txt_G as typeof Lang_txt_G
  sexLabels = general.txt_sex_arry
  monthNames = general.txt_Months_arry
  weekdayNames = general.txt_Days_arry
  if (!shell) return
  Lang_txt = shell.Lang_txt as typeof Lang_txt
  accountKindNames = shell.langCC
}

/** Returns "Male", "Female" or "Other" in the user's language for the codes M, F and O. */
export const sexLabel = (code: string): string => sexLabels[['M', 'F', 'O'].indexOf(code)] ?? ''

/** `day` is 0 for Sunday. */
export const weekdayName = (day: number) => weekdayNames[day + 1]
/** The order in which screens list the days of a week. */
export const daysFromMonday = [1, 2, 3, 4, 5, 6, 0]

// Exported under the names that the platform's documentation uses.
export {
  accountKindNames as langCC,
  monthNames as txt_Months_arry,
  sexLabel as Function_Lang_sex,
  sexLabels as txt_sex_arry,
  weekdayNames as txt_Days_arry,
}
