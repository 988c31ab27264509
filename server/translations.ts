// Texts in the languages of the app.

export type Translations = Record<'fr' | 'ar' | 'en', string>

/** Returns the text in the given language. Unknown languages get the French text. */
export const pickTranslation = (texts: Translations, language: string): string =>
  texts[language as keyof Translations] ?? texts.fr
