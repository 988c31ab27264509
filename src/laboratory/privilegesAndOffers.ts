// A laboratory can give terms to individual dentists: privileges, which decide whether a dentist sees the prices, and special
// offers, which are discounts in percent. Both have two screens: one lists the dentists who have such terms, and lets the
// laboratory change or delete them. The other adds dentists to this list.
import { html, nothing, type TemplateResult } from 'lit-html'
import './laboratory.css'
import { hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { toServerNumberFormat } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/strings'
import { accountKindNames, Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { lazyCardList } from '../core/lists/longList'
import { openScreen, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { setFormOpen } from '../core/request/unsavedInput'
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
import type { ScreenName } from '../core/wire/screenNames'
import type { ResponseOf } from '../core/wire/verb'
import { priceVisibilityOptions } from './labels'
import { practiceKind } from './ownCatalogue'
import { parcelBoxNavBar } from './parcelBoxNavBar'

// ---- How privileges and special offers differ ----

interface TermsKind {
  screens: { list: ScreenName; add: ScreenName }
  requests: typeof privilegeRequests
  title: () => string
  saveButtonLabel: () => string
  valueControl: (options: { id: string; name: string; value: string; error: unknown }) => TemplateResult
  /** Converts the text in the control to the value to save, for example "7,5" to "7.5". */
  parseValue?: (controlValue: string) => string
  findError?: (value: string) => string | undefined
}

const privileges: TermsKind = {
  screens: {
    list: 'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-List',
    add: 'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-Add',
  },
  requests: privilegeRequests,
  title: () => Lang_txt[txt.privileges],
  saveButtonLabel: () => Lang_txt[txt.editPrivilege],
  valueControl: ({ id, name, value }) =>
    select({
      id,
      label: labelWithScreenReaderText(Lang_txt[txt.privileges], name),
      value: value || priceVisibility.hidden,
      options: priceVisibilityOptions(),
    }),
}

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
const isNumber = (text: string) => !Number.isNaN(Number(text))

const specialOffers: TermsKind = {
  screens: {
    list: 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List',
    add: 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-Add',
  },
  requests: specialOfferRequests,
  title: () => Lang_txt[txt.specialOffers],
  saveButtonLabel: () => Lang_txt[txt.editPercentage],
  valueControl: ({ id, name, value, error }) =>
    field({
      id,
      label: html`${Lang_txt[txt.discountPercentage]} : <span class="unseen">${name}</span>`,
      value: isNumber(value) ? value : '',
      inputmode: 'decimal',
      error,
    }),
  parseValue: toServerNumberFormat,
  findError: value => {
    const { tooMuch, negative, noNumber } = localized(errorTexts)
    if (!isNumber(value)) return noNumber
    if (Number(value) < 0) return negative
    return Number(value) < percentageLimit ? undefined : tooMuch
  },
}

/** `id` identifies the terms, not the dentist. `value` is a price visibility or a percentage. */
type DentistWithTerms = ResponseOf<TermsKind['requests']['list']>['dentists'][number]
/** `id` identifies the dentist's account. */
type OtherDentist = ResponseOf<TermsKind['requests']['listOtherDentists']>['dentists'][number]

// ---- The screens ----

const defineTermsScreens = (termsKind: TermsKind) => ({
  list: defineDentistListScreen(termsKind, 'list', {
    fetchDentists: () => sendRequest(termsKind.requests.list, () => ({ practiceKind })),
    renderCard: (dentist, index) => cardWithTerms(termsKind, dentist, index),
    emptyText: () => Lang_txt[txt.noClientsInList],
  }),
  add: defineDentistListScreen(termsKind, 'add', {
    fetchDentists: () => sendRequest(termsKind.requests.listOtherDentists, () => ({ practiceKind })),
    renderCard: (dentist, index) => cardWithAddButton(termsKind, dentist, index),
    emptyText: () => Lang_txt[txt.noClients],
  }),
})

interface DentistList<Dentist> {
  fetchDentists: () => Promise<{ dentists: Dentist[] }>
  renderCard: (dentist: Dentist, index: number) => TemplateResult
  emptyText: () => string
}

const defineDentistListScreen = <Dentist extends OtherDentist>(
  termsKind: TermsKind,
  tab: Tab,
  { fetchDentists, renderCard, emptyText }: DentistList<Dentist>,
): ScreenDefinition => {
  const isAllowed = () => hasAnyRight(laboratoryRights.seeCatalogue)
  let dentists: Dentist[] | undefined

  const content = () => {
    if (!isAllowed()) return nothing
    if (!dentists) return loadingMessage()
    if (dentists.length === 0) return emptyState(emptyText())
    return lazyCardList(dentists, renderCard, { rerenderOnChangeOf: errorOf })
  }

  return defineScreen({
    window: 'framed',
    slidesIn: false,
    menu: () => sectionMenu(menuTab.laboratories),
    load: async () => {
      if (!isAllowed()) return
      dentists = (await fetchDentists()).dentists
      // Keeps unsaved privileges, too, although the screen has no text fields.
      setFormOpen(true)
    },
    view: () => html`
      ${parcelBoxNavBar()}
      ${pageHeader(html`${Lang_txt[txt.productList]} - ${termsKind.title()}`, { back: goBack, subtitle: accountKindNames[practiceKind] })}
      ${listAndAddTabs(termsKind, tab)}
      ${content()}`,
  })
}

type Tab = keyof TermsKind['screens']

const listAndAddTabs = ({ screens, title }: TermsKind, activeTab: Tab) => {
  const tabFor = (tab: Tab) => ({
    active: tab === activeTab,
    onTap: () => openScreen(screens[tab], { target: 'content' }),
  })
  return tabBar(
    [
      { ...tabFor('list'), id: 'idgoto_list', icon: 'list', label: Lang_txt_G[txtG.list] },
      { ...tabFor('add'), id: 'idgoto_add', icon: 'plus', label: Lang_txt_G[txtG.addNew] },
    ],
    { id: 'terms_tabs', label: title() },
  )
}

const dentistCard = ({ id, name, kind, city, icon }: OtherDentist, index: number, controls: unknown): TemplateResult =>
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

// ---- Adding a dentist ----

const cardWithAddButton = (termsKind: TermsKind, dentist: OtherDentist, index: number) => {
  const { id, name } = dentist
  const addLabel = labelWithScreenReaderText(Lang_txt_G[txtG.addToList], name)
  const addButton = buttonWithStatus(addLabel, () => addDentist(termsKind, dentist), {
    id: `Btn_ADD_${id}`,
    stateId: `STATE_Btn_ADD_${id}`,
    kind: 'secondary',
    icon: 'plus',
    afterOutcome: {
      [outcomes.done]: () => openScreen(termsKind.screens.list, { target: 'content' }),
      [outcomes.refused]: reloadScreen,
      // The dentist's practice may have been closed, so load the current list.
      [outcomes.nothingToDo]: reloadScreen,
    },
  })
  return dentistCard(dentist, index, addButton)
}

const addDentist = async (termsKind: TermsKind, { id, kind }: OtherDentist) => {
  // The servers choose the first price visibility or discount. The user can then change it in the list.
  const { outcome } = await sendRequest(termsKind.requests.add, () => ({ account: id, kind }), {
    // If the response is lost, the app opens this list, where the user can check whether the dentist was added.
    screenToCheck: termsKind.screens.list,
  })
  return outcome
}

// ---- Changing and deleting a dentist's terms ----

const controlIdOf = (termsId: string) => `inputhidden_EDITE_${termsId}`

/** The error in the value that the user has last tried to save, until they change this value. */
let inputError: { termsId: string; text: string } | undefined

const errorOf = ({ id }: { id: string }) => (inputError?.termsId === id ? inputError.text : undefined)

const clearErrorOf = (dentist: DentistWithTerms) => {
  if (!errorOf(dentist)) return
  inputError = undefined
  redrawScreen()
}

const cardWithTerms = (termsKind: TermsKind, dentist: DentistWithTerms, index: number) => {
  const { id, name, value } = dentist
  const deleteLabel = labelWithScreenReaderText(Lang_txt_G[txtG.remove], name)
  const deleteButton = buttonWithStatus(deleteLabel, () => deleteTerms(termsKind, id), {
    id: `Btn_DELL_${id}`,
    stateId: `STATE_Btn_DELL_${id}`,
    kind: 'secondary',
    icon: 'trash',
    afterOutcome: {
      [outcomes.done]: reloadScreen,
      [outcomes.refused]: reloadScreen,
      // A colleague has already deleted the terms.
      [outcomes.nothingToDo]: reloadScreen,
    },
  })
  const saveLabel = labelWithScreenReaderText(termsKind.saveButtonLabel(), name)
  const saveButton = buttonWithStatus(saveLabel, () => saveIfValid(termsKind, id), {
    id: `Btn_EDITE_${id}`,
    stateId: `STATE_Btn_EDITE_${id}`,
    // If nothing was saved, a colleague may have deleted the terms, so load the current list.
    afterOutcome: { [outcomes.refused]: reloadScreen, [outcomes.nothingToDo]: reloadScreen },
  })
  // With its own `onInput`, the field would return to the saved value at each redraw.
  const controls = html`
    <div @input=${() => clearErrorOf(dentist)}>
      ${termsKind.valueControl({ id: controlIdOf(id), name, value, error: errorOf(dentist) })}
    </div>
    <div class="pair">
      ${deleteButton}
      ${saveButton}
    </div>`
  return dentistCard(dentist, index, controls)
}

/** Returns undefined if the value is invalid. */
const saveIfValid = async (termsKind: TermsKind, id: string) => {
  const { requests, parseValue = text => text, findError = () => undefined } = termsKind
  const control = document.getElementById(controlIdOf(id)) as HTMLInputElement | HTMLSelectElement
  const value = parseValue(control.value)
  const errorText = findError(value)
  inputError = errorText ? { termsId: id, text: errorText } : undefined
  redrawScreen()
  if (errorText) return undefined
  // Display the value as it is sent, for example "7.5" for "7,5".
  control.value = value
  // `savedFields` contains only this control, so that unsaved input for other dentists is kept.
  const { outcome } = await sendRequest(requests.edit, () => ({ id, value }), { savedFields: [control] })
  return outcome
}

const deleteTerms = async (termsKind: TermsKind, id: string) => {
  const { outcome } = await sendRequest(termsKind.requests.delete, () => ({ id }), {
    // A deletion saves none of the fields, so the app keeps what the user has typed for other dentists.
    savedFields: [],
    screenToCheck: termsKind.screens.list,
  })
  return outcome
}

export const dentistPrivilegeScreens = defineTermsScreens(privileges)
export const specialOfferScreens = defineTermsScreens(specialOffers)
