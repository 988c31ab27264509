// Lists and segmented controls, from which the user selects one option.
import { html, nothing, type TemplateResult } from 'lit-html'
import { live } from 'lit-html/directives/live.js'
import { icon } from './icon'
import type { IconName } from './icons'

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

// ---- Selecting with the keyboard ----

// Browsers select another option with each arrow key, and the screen reacts to each selection. These functions let keyboard
// users move through the options before they decide.

/** Ignores the keys that would select an option of a closed list. The space bar opens it. */
const ignoreSelectingKeys = (event: KeyboardEvent) => {
  const selectsOption = /^(Arrow.*|Page.*|Home|End|\S)$/.test(event.key)
  const isShortcut = event.altKey || event.ctrlKey || event.metaKey
  if (selectsOption && !isShortcut) event.preventDefault()
}

/** The space bar selects the option that has the focus. */
const moveFocusWithArrowKeys = (event: KeyboardEvent) => {
  if (!event.key.startsWith('Arrow')) return
  event.preventDefault()
  const option = (event.target as Element).closest('label')
  const movesBack = event.key === 'ArrowLeft' || event.key === 'ArrowUp'
  const nextOption = movesBack ? option?.previousElementSibling : option?.nextElementSibling
  nextOption?.querySelector('input')?.focus()
}

// ---- Lists and segmented controls ----

export const select = (settings: SelectOptions): TemplateResult => {
  const { id, placeholder, disabled = false, hidden = false } = settings
  const handleChange = ({ target }: Event) => settings.onChange?.((target as HTMLSelectElement).value)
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
        <select id=${id} ?disabled=${disabled} @keydown=${settings.onChange && ignoreSelectingKeys} @change=${handleChange}>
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
    <div class="segments" id=${id ?? nothing} role="radiogroup" aria-label=${label ?? nothing} @keydown=${moveFocusWithArrowKeys}>
      ${options.map(
        option => html`
          <label>
            <input type="radio" id=${option.id ?? nothing} name=${radioGroupName} value=${option.value}
              .checked=${live(option.value === value)} @change=${() => onChange(option.value)}>
            <span lang=${option.lang ?? nothing}>${option.label}</span>
          </label>`,
      )}
    </div>`
}
