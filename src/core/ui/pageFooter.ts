import { html, nothing, type TemplateResult } from 'lit-html'
import { withElement } from './withElement'

const trackFooterHeight = (element: Element) => {
  const footer = element as HTMLElement
  const onResize = () => {
    // If the footer is too tall to stay at the bottom of the screen, the style sheet leaves it at the end of the page.
    footer.style.setProperty('--height', `${footer.clientHeight}px`)
    // There, it may be out of view, although the user is typing in it or has just tapped its button.
    const hasFocus = footer.matches(':focus-within')
    if (hasFocus) requestAnimationFrame(() => footer.scrollIntoView({ block: 'nearest' }))
  }
  new ResizeObserver(onResize).observe(footer)
}

/** Stays at the bottom of the screen, usually with the main button, such as "Save". */
export const pageFooter = (content: unknown, { id }: { id?: string } = {}): TemplateResult =>
  html`<footer id=${id ?? nothing} class="foot" ${withElement(trackFooterHeight)}>${content}</footer>`
