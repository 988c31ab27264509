// Edits the rights of a staff member. Laboratories and practices have different rights. Rights that depend on another one are
// displayed below that right, and only while it is on.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import type { AppSection } from '../core/appSections'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitForNextScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { mergingForm, threeWayMerge } from '../core/request/mergingForm'
import { discardInput } from '../core/request/unsavedInput'
import { defineScreen, draw, type ScreenDefinition } from '../core/screen'
import { setCurrentItemKey } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { announce, card, outcomeButton, pageFooter, pageHeader, tabBar, toggleSwitch } from '../core/ui'
import { blockTapsBriefly } from '../core/ui/misclicks'
import { outcomes } from '../core/wire/codec'
import { encodeHeldRights, parentOf, readHeldRights } from '../core/wire/heldRights'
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
import { rightTexts, sectionsByRight } from './rightTexts'
import './settings.css'

const staffScreen = 'Gistion_page_G2_Supervisors'

const { kind: paramsKind, name: memberName, link: memberId } = rightsEditorParamsCodec.read(session.screenParams)
/** False for guests, and if the screen wasn't opened from the list of staff. Then it only shows its title. */
const hasMember = paramsKind === rightsEditorParamsKind && !isGuest()
setCurrentItemKey(`${paramsKind}<@>${memberId}`)

/** The general rights, or the details for the laboratories or the store. */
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

/** Sorted, because the order in which the rights were selected is no change. */
const toFormValues = (rights: Iterable<string>) => ({ rights: [...rights].sort() })

// ---- Loading the rights ----

/**
 * If one of these rights is off when the form is loaded, those that depend on it are deselected. Otherwise, they would come
 * back when it is switched on.
 */
const rightsThatResetOthers: string[] = [laboratoryRights.seeCatalogue, subscriptionRights.enter]

const isReset = (layout: RightsLayout, allRights: Set<string>, right: string): boolean => {
  const parent = parentOf(layout, right)
  if (!parent) return false
  const isResetByParent = rightsThatResetOthers.includes(parent) && !allRights.has(parent)
  return isResetByParent || isReset(layout, allRights, parent)
}

/** Returns the member's rights. Opens the list of staff if the member is gone, or is an administrator by now. */
const fetchRights = async (layout: RightsLayout) => {
  const values = () => ({ link: memberId })
  const response = await ask(supervisorspermissions_Aficheinfo, values, { codes: [successCode, staffGoneCode] })
  if (response.code === staffGoneCode || ['', 'admin'].includes(response.permissions)) {
    session.screenParams = ''
    // Not `delayMs`: a tap on a tab would cancel it.
    setTimeout(() => openScreen(staffScreen, { target: 'content' }), 400)
    return waitForNextScreen()
  }
  hasPlan = response.plan
  const allRights = readHeldRights(layout, response.permissions)
  return [...allRights].filter(right => !isReset(layout, allRights, right))
}

// ---- Changing a right ----

/** Returns the vertical positions of the switches and the save button. */
const measureControls = () => {
  const controls = [...document.querySelectorAll('.toggle, #btn_Save')]
  return new Map(controls.map(control => [control, control.getBoundingClientRect().top]))
}

/** Renders the screen. Switches that appear or move ignore taps for a moment, because the user may be aiming at another one. */
const drawAndPreventMisclicks = () => {
  const previousPositions = measureControls()
  draw()
  for (const [control, top] of measureControls()) {
    const hasMoved = top !== previousPositions.get(control)
    // The save button covers some of the switches.
    if (hasMoved || control.id === 'btn_Save') blockTapsBriefly(control)
  }
}

const setRight = (right: string, isOn: boolean) => {
  if (isOn) heldRights.add(right)
  else heldRights.delete(right)
  // The switches in the list of staff save at once, but these don't.
  if (!hasChanges) announce(Lang_txt[txt.pressToSave])
  hasChanges = true
  drawAndPreventMisclicks()
}

/**
 * A hidden field with the rights of all tabs, so that unsaved changes are restored like typed text. It contains the stored
 * rights and the selected ones, to apply only the changes if another administrator has saved meanwhile.
 */
