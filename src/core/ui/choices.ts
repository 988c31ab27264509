// Lists and segmented controls, from which the user selects one option.
//
// Each press of an arrow key or a letter selects another option. The screen should only react to the option that the
// user decides on, so these changes wait until the user presses Enter or leaves the control.
//
// Browsers handle arrow keys after `keydown`, but letters only after `keypress`, so lists listen to both events.
import { html, nothing, type TemplateResult } from 'lit-html'
import { live } from 'lit-html/directives/live.js'
import { note, noteId } from './fieldNote'
import { icon } from './icon'
import type { IconName } from './icons'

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
