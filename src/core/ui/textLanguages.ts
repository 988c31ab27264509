// Tells screen readers the language of each text, so that they read it with the right voice. The app's language isn't
// enough, because users can write in Arabic or Latin script in any language of the app.

const markForeignTexts = () => {
  const appLanguage = document.documentElement.lang
  // In the Arabic app, texts in Latin script count as French.
  const languageOfLatinTexts = appLanguage === 'ar' ? 'fr' : appLanguage
  const texts = document.createTreeWalker(document.getElementById('AllPage') as Element, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const { data, parentElement } = texts.currentNode as Text
    const element = parentElement as HTMLElement
    // Screen readers needn't change the voice for numbers, units or single letters.
    const hasWord = /\p{L}{3}/u.test(data)
    if (!hasWord) continue
    const isArabic = /[ء-ي]/.test(data)
    const isMarkedAsArabic = element.closest<HTMLElement>('[lang]')?.lang === 'ar'
    // Only change elements whose language doesn't match the script of their text.
    if (isArabic !== isMarkedAsArabic) element.lang = isArabic ? 'ar' : languageOfLatinTexts
  }
}

export const keepLangAttributesUpdated = (): void => {
  // Wait until the browser is idle, so that the screen appears first. Safari has no `requestIdleCallback`.
  const markWhenIdle = () => (window.requestIdleCallback ?? setTimeout)(markForeignTexts)
  new MutationObserver(markWhenIdle).observe(document.body, { subtree: true, childList: true, characterData: true })
}
