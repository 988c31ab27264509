// Form controls, such as text fields and checkboxes. They keep the user's input when the screen is redrawn.
import { html, noChange, nothing, type TemplateResult } from 'lit-html'
import { Directive, directive, type PropertyPart } from 'lit-html/directive.js'
import { live } from 'lit-html/directives/live.js'
import { extractDigits, toLatinDigits } from '../formats/digits'
import { reserveScrollSpaceForFooter } from './focus'
import { icon } from './icon'
import type { IconName } from './icons'
import { liveText } from './liveRegion'
import { blockTapsBriefly } from './misclicks'
import { switchKnobClasses } from './switchKnobClasses'
import { uiText } from './uiTexts'
import { withElement } from './withElement'

/** The hint or error below a control has this id. With `aria-describedby`, screen readers read it with the control. */
const noteId = (id: string) => `${id}_note`

const note = (id: string, hint: unknown, error?: unknown) =>
  html`<p class=${error ? 'field_error' : 'field_hint'} id=${noteId(id)} ?hidden=${!hint && !error} ${liveText()}>${error || hint || nothing}</p>`

// ---- Text fields ----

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

const caretAfterCorrection = (caret: number, previousText: string, text: string) => {
  // Converting Arabic digits to Latin ones doesn't count as a change.
  const textBeforeCaret = toLatinDigits(previousText.slice(0, caret))
  // If only the text after the caret has changed, the caret stays: "12|3a" becomes "12|3".
  const isSameBeforeCaret = toLatinDigits(text).startsWith(textBeforeCaret)
  // Otherwise, the caret keeps its distance from the end: "12a|34" becomes "12|34".
  const lengthAfterCaret = previousText.length - caret
  return isSameBeforeCaret ? caret : Math.max(0, text.length - lengthAfterCaret)
}

/** Without this directive, the browser would move the caret to the end whenever the screen corrects the typed text. */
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

const isNumeric = ({ type, inputmode }: FieldOptions) => /tel|number|numeric|decimal/.test(`${type} ${inputmode}`)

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

const textArea = (options: FieldOptions, describedBy: string | typeof nothing) => {
  const { id, dir = 'auto', placeholder = nothing, maxlength = nothing, readonly = false, disabled = false } = options
  const invalid = options.error ? 'true' : nothing
  const onInput = inputListener(options)
  return html`<textarea id=${id} rows="4" dir=${dir} .value=${textToRender(options)} placeholder=${placeholder}
        maxlength=${maxlength} aria-invalid=${invalid} aria-describedby=${describedBy}
        ?readonly=${readonly} ?disabled=${disabled} @input=${onInput} @compositionend=${onInput}></textarea>`
}

const textInput = (options: FieldOptions, describedBy: string | typeof nothing) => {
  const { id, type = 'text', dir = 'auto', placeholder = nothing, inputmode = nothing, maxlength = nothing } = options
  const { autocomplete = 'off', readonly = false, disabled = false } = options
  const autocapitalize = inputmode === 'email' || inputmode === 'url' ? 'none' : nothing
  const invalid = options.error ? 'true' : nothing
  const onInput = inputListener(options)
  return html`<input id=${id} type=${type} dir=${dir} .value=${textToRender(options)}
        placeholder=${placeholder} inputmode=${inputmode}
        maxlength=${maxlength} autocomplete=${autocomplete}
        autocapitalize=${autocapitalize}
        aria-invalid=${invalid} aria-describedby=${describedBy}
        ?readonly=${readonly} ?disabled=${disabled} @input=${onInput} @compositionend=${onInput}>`
}

