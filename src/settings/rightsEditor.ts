// Edits the rights of a staff member, and saves them all at once.
import { html, nothing, type TemplateResult } from 'lit-html'
import { currentAccount, isGuest } from '../core/account/currentAccount'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { mergeChanges } from '../core/request/mergeChanges'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import {
  announce,
  buttonWithStatus,
  card,
  type Outcome,
  pageFooter,
  pageHeader,
  switchControl,
  type Tab,
  tabBar,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { encodeHeldRights, parentAccessRight, readUsableRights } from '../core/wire/heldRights'
import { successCode } from '../core/wire/responseCodes'
import { laboratoryRights, storeRights, subscriptionRights } from '../core/wire/rights'
import { type RightName, rightsLayoutFor } from '../core/wire/rightsLayouts'
import { changeStaffRightsRequest, fetchStaffRightsRequest, staffGoneCode } from '../core/wire/settings'
import { rightsEditorParamsCodec, rightsEditorParamsKind } from './openRightsEditor'
import { accessRightLabelAndInfo, sectionsByRight } from './rightTexts'
import './settings.css'

const { kind: paramsKind, name: memberName, link: memberId } = rightsEditorParamsCodec.read(session.screenParams)
/** Without a selected staff member, and for guests, the screen shows only its title. */
const hasMember = paramsKind === rightsEditorParamsKind && !isGuest()

interface RightsForm {
  /** The rights that the staff member had when the form was loaded, as the servers sent them. */
  loadedPermissions: string
  /** The rights that are switched on. */
  heldRights: Set<string>
  /** Also true if the user has switched a right off and on again. */
  hasChanges: boolean
  /** Without a plan for parcels, the rights within the subscription aren't displayed. */
  hasParcelPlan: boolean
}

let form: RightsForm | undefined

/** The rights that this kind of account has. `heldRights.ts` says how they depend on each other. */
const rightsLayout = rightsLayoutFor(currentAccount().kind)

// ---- Loading ----

/** If the member's rights can't be edited, opens the list of staff, and never resolves. */
const fetchRightsOrLeave = async () => {
  const { code, permissions, plan } = await sendRequest(fetchStaffRightsRequest, () => ({ link: memberId }), {
    codes: [successCode, staffGoneCode],
  })
  // There is no list to edit for administrators ("admin"), or if the servers have stored none.
  const hasList = permissions !== '' && permissions !== 'admin'
  if (code !== staffGoneCode && hasList) return { permissions, hasParcelPlan: plan }
  openScreen('Gistion_page_G2_Supervisors', { target: 'content', params: '', delayMs: 400 })
  return waitUntilScreenCloses()
}

const loadRights = async () => {
  if (!hasMember) return
  const { permissions, hasParcelPlan } = await fetchRightsOrLeave()
  const heldRights = readUsableRights(rightsLayout, permissions)
  form = { loadedPermissions: permissions, heldRights, hasChanges: false, hasParcelPlan }
}

// ---- The switches ----
// A right that depends on another right is only displayed while the other right is on.

const setRight = (form: RightsForm, right: string, isOn: boolean) => {
  if (isOn) form.heldRights.add(right)
  else form.heldRights.delete(right)
  // Tell screen reader users that these switches don't save at once, unlike those in the list of staff.
  if (!form.hasChanges) announce(Lang_txt[txt.pressToSave])
  form.hasChanges = true
  redrawScreen()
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
  const hasSection = section && (!section.enabledBy || persistent[section.enabledBy])
  if (!hasSection) return nothing
  const picture = html`<img src=${section.picture} alt="" width="40" height="40">`
  // The ids contain a part of the right's name, such as "labo" in "spoplabo_ny".
  const id = right.replace(/^spop|_ny$/g, '')
  return rightSwitch(form, right, { id, inputId: `input_ny_${id}`, picture })
}

const sectionsTab = (form: RightsForm) => {
  // Each section begins with the right to open it.
  const switches = rightsLayout.map(([[sectionRight]]) => sectionSwitch(form, sectionRight))
  return card(switches, { id: 'page_SPGonfigHome', class: 'staff_rights' })
}

// ---- The rights within a section ----

const dependentRights = (parent: RightName) =>
  rightsLayout.flat(2).filter(right => parentAccessRight(rightsLayout, right) === parent)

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

const laboratoriesTab = (form: RightsForm) =>
  dependentRights(laboratoryRights.enter)
    .filter(right => isDisplayed(form, right))
    .map(right => card(switchWithDependents(form, right), { class: 'staff_rights' }))

const storeTab = (form: RightsForm) => {
  const switches = dependentRights(storeRights.enter).map(right => switchWithDependents(form, right))
  return card(switches, { class: 'staff_rights' })
}

// ---- The tabs ----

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

const tabs = ({ heldRights }: RightsForm) =>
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
        hidden: !persistent.hasStore,
      }),
    ],
    { label: Lang_txt_G[txtG.permissions] },
  )

// ---- Saving ----

const saveRights = async (form: RightsForm): Promise<Outcome | undefined> => {
  const { loadedPermissions, heldRights } = form
  if (encodeHeldRights(rightsLayout, heldRights) === loadedPermissions) {
    form.hasChanges = false
    redrawScreen()
    return undefined
  }
  const toFormValues = (permissions: string) => ({ rights: [...readUsableRights(rightsLayout, permissions)] })
  const { rights } = mergeChanges({
    stored: toFormValues((await fetchRightsOrLeave()).permissions),
    loaded: toFormValues(loadedPermissions),
    edited: { rights: [...heldRights] },
  })
  const permissions = encodeHeldRights(rightsLayout, new Set(rights))
  const { outcome } = await sendRequest(changeStaffRightsRequest, () => ({ link: memberId, permissions }))
  return outcome
}

const saveButton = (form: RightsForm) =>
  buttonWithStatus(Lang_txt[txt.saveChanges], () => saveRights(form), {
    id: 'btn_Save',
    stateId: 'STATE_btn_Save',
    icon: 'check',
    afterOutcome: {
      [outcomes.done]: reloadScreen,
      [outcomes.refused]: reloadScreen,
      [outcomes.nothingToDo]: reloadScreen,
    },
  })

// ---- The screen ----

const content = (loadedForm: RightsForm) => [
  tabs(loadedForm),
  tabContents[currentTab](loadedForm),
  loadedForm.hasChanges ? pageFooter(saveButton(loadedForm), { id: 'page_btnsave' }) : nothing,
]

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  isHiddenUntilLoaded: true,
  setsContentScreen: hasMember,
  load: loadRights,
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.permissions], { back: goBack, subtitle: hasMember && memberName })}
    ${form ? content(form) : nothing}`,
})

// Exported under the name that the platform's documentation uses.
export { saveRights as function_idSaveGo }
