import { html, nothing, type TemplateResult } from 'lit-html'
import { live } from 'lit-html/directives/live.js'
import { scrollToExpandedElement } from './focus'
import { switchKnobClasses } from './switchKnobClasses'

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
