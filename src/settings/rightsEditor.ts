// Edits the rights of a staff member. Laboratories and practices have different rights. A right that depends on another right
// is only displayed while the other right is on.
import { html, nothing, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { createEditMerger } from '../core/request/mergingForm'
import { sendRequest } from '../core/request/sendRequest'
import { discardUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { setCurrentItemFromParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { announce, buttonWithStatus, card, pageFooter, pageHeader, switchControl, type Tab, tabBar } from '../core/ui'
import { blockTapsBriefly } from '../core/ui/misclicks'
import { outcomes } from '../core/wire/codec'
import { encodeHeldRights, parentAccessRight, readHeldRights } from '../core/wire/heldRights'
import { successCode } from '../core/wire/responseCodes'
import {
  laboratoryLayout,
  laboratoryRights,
  practiceLayout,
  type RightName,
  type RightsLayout,
  storeRights,
  subscriptionRights,
} from '../core/wire/rights'
import { changeStaffRightsRequest, fetchStaffRightsRequest, staffGoneCode } from '../core/wire/settings'
import { rightsEditorParamsCodec, rightsEditorParamsKind } from './openRightsEditor'
import { accessRightLabelAndInfo, sectionsByRight } from './rightTexts'
import './settings.css'

const staffScreen = 'Gistion_page_G2_Supervisors'

const { kind: paramsKind, name: memberName, link: memberId } = rightsEditorParamsCodec.read(session.screenParams)
/**
 * Whether the user has selected a staff member in the list of staff, and isn't a guest. If not, the screen shows only its
 * title.
 */
const hasMember = paramsKind === rightsEditorParamsKind && !isGuest()
setCurrentItemFromParams(`${paramsKind}<@>${memberId}`)

/** The first tab lists the rights to open the sections of the app. Each of the other tabs lists the rights within one section. */
type TabName = 'sections' | 'laboratories' | 'store'
let currentTab: TabName = 'sections'

/** The rights that the member had when the screen was loaded. */
let storedRights = new Set<string>()
/** The rights that are switched on in the form. */
let heldRights = new Set<string>()
let isLoaded = false
let hasChanges = false
/** Whether the account has a parcel-box plan. If not, the editor hides the rights for the parcel subscription. */
let hasPlan = false

/**
 * Converts the rights to form values for `createEditMerger`. They are sorted, so that a different order doesn't count as a
 * change.
 */
const toFormValues = (rights: Iterable<string>) => ({ rights: [...rights].sort() })

// ---- Loading the rights ----

/** Whether a right depends on `requiredRight`, directly or through other rights. */
const dependsOn = (layout: RightsLayout, right: string, requiredRight: string): boolean => {
  const parent = parentAccessRight(layout, right)
  if (!parent) return false
  return parent === requiredRight || dependsOn(layout, parent, requiredRight)
}

const removeDependentRights = (layout: RightsLayout, rights: Set<string>, requiredRight: string) => {
  for (const right of rights) {
    if (dependsOn(layout, right, requiredRight)) rights.delete(right)
  }
}

/** If the member may not open the catalogue or the subscription, removes their rights within it. */
const removeUnusableRights = (layout: RightsLayout, rights: Set<string>) => {
  for (const requiredRight of [laboratoryRights.seeCatalogue, subscriptionRights.enter]) {
    // If the dependent rights were kept, they would come back when an administrator switches `requiredRight` on again.
    if (!rights.has(requiredRight)) removeDependentRights(layout, rights, requiredRight)
  }
}

/** The delay before the list of staff replaces the editor. */
const closingDelayMs = 400

const openStaffList = () => openScreen(staffScreen, { target: 'content' })

/** Closes the editor, because this member has no rights that can be edited. Never resolves, so the caller doesn't continue. */
const returnToStaffList = () => {
  session.screenParams = ''
  // Don't use the option `delayMs` of `openScreen`. A tap on a tab would cancel the delay, and the editor would stay open.
  setTimeout(openStaffList, closingDelayMs)
  return waitUntilScreenCloses()
}

/**
 * Requests the member's rights. If they can't be edited, opens the list of staff instead. In this case, the function never
 * resolves, so callers only get rights that can be edited.
 */
const fetchEditableRights = async () => {
  const getValues = () => ({ link: memberId })
  const response = await sendRequest(fetchStaffRightsRequest, getValues, {
    codes: [successCode, staffGoneCode],
  })
  const isDeleted = response.code === staffGoneCode
  const hasNoRights = response.permissions === ''
  const isAdmin = response.permissions === 'admin'
  if (isDeleted || hasNoRights || isAdmin) await returnToStaffList()
  return response
}

/**
 * Returns the member's current rights, without those that they can't use. Also updates `hasPlan`, because the same response
 * says whether the account has a parcel-box plan.
 */
const loadRights = async (layout: RightsLayout) => {
  const { permissions, plan } = await fetchEditableRights()
  hasPlan = plan
  const rights = readHeldRights(layout, permissions)
  removeUnusableRights(layout, rights)
  return rights
}

// ---- Changing a right ----

/** Returns the vertical position of each switch, and of the save button. */
const measureControls = () => {
  const controls = [...document.querySelectorAll('.toggle, #btn_Save')]
  return new Map(controls.map(control => [control, control.getBoundingClientRect().top]))
}

/**
 * Whether the control is the save button. It covers the switches at the bottom of the screen, so a user who taps quickly could
 * hit it by mistake and save only some of the changes.
 */
const isSaveButton = (control: Element) => control.id === 'btn_Save'

/** Redraws the screen after a switch was tapped. Controls that appear or move then ignore taps for a moment. */
const redrawAndBlockMovedControls = () => {
  const previousPositions = measureControls()
  redrawScreen()
  for (const [control, top] of measureControls()) {
    // Also true for a control that has just appeared, because it has no previous position.
    const hasMoved = top !== previousPositions.get(control)
    // The user may have aimed at another control, such as a switch that the save button covers.
    if (hasMoved || isSaveButton(control)) blockTapsBriefly(control)
  }
}

/**
 * Tells screen reader users to press the save button, because these switches don't save at once, unlike those in the
 * list of staff.
 */
const announceSaveButton = () => announce(Lang_txt[txt.pressToSave])

/** Switches a right on or off in the form. The first change makes the save button appear. */
const setRight = (right: string, isOn: boolean) => {
  if (isOn) heldRights.add(right)
  else heldRights.delete(right)
  if (!hasChanges) announceSaveButton()
  hasChanges = true
  redrawAndBlockMovedControls()
}

/**
 * Returns the value of `unsavedRightsField`: the rights that the member had when the screen was loaded, and the rights that
 * are now switched on in the form. For example, "a,b a,c" means that the user has switched off `b` and switched on `c`.
 */
const encodeUnsavedRights = () => [storedRights, heldRights].map(rights => toFormValues(rights).rights.join()).join(' ')

/** Decodes a string such as "a,b a,c": the rights before the user's changes, and the rights after them. */
const decodeUnsavedRights = (text: string) => {
  const [rightsBefore = '', rightsAfter = ''] = text.split(' ')
  // Without `filter`, an empty list of rights would be read as one right without a name.
  const toList = (rights: string) => rights.split(',').filter(Boolean)
  return { rightsBefore: toList(rightsBefore), rightsAfter: toList(rightsAfter) }
}

/**
 * Restores the changes that the user had made before leaving the screen. Other rights stay as they are, because another
 * administrator may have changed them meanwhile.
 */
const restoreUnsavedRights = (fieldValue: string) => {
  const { rightsBefore, rightsAfter } = decodeUnsavedRights(fieldValue)
  const switchedOn = rightsAfter.filter(right => !rightsBefore.includes(right))
  const switchedOff = rightsBefore.filter(right => !rightsAfter.includes(right))
  heldRights = new Set([...storedRights, ...switchedOn])
  for (const right of switchedOff) heldRights.delete(right)
  hasChanges = true
  redrawScreen()
}

/**
 * Returns a hidden field with the selected rights. If the user leaves without saving, the app stores and restores the value of
 * the field like typed text.
 */
const unsavedRightsField = () => {
  const onRestored = ({ target }: Event) => restoreUnsavedRights((target as HTMLInputElement).value)
  return html`<input type="hidden" id="input_supervisorspermissions_New" value=${encodeUnsavedRights()} @input=${onRestored}>`
}

// ---- The switches ----

/** Returns all rights of a layout, without their groups. */
const rightsIn = (layout: RightsLayout) => layout.flat(2) as RightName[]

/**
 * Returns the rights that depend directly on `parent`. Without `parent`, returns the rights to open the sections of the app,
 * which don't depend on other rights.
 */
const dependentRights = (layout: RightsLayout, parent?: RightName) =>
  rightsIn(layout).filter(right => parentAccessRight(layout, right) === parent)

/** Returns the label and explanation of an access right, or undefined if the editor doesn't display this right. */
const textsOf = (layout: RightsLayout, right: RightName) =>
  accessRightLabelAndInfo(right, { isPractice: layout === practiceLayout })

interface AccessRightSwitchOptions {
  /**
   * The ids of the container, the input and the knob. The platform's documentation defines these ids, including the "X" in
   * some of them.
   */
  ids: { container: string; input: string; knob: string }
  picture?: TemplateResult
}

/** Returns the switch for an access right, with the right's label and explanation, and optionally a picture. */
const accessRightSwitch = (layout: RightsLayout, right: RightName, { ids, picture }: AccessRightSwitchOptions) => {
  const { label = '', info } = textsOf(layout, right) ?? {}
  return html`
    <div id=${ids.container} class="staff_right">
      ${switchControl({
        id: ids.input,
        knobId: ids.knob,
        label: html`${picture} <b>${label}</b> <small>${info}</small>`,
        checked: heldRights.has(right),
        onChange: isOn => setRight(right, isOn),
      })}
    </div>`
}

/** Returns the element ids for a section's switch. They contain a part of the right's name, such as "labo" in "spoplabo_ny". */
const sectionSwitchIds = (right: RightName) => {
  const sectionId = right.replace(/^spop|_ny$/g, '')
  return { container: `idAfiche_${sectionId}`, input: `input_ny_${sectionId}`, knob: `id_${sectionId}_crcl` }
}

/** Returns the switch for the right to open a section of the app, if the account has this section. */
const sectionSwitch = (layout: RightsLayout, right: RightName) => {
  const section = sectionsByRight[right]
  // A section with `enabledBy` is only available while the stored setting with this key is "y".
  const hasSection = section && (!section.enabledBy || persistent[section.enabledBy] === 'y')
  if (!hasSection) return nothing
  const picture = html`<img src=${section.picture} alt="" width="40" height="40">`
  return accessRightSwitch(layout, right, { ids: sectionSwitchIds(right), picture })
}

/**
 * Whether the editor displays this right. It hides rights without a label, and the right to use the parcel subscription if the
 * account has no plan for it.
 */
const isDisplayed = (layout: RightsLayout, right: RightName) => {
  const isPlanMissing = right === subscriptionRights.enter && !hasPlan
  return textsOf(layout, right) !== undefined && !isPlanMissing
}

/** Returns the element ids for a switch in the tab for the laboratories or the store. */
const switchIds = (right: RightName) => ({
  container: `idAfiche_X${right}`,
  input: `input_X${right}`,
  knob: `id_X${right}_crcl`,
})

/** Returns the switch for a right and, while the right is on, the switches for the rights that depend on it. */
const switchWithDependents = (layout: RightsLayout, right: RightName): unknown => {
  if (!isDisplayed(layout, right)) return nothing
  const dependents = heldRights.has(right) ? dependentRights(layout, right) : []
  const dependentSwitches = dependents.map(dependent => switchWithDependents(layout, dependent))
  return [
    accessRightSwitch(layout, right, { ids: switchIds(right) }),
    dependents.length ? html`<div class="dependent_rights">${dependentSwitches}</div>` : nothing,
  ]
}

// ---- The tabs ----

/** Displays a card with the switches that decide which sections of the app the staff member may open. */
const sectionsTab = (layout: RightsLayout) => {
  const switches = dependentRights(layout).map(right => sectionSwitch(layout, right))
  return card(switches, { id: 'page_SPGonfigHome', class: 'staff_rights' })
}

/** Displays the rights for the laboratories. Each main right has a card, which also contains its dependent rights. */
const laboratoriesTab = (layout: RightsLayout) =>
  dependentRights(layout, laboratoryRights.enter).map(right =>
    isDisplayed(layout, right) ? card(switchWithDependents(layout, right), { class: 'staff_rights' }) : nothing,
  )

/** Displays the rights for the store, all in one card. */
const storeTab = (layout: RightsLayout) => {
  const switches = dependentRights(layout, storeRights.enter).map(right => switchWithDependents(layout, right))
  return card(switches, { class: 'staff_rights' })
}

const tabContents = { sections: sectionsTab, laboratories: laboratoriesTab, store: storeTab }

/** Returns a tab. Tapping the tab displays its content from `tabContents`. */
const tab = (name: TabName, options: Omit<Tab, 'active' | 'onTap'>): Tab => ({
  ...options,
  active: name === currentTab,
  onTap: () => {
    currentTab = name
    redrawScreen()
  },
})

/** Returns the tabs: one for the rights to open sections, and the others for the rights within a section. */
const tabs = () => {
  const accountHasStore = persistent.hasStore === 'y'
  return tabBar(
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
        hidden: !accountHasStore,
      }),
    ],
    { label: Lang_txt_G[txtG.permissions] },
  )
}

