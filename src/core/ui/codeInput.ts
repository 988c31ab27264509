import { html, nothing, type TemplateResult } from 'lit-html'
import { extractDigits } from '../formats/strings'
import { note, noteId } from './field'
import { uiText } from './texts/uiTexts'
import { withElement } from './withElement'

interface CodeInputOptions {
  id: string
  length: number
  onInput?: (code: string) => void
  onComplete?: (code: string) => void
  /** Shows dots instead of the digits. */
  secret?: boolean
  /**
   * Displayed below the code. While there is an error, each render clears a complete code, so that the user can type it
   * again.
   */
  error?: unknown
  /** Only read by screen readers. */
  label?: string
  /** `off` for a code that the user invents. The app then keeps it until it is saved, like other unsaved input. */
  autocomplete?: 'one-time-code' | 'off'
}

const fillBoxes = (input: HTMLInputElement, secret: boolean) => {
  const code = extractDigits(input.value)
  const boxes = input.parentElement?.querySelectorAll('span') ?? []
  const markedIndex = Math.min(code.length, boxes.length - 1)
  boxes.forEach((box, index) => {
    const digit = code[index] ?? ''
    box.textContent = secret ? '' : digit
    box.classList.toggle('dotted', secret && digit !== '')
    box.classList.toggle('next', index === markedIndex)
  })
}

/** A single invisible input covers the boxes, so that the phone can fill in a code that it has received. */
export const codeInput = ({
  id,
  length,
  onInput,
  onComplete,
  secret = false,
  error,
  label,
  autocomplete = 'one-time-code',
}: CodeInputOptions): TemplateResult => {
  const handleInput = (event: Event) => {
    const input = event.target as HTMLInputElement
    const code = extractDigits(input.value).slice(0, length)
    const isComplete = code.length === length
    // Don't change the text while the keyboard is composing, because it would then insert the earlier digits again. A
    // complete code can be changed, because no more digits follow.
    const isComposing = (event as InputEvent).isComposing
    if (isComplete || !isComposing) input.value = code
    fillBoxes(input, secret)
    onInput?.(code)
    if (isComplete) onComplete?.(code)
  }
  /** Makes the next digit go into the marked box, whichever box the user has tapped. */
  const moveCaretToEnd = ({ target }: Event) => (target as HTMLInputElement).setSelectionRange(length, length)
  const onEachRender = (element: Element) => {
    const input = element as HTMLInputElement
    const isRejected = error && input.value.length === length
    if (isRejected) input.value = ''
    fillBoxes(input, secret)
  }
  return html`
    <div class="code">
      <div class="code_boxes">
        <input id=${id} type=${secret ? 'password' : 'text'} inputmode="numeric" pattern="[0-9]*" autocomplete=${autocomplete}
          dir="ltr" aria-label=${label ?? uiText('code')} aria-invalid=${error ? 'true' : nothing}
          aria-describedby=${error ? noteId(id) : nothing} @input=${handleInput} @click=${moveCaretToEnd} ${withElement(onEachRender)}>
        ${Array.from({ length }, (_, index) => html`<span class=${index ? '' : 'next'} aria-hidden="true"></span>`)}
      </div>
      ${note(id, undefined, error)}
    </div>`
}
