// Checkboxes, and two kinds of switches: one for forms, and one that requests its change at once.
import { html, nothing, type TemplateResult } from 'lit-html'
import { live } from 'lit-html/directives/live.js'
import { type Action, type Outcome, runAndShowOutcome } from './buttons'

interface CheckboxOptions {
  id: string
  label: string | TemplateResult
  checked: boolean
  onChange: (checked: boolean) => void
}

const checkboxInput = ({ id, checked, onChange }: CheckboxOptions, role: 'switch' | typeof nothing) => {
  const handleChange = ({ target }: Event) => onChange((target as HTMLInputElement).checked)
  // `live` makes lit-html restore the state if the user has changed it since the last render.
  return html`<input id=${id} type="checkbox" role=${role} .checked=${live(checked)} @change=${handleChange}>`
}

/** A tap on a link in the label opens the link without changing the checkbox. */
export const checkbox = (options: CheckboxOptions): TemplateResult =>
  html`<label class="checkbox">${checkboxInput(options, nothing)}<span>${options.label}</span></label>`

const switchKnobClasses = (isOn: boolean) => `styl1_difo_onoff_crcl ${isOn ? 'action__on_crcl' : 'action__off_crcl'}`

export const switchControl = (options: CheckboxOptions & { knobId?: string }): TemplateResult => html`
  <label class="toggle">
    <span>${options.label}</span>
    ${checkboxInput(options, 'switch')}
    <i id=${options.knobId ?? nothing} class=${switchKnobClasses(options.checked)}></i>
  </label>`

interface SwitchWithStatusOptions {
  id?: string
  /** The id of the part that moves when the switch is turned on or off. */
  knobId?: string
  /** The id of the element that shows the state icon. */
  stateId?: string
  label: unknown
  isOn: boolean
  action: Action
  /** Called after the outcome has been displayed. */
  onDone: (outcome: Outcome) => void
}

/** Requests a change when the user taps it, but only moves when `onDone` redraws the screen with the new `isOn`. */
export const switchWithStatus = ({
  id,
  knobId,
  stateId,
  label,
  isOn,
  action,
  onDone,
}: SwitchWithStatusOptions): TemplateResult => {
  const handleTap = async ({ currentTarget }: Event) => {
    const outcome = await runAndShowOutcome(action, currentTarget as Element)
    // Without an outcome, nothing has changed.
    if (outcome) onDone(outcome)
  }
  return html`
    <button type="button" id=${id ?? nothing} class="outcome_switch" role="switch" aria-checked=${isOn} @click=${handleTap}>
      <span class="outcome_switch_label">${label}</span>
      <span class="outcome_switch_track">
        <i id=${knobId ?? nothing} class=${switchKnobClasses(isOn)}></i>
        <span class="state" id=${stateId ?? nothing}></span>
      </span>
    </button>`
}