const unsavedRightsField = () => {
  const restoreChanges = ({ target }: Event) => {
    const [before = [], mine = []] = (target as HTMLInputElement).value.split(' ').map(rights => rights.split(','))
    const { rights } = threeWayMerge(toFormValues(storedRights), { rights: before }, { rights: mine })
    heldRights = new Set(rights.filter(Boolean))
    hasChanges = true
    draw()
  }
  const value = [storedRights, heldRights].map(rights => toFormValues(rights).rights.join()).join(' ')
  return html`<input type="hidden" id="input_supervisorspermissions_New" value=${value} @input=${restoreChanges}>`
}

// ---- The screen ----

const rightsEditor = (layout: RightsLayout, { isPractice }: { isPractice: boolean }): ScreenDefinition => {
  const allRights = layout.flat(2) as RightName[]
  const sectionRights = allRights.filter(right => !parentOf(layout, right))
  const dependentRights = (parent: RightName) => allRights.filter(right => parentOf(layout, right) === parent)

  const form = mergingForm({
    fetchStored: async () => toFormValues(await fetchRights(layout)),
    getFormValues: () => toFormValues(heldRights),
  })

  /** `idKey` stands for the right in the ids of the elements. */
  const rightSwitch = (right: RightName, idKey: string, section?: AppSection) => {
    const { label = '', info } = rightTexts(right, { isPractice }) ?? {}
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

  /** The switch that opens a section of the app to the member. */
  const sectionSwitch = (right: RightName) => {
    const section = sectionsByRight[right]
    if (section?.enabledBy && persistent[section.enabledBy] !== 'y') return nothing
    return rightSwitch(right, right.replace(/^spop|_ny$/g, ''), section)
  }

  const isDisplayed = (right: RightName) =>
    rightTexts(right, { isPractice }) !== undefined && (right !== subscriptionRights.enter || hasPlan)

  /** The switch for a right and, while it is on, those for the rights that depend on it. */
  const rightWithDependents = (right: RightName): unknown => {
    if (!isDisplayed(right)) return nothing
    const dependents = heldRights.has(right) ? dependentRights(right) : []
    return [
      rightSwitch(right, `X${right}`),
      dependents.length ? html`<div class="dependent_rights">${dependents.map(rightWithDependents)}</div>` : nothing,
    ]
  }

  const tabContents: Record<Tab, () => unknown> = {
    home: () => card(sectionRights.map(sectionSwitch), { id: 'page_SPGonfigHome', class: 'staff_rights' }),
    labo: () =>
      dependentRights(laboratoryRights.enter).map(right =>
        isDisplayed(right) ? card(rightWithDependents(right), { class: 'staff_rights' }) : nothing,
      ),
    vazuzozoduv: () => card(dependentRights(storeRights.enter).map(rightWithDependents), { class: 'staff_rights' }),
  }

  const tabs = () => {
    const tab = (name: Tab, label: string, { hidden = false, invisible = false } = {}) => ({
      id: `id_${name}`,
      label,
      active: name === currentTab,
      hidden,
      invisible,
      onTap: () => {
        currentTab = name
        draw()
      },
    })
    return tabBar(
      [
        tab('home', Lang_txt_G[txtG.generalRights]),
        // Not hidden, because the switches below would then move while the user is tapping them.
        tab('labo', Lang_txt[txt.laboratories], { invisible: !heldRights.has(laboratoryRights.enter) }),
        tab('vazuzozoduv', Lang_txt[txt.store], {
          invisible: !heldRights.has(storeRights.enter),
          hidden: persistent.hasStore !== 'y',
        }),
      ],
      { label: Lang_txt_G[txtG.permissions] },
    )
  }

  /** Saves only the rights that the user has changed, because another administrator may have changed others meanwhile. */
  const function_idSaveGo = async () => {
    const outcome = await form.save(
      ({ rights }) => ({ link: memberId, permissions: encodeHeldRights(layout, new Set(rights)) }),
      values => ask(supervisorspermissions_Saveinfo, values),
    )
    // `ask` only forgets the changes on the current tab.
    if (outcome === outcomes.done) discardInput()
    return outcome
  }

  const saveButton = () =>
    outcomeButton(Lang_txt[txt.saveChanges], function_idSaveGo, {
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
