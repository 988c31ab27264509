// Tells screen readers the language of each text, so that they read it with the right voice. The app's language isn't
// enough, because users can write in Arabic or Latin script in any language of the app.

/** Whether a text contains a word. Screen readers needn't change the voice for numbers, units or single letters. */
const hasWord = (text: string) => /\p{L}{3}/u.test(text)

/** Sets the language of each text by its script, so that screen readers use the right voice. */
const markForeignTexts = () => {
  const appLanguage = document.documentElement.lang
  // In the Arabic app, texts in Latin script count as French.
  const languageOfLatinTexts = appLanguage === 'ar' ? 'fr' : appLanguage
  const texts = document.createTreeWalker(document.getElementById('AllPage') as Element, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const { data, parentElement } = texts.currentNode as Text
    const element = parentElement as HTMLElement
    if (!hasWord(data)) continue
    const isArabic = /[ء-ي]/.test(data)
    const isMarkedAsArabic = element.closest<HTMLElement>('[lang]')?.lang === 'ar'
    // Only change elements whose language doesn't match the script of their text.
    if (isArabic !== isMarkedAsArabic) element.lang = isArabic ? 'ar' : languageOfLatinTexts
  }
}

/**
 * Updates the `lang` attributes whenever texts change. Waits until the browser is idle, so that the screen appears
 * first.
 */
export const keepLangAttributesUpdated = (): void => {
  // Safari has no `requestIdleCallback`.
  const markWhenIdle = () => (window.requestIdleCallback ?? setTimeout)(markForeignTexts)
  new MutationObserver(markWhenIdle).observe(document.body, { subtree: true, childList: true, characterData: true })
}
