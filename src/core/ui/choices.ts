// Lists and segmented controls, from which the user selects one option.
import { html, nothing, type TemplateResult } from 'lit-html'
import { live } from 'lit-html/directives/live.js'
import { icon } from './icon'
import type { IconName } from './icons'

// ---- Selecting with the keyboard ----

// Lets keyboard users move through options before they decide on one. Each arrow key or letter selects another option,
// but the screen should only react to the one that the user confirms with Enter, or by leaving the control:
//
//   The user presses   The browser sends      What happens
//   ↓                  `keydown`, `change`    the `change` event is held back
//   ↓                  `keydown`, `change`    the new event replaces it
//   Enter              `keydown`              the last `change` event is sent again, and reaches the screen
//
// Browsers handle arrow keys after `keydown`, but letters only after `keypress`, so lists listen to both events.

/** True while the browser handles a key that only moves to another option. */
let mustPostponeChange = false
let postponedChange: Event | undefined

/** Sends the event again. This time, `changeWhenDecided` lets it through. */
const applyPostponedChange = () => {
  postponedChange?.target?.dispatchEvent(postponedChange)
}

/** Handles a `change` event: calls `onChange`, now or once the user has decided. */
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
  if (!mustPostponeChange) {
    applyPostponedChange()
    return
  }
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

// ---- The lists and segmented controls ----

interface SelectOptions {
  id: string
  label: unknown
  options: { value: string; label: string; lang?: string }[]
  value?: string
  onChange?: (value: string) => void
  icon?: IconName
  /** Displayed until the user selects an option. */
  placeholder?: string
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

export const select = (settings: SelectOptions): TemplateResult => {
  const { id, placeholder, disabled = false, hidden = false } = settings
  const handleChange = (event: Event) =>
    changeWhenDecided(event, () => settings.onChange?.((event.target as HTMLSelectElement).value))
  const placeholderOption =
    placeholder === undefined
      ? nothing
      : html`<option dir="auto" value="" disabled .selected=${selectedState('', settings)}>${placeholder}</option>`
  const options = settings.options.map(
    ({ value, label, lang = nothing }) =>
      html`<option dir="auto" value=${value} lang=${lang} .selected=${selectedState(value, settings)}>${label}</option>`,
  )
  return html`
    <div class="field" ?hidden=${hidden}>
      <label for=${id}>${settings.label}</label>
      <div class="field_box">
        ${settings.icon && icon(settings.icon)}
        <select id=${id} ?disabled=${disabled}
          @keydown=${handleOptionKey} @keypress=${handleOptionKey} @focusout=${applyChangeWhenLeaving} @change=${handleChange}>
          ${placeholderOption}
          ${options}
        </select>
        ${icon('chevron-down', 20)}
      </div>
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
