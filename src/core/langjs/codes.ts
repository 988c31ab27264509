// Describes response codes in the user's language. The descriptions load together with this module, before the screen
// starts.
import { localized } from '.'

const { errorMessages } = await localized({
  fr: () => import('./fr/codes'),
  ar: () => import('./ar/codes'),
  en: () => import('./en/codes'),
})()

/** Returns the description of a response code in the user's language, or a general description for unknown codes. */
export const messageForCode = (code: string): string => errorMessages[code] ?? errorMessages.other ?? ''

// Exported under the name that the platform's documentation uses.
export { messageForCode as Function_Lang_CODEERROR }
