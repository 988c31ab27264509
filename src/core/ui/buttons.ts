import { html, nothing, type TemplateResult } from 'lit-html'
import { outcomes, type WriteOutcome } from '../wire/codec'
import { icon } from './icon'
import type { IconName } from './icons'
import { noStateIcon, type StateIconKind, showRequestStateIcon } from './stateIcons'
import { switchKnobClasses } from './switchKnobClasses'

/**
 * Returns a label with additional text that only screen readers read. For example, a button shows "Delete", but screen
 * readers read "Delete : name of the item".
 */
export const labelWithScreenReaderText = (label: string, screenReaderText: string): TemplateResult =>
  html`${label}<span class="unseen"> : ${screenReaderText}</span>`

interface ButtonOptions {
  id?: string
  kind?: 'primary' | 'secondary' | 'quiet' | 'danger'
  icon?: IconName
  hidden?: boolean
  disabled?: boolean
}

/** Returns a button with a label, and optionally an icon before it. */
export const button = (
  label: string | TemplateResult,
  onTap: (event: Event) => void,
  { id, kind = 'primary', icon: iconName, hidden = false, disabled = false }: ButtonOptions = {},
): TemplateResult => html`
  <button type="button" id=${id ?? nothing} class="button ${kind}" ?hidden=${hidden} ?disabled=${disabled} @click=${onTap}>
    ${iconName && icon(iconName, 20)} <span>${label}</span>
  </button>`

// ---- Controls that run an action and show its state ----

/** The outcome of an action that failed with an error. */
export const errorOutcome = 'erorr'
/** How an action ended. Each outcome except `nothingToDo` is also the name of a state icon. */
export type Outcome = WriteOutcome | typeof errorOutcome

/**
 * An action that a button or switch runs. Returns undefined if there is no outcome to display, for example because the
 * user has to correct a field first.
 */
type Action = () => Promise<Outcome | undefined>

const outcomeDisplayMs = 500

/**
 * Returns the control whose action is running, if there is one. Only one action can run at a time, because it may open
 * another screen at the end, which would abort any other action.
 */
const findBusyControl = () => document.querySelector('[aria-busy="true"]')

// While an action is running, the style sheet dims the other controls. For this, the classes of the busy control are
// copied to the body, because WebViews before 105 don't support `:has()`.
const { body } = document
const markBusyControl = () => {
  body.dataset.busyControl = findBusyControl()?.className ?? ''
}
new MutationObserver(markBusyControl).observe(body, {
  attributeFilter: ['aria-busy'],
  childList: true,
  subtree: true,
})

/**
 * Ignores typing in the fields of a form while the form is being saved, because these changes would be lost. The Tab
 * key still moves to the next field.
 */
const protectFieldsBeingSaved = (event: KeyboardEvent) => {
  const isInField = (event.target as Element).closest('.field, .checkbox, .toggle, .segments') !== null
  const changesField = isInField && event.key !== 'Tab'
  const isSaving = findBusyControl()?.matches('.button')
  if (changesField && isSaving) event.preventDefault()
}
document.addEventListener('keydown', protectFieldsBeingSaved, true)

// Coloured buttons and switches show white icons: `ajax`, `on2`, `off2` and `erorr2`. Other buttons show icons in the
// colour of their text: `ajax2`, `on`, `off` and `erorr`.
const busyIcon = (isWhite: boolean): StateIconKind => (isWhite ? 'ajax' : 'ajax2')

const outcomeIcon = (outcome: Outcome, isWhite: boolean): StateIconKind => {
  // `nothingToDo` shows no icon, so it has no white version.
  if (outcome === outcomes.nothingToDo) return outcome
  return isWhite ? `${outcome}2` : outcome
}

const showStateIcon = (control: Element, kind: StateIconKind) =>
  showRequestStateIcon(control.querySelector('.state') as Element, kind)

/** Removes the state icon of a control, and lets the user tap controls again. */
const endBusyState = (control: Element) => {
  control.ariaBusy = 'false'
  showStateIcon(control, noStateIcon)
}

/**
 * Runs an action, and returns its outcome, or `errorOutcome` if it fails. Also causes an unhandled rejection, so that
 * browsers log the error.
 */
const runAction = async (action: Action) => {
  try {
    return await action()
  } catch (error) {
    void Promise.reject(error)
    return errorOutcome
  }
}

/**
 * Runs the action of a control, displays its outcome for half a second, and returns it. The control stays busy until
 * the caller opens another screen or calls `endBusyState`.
 */
const runAndShowOutcome = async (control: Element, action: Action, hasWhiteIcons: boolean) => {
  control.ariaBusy = 'true'
  showStateIcon(control, busyIcon(hasWhiteIcons))
  const outcome = await runAction(action)
  if (!outcome) return undefined
  showStateIcon(control, outcomeIcon(outcome, hasWhiteIcons))
  await new Promise(resolve => setTimeout(resolve, outcomeDisplayMs))
  return outcome
}

interface ButtonWithStatusOptions extends ButtonOptions {
  /** The id of the element that shows the state icon. */
  stateId?: string
  /**
   * Functions to call after certain outcomes, usually to open another screen. The button stays busy until that screen
   * opens, so that the user can't tap it again. After outcomes that aren't listed, the user can tap it again.
   */
  afterOutcome?: Partial<Record<Outcome, () => void>>
}

/** Returns a button that runs an action, and shows whether it is in progress, done, refused or failed. */
export const buttonWithStatus = (
  label: string | TemplateResult,
  action: Action,
  options: ButtonWithStatusOptions = {},
): TemplateResult => {
  const { id, stateId, kind = 'primary', icon: iconName, hidden = false, disabled = false, afterOutcome = {} } = options
  const hasWhiteIcons = kind === 'primary' || kind === 'danger'
  const handleTap = async ({ currentTarget }: Event) => {
    if (findBusyControl()) return
    const control = currentTarget as Element
    const outcome = await runAndShowOutcome(control, action, hasWhiteIcons)
    const openNextScreen = outcome && afterOutcome[outcome]
    // The button stays busy until the next screen opens, so that the user can't tap it again.
    if (openNextScreen) openNextScreen()
    else endBusyState(control)
  }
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
  /** Requests the change. */
  action: Action
  /** Called after the outcome has been displayed. If the change succeeded, this function has to redraw the switch. */
  onDone: (outcome: Outcome) => void
}

/**
 * Returns a switch that requests a change when the user taps it. The switch only moves when `onDone` redraws the screen
 * with the new `isOn`.
 */
export const switchWithStatus = ({
  id,
  knobId,
  stateId,
  label,
  isOn,
  action,
  onDone,
}: SwitchWithStatusOptions): TemplateResult => {
  const hasWhiteIcons = true
  const handleTap = async ({ currentTarget }: Event) => {
    if (findBusyControl()) return
    const control = currentTarget as Element
    const outcome = await runAndShowOutcome(control, action, hasWhiteIcons)
    endBusyState(control)
    // Without an outcome, nothing has changed.
    if (outcome) onDone(outcome)
  }
  return html`
    <button type="button" id=${id ?? nothing} class="outcome outcome_switch" role="switch" aria-checked=${isOn} @click=${handleTap}>
      <span class="outcome_switch_label">${label}</span>
      <span class="outcome_switch_track">
        <i id=${knobId ?? nothing} class=${switchKnobClasses(isOn)}></i>
        <span class="state" id=${stateId ?? nothing}></span>
      </span>
    </button>`
}
