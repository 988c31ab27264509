// The terms that a laboratory gives to individual dentists: privileges, which decide whether a dentist sees the prices, and
// special offers, which are discounts in percent. Both have two screens: one lists the dentists who already have such terms,
// and the other adds dentists to this list.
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

interface ScreenOptions {
  screen: 'Privileges' | 'SpecialOffers'
  verbs: typeof privilegeRequests
  title: () => string
  saveButtonLabel: () => string
  valueControl: (options: { id: string; value: string; error: unknown }) => TemplateResult
  /** Converts the text in the control to the value to save, for example "7,5" to "7.5". */
  parseValue: (controlValue: string) => string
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

type Tab = 'List' | 'Add'

const screenName = ({ screen }: ScreenOptions, tab: Tab) =>
  `HomeAplication_laboratoire_dentaire_p1_Menu-${screen}-${tab}` as const

const openTab = (options: ScreenOptions, tab: Tab) => openScreen(screenName(options, tab), { target: 'content' })

interface Dentist {
  /** The id of the dentist's terms or, if there are none yet, of the dentist's account. */
  id: string
  name: string
  kind: string
  city: string
  icon: string
  /** The dentist's terms, if any: a price visibility or a percentage. */
  value?: string
}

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

// ---- Dentists who have terms ----

const controlIdOf = (id: string) => `inputhidden_EDITE_${id}`

/** Undefined again as soon as the user types in the control. */
let invalidControl: { id: string; error: InputError } | undefined

const errorOf = ({ id }: Dentist) => (invalidControl?.id === controlIdOf(id) ? invalidControl.error : undefined)

const clearErrorOnInput = ({ target }: Event) => {
  if ((target as Element).id !== invalidControl?.id) return
  invalidControl = undefined
  redrawScreen()
}

const saveTerms = async ({ verbs, parseValue, findError }: ScreenOptions, id: string) => {
  const control = document.getElementById(controlIdOf(id)) as HTMLInputElement | HTMLSelectElement
  const value = parseValue(control.value)
  const error = findError(value)
  invalidControl = error && { id: control.id, error }
  redrawScreen()
  if (error) return undefined
  // Display the value as it is sent, for example "7.5" for "7,5".
  control.value = value
  // `savedFields` contains only this control, so that unsaved input for other dentists is kept.
  const { outcome } = await sendRequest(verbs.edit, () => ({ id, value }), { savedFields: [control] })
  return outcome
}

const deleteTerms = async (options: ScreenOptions, id: string) => {
  const { outcome } = await sendRequest(options.verbs.delete, () => ({ id }), {
    // A deletion saves none of the fields, so the app keeps what the user has typed for other dentists.
    savedFields: [],
    screenToCheck: screenName(options, 'List'),
  })
  return outcome
}

const deleteButton = (options: ScreenOptions, { id, name }: Dentist) =>
  buttonWithStatus(labelWithScreenReaderText(Lang_txt_G[txtG.remove], name), () => deleteTerms(options, id), {
    id: `Btn_DELL_${id}`,
    stateId: `STATE_Btn_DELL_${id}`,
    kind: 'secondary',
    icon: 'trash',
    afterOutcome: {
      [outcomes.done]: reloadScreen,
      [outcomes.refused]: reloadWithMessage,
      [outcomes.nothingToDo]: reloadScreen,
    },
  })

const saveButton = (options: ScreenOptions, { id, name }: Dentist) =>
  buttonWithStatus(labelWithScreenReaderText(options.saveButtonLabel(), name), () => saveTerms(options, id), {
    id: `Btn_EDITE_${id}`,
    stateId: `STATE_Btn_EDITE_${id}`,
    // If nothing was saved, a colleague may have deleted the terms, so load the current list.
    afterOutcome: { [outcomes.refused]: reloadWithMessage, [outcomes.nothingToDo]: reloadWithMessage },
  })

const cardWithTerms = (options: ScreenOptions, dentist: Dentist, index: number) => {
  const { id, value = '' } = dentist
  const error = errorOf(dentist)
  const errorText = error && localized(errorTexts)[error]
  const controls = html`
    ${options.valueControl({ id: controlIdOf(id), value, error: errorText })}
    <div class="pair">
      ${deleteButton(options, dentist)}
      ${saveButton(options, dentist)}
    </div>`
  return dentistCard(dentist, index, controls)
}

// ---- Dentists who can be added ----

const addDentist = async (options: ScreenOptions, { id, kind }: Dentist) => {
  const { outcome } = await sendRequest(options.verbs.add, () => ({ account: id, kind }), {
    screenToCheck: screenName(options, 'List'),
  })
  return outcome
}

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

const listAndAddTabs = (options: ScreenOptions, activeTab: Tab) => {
  const tabFor = (tab: Tab) => ({ active: tab === activeTab, onTap: () => openTab(options, tab) })
  return tabBar(
    [
      { ...tabFor('List'), id: 'idgoto_list', icon: 'list', label: Lang_txt_G[txtG.list] },
      { ...tabFor('Add'), id: 'idgoto_add', icon: 'plus', label: Lang_txt_G[txtG.addNew] },
    ],
    { id: 'terms_tabs', label: options.title() },
  )
}

const dentistList = (options: ScreenOptions, tab: Tab, dentists: Dentist[]) => {
  const isAddTab = tab === 'Add'
  if (dentists.length === 0) return emptyState(Lang_txt[isAddTab ? txt.noClients : txt.noClientsInList])
  const renderDentist = isAddTab ? cardWithAddButton : cardWithTerms
  return lazyCardList(dentists, (dentist, index) => renderDentist(options, dentist, index), {
    rerenderOnChangeOf: errorOf,
  })
}

const defineDentistScreen = (options: ScreenOptions, tab: Tab): ScreenDefinition => {
  const isAllowed = () => hasAnyRight(currentUserRights(), laboratoryRights.seeCatalogue)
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
    onFirstRender: () => document.addEventListener('input', clearErrorOnInput),
  })
}

const defineBothScreens = (options: ScreenOptions) => ({
  list: defineDentistScreen(options, 'List'),
  add: defineDentistScreen(options, 'Add'),
})
export const dentistPrivilegeScreens = defineBothScreens(privilegeOptions)
export const specialOfferScreens = defineBothScreens(specialOfferOptions)
