// A field for a PIN or another code of several digits.
import { html, nothing, type TemplateResult } from 'lit-html'
import { Directive, directive, type ElementPart } from 'lit-html/directive.js'
import { extractDigits } from '../formats/strings'
import { liveText } from './screenReaders'
import { uiText } from './texts/uiTexts'

interface CodeInputOptions {
  id: string
  length: number
  onInput?: (code: string) => void
  onComplete?: (code: string) => void
  /** Shows dots instead of the digits. */
  secret?: boolean
  /** Displayed below the code, which is cleared, so that the user can type it again. */
  error?: unknown
  /** Only read by screen readers. */
  label?: string
  /** `off` for a code that the user invents. The app then keeps it until it is saved, like other unsaved input. */
  autocomplete?: 'one-time-code' | 'off'
}

/** A single invisible input covers the boxes, so that the phone can fill in a code that it has received. */
export const codeInput = (options: CodeInputOptions): TemplateResult => {
  const { id, length, secret = false, error, label = uiText('code'), autocomplete = 'one-time-code' } = options
  const handleInput = (event: Event) => {
    const input = event.target as HTMLInputElement
    const code = extractDigits(input.value).slice(0, length)
    const isComplete = code.length === length
    // If the text changed while the keyboard is composing it, the keyboard would repeat the earlier digits. No more digits
    // follow a complete code.
    if (isComplete || !(event as InputEvent).isComposing) input.value = code
    fillBoxes(input, code)
    options.onInput?.(code)
    if (isComplete) options.onComplete?.(code)
  }
  /** Makes the next digit go into the marked box, whichever box the user has tapped. */
  const moveCursorToEnd = ({ target }: Event) => (target as HTMLInputElement).setSelectionRange(length, length)
  return html`
    <div class="code">
      <div class="code_boxes">
        <input id=${id} type=${secret ? 'password' : 'text'} inputmode="numeric" autocomplete=${autocomplete} dir="ltr"
          aria-label=${label} aria-invalid=${error ? 'true' : nothing} aria-describedby=${error ? `${id}_error` : nothing}
          @input=${handleInput} @click=${moveCursorToEnd} ${clearWrongCode(Boolean(error), length)}>
        ${Array.from({ length }, (_, index) => html`<span class=${index ? '' : 'next'} aria-hidden="true"></span>`)}
      </div>
      ${error ? html`<p class="code_error" id="${id}_error" ${liveText()}>${error}</p>` : nothing}
    </div>`
}

/** Shows the digits, and marks the box for the next one. */
const fillBoxes = (input: HTMLInputElement, code: string) => {
  const boxes = (input.parentElement as Element).querySelectorAll('span')
  boxes.forEach((box, index) => {
    const digit = code[index] ?? ''
    box.textContent = input.type === 'password' && digit ? '•' : digit
    box.className = index === Math.min(code.length, boxes.length - 1) ? 'next' : ''
  })
}

/** The error remains while the user types the code again, so clear only a complete code. */
const clearWrongCode = directive(
  class extends Directive {
    render(_isWrong: boolean, _length: number): unknown {
      return nothing
    }

    override update({ element }: ElementPart, [isWrong, length]: [boolean, number]) {
      const input = element as HTMLInputElement
      if (!isWrong || input.value.length < length) return
      input.value = ''
      fillBoxes(input, '')
    }
  },
)
