import { defaultLanguage } from '../constants'

const languageNames: Record<string, string> = {
  ar: 'العربية',
  en: 'English',
  fr: 'Français',
  sp: 'Español',
  amz: 'Amazigh',
}

/** Returns a language's own name, such as "Français", or the code "fr" for a language that the app doesn't know. */
export const languageName = (code: string): string => languageNames[code] ?? defaultLanguage

// Exported under the name that the platform's documentation uses.
export { languageName as Function_Lang_List }
