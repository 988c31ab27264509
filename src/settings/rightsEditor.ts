// Edits the rights of a staff member, and saves them all at once.
import { html, nothing, type TemplateResult } from 'lit-html'
import { type AppSection, appSections } from '../core/account/appSections'
import { currentAccount, isGuest } from '../core/account/currentAccount'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { mergeLists } from '../core/request/mergeChanges'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { announce, buttonWithStatus, card, pageFooter, pageHeader, switchControl, type Tab, tabBar } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { encodeHeldRights, parentAccessRight, readUsableRights } from '../core/wire/heldRights'
import { isPractice } from '../core/wire/professions'
import { successCode } from '../core/wire/responseCodes'
import { laboratoryRights, parcelRights, storeRights, subscriptionRights } from '../core/wire/rights'
import { type RightName, rightsLayoutFor } from '../core/wire/rightsLayouts'
import { changeStaffRightsRequest, fetchStaffRightsRequest, staffGoneCode } from '../core/wire/settings'
import './settings.css'

// The staff member, as `openRightsEditor` has stored them.
const [paramsKind, memberName, memberId = ''] = session.screenParams.split('<@>')
/** Without a selected staff member, and for guests, the screen shows only its title. */
const hasMember = paramsKind === 'SUPERVISORSPERMISSIONS' && !isGuest()

const accountKind = currentAccount().kind
/** The rights that this kind of account has. `heldRights.ts` says how they depend on each other. */
const rightsLayout = rightsLayoutFor(accountKind)

/** The member's rights when the screen was loaded, as the servers sent them. Empty until then. */
let loadedPermissions = ''
/** The rights that are switched on. */
let heldRights = new Set<string>()
/** Also true if the user has switched a right off and on again. */
let hasChanges = false
/** Without a plan for parcels, the rights within the subscription aren't displayed. */
let hasParcelPlan = false

// ---- Loading ----

/** If the member's rights can't be edited, opens the list of staff, and never resolves. */
const fetchRightsOrLeave = async () => {
  const response = await sendRequest(fetchStaffRightsRequest, () => ({ link: memberId }), {
    codes: [successCode, staffGoneCode],
  })
  // There is no list to edit for administrators ("admin"), or if the servers have stored none.
  if (response.permissions && response.permissions !== 'admin') return response
  openScreen('Gistion_page_G2_Supervisors', { target: 'content', params: '', delayMs: 400 })
  return waitUntilScreenCloses()
}

const loadRights = async () => {
  if (!hasMember) return
  const { permissions, plan } = await fetchRightsOrLeave()
  loadedPermissions = permissions
  heldRights = readUsableRights(rightsLayout, permissions)
  hasParcelPlan = plan
}

// ---- Editing and saving ----

const setRight = (right: string, isOn: boolean) => {
  if (isOn) heldRights.add(right)
  else heldRights.delete(right)
  // Tell screen reader users that these switches don't save at once, unlike those in the list of staff.
  if (!hasChanges) announce(Lang_txt[txt.pressToSave])
  hasChanges = true
  redrawScreen()
}

const saveRights = async () => {
  if (encodeHeldRights(rightsLayout, heldRights) === loadedPermissions) {
    hasChanges = false
    redrawScreen()
    return undefined
  }
  // Somebody may have changed other rights of this member since the screen was loaded.
  const { permissions: storedPermissions } = await fetchRightsOrLeave()
  const rights = mergeLists({
    stored: [...readUsableRights(rightsLayout, storedPermissions)],
    loaded: [...readUsableRights(rightsLayout, loadedPermissions)],
    edited: [...heldRights],
  })
  const permissions = encodeHeldRights(rightsLayout, new Set(rights))
  const { outcome } = await sendRequest(changeStaffRightsRequest, () => ({ link: memberId, permissions }))
  return outcome
}

const saveButton = () =>
  buttonWithStatus(Lang_txt[txt.saveChanges], saveRights, {
    id: 'btn_Save',
    stateId: 'STATE_btn_Save',
    icon: 'check',
    afterOutcome: {
      [outcomes.done]: reloadScreen,
      [outcomes.refused]: reloadScreen,
      [outcomes.nothingToDo]: reloadScreen,
    },
  })

// ---- The switches for the rights to open a section of the app ----

const rightSwitch = (right: RightName, id: string, inputId: string, label: TemplateResult) => html`
  <div id="idAfiche_${id}" class="staff_right">
    ${switchControl({
      id: inputId,
      knobId: `id_${id}_crcl`,
      label,
      checked: heldRights.has(right),
      onChange: isOn => setRight(right, isOn),
    })}
  </div>`

const sectionSwitch = (right: keyof typeof appSections) => {
  const section: AppSection = appSections[right]
  if (section.enabledBy && !persistent[section.enabledBy]) return nothing
  // The ids contain a part of the right's name, such as "labo" in "spoplabo_ny".
  const id = right.replace(/^spop|_ny$/g, '')
  const label = html`<img src=${section.picture} alt="" width="40" height="40"> <b>${section.label()}</b>`
  return rightSwitch(right, id, `input_ny_${id}`, label)
}

