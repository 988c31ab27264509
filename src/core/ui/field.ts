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
  type?: 'text' | 'password' | 'email' | 'tel' | 'url' | 'number' | 'date' | 'time' | 'search'
  placeholder?: string
  inputmode?: 'text' | 'numeric' | 'decimal' | 'tel' | 'email' | 'url' | 'search' | 'none'
  /**
   * The maximum length of the text. Keep it short: a whole form is sent as a URL of at most 8 kB, which has room for
   * about 800 Arabic letters. Ignored for numbers, so that users can paste them with spaces and brackets.
   */
  maxlength?: number
  autocomplete?: string
  /** Displayed below the field. Can also be a warning that doesn't keep the user from saving. */
  hint?: unknown
  /** Replaces the hint, and marks the field as invalid. */
  error?: unknown
  onInput?: (value: string, input: HTMLInputElement) => void
  multiline?: boolean
  icon?: IconName
  dir?: 'ltr' | 'rtl' | 'auto'
  readonly?: boolean
  disabled?: boolean
  hidden?: boolean
}

// ---- Correcting the text while the user types ----

// Without `valueKeepingCaret`, the browser would move the caret to the end whenever the screen corrects the typed text. In
// these examples, "|" is the caret, and the screen removes the letter:
//
//   12|3a   becomes 12|3    the text before the caret is the same, so the caret keeps its distance from the beginning
//   12a|34  becomes 12|34   otherwise, it keeps its distance from the end

const caretAfterCorrection = (caret: number, previousText: string, text: string) => {
  // Converting Arabic digits to Latin ones doesn't count as a change.
  const textBeforeCaret = toLatinDigits(previousText.slice(0, caret))
  const isSameBeforeCaret = toLatinDigits(text).startsWith(textBeforeCaret)
  const lengthAfterCaret = previousText.length - caret
  return isSameBeforeCaret ? caret : Math.max(0, text.length - lengthAfterCaret)
}

const valueKeepingCaret = directive(
  class extends Directive {
    override render(value: string): unknown {
      return value
    }

    override update({ element }: PropertyPart, [value]: [string]) {
      const input = element as HTMLInputElement
      const { value: previousValue, selectionEnd: caret } = input
      if (value === previousValue) return noChange
      input.value = value
      if (caret !== null && caret < previousValue.length) {
        const newCaret = caretAfterCorrection(caret, previousValue, value)
        input.setSelectionRange(newCaret, newCaret)
      }
      return noChange
    }
  },
)

/**
 * The field in which the keyboard is composing a word from several key presses. Changing the text of this field would
 * make the keyboard repeat the earlier letters.
 */
let composingInput: HTMLInputElement | undefined

const textToRender = ({ id, value, onInput }: FieldOptions) => {
  const isControlled = onInput && value !== undefined
  // Uncontrolled fields only get an initial text. On later renders, lit-html doesn't set the same text again, so the
  // field keeps what the user has typed.
  if (!isControlled) return value ?? ''
  const isComposing = composingInput?.isConnected && composingInput.id === id
  return isComposing ? noChange : valueKeepingCaret(value)
}

const isNumeric = ({ type = 'text', inputmode = 'text' }: FieldOptions) =>
  ['tel', 'number'].includes(type) || ['tel', 'numeric', 'decimal'].includes(inputmode)

/**
 * Listens to `input` events, and also to `compositionend`, because the screen can only correct the typed text once the
 * keyboard has finished the word.
 */
const inputListener = (options: FieldOptions) => (event: Event) => {
  const input = event.target as HTMLInputElement
  // `compositionend` events have no such property, and the word is complete by then.
  composingInput = (event as InputEvent).isComposing ? input : undefined
  // Numbers can be typed with Arabic digits, but are passed on with Latin ones.
  const text = isNumeric(options) ? toLatinDigits(input.value) : input.value
  options.onInput?.(text, input)
}

const textControl = (options: FieldOptions, describedBy: string | typeof nothing) => {
  const { id, type = 'text', dir = 'auto', placeholder = nothing, inputmode = nothing, maxlength = nothing } = options
  const { autocomplete = 'off', readonly = false, disabled = false } = options
  const text = textToRender(options)
  const invalid = options.error ? 'true' : nothing
  const onInput = inputListener(options)
  if (options.multiline)
    return html`<textarea id=${id} rows="4" dir=${dir} .value=${text} placeholder=${placeholder}
        maxlength=${maxlength} aria-invalid=${invalid} aria-describedby=${describedBy}
        ?readonly=${readonly} ?disabled=${disabled} @input=${onInput} @compositionend=${onInput}></textarea>`
  const autocapitalize = inputmode === 'email' || inputmode === 'url' ? 'none' : nothing
  return html`<input id=${id} type=${type} dir=${dir} .value=${text}
        placeholder=${placeholder} inputmode=${inputmode}
        maxlength=${maxlength} autocomplete=${autocomplete} autocapitalize=${autocapitalize}
        aria-invalid=${invalid} aria-describedby=${describedBy}
        ?readonly=${readonly} ?disabled=${disabled} @input=${onInput} @compositionend=${onInput}>`
}

// ---- The hint or error ----

/** The hint or error below a control has this id. With `aria-describedby`, screen readers read it with the control. */
export const noteId = (id: string) => `${id}_note`

export const note = (id: string, hint: unknown, error?: unknown) =>
  html`<p class=${error ? 'field_error' : 'field_hint'} id=${noteId(id)} ?hidden=${!hint && !error} ${liveText()}>${error || hint || nothing}</p>`

// ---- The whole field ----

export const field = (options: FieldOptions): TemplateResult => {
  const { id, hint, error } = options
  const maxlength = isNumeric(options) ? undefined : options.maxlength
  const describedBy = hint || error ? noteId(id) : nothing
  return html`
    <div class="field" ?hidden=${options.hidden ?? false}>
      <label for=${id}>${options.label}</label>
      <div class="field_box">
        ${options.icon && icon(options.icon)}
        ${textControl({ ...options, maxlength }, describedBy)}
      </div>
      ${note(id, hint, error)}
    </div>`
}
