export type Translations = Record<'fr' | 'ar' | 'en', string>

export const pickTranslation = (texts: Translations, language: string): string =>
  texts[language as keyof Translations] ?? texts.fr