export const field = (options: FieldOptions): TemplateResult => {
  const { id, value = '', error } = options
  const maxlength = isNumeric(options) ? undefined : options.maxlength
  const isFull = maxlength && value.length >= maxlength
  // A full field shows "100 / 100", for example, so that users notice if the end of a pasted text is missing.
  const hint = isFull ? html`${options.hint || nothing} ${maxlength} / ${maxlength}` : options.hint
  const describedBy = hint || error ? noteId(id) : nothing
  const input = options.multiline ? textArea : textInput
  return html`
    <div class="field" ?hidden=${options.hidden ?? false}>
      <label for=${id}>${options.label}</label>
      <div class="field_box">
        ${options.icon && icon(options.icon)}
        ${input({ ...options, maxlength }, describedBy)}
      </div>
      ${note(id, hint, error)}
    </div>`
}

// ---- Choices ----
//
// Each press of an arrow key or a letter selects another option. The screen should only react to the option that the
// user decides on, so these changes wait until the user presses Enter or leaves the control.
//
// Browsers handle arrow keys after `keydown`, but letters only after `keypress`, so lists listen to both events.

/** True while the browser handles a key that only moves to another option, such as an arrow key. */
let mustPostponeChange = false
/** The `change` event that is held back until the user has decided on an option. */
let postponedChange: Event | undefined

/** Sends the event again. This time, `changeWhenDecided` lets it through. */
const applyPostponedChange = () => {
  postponedChange?.target?.dispatchEvent(postponedChange)
}

const changeWhenDecided = (event: Event, onChange: () => void) => {
  if (mustPostponeChange) {
    postponedChange = event
    // Also keep the elements around the control from reacting to the event for now.
    event.stopPropagation()
    return
  }
  // Drop an earlier event, which would otherwise be sent again when the focus leaves the control.
  postponedChange = undefined
  onChange()
}

const isConfirmingKey = ({ key, target }: KeyboardEvent) => {
  // In a `select`, a space opens the list or is part of the name that the user types to find an option.
  const selectsRadioButton = key === ' ' && (target as Element).matches('input')
  // Tab confirms the option before the focus moves, because the option may add the field that gets the focus next.
  return key === 'Enter' || key === 'Tab' || selectsRadioButton
}

const handleOptionKey = (event: KeyboardEvent) => {
  mustPostponeChange = !isConfirmingKey(event)
  if (!mustPostponeChange) return applyPostponedChange()
  // This timer runs after the `change` event that the browser may send next, so that later changes, such as a tap on an
  // option, take effect at once.
  setTimeout(() => {
    mustPostponeChange = false
  })
}

const applyChangeWhenLeaving = ({ currentTarget, relatedTarget }: FocusEvent) => {
  const hasLeft = !(currentTarget as Element).contains(relatedTarget as Element | null)
  if (hasLeft) applyPostponedChange()
}

interface SelectOptions {
  id: string
  label: unknown
  options: { value: string; label: string; lang?: string }[]
  value?: string
  onChange?: (value: string) => void
  icon?: IconName
  /** Displayed until the user selects an option. */
  placeholder?: string
  hint?: unknown
  disabled?: boolean
  hidden?: boolean
}

const selectedState = (option: string, { value, onChange }: Pick<SelectOptions, 'value' | 'onChange'>) => {
  const isSelected = option === (value ?? '')
  // Without `onChange`, or without a value, the screen only sets the initial selection.
  const isControlled = onChange !== undefined && value !== undefined
  // `live` makes lit-html restore this selection if the user has selected another option since the last render.
  return isControlled ? live(isSelected) : isSelected
}

export const select = (list: SelectOptions): TemplateResult => {
  const { id, placeholder, hint, disabled = false, hidden = false } = list
  const handleChange = (event: Event) =>
    changeWhenDecided(event, () => list.onChange?.((event.target as HTMLSelectElement).value))
  const placeholderOption =
    placeholder === undefined
      ? nothing
      : html`<option dir="auto" value="" disabled .selected=${selectedState('', list)}>${placeholder}</option>`
  const options = list.options.map(
    ({ value, label, lang = nothing }) =>
      html`<option dir="auto" value=${value} lang=${lang} .selected=${selectedState(value, list)}>${label}</option>`,
  )
  return html`
    <div class="field" ?hidden=${hidden}>
      <label for=${id}>${list.label}</label>
      <div class="field_box">
        ${list.icon && icon(list.icon)}
        <select id=${id} ?disabled=${disabled} aria-describedby=${hint ? noteId(id) : nothing}
          @keydown=${handleOptionKey} @keypress=${handleOptionKey} @focusout=${applyChangeWhenLeaving} @change=${handleChange}>
          ${placeholderOption}
          ${options}
        </select>
        ${icon('chevron-down', 20)}
      </div>
      ${note(id, hint)}
    </div>`
}