const sectionsTab = () => {
  // Each section begins with the right to open it.
  const switches = rightsLayout.map(([[sectionRight]]) => sectionSwitch(sectionRight))
  return card(switches, { id: 'page_SPGonfigHome', class: 'staff_rights' })
}

// ---- The switches for the rights within a section ----

/** The label of each right within a section, and what it allows. Administrators can't change the rights that are missing here. */
const textsByRight: Partial<Record<RightName, [label: keyof typeof Lang_txt, info?: keyof typeof Lang_txt]>> = {
  [laboratoryRights.seeCatalogue]: [txt.laboratoryList],
  [laboratoryRights.editProducts]: [txt.manageProducts, txt.manageProductsInfo],
  [laboratoryRights.manageCatalogue]: [txt.manageCategories, txt.manageCategoriesInfo],
  [laboratoryRights.seeDetails]: [txt.laboratoryDetails, txt.laboratoryDetailsInfo],
  [laboratoryRights.seeAllCities]: [txt.viewCities, txt.viewCitiesInfo],
  [laboratoryRights.seePrices]: [txt.viewPrices, txt.viewPricesInfo],
  [laboratoryRights.editGallery]: [txt.gallery],
  [laboratoryRights.editWorkingHours]: [txt.workingHours],
  [subscriptionRights.enter]: [txt.subscription],
  [subscriptionRights.seeSettings]: [txt.subscriptionInformation],
  [subscriptionRights.editSettings]: [txt.subscriptionSettings, txt.subscriptionSettingsInfo],
  // Practices subscribe to laboratories.
  [subscriptionRights.seeSubscribers]: [isPractice(accountKind) ? txt.subscribedLaboratories : txt.dentistInformation],
  [subscriptionRights.activateSubscribers]: [txt.subscriptionStatus, txt.subscriptionStatusInfo],
  [subscriptionRights.allowExpressParcels]: [txt.expressParcels, txt.expressParcelsInfo],
  [parcelRights.enter]: [txt.outerBoxSettings],
  [parcelRights.seeOutgoing]: [txt.outgoingParcels, txt.outgoingParcelsInfo],
  [parcelRights.cancel]: [txt.cancelParcels, txt.cancelParcelsInfo],
  [parcelRights.create]: [txt.createParcels, txt.createParcelsInfo],
  [parcelRights.seeArrived]: [txt.arrivedParcels, txt.arrivedParcelsInfo],
  [parcelRights.seeExpected]: [txt.expectedParcels, txt.expectedParcelsInfo],
  [storeRights.buy]: [txt.cartAndPurchase, txt.cartAndPurchaseInfo],
  [storeRights.seeCurrentOrders]: [txt.currentOrders, txt.currentOrdersInfo],
  [storeRights.seeAllOrders]: [txt.allOrders, txt.allOrdersInfo],
}

/** The rights to display below `parent` while it is on. */
const dependentRights = (parent: RightName) =>
  rightsLayout.flat(2).filter(right => {
    if (right === subscriptionRights.enter && !hasParcelPlan) return false
    return right in textsByRight && parentAccessRight(rightsLayout, right) === parent
  })

const switchWithDependents = (right: RightName): unknown => {
  const [label, info] = textsByRight[right] ?? []
  const texts = html`<b>${label && Lang_txt[label]}</b> <small>${info && Lang_txt[info]}</small>`
  const dependents = heldRights.has(right) ? dependentRights(right) : []
  return [
    // The platform's documentation defines these ids, including the "X".
    rightSwitch(right, `X${right}`, `input_X${right}`, texts),
    dependents.length ? html`<div class="dependent_rights">${dependents.map(switchWithDependents)}</div>` : nothing,
  ]
}

const laboratoriesTab = () =>
  dependentRights(laboratoryRights.enter).map(right => card(switchWithDependents(right), { class: 'staff_rights' }))

const storeTab = () => card(dependentRights(storeRights.enter).map(switchWithDependents), { class: 'staff_rights' })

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

const tabs = () =>
  tabBar(
    [
      tab('sections', { id: 'id_home', label: Lang_txt_G[txtG.generalRights] }),
      tab('laboratories', {
        id: 'id_labo',
        label: Lang_txt[txt.laboratories],
        hidden: !heldRights.has(laboratoryRights.enter),
      }),
      tab('store', {
        // "vazuzozoduv" stands for the store, as in the names of the rights for the store.
        id: 'id_vazuzozoduv',
        label: Lang_txt[txt.store],
        hidden: !heldRights.has(storeRights.enter) || !persistent.hasStore,
      }),
    ],
    { label: Lang_txt_G[txtG.permissions] },
  )

// ---- The screen ----

const content = () => [
  tabs(),
  tabContents[currentTab](),
  hasChanges ? pageFooter(saveButton(), { id: 'page_btnsave' }) : nothing,
]

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  isHiddenUntilLoaded: true,
  setsContentScreen: hasMember,
  load: loadRights,
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.permissions], { back: goBack, subtitle: hasMember && memberName })}
    ${loadedPermissions ? content() : nothing}`,
})

// Exported under the name that the platform's documentation uses.
export { saveRights as function_idSaveGo }
