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
/** False for guests, and if the screen wasn't opened from the list of staff. The screen then shows only its title. */
const hasMember = paramsKind === rightsEditorParamsKind && !isGuest()
setCurrentItemKey(`${paramsKind}<@>${memberId}`)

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

/** Returns the rights as `mergingForm` compares them. Sorted, because selecting them in another order is no change. */
const toFormValues = (rights: Iterable<string>) => ({ rights: [...rights].sort() })

// ---- Loading the rights ----

/**
 * If one of these rights is off when the rights are loaded, all rights that depend on it are deselected. Otherwise, they would
 * come back when an administrator switches the right on.
 */
const rightsThatResetDependents: string[] = [laboratoryRights.seeCatalogue, subscriptionRights.enter]

/**
 * Whether a right has to be deselected, because it depends on one of `rightsThatResetDependents` that the member lacks.
 * Checks the right's parent, on which it depends directly, and then the parent of that right, and so on.
 */
const isReset = (layout: RightsLayout, memberRights: Set<string>, right: string): boolean => {
  const parent = parentOf(layout, right)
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
  return waitForNextScreen()
}

/** Returns the member's rights. Opens the list of staff if the member was deleted, or has become an administrator. */
const fetchRights = async (layout: RightsLayout) => {
  const values = () => ({ link: memberId })
  const response = await ask(supervisorspermissions_Aficheinfo, values, { codes: [successCode, staffGoneCode] })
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
  draw()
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

/**
 * A hidden field, whose value is stored and restored like typed text if the user leaves without saving. The value consists of
 * the rights that the member had, a space, and the rights that the user has selected. When it is restored, only the
 * differences are applied, because another administrator may have changed other rights meanwhile.
 */
const unsavedRightsField = () => {
  const restoreChanges = ({ target }: Event) => {
    const restoredValue = (target as HTMLInputElement).value
    const [earlierRights = [], selectedRights = []] = restoredValue.split(' ').map(rights => rights.split(','))
    const merged = threeWayMerge(toFormValues(storedRights), { rights: earlierRights }, { rights: selectedRights })
    // An empty list was read as a list with one empty name.
    heldRights = new Set(merged.rights.filter(Boolean))
    hasChanges = true
    draw()
  }
  const value = [storedRights, heldRights].map(rights => toFormValues(rights).rights.join()).join(' ')
  return html`<input type="hidden" id="input_supervisorspermissions_New" value=${value} @input=${restoreChanges}>`
}

// ---- The tabs ----

/** Returns, for each tab, a function that renders its switches. `layout` says which rights the kind of account has. */
const rightSwitches = (layout: RightsLayout, { isPractice }: { isPractice: boolean }): Record<Tab, () => unknown> => {
  const allRights = layout.flat(2) as RightName[]
  const sectionRights = allRights.filter(right => !parentOf(layout, right))
  const dependentRights = (parent: RightName) => allRights.filter(right => parentOf(layout, right) === parent)

  const isDisplayed = (right: RightName) =>
    rightTexts(right, { isPractice }) !== undefined && (right !== subscriptionRights.enter || hasPlan)

  /** The ids of the elements contain `idKey`. Rights that open a section of the app are displayed with its picture. */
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

  /** The switch that opens a section of the app to the member. Not displayed if the account doesn't have the section. */
  const sectionSwitch = (right: RightName) => {
    const section = sectionsByRight[right]
    if (section?.enabledBy && persistent[section.enabledBy] !== 'y') return nothing
    // For example, "spoplabo_ny" becomes "labo".
    const idKey = right.replace(/^spop|_ny$/g, '')
    return rightSwitch(right, idKey, section)
  }

  /** The switch for a right and, while the right is on, the switches for the rights that depend on it. */
  const rightWithDependents = (right: RightName): unknown => {
    if (!isDisplayed(right)) return nothing
    const dependents = heldRights.has(right) ? dependentRights(right) : []
    return [
      rightSwitch(right, `X${right}`),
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

/** The tabs. Those for the laboratories and the store appear only while the member may open these sections. */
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
  const form = mergingForm({
    fetchStored: async () => toFormValues(await fetchRights(layout)),
    getFormValues: () => toFormValues(heldRights),
  })

  /** Saves only the rights that the user has changed, because another administrator may have changed others meanwhile. */
  const function_idSaveGo = async () => {
    const outcome = await form.save(
      ({ rights }) => ({ link: memberId, permissions: encodeHeldRights(layout, new Set(rights)) }),
      values => ask(supervisorspermissions_Saveinfo, values),
    )
    // `ask` only discards the stored changes of the current tab.
    if (outcome === outcomes.done) discardInput()
    return outcome
  }

  // In the end, the screen reloads with the rights that are stored by then.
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
