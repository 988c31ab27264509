// Buttons, and what happens when they are tapped. Some of them run an action and show its outcome.
import { html, nothing, type TemplateResult } from 'lit-html'
import { pressEffectMs, resolveIfUserStays } from '../navigation'
import { outcomes, type WriteOutcome } from '../wire/codec'
import { badge } from './badges'
import { noStateIcon, type StateIconKind, showRequestStateIcon } from './feedback'
import { icon } from './icon'
import type { IconName } from './icons'
import { uiText } from './texts/uiTexts'

/** For example, a button shows "Delete", but screen readers read "Delete : name of the item". */
export const labelWithScreenReaderText = (label: string, screenReaderText: string): TemplateResult =>
  html`${label}<span class="unseen"> : ${screenReaderText}</span>`

export interface ButtonOptions {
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

interface IconButtonOptions {
  id?: string
  count?: string | number
  hidden?: boolean
  /** Disables the button and says so in its label, for features that don't exist yet. */
  unavailable?: boolean
}

/** Only screen readers read the label. */
export const iconButton = (
  name: IconName,
  label: string,
  onTap: (event: Event) => void,
  { id, count, hidden = false, unavailable = false }: IconButtonOptions = {},
): TemplateResult => html`
  <button type="button" id=${id ?? nothing} class="round" ?hidden=${hidden} ?disabled=${unavailable} @click=${onTap}>
    ${icon(name)} <span class="unseen">${label}${unavailable ? `, ${uiText('unavailable')}` : nothing}</span>
    ${count ? badge(count, 'red') : nothing}
  </button>`

export const tapHandlerWithPressEffect =
  (onTap: (event: Event) => void): ((event: Event) => void) =>
  event => {
    const control = event.currentTarget as HTMLElement
    control.classList.add('fifth_hover')
    setTimeout(() => control.classList.remove('fifth_hover'), pressEffectMs)
    onTap(event)
  }

// ---- Buttons that show whether their action is in progress, done, refused or failed ----

export const errorOutcome = 'error'
/** Each outcome except `nothingToDo` is also the name of a state icon. */
export type Outcome = WriteOutcome | typeof errorOutcome

/**
 * Never rejects, because `sendRequest` handles all failures. Returns undefined if there is no outcome to display, for example
 * because the user has to correct a field first.
 */
export type Action = () => Promise<Outcome | undefined>

let isExclusiveActionRunning = false

/** For lists in which only one entry can change at a time: while the action of one button runs, taps on the others do nothing. */
export const oneAtATime =
  (action: Action): Action =>
  async () => {
    if (isExclusiveActionRunning) return undefined
    isExclusiveActionRunning = true
    const outcome = await action()
    isExclusiveActionRunning = false
    return outcome
  }

export interface ButtonWithStatusOptions extends ButtonOptions {
  /** The id of the element that shows the state icon. */
  stateId?: string
  /**
   * Functions to call after certain outcomes, usually to open another screen. The button stays busy until that screen
   * opens, so that the user can't tap it again. After outcomes that aren't listed, the user can tap it again.
   */
  afterOutcome?: Partial<Record<Outcome, () => void>>
  /** How long the user sees that the action is done, before the function for this outcome runs. By default, half a second. */
  doneDisplayMs?: number
}

/** Runs an action when the user taps it, and shows whether the action is in progress, done, refused or failed. */
export const buttonWithStatus = (
  label: string | TemplateResult,
  action: Action,
  options: ButtonWithStatusOptions = {},
): TemplateResult => {
  const { id, stateId, kind = 'primary', icon: iconName, hidden = false, disabled = false } = options
  const handleTap = ({ currentTarget }: Event) => runAndShowOutcome(action, currentTarget as Element, options)
  return html`
    <button type="button" id=${id ?? nothing} class="button ${kind}" ?hidden=${hidden} ?disabled=${disabled} @click=${handleTap}>
      ${iconName && icon(iconName, 20)} <span>${label}</span> <span class="state" id=${stateId ?? nothing}></span>
    </button>`
}

const outcomeDisplayMs = 500

/**
 * Runs an action, and shows in the tapped control whether it is in progress, done, refused or failed. Then calls the function
 * in `afterOutcome`. If there is none for this outcome, lets the user tap the control again, and returns the outcome.
 */
export const runAndShowOutcome = async (
  action: Action,
  control: Element,
  { afterOutcome = {}, doneDisplayMs = outcomeDisplayMs }: ButtonWithStatusOptions = {},
): Promise<Outcome | undefined> => {
  if (control.getAttribute('aria-busy') === 'true') return undefined
  control.setAttribute('aria-busy', 'true')
  showStateIcon(control, 'busy')
  const outcome = await action()
  if (outcome) {
    showStateIcon(control, outcome)
    await new Promise(resolve => setTimeout(resolve, outcome === outcomes.done ? doneDisplayMs : outcomeDisplayMs))
    // Stops here if another screen is opening, for example because the user has tapped a notification.
    await resolveIfUserStays(outcome)
  }
  const openNextScreen = outcome && afterOutcome[outcome]
  if (openNextScreen) {
    openNextScreen()
    return undefined
  }
  control.setAttribute('aria-busy', 'false')
  showStateIcon(control, noStateIcon)
  return outcome
}

const showStateIcon = (control: Element, kind: StateIconKind) =>
  showRequestStateIcon(control.querySelector('.state') as Element, kind)
