export type Language = 'fr' | 'ar' | 'en'
export type Translations<Text = string> = Record<Language, Text>

/** Returns the French text for an unknown language. */
export const pickTranslation = <Text>(texts: Translations<Text>, language: string): Text =>
  texts[language as Language] ?? texts.fr