// ---- The screen ----

/** Defines the screen that edits a staff member's rights. `layout` lists the rights that exist in this kind of account. */
const rightsEditor = (layout: RightsLayout): ScreenDefinition => {
  const form = createEditMerger({
    fetchStoredValues: async () => toFormValues(await loadRights(layout)),
    getFormValues: () => toFormValues(heldRights),
  })

  /** Saves only the rights that the user has changed, because another administrator may have changed other rights meanwhile. */
  const function_idSaveGo = async () => {
    const toRequestValues = ({ rights }: { rights: string[] }) => ({
      link: memberId,
      permissions: encodeHeldRights(layout, new Set(rights)),
    })
    const outcome = await form.save(toRequestValues, getMergedValues =>
      sendRequest(changeStaffRightsRequest, getMergedValues),
    )
    // All tabs were saved, but `sendRequest` only discards the stored input of the current one.
    if (outcome === outcomes.done) discardUnsavedInput()
    return outcome
  }

  // After any outcome, the screen reloads and shows the rights that the member has now.
  const saveButton = () =>
    buttonWithStatus(Lang_txt[txt.saveChanges], function_idSaveGo, {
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
    tabContents[currentTab](layout),
    hasChanges ? pageFooter(saveButton(), { id: 'page_btnsave' }) : nothing,
  ]

  return defineScreen({
    window: 'framed',
    slidesIn: false,
    isHiddenUntilLoaded: true,
    setsContentScreen: hasMember ? undefined : false,
    resultScreen: staffScreen,
    load: async () => {
      if (!hasMember) return
      storedRights = new Set(await loadRights(layout))
      heldRights = new Set(storedRights)
      form.setBaseline(toFormValues(heldRights))
      isLoaded = true
    },
    view: () => html`
      ${pageHeader(Lang_txt_G[txtG.permissions], { back: goBack, subtitle: hasMember && memberName })}
      ${isLoaded ? content() : nothing}`,
  })
}

export const laboratoryRightsScreen = rightsEditor(laboratoryLayout)
export const practiceRightsScreen = rightsEditor(practiceLayout)
