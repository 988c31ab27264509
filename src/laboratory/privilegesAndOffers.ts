// The privileges and special offers that a laboratory gives to individual dentists. A privilege decides whether a dentist
// sees the prices, and a special offer is a discount in percent. Each of them has two screens: one lists the dentists who
// already have it, and the other adds dentists to this list.
import { html, nothing, type TemplateResult } from 'lit-html'
import './laboratory.css'
import { goBack } from '../core/back'
import { toServerNumberFormat } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { accountKindNames, Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { lazyCardList } from '../core/lists/longList'
import { menuTab, sectionMenu } from '../core/menus'
import { openScreen, reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { currentUserRights, hasAnyRight } from '../core/rights'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import {
  avatar,
  buttonWithStatus,
  card,
  defaultAvatar,
  emptyState,
  field,
  labelWithScreenReaderText,
  loadingMessage,
  pageHeader,
  row,
  select,
  tabBar,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { priceVisibility, privilegeRequests, specialOfferRequests } from '../core/wire/laboratoryMenus'
import { laboratoryRights } from '../core/wire/rights'
import { priceVisibilityOptions } from './labels'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { selectedPracticeKind } from './screenParams'

// ---- How privileges and special offers differ ----

/** A discount must be below this percentage. */
const percentageLimit = 99

const errorTexts = {
  fr: {
    tooMuch: `Doit être inférieure à ${percentageLimit}\u00a0%.`,
    negative: 'Saisissez un nombre sans signe moins.',
    noNumber: 'Saisissez un nombre, comme 7,5.',
  },
  ar: {
    tooMuch: `يجب أن تقل عن ${percentageLimit}%.`,
    negative: 'أدخلها بدون علامة ناقص.',
    noNumber: 'أدخل رقما فقط، مثل 7.5',
  },
  en: {
    tooMuch: `Must be below ${percentageLimit}%.`,
    negative: 'Enter it without a minus sign.',
    noNumber: 'Enter just a number, like 7.5.',
  },
}
type InputError = keyof typeof errorTexts.fr

/** How the screens for privileges differ from those for special offers. */
interface ScreenOptions {
  /** The part of the screen names that distinguishes privileges from special offers. */
  screen: 'Privileges' | 'SpecialOffers'
  verbs: typeof privilegeRequests
  title: () => string
  saveButtonLabel: () => string
  /** Returns the control in which the user changes a dentist's privilege or special offer. */
  valueControl: (options: { id: string; value: string; error: unknown }) => TemplateResult
  /** Converts the text in the control to the value to save, for example "7,5" to "7.5". */
  parseValue: (controlValue: string) => string
  /** Returns the reason why a value can't be sent, or undefined if it's valid. */
  findError: (value: string) => InputError | undefined
}

const privilegeOptions: ScreenOptions = {
  screen: 'Privileges',
  verbs: privilegeRequests,
  title: () => Lang_txt[txt.privileges],
  saveButtonLabel: () => Lang_txt[txt.editPrivilege],
  valueControl: ({ id, value }) =>
    select({
      id,
      label: Lang_txt[txt.privileges],
      value: value || priceVisibility.hidden,
      options: priceVisibilityOptions(),
    }),
  parseValue: mode => mode,
  findError: () => undefined,
}

const isNumber = (text: string) => !Number.isNaN(Number(text))

const specialOfferOptions: ScreenOptions = {
  screen: 'SpecialOffers',
  verbs: specialOfferRequests,
  title: () => Lang_txt[txt.specialOffers],
  saveButtonLabel: () => Lang_txt[txt.editPercentage],
  valueControl: ({ id, value, error }) =>
    field({
      id,
      label: `${Lang_txt[txt.discountPercentage]} :`,
      value: isNumber(value) ? value : '',
      inputmode: 'decimal',
      error,
    }),
  parseValue: toServerNumberFormat,
  findError: value => {
    if (!isNumber(value)) return 'noNumber'
    if (Number(value) < 0) return 'negative'
    return Number(value) < percentageLimit ? undefined : 'tooMuch'
  },
}

// ---- The screens ----

/**
 * The `List` tab shows the dentists who have a privilege or a special offer. On the `Add` tab, other dentists can be added
 * to this list.
 */
type Tab = 'List' | 'Add'

const screenName = ({ screen }: ScreenOptions, tab: Tab) =>
  `HomeAplication_laboratoire_dentaire_p1_Menu-${screen}-${tab}` as const

const openTab = (options: ScreenOptions, tab: Tab) => openScreen(screenName(options, tab), { target: 'content' })

interface Dentist {
  id: string
  name: string
  kind: string
  city: string
  icon: string
  /** The dentist's privilege or special offer. Missing for dentists who have none yet. */
  value?: string
}

/** Returns a card with a dentist's photo, name, kind of practice and city, above the given controls. */
const dentistCard = ({ id, name, kind, city, icon }: Dentist, index: number, controls: unknown) =>
  card(
    [
      row({
        leading: avatar(name, icon || defaultAvatar),
        title: `${index + 1}. ${name}`,
        text: joinNonEmpty(' · ', accountKindNames[kind] ?? kind, city),
      }),
      controls,
    ],
    { id: `Listafiche_${id}`, class: 'dentist' },
  )

// ---- Dentists who have a privilege or a special offer ----

const controlIdOf = (dentistId: string) => `inputhidden_EDITE_${dentistId}`

/** Returns the control that contains a dentist's privilege or special offer, as the user has entered it. */
const controlOf = (dentistId: string) =>
  document.getElementById(controlIdOf(dentistId)) as HTMLInputElement | HTMLSelectElement

/** The control whose value can't be saved, and the reason. Undefined again as soon as the user types in the control. */
let invalidControl: { id: string; error: InputError } | undefined

/** Returns the reason why a control's value can't be saved, or undefined if there is no error. */
const errorAt = (controlId: string) => (invalidControl?.id === controlId ? invalidControl.error : undefined)

/** Shows an error next to a control, or removes the previous error if there is no new one. */
const updateError = (controlId: string, error: InputError | undefined) => {
  invalidControl = error && { id: controlId, error }
  redrawScreen()
}

/** Removes the error from a control as soon as the user types in it. */
const clearErrorOnInput = ({ target }: Event) => {
  if ((target as Element).id !== invalidControl?.id) return
  invalidControl = undefined
  redrawScreen()
}

/**
 * Saves the privilege or special offer that the user has entered for a dentist, and returns the outcome. If the value is
 * invalid, displays an error and returns undefined.
 */
const savePrivilegeOrOffer = async ({ verbs, parseValue, findError }: ScreenOptions, dentistId: string) => {
  const control = controlOf(dentistId)
  const value = parseValue(control.value)
  const error = findError(value)
  updateError(control.id, error)
  if (error) return undefined
  // Display the value as it is sent, for example "7.5" for "7,5".
  control.value = value
  // `savedFields` contains only this control, so that unsaved input for other dentists is kept.
  const { outcome } = await sendRequest(verbs.edit, () => ({ id: dentistId, value }), { savedFields: [control] })
  return outcome
}

/** Says that a deletion saves none of the fields, so that the app keeps what the user has typed for other dentists. */
const keepUnsavedInput = { savedFields: [] }

/** Deletes the privilege or special offer of a dentist, and returns the outcome. */
const deletePrivilegeOrOffer = async (options: ScreenOptions, dentistId: string) => {
  const { outcome } = await sendRequest(options.verbs.delete, () => ({ id: dentistId }), {
    // The user may have typed something for other dentists.
    ...keepUnsavedInput,
    // If it's unclear whether the deletion was successful, the user can check this list.
    screenToCheck: screenName(options, 'List'),
  })
  return outcome
}

/**
 * Returns the button that deletes a dentist's privilege or special offer. The screen then reloads without the dentist. If
 * the servers have refused the deletion, it reloads with a message.
 */
const deleteButton = (options: ScreenOptions, { id, name }: Dentist) =>
  buttonWithStatus(
    labelWithScreenReaderText(Lang_txt_G[txtG.remove], name),
    () => deletePrivilegeOrOffer(options, id),
    {
      id: `Btn_DELL_${id}`,
      stateId: `STATE_Btn_DELL_${id}`,
      kind: 'secondary',
      icon: 'trash',
      afterOutcome: {
        [outcomes.done]: reloadScreen,
        [outcomes.refused]: reloadWithMessage,
        [outcomes.nothingToDo]: reloadScreen,
      },
    },
  )

const reloadIfNothingSaved = { [outcomes.refused]: reloadWithMessage, [outcomes.nothingToDo]: reloadWithMessage }

/** Returns the button that saves a dentist's privilege or special offer. */
const saveButton = (options: ScreenOptions, { id, name }: Dentist) =>
  buttonWithStatus(
    labelWithScreenReaderText(options.saveButtonLabel(), name),
    () => savePrivilegeOrOffer(options, id),
    {
      id: `Btn_EDITE_${id}`,
      stateId: `STATE_Btn_EDITE_${id}`,
      // If nothing was saved, a colleague may have deleted the privilege or the offer, so load the current list.
      afterOutcome: reloadIfNothingSaved,
    },
  )

/** Returns a card for a dentist who has a privilege or a special offer, with a control for changing it. */
const cardWithPrivilegeOrOffer = (options: ScreenOptions, dentist: Dentist, index: number) => {
  const { id, value = '' } = dentist
  const controlId = controlIdOf(id)
  const error = errorAt(controlId)
  const valueControl = options.valueControl({
    id: controlId,
    value,
    error: error && localized(errorTexts)[error],
  })
  const controls = html`
    ${valueControl}
    <div class="pair">
      ${deleteButton(options, dentist)}
      ${saveButton(options, dentist)}
    </div>`
  return dentistCard(dentist, index, controls)
}

// ---- Dentists who can be added ----

/** Adds a dentist to the list of those who have a privilege or a special offer, and returns the outcome. */
const addDentist = async (options: ScreenOptions, { id, kind }: Dentist) => {
  const { outcome } = await sendRequest(options.verbs.add, () => ({ account: id, kind }), {
    // If it's unclear whether the dentist was added, the user can check this list.
    screenToCheck: screenName(options, 'List'),
  })
  return outcome
}

/**
 * Returns a card for a dentist who has no privilege or special offer yet. Its button adds the dentist to the `List` tab,
 * and opens this tab.
 */
const cardWithAddButton = (options: ScreenOptions, dentist: Dentist, index: number) => {
  const { id, name } = dentist
  const addButton = buttonWithStatus(
    labelWithScreenReaderText(Lang_txt_G[txtG.addToList], name),
    () => addDentist(options, dentist),
    {
      id: `Btn_ADD_${id}`,
      stateId: `STATE_Btn_ADD_${id}`,
      kind: 'secondary',
      icon: 'plus',
      afterOutcome: {
        [outcomes.done]: () => openTab(options, 'List'),
        [outcomes.refused]: reloadWithMessage,
        [outcomes.nothingToDo]: reloadScreen,
      },
    },
  )
  return dentistCard(dentist, index, addButton)
}

// ---- Both screens ----

/** Returns two tabs: `List` shows the dentists who have a privilege or a special offer, `Add` those who can get one. */
const listAndAddTabs = (options: ScreenOptions, activeTab: Tab) =>
  tabBar(
    [
      {
        id: 'idgoto_list',
        icon: 'list',
        label: Lang_txt_G[txtG.list],
        active: activeTab === 'List',
        onTap: () => openTab(options, 'List'),
      },
      {
        id: 'idgoto_add',
        icon: 'plus',
        label: Lang_txt_G[txtG.addNew],
        active: activeTab === 'Add',
        onTap: () => openTab(options, 'Add'),
      },
    ],
    { id: 'terms_tabs', label: options.title() },
  )

/**
 * Renders the dentists who have a privilege or a special offer (tab `List`), or those to whom the laboratory can give
 * one (tab `Add`).
 */
const dentistList = (options: ScreenOptions, tab: Tab, dentists: Dentist[]) => {
  const isAddTab = tab === 'Add'
  if (dentists.length === 0) return emptyState(Lang_txt[isAddTab ? txt.noClients : txt.noClientsInList])
  const renderDentist = isAddTab ? cardWithAddButton : cardWithPrivilegeOrOffer
  const errorOfDentist = ({ id }: Dentist) => errorAt(controlIdOf(id))
  return lazyCardList(dentists, (dentist, index) => renderDentist(options, dentist, index), {
    // Also render a card again when its error message changes.
    rerenderOnChangeOf: errorOfDentist,
  })
}

/**
 * Defines a screen for privileges or special offers, which a laboratory grants to individual dentists. Each tab is a
 * separate screen: `List` shows the dentists who have a privilege or an offer, and `Add` those who have none yet.
 */
const defineDentistScreen = (options: ScreenOptions, tab: Tab): ScreenDefinition => {
  // Users without this right don't see any dentists, so the list isn't loaded either.
  const isAllowed = () => hasAnyRight(currentUserRights(), laboratoryRights.seeCatalogue)
  // Undefined while the dentists are loading.
  let dentists: Dentist[] | undefined

  const content = () => {
    if (!isAllowed()) return nothing
    return dentists ? dentistList(options, tab, dentists) : loadingMessage()
  }

  return defineScreen({
    window: 'framed',
    slidesIn: false,
    menu: () => sectionMenu(menuTab.laboratories),
    load: async () => {
      if (!isAllowed()) return
      const listRequest = tab === 'List' ? options.verbs.list : options.verbs.listOtherDentists
      const response = await sendRequest(listRequest, () => ({ practiceKind: selectedPracticeKind() }))
      dentists = response.dentists
    },
    view: () => html`
      ${parcelBoxNavBar()}
      ${pageHeader(html`${Lang_txt[txt.productList]} - ${options.title()}`, { back: goBack, subtitle: accountKindNames[selectedPracticeKind()] })}
      ${listAndAddTabs(options, tab)}
      ${content()}`,
    // Removes the error from a control as soon as the user types in it.
    onFirstRender: () => document.addEventListener('input', clearErrorOnInput),
  })
}

const defineBothScreens = (options: ScreenOptions) => ({
  list: defineDentistScreen(options, 'List'),
  add: defineDentistScreen(options, 'Add'),
})
export const dentistPrivilegeScreens = defineBothScreens(privilegeOptions)
export const specialOfferScreens = defineBothScreens(specialOfferOptions)
