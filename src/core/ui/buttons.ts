// Buttons and switches. Some of them run an action and show its outcome.
import { html, nothing, type TemplateResult } from 'lit-html'
import { icon } from './icon'
import type { IconName } from './icons'
import { switchKnobClasses } from './switchKnobClasses'
import { type Action, type Outcome, tapHandlerWithStatus } from './tapHandlerWithStatus'

/** For example, a button shows "Delete", but screen readers read "Delete : name of the item". */
export const labelWithScreenReaderText = (label: string, screenReaderText: string): TemplateResult =>
  html`${label}<span class="unseen"> : ${screenReaderText}</span>`

interface ButtonOptions {
  id?: string
  kind?: 'primary' | 'secondary' | 'quiet' | 'danger'
  icon?: IconName
  hidden?: boolean
  disabled?: boolean
}

export const button = (
  label: string | TemplateResult,
  onTap: (event: Event) => void,
  { id, kind = 'primary', icon: iconName, hidden = false, disabled = false }: ButtonOptions = {},
): TemplateResult => html`
  <button type="button" id=${id ?? nothing} class="button ${kind}" ?hidden=${hidden} ?disabled=${disabled} @click=${onTap}>
    ${iconName && icon(iconName, 20)} <span>${label}</span>
  </button>`

interface ButtonWithStatusOptions extends ButtonOptions {
  /** The id of the element that shows the state icon. */
  stateId?: string
  /**
   * Functions to call after certain outcomes, usually to open another screen. The button stays busy until that screen
   * opens, so that the user can't tap it again. After outcomes that aren't listed, the user can tap it again.
   */
  afterOutcome?: Partial<Record<Outcome, () => void>>
}

/** Runs an action when the user taps it, and shows whether the action is in progress, done, refused or failed. */
export const buttonWithStatus = (
  label: string | TemplateResult,
  action: Action,
  options: ButtonWithStatusOptions = {},
): TemplateResult => {
  const { id, stateId, kind = 'primary', icon: iconName, hidden = false, disabled = false, afterOutcome = {} } = options
  const isWhite = kind === 'primary' || kind === 'danger'
  const handleTap = tapHandlerWithStatus(action, { isWhite }, (outcome, endBusyState) => {
    const openNextScreen = outcome && afterOutcome[outcome]
    if (openNextScreen) openNextScreen()
    else endBusyState()
  })
  return html`
    <button type="button" id=${id ?? nothing} class="button outcome ${kind}" ?hidden=${hidden} ?disabled=${disabled} @click=${handleTap}>
      ${iconName && icon(iconName, 20)} <span>${label}</span> <span class="state" id=${stateId ?? nothing}></span>
    </button>`
}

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
  const handleTap = tapHandlerWithStatus(action, { isWhite: true }, (outcome, endBusyState) => {
    endBusyState()
    // Without an outcome, nothing has changed.
    if (outcome) onDone(outcome)
  })
  return html`
    <button type="button" id=${id ?? nothing} class="outcome outcome_switch" role="switch" aria-checked=${isOn} @click=${handleTap}>
      <span class="outcome_switch_label">${label}</span>
      <span class="outcome_switch_track">
        <i id=${knobId ?? nothing} class=${switchKnobClasses(isOn)}></i>
        <span class="state" id=${stateId ?? nothing}></span>
      </span>
    </button>`
}