interface SegmentedControlOptions<Value extends string> {
  id?: string
  /** Only read by screen readers. */
  label?: string
  options: { value: Value; label: unknown; id?: string; lang?: string }[]
  value: Value | undefined
  onChange: (value: Value) => void
}

/** Shows two to four short options side by side, of which the user selects one. */
export const segmentedControl = <Value extends string>({
  id,
  label,
  options,
  value,
  onChange,
}: SegmentedControlOptions<Value>): TemplateResult => {
  // Radio buttons only form a group if they have the same name.
  const radioGroupName = id ?? options.map(option => option.value).join()
  return html`
    <div class="segments" id=${id ?? nothing} role="radiogroup" aria-label=${label ?? nothing} @keydown=${handleOptionKey} @focusout=${applyChangeWhenLeaving}>
      ${options.map(
        option => html`
          <label>
            <input type="radio" id=${option.id ?? nothing} name=${radioGroupName} value=${option.value}
              .checked=${live(option.value === value)} @change=${(event: Event) => changeWhenDecided(event, () => onChange(option.value))}>
            <span lang=${option.lang ?? nothing}>${option.label}</span>
          </label>`,
      )}
    </div>`
}

// ---- Checkboxes and switches ----

/** Scrolls to a part of the screen that a tap has opened. */
export const scrollToExpandedElement = (element?: Element | null): void => {
  if (!element) return
  reserveScrollSpaceForFooter(element)
  element.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  // Scrolling can move a button under the user's finger, so block the buttons of this element for a moment.
  element.querySelectorAll('button').forEach(blockTapsBriefly)
}

interface CheckboxOptions {
  id: string
  label: string | TemplateResult
  /** The displayed state. Without `onChange`, this is only the initial state. */
  checked?: boolean
  onChange?: (checked: boolean) => void
}

const visibleFields = () => [...document.querySelectorAll('.field:not([hidden])')]

/** Called before a change that may add a field to the screen. */
const scheduleScrollToNewField = () => {
  const fieldsBefore = visibleFields()
  requestAnimationFrame(() => {
    const addedField = visibleFields().find(field => !fieldsBefore.includes(field))
    scrollToExpandedElement(addedField)
  })
}

const checkboxInput = ({ id, checked = false, onChange }: CheckboxOptions, role: 'switch' | typeof nothing) => {
  const handleChange = ({ target, isTrusted: isFromUser }: Event) => {
    // Don't scroll when the app restores unsaved input, so that the notice at the top stays visible.
    if (isFromUser) scheduleScrollToNewField()
    onChange?.((target as HTMLInputElement).checked)
  }
  // `live` makes lit-html restore the state if the user has changed it since the last render.
  const checkedState = onChange ? live(checked) : checked
  return html`<input id=${id} type="checkbox" role=${role} .checked=${checkedState} @change=${handleChange}>`
}

/** A tap on a link in the label opens the link without changing the checkbox. */
export const checkbox = (options: CheckboxOptions): TemplateResult =>
  html`<label class="checkbox">${checkboxInput(options, nothing)}<span>${options.label}</span></label>`

export const switchControl = (options: CheckboxOptions & { knobId?: string }): TemplateResult => html`
  <label class="toggle">
    <span>${options.label}</span>
    ${checkboxInput(options, 'switch')}
    <i id=${options.knobId ?? nothing} class=${switchKnobClasses(options.checked)}></i>
  </label>`

// ---- Codes ----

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
