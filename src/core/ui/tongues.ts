// People write in two scripts, whatever language the app speaks. Who hears it hears each text in a voice that can read it.

const nameThem = () => {
  const { lang } = document.documentElement
  const texts = document.createTreeWalker(document.getElementById('AllPage') as Element, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const { data, parentElement } = texts.currentNode as Text
    const around = parentElement as HTMLElement
    const isArabic = /[ء-ي]/.test(data)
    // A unit or a letter is no reason to change the voice.
    if (isArabic === (around.closest<HTMLElement>('[lang]')?.lang === 'ar') || !/\p{L}{3}/u.test(data)) continue
    around.lang = isArabic ? 'ar' : lang === 'ar' ? 'fr' : lang
  }
}

/** It can wait until the screen stands there. */
export const markTextLanguages = () => {
  // Safari knows no idle moments.
  const changed = () => (window.requestIdleCallback ?? setTimeout)(nameThem)
  new MutationObserver(changed).observe(document.body, { subtree: true, childList: true, characterData: true })
}
