// Text fields. They keep the user's input when the screen is redrawn.
import { html, noChange, nothing, type TemplateResult } from 'lit-html'
import { Directive, directive, type PropertyPart } from 'lit-html/directive.js'
import { toLatinDigits } from '../formats/strings'
import { icon } from './icon'
import type { IconName } from './icons'
import { liveText } from './screenReaders'

export interface FieldOptions {
  /** Has to be unique on the screen, because unsaved input is stored under this id. */
  id: string
  label: unknown
  /** The displayed text. Without `onInput`, this is only the initial text, and the field keeps what the user types. */
  value?: string
  /** Called with each change of the text. The screen then displays `value`, which can be a corrected text. */
  onInput?: (text: string) => void
  type?: 'text' | 'email' | 'search' | 'tel'
  /** For numbers, `onInput` receives Latin digits, even if the user types Arabic ones. */
  inputmode?: 'decimal' | 'email' | 'numeric' | 'tel' | 'url'
  /**
   * The maximum length of the text. Keep it short: a whole form is sent as a URL of at most 8 kB, which has room for
   * about 800 Arabic letters. Ignored for numbers, so that users can paste them with spaces and brackets.
   */
  maxlength?: number
  multiline?: boolean
  placeholder?: string
  /** Displayed below the field. */
  hint?: unknown
  icon?: IconName
  autocomplete?: string
  dir?: 'ltr'
  readonly?: boolean
  hidden?: boolean
}

export const field = (options: FieldOptions): TemplateResult => {
  const { id, label, hint, hidden = false } = options
  return html`
    <div class="field" ?hidden=${hidden}>
      <label for=${id}>${label}</label>
      <div class="field_box">${options.icon && icon(options.icon)} ${textControl(options)}</div>
      ${hint ? html`<p class="field_hint" id="${id}_hint" ${liveText()}>${hint}</p>` : nothing}
    </div>`
}

const textControl = (options: FieldOptions) => {
  const { id, value = '', onInput, type = 'text', inputmode = nothing, placeholder = nothing } = options
  const { autocomplete = 'off', dir = 'auto', readonly = false } = options
  const isNumber = inputmode === 'decimal' || inputmode === 'numeric' || inputmode === 'tel'
  const maxlength = isNumber ? nothing : (options.maxlength ?? nothing)
  const describedBy = options.hint ? `${id}_hint` : nothing
  // lit-html doesn't set the same initial text again, so the field keeps what the user has typed.
  const text = onInput ? correctedText(value) : value
  const handleInput = (event: Event) => {
    const input = event.target as HTMLInputElement
    // The property is missing in `compositionend` events, because the word is complete by then.
    composingInput = (event as InputEvent).isComposing ? input : undefined
    onInput?.(isNumber ? toLatinDigits(input.value) : input.value)
  }
  if (options.multiline)
    return html`<textarea id=${id} rows="4" dir=${dir} .value=${text} placeholder=${placeholder} maxlength=${maxlength}
        aria-describedby=${describedBy} ?readonly=${readonly} @input=${handleInput} @compositionend=${handleInput}></textarea>`
  return html`<input id=${id} type=${type} dir=${dir} .value=${text} placeholder=${placeholder} maxlength=${maxlength}
        inputmode=${inputmode} autocomplete=${autocomplete}
        aria-describedby=${describedBy} ?readonly=${readonly} @input=${handleInput} @compositionend=${handleInput}>`
}

// ---- Correcting the text while the user types ----

/** The field in which the keyboard is composing a word from several key presses. */
let composingInput: HTMLInputElement | undefined

class CorrectedText extends Directive {
  render(text: string): unknown {
    return text
  }

  override update({ element }: PropertyPart, [text]: [string]) {
    const input = element as HTMLInputElement
    const { value: typed, selectionEnd: cursor } = input
    // If the text changed while a word is being composed, the keyboard would repeat the earlier letters.
    if (text === typed || input === composingInput) return noChange
    input.value = text
    // The browser has moved the cursor to the end, so move it back to where the user is typing.
    if (cursor !== null && cursor < typed.length) {
      const isSameBeforeCursor = text.startsWith(typed.slice(0, cursor))
      const newCursor = isSameBeforeCursor ? cursor : text.length - (typed.length - cursor)
      input.setSelectionRange(newCursor, newCursor)
    }
    return noChange
  }
}

const correctedText = directive(CorrectedText)
