// Tells screen readers the language of each text, so that they read it with the right voice. The app's language isn't
// enough, because users write in Arabic or Latin script whatever language they have selected.

/** Sets the `lang` attribute of elements whose text is in another script than the texts around it. */
const markForeignTexts = () => {
  const appLanguage = document.documentElement.lang
  // In the Arabic app, texts in Latin script are usually French.
  const latinLanguage = appLanguage === 'ar' ? 'fr' : appLanguage
  const texts = document.createTreeWalker(document.getElementById('AllPage') as Element, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const { data, parentElement } = texts.currentNode as Text
    const element = parentElement as HTMLElement
    // For numbers, units and single letters, screen readers needn't change the voice.
    const hasWord = /\p{L}{3}/u.test(data)
    if (!hasWord) continue
    const isArabic = /[ء-ي]/.test(data)
    const isMarkedAsArabic = element.closest<HTMLElement>('[lang]')?.lang === 'ar'
    // Only the script matters: a Latin text can already be marked as English in the French app, and stays so.
    const isMarkedWrongly = isArabic !== isMarkedAsArabic
    if (isMarkedWrongly) element.lang = isArabic ? 'ar' : latinLanguage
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
