import { nothing } from 'lit-html'
import { Directive, directive, type ElementPart } from 'lit-html/directive.js'

type ElementCallback = (element: Element) => void

/**
 * Passes an element to a function: `<p ${withElement(callback)}>`. Calls the function before a new element is inserted
 * into the page, and again whenever a different function is passed.
 */
export const withElement = directive(
  // Used instead of lit-html's `ref`, which is larger because it also reports removed elements.
  class extends Directive {
    private lastCallback?: ElementCallback

    override render(_callback: ElementCallback): unknown {
      return nothing
    }

    override update({ element }: ElementPart, [callback]: [ElementCallback]) {
      if (callback !== this.lastCallback) callback(element)
      this.lastCallback = callback
      return nothing
    }
  },
)
