// Edits the rights of a staff member. Laboratories and practices have different rights. Rights that depend on another one are
// displayed below that right, and only while it is on.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import type { AppSection } from '../core/appSections'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { createEditMerger, threeWayMerge } from '../core/request/mergingForm'
import { sendRequest } from '../core/request/sendRequest'
import { discardUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { setCurrentItemFromParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { actionStatusButton, announce, card, pageFooter, pageHeader, tabBar, toggleSwitch } from '../core/ui'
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
import {
  staffGoneCode,
  supervisorspermissions_Aficheinfo,
  supervisorspermissions_Saveinfo,
} from '../core/wire/settings'
import { rightsEditorParamsCodec, rightsEditorParamsKind } from './openRightsEditor'
import { accessRightLabelAndInfo, sectionsByRight } from './rightTexts'
import './settings.css'

const staffScreen = 'Gistion_page_G2_Supervisors'

const { kind: paramsKind, name: memberName, link: memberId } = rightsEditorParamsCodec.read(session.screenParams)
/** False for guests, and if the screen wasn't opened from the list of staff. The screen then shows only its title. */
const hasMember = paramsKind === rightsEditorParamsKind && !isGuest()
setCurrentItemFromParams(`${paramsKind}<@>${memberId}`)

/** The tabs: the rights to open the sections of the app, and the rights within the laboratories and the store. */
type Tab = 'home' | 'labo' | 'vazuzozoduv'
let currentTab: Tab = 'home'

/** The rights that the member had when the screen was loaded. */
let storedRights = new Set<string>()
/** The rights that are on in the form. */
let heldRights = new Set<string>()
let isLoaded = false
let hasChanges = false
/** Whether the account has a parcel-box plan. Without one, the rights for the subscription aren't displayed. */
let hasPlan = false

/** Returns the rights in the format that `createEditMerger` compares. Sorted, because their order makes no difference. */
const toFormValues = (rights: Iterable<string>) => ({ rights: [...rights].sort() })

// ---- Loading the rights ----

/**
 * Without one of these rights, a member also loses all rights that depend on it. Otherwise, the dependent rights would come
 * back when an administrator switches the right on again.
 */
const rightsThatResetDependents: string[] = [laboratoryRights.seeCatalogue, subscriptionRights.enter]

/**
 * True if the right depends on one of `rightsThatResetDependents` that the member lacks. The parent of a right is the one on
 * which it depends directly. The function checks the parent, then the parent's parent, and so on.
 */
const isReset = (layout: RightsLayout, memberRights: Set<string>, right: string): boolean => {
  const parent = parentAccessRight(layout, right)
  if (!parent) return false
  const isResetByParent = rightsThatResetDependents.includes(parent) && !memberRights.has(parent)
  return isResetByParent || isReset(layout, memberRights, parent)
}

/**
 * Opens the list of staff, because this member's rights can't be edited. Never resolves, so that the caller doesn't
 * continue.
 */
const returnToStaff = () => {
  session.screenParams = ''
  // Not the option `delayMs`: tapping a tab would cancel that, and the user would stay here.
  setTimeout(() => openScreen(staffScreen, { target: 'content' }), 400)
  return waitUntilScreenCloses()
}

/**
 * Loads the member's rights, and whether the account has a parcel-box plan. If the member was deleted or has become an
 * administrator, opens the list of staff instead.
 */
const fetchRights = async (layout: RightsLayout) => {
  const getValues = () => ({ link: memberId })
  const response = await sendRequest(supervisorspermissions_Aficheinfo, getValues, {
    codes: [successCode, staffGoneCode],
  })
  const isDeleted = response.code === staffGoneCode || response.permissions === ''
  const isAdmin = response.permissions === 'admin'
  if (isDeleted || isAdmin) return returnToStaff()
  hasPlan = response.plan
  const rights = readHeldRights(layout, response.permissions)
  return [...rights].filter(right => !isReset(layout, rights, right))
}

// ---- Changing a right ----

/** Returns the vertical position of each switch, and of the save button. */
const measureControls = () => {
  const controls = [...document.querySelectorAll('.toggle, #btn_Save')]
  return new Map(controls.map(control => [control, control.getBoundingClientRect().top]))
}

/**
 * Renders the screen after a switch was tapped. Controls that appear or move ignore taps for a moment, because the user may
 * have aimed at the control that was there before.
 */
const drawAndPreventMisclicks = () => {
  const previousPositions = measureControls()
  redrawScreen()
  for (const [control, top] of measureControls()) {
    const hasMoved = top !== previousPositions.get(control)
    // The save button always ignores taps for a moment, because it covers some of the switches.
    if (hasMoved || control.id === 'btn_Save') blockTapsBriefly(control)
  }
}

/** Switches a right on or off in the form. The first change makes the save button appear. */
const setRight = (right: string, isOn: boolean) => {
  if (isOn) heldRights.add(right)
  else heldRights.delete(right)
  // The switches on the previous screen save at once. These don't, so screen readers announce the save button.
  if (!hasChanges) announce(Lang_txt[txt.pressToSave])
  hasChanges = true
  drawAndPreventMisclicks()
}

/** Returns the value of `unsavedRightsField`: the rights that the member had, a space, and the selected rights. */
const encodeUnsavedRights = () => [storedRights, heldRights].map(rights => toFormValues(rights).rights.join()).join(' ')

/**
 * Selects the rights again that the user had selected before leaving the screen. Applies only the user's changes, because
 * another administrator may have changed other rights meanwhile.
 */
const restoreUnsavedRights = (fieldValue: string) => {
  const [earlierRights = [], selectedRights = []] = fieldValue.split(' ').map(rights => rights.split(','))
  const merged = threeWayMerge(toFormValues(storedRights), { rights: earlierRights }, { rights: selectedRights })
  // Splitting an empty text returns a list with one empty name.
  heldRights = new Set(merged.rights.filter(Boolean))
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

// ---- The tabs ----

interface RightSwitchOptions {
  /** The part of the element ids that identifies the right. */
  idKey: string
  texts: ReturnType<typeof accessRightLabelAndInfo>
  /** The section of the app that the right opens, if any. The switch then shows the section's picture. */
  section?: AppSection
}

/** Returns the switch for a right, with the right's label and explanation. */
const rightSwitch = (right: RightName, { idKey, texts, section }: RightSwitchOptions) => {
  const { label = '', info } = texts ?? {}
  const picture = section && html`<img src=${section.picture} alt="" width="40" height="40">`
  return html`
    <div id="idAfiche_${idKey}" class="staff_right">
      ${toggleSwitch({
        id: section ? `input_ny_${idKey}` : `input_${idKey}`,
        knobId: `id_${idKey}_crcl`,
        label: html`${picture} <b>${label}</b> <small>${info}</small>`,
        checked: heldRights.has(right),
        onChange: isOn => setRight(right, isOn),
      })}
    </div>`
}

/** Returns, for each tab, a function that renders its switches. `layout` says which rights the kind of account has. */
const rightSwitches = (layout: RightsLayout, { isPractice }: { isPractice: boolean }): Record<Tab, () => unknown> => {
  const allRights = layout.flat(2) as RightName[]
  const sectionRights = allRights.filter(right => !parentAccessRight(layout, right))
  const dependentRights = (parent: RightName) => allRights.filter(right => parentAccessRight(layout, right) === parent)

  const textsOf = (right: RightName) => accessRightLabelAndInfo(right, { isPractice })
  /** False for rights without a label, and for the subscription if the account has no parcel-box plan. */
  const isDisplayed = (right: RightName) => {
    const isForMissingPlan = right === subscriptionRights.enter && !hasPlan
    return textsOf(right) !== undefined && !isForMissingPlan
  }

  /**
   * Returns the switch that opens a section of the app to the member. Not displayed if the account doesn't have the section.
   */
  const sectionSwitch = (right: RightName) => {
    const section = sectionsByRight[right]
    if (section?.enabledBy && persistent[section.enabledBy] !== 'y') return nothing
    // For example, "spoplabo_ny" becomes "labo".
    const idKey = right.replace(/^spop|_ny$/g, '')
    return rightSwitch(right, { idKey, texts: textsOf(right), section })
  }

  /** Returns the switch for a right and, while the right is on, the switches for the rights that depend on it. */
  const rightWithDependents = (right: RightName): unknown => {
    if (!isDisplayed(right)) return nothing
    const dependents = heldRights.has(right) ? dependentRights(right) : []
    return [
      rightSwitch(right, { idKey: `X${right}`, texts: textsOf(right) }),
      dependents.length ? html`<div class="dependent_rights">${dependents.map(rightWithDependents)}</div>` : nothing,
    ]
  }

  return {
    home: () => card(sectionRights.map(sectionSwitch), { id: 'page_SPGonfigHome', class: 'staff_rights' }),
    labo: () =>
      dependentRights(laboratoryRights.enter).map(right =>
        isDisplayed(right) ? card(rightWithDependents(right), { class: 'staff_rights' }) : nothing,
      ),
    vazuzozoduv: () => card(dependentRights(storeRights.enter).map(rightWithDependents), { class: 'staff_rights' }),
  }
}

/** Returns the tabs. Those for the laboratories and the store appear only while the member may open these sections. */
const tabs = () => {
  const tab = (name: Tab, label: string, { hidden = false, invisible = false } = {}) => ({
    id: `id_${name}`,
    label,
    active: name === currentTab,
    hidden,
    invisible,
    onTap: () => {
      currentTab = name
      redrawScreen()
    },
  })
  return tabBar(
    [
      tab('home', Lang_txt_G[txtG.generalRights]),
      // Invisible tabs keep their place. If they were hidden, the switches below would move while the user is tapping them.
      tab('labo', Lang_txt[txt.laboratories], { invisible: !heldRights.has(laboratoryRights.enter) }),
      tab('vazuzozoduv', Lang_txt[txt.store], {
        invisible: !heldRights.has(storeRights.enter),
        hidden: persistent.hasStore !== 'y',
      }),
    ],
    { label: Lang_txt_G[txtG.permissions] },
  )
}

// ---- The screen ----

/** Defines the screen that edits a staff member's rights. `layout` says which rights the kind of account has. */
const rightsEditor = (layout: RightsLayout, { isPractice }: { isPractice: boolean }): ScreenDefinition => {
  const switches = rightSwitches(layout, { isPractice })
  const form = createEditMerger({
    fetchStoredValues: async () => toFormValues(await fetchRights(layout)),
    getFormValues: () => toFormValues(heldRights),
  })

  /** Saves only the rights that the user has changed, because another administrator may have changed others meanwhile. */
  const function_idSaveGo = async () => {
    const outcome = await form.save(
      ({ rights }) => ({ link: memberId, permissions: encodeHeldRights(layout, new Set(rights)) }),
      values => sendRequest(supervisorspermissions_Saveinfo, values),
    )
    // `sendRequest` only discards the stored input of the current tab, but the changes in all tabs are saved.
    if (outcome === outcomes.done) discardUnsavedInput()
    return outcome
  }

  // After any outcome, the screen reloads and shows the rights that the member has now.
  const saveButton = () =>
    actionStatusButton(Lang_txt[txt.saveChanges], function_idSaveGo, {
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
    switches[currentTab](),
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
      storedRights = new Set(await fetchRights(layout))
      heldRights = new Set(storedRights)
      form.setBaseline(toFormValues(heldRights))
      isLoaded = true
    },
    view: () => html`
      ${pageHeader(Lang_txt_G[txtG.permissions], { back: goBack, subtitle: hasMember && memberName })}
      ${isLoaded ? content() : nothing}`,
  })
}

export const laboratoryRightsScreen = rightsEditor(laboratoryLayout, { isPractice: false })
export const practiceRightsScreen = rightsEditor(practiceLayout, { isPractice: true })
