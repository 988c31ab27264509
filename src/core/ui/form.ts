// What a person fills in. A field can be read by its id; what was typed survives a new drawing of the screen.
import { html, noChange, nothing, type TemplateResult } from 'lit-html'
import { Directive, directive, type PropertyPart } from 'lit-html/directive.js'
import { live } from 'lit-html/directives/live.js'
import { ref } from 'lit-html/directives/ref.js'
import { extractDigits, toLatinDigits } from '../formats/digits'
import { setScrollPadding } from './focus'
import { icon } from './icon'
import type { IconName } from './icons'
import { liveText } from './liveRegion'
import { blockTapsBriefly } from './misclicks'
import { uiText } from './uiTexts'

export interface Field {
  id: string
  label: unknown
  /** With `onInput` the field always shows this value; without, it only starts with it. */
  value?: string
  type?: 'text' | 'password' | 'email' | 'tel' | 'url' | 'number' | 'date' | 'time' | 'search'
  placeholder?: string
  inputmode?: 'text' | 'numeric' | 'decimal' | 'tel' | 'email' | 'url' | 'search' | 'none'
  /** A request travels as an address of 8 kB at most: all its fields together hold some 800 letters in Arabic. */
  maxlength?: number
  autocomplete?: string
  hint?: unknown
  error?: unknown
  onInput?: (value: string, input: HTMLInputElement) => void
  multiline?: boolean
  icon?: IconName
  dir?: 'ltr' | 'rtl' | 'auto'
  readonly?: boolean
  disabled?: boolean
  hidden?: boolean
}

const note = (id: string, hint: unknown, error?: unknown) =>
  html`<p class=${error ? 'field_error' : 'field_hint'} id="${id}_note" ?hidden=${!hint && !error} ${liveText()}>${error || hint || nothing}</p>`

/** The field in which a keyboard is putting a word together. Whoever writes into it then doubles its letters. */
let composing: HTMLInputElement | undefined

/**
 * What a field has to show, whoever draws it. The caret stays where it was, however much of what is around it the screen
 * took out or exchanged.
 */
const shows = directive(
  class extends Directive {
    override render(value: string): unknown {
      return value
    }

    override update({ element }: PropertyPart, [value]: [string]) {
      const input = element as HTMLInputElement
      const { value: typed, selectionEnd: caret } = input
      if (value === typed) return noChange
      input.value = value
      if (caret !== null && caret < typed.length) {
        const stays = toLatinDigits(value).startsWith(toLatinDigits(typed.slice(0, caret)))
        const at = stays ? caret : Math.max(0, value.length - typed.length + caret)
        input.setSelectionRange(at, at)
      }
      return noChange
    }
  },
)

export const field = (of: Field) => {
  const { id, label, value = '', error, onInput, multiline, disabled = false, readonly = false } = of
  const isComposing = composing?.isConnected && composing.id === id
  const shown = onInput && of.value !== undefined ? (isComposing ? noChange : shows(value)) : value
  const numeric = /tel|number|numeric|decimal/.test(`${of.type} ${of.inputmode}`)
  // The blanks and brackets of a number that is pasted fall away, and leave room for its digits.
  const maxlength = numeric ? undefined : of.maxlength
  // Whoever pastes a long text sees that its end may be missing.
  const isFull = maxlength && value.length >= maxlength
  const hint = isFull ? html`${of.hint || nothing} ${maxlength} / ${maxlength}` : of.hint
  const typed = (event: Event) => {
    const input = event.target as HTMLInputElement
    composing = (event as InputEvent).isComposing ? input : undefined
    onInput?.(numeric ? toLatinDigits(input.value) : input.value, input)
  }
  const note_ = hint || error ? `${id}_note` : nothing
  return html`
    <div class="field" ?hidden=${of.hidden ?? false}>
      <label for=${id}>${label}</label>
      <div class="field_box">
        ${of.icon && icon(of.icon)}
        ${
          multiline
            ? html`<textarea id=${id} rows="4" dir=${of.dir ?? 'auto'} .value=${shown} placeholder=${of.placeholder ?? nothing}
                maxlength=${maxlength ?? nothing} aria-invalid=${error ? 'true' : nothing} aria-describedby=${note_}
                ?readonly=${readonly} ?disabled=${disabled} @input=${typed} @compositionend=${typed}></textarea>`
            : html`<input id=${id} type=${of.type ?? 'text'} dir=${of.dir ?? 'auto'} .value=${shown}
                placeholder=${of.placeholder ?? nothing} inputmode=${of.inputmode ?? nothing}
                maxlength=${maxlength ?? nothing} autocomplete=${of.autocomplete ?? 'off'}
                autocapitalize=${/email|url/.test(`${of.inputmode}`) ? 'none' : nothing}
                aria-invalid=${error ? 'true' : nothing} aria-describedby=${note_}
                ?readonly=${readonly} ?disabled=${disabled} @input=${typed} @compositionend=${typed}>`
        }
      </div>
      ${note(id, hint, error)}
    </div>`
}

