// Edits the rights of a staff member. A right that depends on another right is only displayed while the other right is on.
import { html, nothing, type TemplateResult } from 'lit-html'
import { currentAccount, isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { createEditMerger, threeWayMerge } from '../core/request/mergingForm'
import { sendRequest } from '../core/request/sendRequest'
import { discardUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
import { setCurrentItemFromParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { announce, buttonWithStatus, card, pageFooter, pageHeader, switchControl, type Tab, tabBar } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { encodeHeldRights, parentAccessRight, readHeldRights } from '../core/wire/heldRights'
import { successCode } from '../core/wire/responseCodes'
import { laboratoryRights, storeRights, subscriptionRights } from '../core/wire/rights'
import { type RightName, rightsLayoutFor } from '../core/wire/rightsLayouts'
import { changeStaffRightsRequest, fetchStaffRightsRequest, staffGoneCode } from '../core/wire/settings'
import { rightsEditorParamsCodec, rightsEditorParamsKind } from './openRightsEditor'
import { redrawAndBlockMovedSwitches } from './redrawAndBlockMovedSwitches'
import { accessRightLabelAndInfo, sectionsByRight } from './rightTexts'
import './settings.css'

const staffScreen = 'Gistion_page_G2_Supervisors'

const { kind: paramsKind, name: memberName, link: memberId } = rightsEditorParamsCodec.read(session.screenParams)
/** Without a selected staff member, and for guests, the screen shows only its title. */
const hasMember = paramsKind === rightsEditorParamsKind && !isGuest()
// Unsaved changes are only restored for the same staff member.
setCurrentItemFromParams(`${paramsKind}<@>${memberId}`)

/** The rights that exist in this kind of account, grouped by section and main right. */
const rightGroups = rightsLayoutFor(currentAccount().kind)
/** The rights that the member had when the screen was loaded. */
let storedRights = new Set<string>()
/** The rights that are switched on in the form. */
let heldRights = new Set<string>()
let isLoaded = false
let hasChanges = false
let hasParcelPlan = false

/** The rights are sorted, so that a different order doesn't count as a change. */
const toFormValues = (rights: Iterable<string>) => ({ rights: [...rights].sort() })

// ---- Loading the rights ----

const dependsOn = (right: string, requiredRight: string): boolean => {
  const parent = parentAccessRight(rightGroups, right)
  if (!parent) return false
  return parent === requiredRight || dependsOn(parent, requiredRight)
}

/**
 * If the member may not open the catalogue or the subscription, removes their rights within it. Otherwise, these would come back
 * when an administrator switches the required right on again.
 */
const removeUnusableRights = (rights: Set<string>) => {
  for (const requiredRight of [laboratoryRights.seeCatalogue, subscriptionRights.enter]) {
    if (rights.has(requiredRight)) continue
    for (const right of rights) {
      if (dependsOn(right, requiredRight)) rights.delete(right)
    }
  }
}

/** Never resolves, so the caller doesn't continue. */
const returnToStaffList = () => {
  session.screenParams = ''
  // Don't use the option `delayMs` of `openScreen`. A tap on a tab would cancel the delay, and the editor would stay open.
  setTimeout(() => openScreen(staffScreen, { target: 'content' }), 400)
  return waitUntilScreenCloses()
}

/** Returns the member's current rights. If they can't be edited, opens the list of staff instead. */
const loadRights = async () => {
  const { code, permissions, plan } = await sendRequest(fetchStaffRightsRequest, () => ({ link: memberId }), {
    codes: [successCode, staffGoneCode],
  })
  const hasEditableRights = permissions !== '' && permissions !== 'admin'
  if (code === staffGoneCode || !hasEditableRights) await returnToStaffList()
  hasParcelPlan = plan
  const rights = readHeldRights(rightGroups, permissions)
  removeUnusableRights(rights)
  return rights
}

// ---- Changing a right ----

const setRight = (right: string, isOn: boolean) => {
  if (isOn) heldRights.add(right)
  else heldRights.delete(right)
  // Tell screen reader users that these switches don't save at once, unlike those in the list of staff.
  if (!hasChanges) announce(Lang_txt[txt.pressToSave])
  hasChanges = true
  redrawAndBlockMovedSwitches()
}

/** The rights before and after the user's changes: "a,b a,c" means that `b` was switched off and `c` was switched on. */
const encodeUnsavedRights = () => [storedRights, heldRights].map(rights => toFormValues(rights).rights.join()).join(' ')

const restoreUnsavedRights = (fieldValue: string) => {
  // Without `filter`, an empty list of rights would be read as one right without a name.
  const decode = (rights: string) => toFormValues(rights.split(',').filter(Boolean))
  const [before = '', after = ''] = fieldValue.split(' ')
  // Another administrator may have changed other rights meanwhile, so keep these as they are.
  const merged = threeWayMerge({ current: toFormValues(storedRights), before: decode(before), after: decode(after) })
  heldRights = new Set(merged.rights)
  hasChanges = true
  redrawScreen()
}

/** If the user leaves without saving, the app stores and restores the value of this hidden field like typed text. */
const unsavedRightsField = () => {
  const onRestored = ({ target }: Event) => restoreUnsavedRights((target as HTMLInputElement).value)
  return html`<input type="hidden" id="input_supervisorspermissions_New" value=${encodeUnsavedRights()} @input=${onRestored}>`
}

// ---- The switches ----

/**
 * Returns the rights that depend directly on `parent`. Without `parent`, returns the rights to open the sections of the app,
 * which don't depend on other rights.
 */
const dependentRights = (parent?: RightName) =>
  rightGroups.flat(2).filter(right => parentAccessRight(rightGroups, right) === parent)

const accessRightSwitch = (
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
        checked: heldRights.has(right),
        onChange: isOn => setRight(right, isOn),
      })}
    </div>`
}

const sectionSwitch = (right: RightName) => {
  const section = sectionsByRight[right]
  // A section with `enabledBy` is only available while the stored setting with this key is "y".
  const hasSection = section && (!section.enabledBy || persistent[section.enabledBy] === 'y')
  if (!hasSection) return nothing
  const picture = html`<img src=${section.picture} alt="" width="40" height="40">`
  // The ids contain a part of the right's name, such as "labo" in "spoplabo_ny".
  const id = right.replace(/^spop|_ny$/g, '')
  return accessRightSwitch(right, { id, inputId: `input_ny_${id}`, picture })
}

const isDisplayed = (right: RightName) => {
  const isPlanMissing = right === subscriptionRights.enter && !hasParcelPlan
  return accessRightLabelAndInfo(right) !== undefined && !isPlanMissing
}

const switchWithDependents = (right: RightName): unknown => {
  if (!isDisplayed(right)) return nothing
  const dependents = heldRights.has(right) ? dependentRights(right) : []
  const dependentSwitches = dependents.map(switchWithDependents)
  return [
    // The platform's documentation defines these ids, including the "X".
    accessRightSwitch(right, { id: `X${right}`, inputId: `input_X${right}` }),
    dependents.length ? html`<div class="dependent_rights">${dependentSwitches}</div>` : nothing,
  ]
}

// ---- The tabs ----

const sectionsTab = () => card(dependentRights().map(sectionSwitch), { id: 'page_SPGonfigHome', class: 'staff_rights' })

const laboratoriesTab = () =>
  dependentRights(laboratoryRights.enter).map(right =>
    isDisplayed(right) ? card(switchWithDependents(right), { class: 'staff_rights' }) : nothing,
  )

const storeTab = () => card(dependentRights(storeRights.enter).map(switchWithDependents), { class: 'staff_rights' })

const tabContents = { sections: sectionsTab, laboratories: laboratoriesTab, store: storeTab }
type TabName = keyof typeof tabContents
let currentTab: TabName = 'sections'

const tab = (name: TabName, options: Omit<Tab, 'active' | 'onTap'>): Tab => ({
  ...options,
  active: name === currentTab,
  onTap: () => {
    currentTab = name
    redrawScreen()
  },
})

const tabs = () =>
  tabBar(
    [
      tab('sections', { id: 'id_home', label: Lang_txt_G[txtG.generalRights] }),
      tab('laboratories', {
        id: 'id_labo',
        label: Lang_txt[txt.laboratories],
        // If the member may not open the section, hide its tab but keep the tab's space, so that the switches below don't move.
        invisible: !heldRights.has(laboratoryRights.enter),
      }),
      tab('store', {
        // "vazuzozoduv" stands for the store, as in the names of the rights for the store.
        id: 'id_vazuzozoduv',
        label: Lang_txt[txt.store],
        invisible: !heldRights.has(storeRights.enter),
        hidden: persistent.hasStore !== 'y',
      }),
    ],
    { label: Lang_txt_G[txtG.permissions] },
  )

// ---- The screen ----

const form = createEditMerger({
  fetchStoredValues: async () => toFormValues(await loadRights()),
  getFormValues: () => toFormValues(heldRights),
})

const saveRights = async () => {
  const outcome = await form.save(
    ({ rights }) => ({ link: memberId, permissions: encodeHeldRights(rightGroups, new Set(rights)) }),
    getMergedValues => sendRequest(changeStaffRightsRequest, getMergedValues),
  )
  // All tabs were saved, but `sendRequest` only discards the stored input of the current one.
  if (outcome === outcomes.done) discardUnsavedInput()
  return outcome
}

// After any outcome, the screen reloads and shows the rights that the member has now.
const saveButton = () =>
  buttonWithStatus(Lang_txt[txt.saveChanges], saveRights, {
    id: 'btn_Save',
    stateId: 'STATE_btn_Save',
    icon: 'check',
    afterOutcome: {
      [outcomes.done]: reloadScreen,
      [outcomes.refused]: reloadWithMessage,
      [outcomes.nothingToDo]: reloadScreen,
    },
  })

const content = () => [
  unsavedRightsField(),
  tabs(),
  tabContents[currentTab](),
  hasChanges ? pageFooter(saveButton(), { id: 'page_btnsave' }) : nothing,
]

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  isHiddenUntilLoaded: true,
  setsContentScreen: hasMember,
  resultScreen: staffScreen,
  load: async () => {
    if (!hasMember) return
    storedRights = await loadRights()
    heldRights = new Set(storedRights)
    form.setBaseline(toFormValues(heldRights))
    isLoaded = true
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.permissions], { back: goBack, subtitle: hasMember && memberName })}
    ${isLoaded ? content() : nothing}`,
})

// Exported under the name that the platform's documentation uses.
export { saveRights as function_idSaveGo }
