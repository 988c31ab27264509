import { html, nothing, type TemplateResult } from 'lit-html'
import { outcomes, type WriteOutcome } from '../wire/codec'
import { icon } from './icon'
import type { IconName } from './icons'
import { noStateIcon, showStateIcon } from './state'

/** The label of a button in a list. It also says what it is about, to whoever can't see where it stands. */
export const labelWithContext = (label: string, what: string) => html`${label}<span class="unseen"> : ${what}</span>`

interface Button {
  id?: string
  kind?: 'primary' | 'secondary' | 'quiet' | 'danger'
  icon?: IconName
  hidden?: boolean
  disabled?: boolean
}

export const button = (
  label: string | TemplateResult,
  onTap: (event: Event) => void,
  { id, kind = 'primary', icon: name, hidden = false, disabled = false }: Button = {},
) => html`
  <button type="button" id=${id ?? nothing} class="button ${kind}" ?hidden=${hidden} ?disabled=${disabled} @click=${onTap}>
    ${name && icon(name, 20)} <span>${label}</span>
  </button>`

/** The control whose change runs. One at a time on a screen: where it leads to would cut the others off. */
const changing = () => document.querySelector('[aria-busy="true"]')

// The others show that they wait. WebViews before 105 dress no page by what it holds, so it says what that is.
const { body } = document
new MutationObserver(() => {
  body.dataset.changing = changing()?.className ?? ''
}).observe(body, { attributeFilter: ['aria-busy'], childList: true, subtree: true })

// Whoever uses keys can go through the fields that are being saved, but changes nothing either.
const onKey = (event: KeyboardEvent) => {
  const isField = (event.target as Element).closest('.field, .checkbox, .toggle, .segments')
  if (isField && event.key !== 'Tab' && changing()?.matches('.button')) event.preventDefault()
}
document.addEventListener('keydown', onKey, true)

/** The outcome of an action that failed with an error. */
export const errorOutcome = 'erorr'
/** How an action ended. Each outcome is also the name of a state icon. */
export type Outcome = WriteOutcome | typeof errorOutcome

/** Shows on a control how its action goes, and for half a second how it ended. Without an outcome it has not begun. */
const showing =
  (
    action: () => Promise<Outcome | undefined>,
    then: (outcome: Outcome, rest: () => void) => void,
    // Kinds drawn in white end in "2", but for the ring, where it is the other way round.
    light = true,
  ) =>
  async ({ currentTarget }: Event) => {
    if (changing()) return
    const control = currentTarget as HTMLElement
    const slot = control.querySelector('.state') as HTMLElement
    const rest = () => {
      control.ariaBusy = 'false'
      showStateIcon(slot, noStateIcon)
    }
    control.ariaBusy = 'true'
    showStateIcon(slot, light ? 'ajax' : 'ajax2')
    let outcome: Outcome | undefined = errorOutcome
    try {
      outcome = await action()
    } finally {
      if (outcome) {
        showStateIcon(slot, outcome === outcomes.nothingToDo || !light ? outcome : `${outcome}2`)
        setTimeout(then, 500, outcome, rest)
      } else {
        rest()
      }
    }
  }

interface OutcomeButton extends Button {
  /** The id of the slot that shows the state. */
  stateId?: string
  /** What follows an outcome; after any other one the button comes back. */
  next?: Partial<Record<Outcome, () => void>>
}

/** A button that shows how its action goes: turning while it runs, then done, refused or in error. */
export const outcomeButton = (
  label: string | TemplateResult,
  action: () => Promise<Outcome | undefined>,
  { id, stateId, next = {}, kind = 'primary', icon: name, hidden = false, disabled = false }: OutcomeButton = {},
) => {
  const isLight = kind === 'primary' || kind === 'danger'
  const run = showing(action, (outcome, rest) => (next[outcome] ?? rest)(), isLight)
  return html`
    <button type="button" id=${id ?? nothing} class="button outcome ${kind}" ?hidden=${hidden} ?disabled=${disabled} @click=${run}>
      ${name && icon(name, 20)} <span>${label}</span> <span class="state" id=${stateId ?? nothing}></span>
    </button>`
}

interface OutcomeSwitch {
  id?: string
  knobId?: string
  /** The id of the slot that shows the state. */
  stateId?: string
  label: unknown
  on: boolean
  /** Asks for the change; what is asked for is the caller's to know. */
  action: () => Promise<Outcome | undefined>
  /** Draws the switch as it stands now. */
  onDone: (outcome: Outcome) => void
}

/** A switch that moves once its change is done: the knob makes room for the state of the action meanwhile. */
export const outcomeSwitch = ({ id, knobId, stateId, label, on, action, onDone }: OutcomeSwitch) => {
  const run = showing(action, (outcome, rest) => {
    rest()
    onDone(outcome)
  })
  return html`
    <button type="button" id=${id ?? nothing} class="outcome outcome_switch" role="switch" aria-checked=${on} @click=${run}>
      <span class="outcome_switch_label">${label}</span>
      <span class="outcome_switch_track">
        <i id=${knobId ?? nothing} class="styl1_difo_onoff_crcl ${on ? 'action__on_crcl' : 'action__off_crcl'}"></i>
        <span class="state" id=${stateId ?? nothing}></span>
      </span>
    </button>`
}
