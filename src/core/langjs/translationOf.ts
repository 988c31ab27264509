/** Makes the French and Arabic texts have the same numbers as the English ones: none missing, and none too many. */
export type TranslationOf<EnglishTexts> = { readonly [Index in keyof EnglishTexts]: string }
