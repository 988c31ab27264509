// Tells screen readers the language of each text, so that they read it with the right voice. The app's language isn't
// enough, because users write in Arabic or Latin script whatever language they have selected.

/** Texts without a word are numbers, units or single letters. For these, screen readers needn't change the voice. */
const hasWord = (text: string) => /\p{L}{3}/u.test(text)

/**
 * Corrects the language of a text if its script shows that the language is wrong: Arabic script that isn't marked as
 * Arabic, or Latin script that is. Texts in Latin script then get the app's language, or French in the Arabic app.
 */
const markForeignTexts = () => {
  const appLanguage = document.documentElement.lang
  const languageOfLatinTexts = appLanguage === 'ar' ? 'fr' : appLanguage
  const texts = document.createTreeWalker(document.getElementById('AllPage') as Element, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const { data, parentElement } = texts.currentNode as Text
    const element = parentElement as HTMLElement
    if (!hasWord(data)) continue
    const isArabic = /[ء-ي]/.test(data)
    const isMarkedAsArabic = element.closest<HTMLElement>('[lang]')?.lang === 'ar'
    if (isArabic !== isMarkedAsArabic) element.lang = isArabic ? 'ar' : languageOfLatinTexts
  }
}

/**
 * Marks the language of texts whenever they change. Waits until the browser is idle, so that the screen appears first.
 */
export const keepLangAttributesUpdated = (): void => {
  // Safari has no `requestIdleCallback`.
  const markWhenIdle = () => (window.requestIdleCallback ?? setTimeout)(markForeignTexts)
  new MutationObserver(markWhenIdle).observe(document.body, { subtree: true, childList: true, characterData: true })
}