let looksAround = false
let decide = () => {}

/**
 * Whoever goes through a choice by the keys only looks around, until they press Enter or go on. Nothing around the choice
 * hears of a change before.
 */
const choose = (event: Event, change: () => void) => {
  decide = () => {}
  if (!looksAround) return change()
  event.stopPropagation()
  decide = () => event.target?.dispatchEvent(event)
}

const onChoiceKey = ({ key, target }: KeyboardEvent) => {
  // A space opens a list, or stands in a name that somebody types to find it.
  const decides = key === 'Enter' || key === 'Tab' || (key === ' ' && (target as Element).matches('input'))
  looksAround = !decides
  // The change that it makes comes at once. A letter's comes with its own event, a moment after the key went down.
  setTimeout(() => {
    looksAround = false
  })
  // What a choice opens is there before Tab looks for the next field.
  if (decides) decide()
}

const onChoiceLeft = ({ currentTarget, relatedTarget }: FocusEvent) => {
  if (!(currentTarget as Element).contains(relatedTarget as Element | null)) decide()
}

interface Select {
  id: string
  label: unknown
  options: { value: string; label: string; lang?: string }[]
  value?: string
  onChange?: (value: string) => void
  icon?: IconName
  /** Stands in the box until something is chosen. */
  placeholder?: string
  hint?: unknown
  disabled?: boolean
  hidden?: boolean
}

export const select = (of: Select) => {
  const { id, label, options, value, onChange, placeholder, hint, disabled = false } = of
  const chosen = (option: string) =>
    onChange && value !== undefined ? live(option === value) : option === (value ?? '')
  return html`
    <div class="field" ?hidden=${of.hidden ?? false}>
      <label for=${id}>${label}</label>
      <div class="field_box">
        ${of.icon && icon(of.icon)}
        <select id=${id} ?disabled=${disabled} aria-describedby=${hint ? `${id}_note` : nothing}
          @keydown=${onChoiceKey} @keypress=${onChoiceKey} @focusout=${onChoiceLeft}
          @change=${(event: Event) => choose(event, () => onChange?.((event.target as HTMLSelectElement).value))}>
          ${placeholder === undefined ? nothing : html`<option dir="auto" value="" disabled .selected=${chosen('')}>${placeholder}</option>`}
          ${options.map(option => html`<option dir="auto" value=${option.value} lang=${option.lang ?? nothing} .selected=${chosen(option.value)}>${option.label}</option>`)}
        </select>
        ${icon('chevron-down', 20)}
      </div>
      ${note(id, hint)}
    </div>`
}

interface Check {
  id: string
  label: string | TemplateResult
  checked?: boolean
  onChange?: (checked: boolean) => void
}

const shownFields = () => [...document.querySelectorAll('.field:not([hidden])')]

/** What a tap has opened comes into sight, above what stays at the bottom of the screen. */
export const scrollToOpened = (opened?: Element | null) => {
  if (!opened) return
  setScrollPadding(opened)
  opened.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  // What comes with it may stop where the finger still is.
  opened.querySelectorAll('button').forEach(blockTapsBriefly)
}

