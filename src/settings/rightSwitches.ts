// The tabs of the rights editor, with a switch for each right. A right that depends on another right is only displayed while the
// other right is on.
import { html, nothing, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { announce, card, switchControl } from '../core/ui'
import { blockTapsBriefly } from '../core/ui/misclicks'
import { laboratoryRights, storeRights, subscriptionRights } from '../core/wire/rights'
import type { RightName } from '../core/wire/rightsLayouts'
import { dependentRights, sectionRights } from './memberRights'
import { accessRightLabelAndInfo, sectionsByRight } from './rightTexts'

export interface RightsForm {
  /** The rights that the staff member had when the form was loaded. */
  storedRights: ReadonlySet<string>
  /** The rights that are switched on. */
  heldRights: Set<string>
  /** Also true if the user has switched a right off and on again. */
  hasChanges: boolean
  /** Without a plan for parcels, the rights within the subscription aren't displayed. */
  hasParcelPlan: boolean
}

const positionsOfSwitches = () =>
  new Map([...document.querySelectorAll('.toggle')].map(control => [control, control.getBoundingClientRect().top]))

/** Switches that appear or move ignore taps for a moment, because the user may have aimed at another one. */
const redrawAndBlockMovedSwitches = (): void => {
  const previousPositions = positionsOfSwitches()
  redrawScreen()
  for (const [control, top] of positionsOfSwitches()) {
    // A switch that has just appeared has no previous position.
    if (top !== previousPositions.get(control)) blockTapsBriefly(control)
  }
  // The save button covers the switches at the bottom of the screen, so quick taps could save only some of the changes.
  document.querySelectorAll('#btn_Save').forEach(blockTapsBriefly)
}

const setRight = (form: RightsForm, right: string, isOn: boolean): void => {
  if (isOn) form.heldRights.add(right)
  else form.heldRights.delete(right)
  // Tell screen reader users that these switches don't save at once, unlike those in the list of staff.
  if (!form.hasChanges) announce(Lang_txt[txt.pressToSave])
  form.hasChanges = true
  // The switches of the rights that depend on this one appear or disappear, and move the switches below.
  redrawAndBlockMovedSwitches()
}

const rightSwitch = (
  form: RightsForm,
  right: RightName,
  { id, inputId, picture }: { id: string; inputId: string; picture?: TemplateResult },
) => {
  const { label = '', info } = accessRightLabelAndInfo(right) ?? {}
  return html`
    <div id="idAfiche_${id}" class="staff_right">
      ${switchControl({
        id: inputId,
        knobId: `id_${id}_crcl`,
        label: html`${picture} <b>${label}</b> <small>${info}</small>`,
        checked: form.heldRights.has(right),
        onChange: isOn => setRight(form, right, isOn),
      })}
    </div>`
}

// ---- The sections of the app ----

const sectionSwitch = (form: RightsForm, right: RightName) => {
  const section = sectionsByRight[right]
  // A section with `enabledBy` is only available while the stored setting with this key is "y".
  const hasSection = section && (!section.enabledBy || persistent[section.enabledBy] === 'y')
  if (!hasSection) return nothing
  const picture = html`<img src=${section.picture} alt="" width="40" height="40">`
  // The ids contain a part of the right's name, such as "labo" in "spoplabo_ny".
  const id = right.replace(/^spop|_ny$/g, '')
  return rightSwitch(form, right, { id, inputId: `input_ny_${id}`, picture })
}

export const sectionsTab = (form: RightsForm): TemplateResult => {
  const switches = sectionRights.map(right => sectionSwitch(form, right))
  return card(switches, { id: 'page_SPGonfigHome', class: 'staff_rights' })
}

// ---- The rights within a section ----

const isDisplayed = ({ hasParcelPlan }: RightsForm, right: RightName) => {
  if (right === subscriptionRights.enter && !hasParcelPlan) return false
  // Administrators can't change the rights without a label.
  return accessRightLabelAndInfo(right) !== undefined
}

const switchWithDependents = (form: RightsForm, right: RightName): unknown => {
  if (!isDisplayed(form, right)) return nothing
  const dependents = form.heldRights.has(right) ? dependentRights(right) : []
  const dependentSwitches = dependents.map(dependent => switchWithDependents(form, dependent))
  return [
    // The platform's documentation defines these ids, including the "X".
    rightSwitch(form, right, { id: `X${right}`, inputId: `input_X${right}` }),
    dependents.length ? html`<div class="dependent_rights">${dependentSwitches}</div>` : nothing,
  ]
}

export const laboratoriesTab = (form: RightsForm) =>
  dependentRights(laboratoryRights.enter)
    .filter(right => isDisplayed(form, right))
    .map(right => card(switchWithDependents(form, right), { class: 'staff_rights' }))

export const storeTab = (form: RightsForm): TemplateResult => {
  const switches = dependentRights(storeRights.enter).map(right => switchWithDependents(form, right))
  return card(switches, { class: 'staff_rights' })
}
