import { html, nothing, type TemplateResult } from 'lit-html'
import { resolveIfUserStays } from '../request/waitForValues'
import type { WriteOutcome } from '../wire/codec'
import { icon } from './icon'
import type { IconName } from './icons'
import { noStateIcon, type StateIconKind, showRequestStateIcon } from './stateIcons'
import { switchKnobClasses } from './switchKnobClasses'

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

export const errorOutcome = 'error'
/** Each outcome except `nothingToDo` is also the name of a state icon. */
export type Outcome = WriteOutcome | typeof errorOutcome

/** Returns undefined if there is no outcome to display, for example because the user has to correct a field first. */
type Action = () => Promise<Outcome | undefined>

const outcomeDisplayMs = 500

/** Only one action can run at a time, because it may open another screen at the end, which would abort any other. */
const findBusyControl = () => document.querySelector('[aria-busy="true"]')

// While an action is running, the style sheet dims the other controls. For this, the classes of the busy control are
// copied to the body, because WebViews before 105 don't support `:has()`.
const markBusyControl = () => {
  document.body.dataset.busyControl = findBusyControl()?.className ?? ''
}
new MutationObserver(markBusyControl).observe(document.body, {
  attributeFilter: ['aria-busy'],
  childList: true,
  subtree: true,
})

/** Changes that the user types while a form is being saved would be lost. */
const ignoreTypingWhileSaving = (event: KeyboardEvent) => {
  const field = (event.target as Element).closest('.field, .checkbox, .toggle, [role="radiogroup"], [type="time"]')
  const changesField = field !== null && event.key !== 'Tab'
  const isSaving = findBusyControl()?.matches('.button')
  if (changesField && isSaving) event.preventDefault()
}
document.addEventListener('keydown', ignoreTypingWhileSaving, true)

const showStateIcon = (control: Element, kind: StateIconKind, isWhite = false) =>
  showRequestStateIcon(control.querySelector('.state') as Element, kind, { isWhite })

const endBusyState = (control: Element) => {
  control.ariaBusy = 'false'
  showStateIcon(control, noStateIcon)
}

const runAction = async (action: Action) => {
  try {
    return await action()
  } catch (error) {
    // Browsers log unhandled rejections.
    void Promise.reject(error)
    return errorOutcome
  }
}

/** Leaves the control busy until the caller opens another screen or calls `endBusyState`. */
const runAndShowOutcome = async (control: Element, action: Action, hasWhiteIcons: boolean) => {
  control.ariaBusy = 'true'
  showStateIcon(control, 'busy', hasWhiteIcons)
  const outcome = await runAction(action)
  if (!outcome) return undefined
  showStateIcon(control, outcome, hasWhiteIcons)
  await new Promise(resolve => setTimeout(resolve, outcomeDisplayMs))
  // The user may have tapped a notification in the meantime.
  return resolveIfUserStays(outcome)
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

/** Runs an action when the user taps it, and shows whether the action is in progress, done, refused or failed. */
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