const tick = ({ id, checked = false, onChange }: Check, role: 'switch' | typeof nothing) => {
  const onToggle = ({ target, isTrusted }: Event) => {
    const before = shownFields()
    // What is put back into a form moves nobody away from the lines that tell so.
    if (isTrusted) requestAnimationFrame(() => scrollToOpened(shownFields().find(field => !before.includes(field))))
    onChange?.((target as HTMLInputElement).checked)
  }
  return html`
    <input id=${id} type="checkbox" role=${role} .checked=${onChange ? live(checked) : checked}
      @change=${onToggle}>`
}

/** A box to tick; links in its label keep their own taps. */
export const checkbox = (of: Check) =>
  html`<label class="checkbox">${tick(of, nothing)}<span>${of.label}</span></label>`

/** A switch at the end of its words. The knob can have an id of its own. */
export const toggle = (of: Check & { knobId?: string }) => html`
  <label class="toggle">
    <span>${of.label}</span>
    ${tick(of, 'switch')}
    <i id=${of.knobId ?? nothing} class="styl1_difo_onoff_crcl ${of.checked ? 'action__on_crcl' : 'action__off_crcl'}"></i>
  </label>`

interface Segments<Value extends string> {
  id?: string
  /** What is chosen here, for someone who can't see it. */
  label?: string
  options: { value: Value; label: unknown; id?: string; lang?: string }[]
  value: Value | undefined
  onChange: (value: Value) => void
}

/** One of two to four short words. */
export const segments = <Value extends string>({ id, label, options, value, onChange }: Segments<Value>) => html`
  <div class="segments" id=${id ?? nothing} role="radiogroup" aria-label=${label ?? nothing} @keydown=${onChoiceKey} @focusout=${onChoiceLeft}>
    ${options.map(
      option => html`
        <label>
          <input type="radio" id=${option.id ?? nothing} name=${id ?? options.map(({ value }) => value).join()} value=${option.value}
            .checked=${live(option.value === value)} @change=${(event: Event) => choose(event, () => onChange(option.value))}>
          <span lang=${option.lang ?? nothing}>${option.label}</span>
        </label>`,
    )}
  </div>`

interface CodeInput {
  id: string
  length: number
  onInput?: (code: string) => void
  onComplete?: (code: string) => void
  /** Shows dots for the digits. */
  secret?: boolean
  /** Empties a complete code and says what was wrong with it. */
  error?: unknown
  /** What the code is called. */
  label?: string
}

const paint = (input: HTMLInputElement, secret: boolean) => {
  const code = extractDigits(input.value)
  const boxes = input.parentElement?.querySelectorAll('span') ?? []
  boxes.forEach((box, at) => {
    const digit = code[at] ?? ''
    box.textContent = secret ? '' : digit
    box.classList.toggle('dotted', secret && digit !== '')
    box.classList.toggle('next', at === Math.min(code.length, boxes.length - 1))
  })
}

/** Boxes for the digits of a code, over one real input, so that the phone can fill in a code that it received. */
export const codeInput = ({ id, length, onInput, onComplete, secret = false, error, label }: CodeInput) => {
  const typed = (event: Event) => {
    const input = event.target as HTMLInputElement
    const code = extractDigits(input.value).slice(0, length)
    const complete = code.length === length
    if (complete || !(event as InputEvent).isComposing) input.value = code
    paint(input, secret)
    onInput?.(code)
    if (complete) onComplete?.(code)
  }
  /** The next digit comes into the marked box, wherever somebody has tapped. */
  const goOn = ({ target }: Event) => (target as HTMLInputElement).setSelectionRange(length, length)
  const drawn = (element?: Element) => {
    const input = element as HTMLInputElement | undefined
    if (!input) return
    if (error && input.value.length === length) input.value = ''
    paint(input, secret)
  }
  return html`
    <div class="code">
      <div class="code_boxes">
        <input id=${id} type=${secret ? 'password' : 'text'} inputmode="numeric" pattern="[0-9]*" autocomplete="one-time-code"
          dir="ltr" aria-label=${label ?? uiText('code')} aria-invalid=${error ? 'true' : nothing}
          aria-describedby=${error ? `${id}_note` : nothing} @input=${typed} @click=${goOn} ${ref(drawn)}>
        ${Array.from({ length }, (_, at) => html`<span class=${at ? '' : 'next'} aria-hidden="true"></span>`)}
      </div>
      ${note(id, undefined, error)}
    </div>`
}
