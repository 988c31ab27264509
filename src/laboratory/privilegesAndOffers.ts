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
import { accountKindNames, Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { cardList } from '../core/lists/cardList'
import { openScreen, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import {
  avatar,
  buttonWithStatus,
  card,
  emptyState,
  field,
  labelWithScreenReaderText,
  loadingMessage,
  oneAtATime,
  pageHeader,
  row,
  select,
  tabBar,
} from '../core/ui'
import { priceVisibility, privilegeRequests, specialOfferRequests } from '../core/wire/catalogues'
import { outcomes } from '../core/wire/codec'
import { laboratoryRights } from '../core/wire/rights'
import type { ScreenName } from '../core/wire/screenNames'
import type { ResponseOf } from '../core/wire/verb'
import { parcelBoxTabs } from './navigation'
import { practiceKind, priceVisibilityOptions } from './ownCatalogue'

// ---- How privileges and special offers differ ----

interface TermsKind {
  screens: { list: ScreenName; add: ScreenName }
  requests: typeof privilegeRequests
  title: () => string
  saveButtonLabel: () => string
  valueControl: (options: { id: string; name: string; value: string }) => TemplateResult
  /** Returns the value to save. If it is undefined, nothing is saved. */
  readValue: (controlValue: string) => string | undefined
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
  readValue: value => value,
}

const specialOffers: TermsKind = {
  screens: {
    list: 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List',
    add: 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-Add',
  },
  requests: specialOfferRequests,
  title: () => Lang_txt[txt.specialOffers],
  saveButtonLabel: () => Lang_txt[txt.editPercentage],
  valueControl: ({ id, name, value }) =>
    field({
      id,
      label: html`${Lang_txt[txt.discountPercentage]} : <span class="unseen">${name}</span>`,
      value: Number.isNaN(Number(value)) ? '' : value,
      inputmode: 'decimal',
    }),
  readValue: typedText => {
    const percentage = toServerNumberFormat(typedText)
    // The platform's documentation sets this limit.
    return Number(percentage) < 99 ? percentage : undefined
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
    return cardList(dentists, renderCard)
  }

  return defineScreen({
    window: 'framed',
    slidesIn: false,
    menu: () => sectionMenu(menuTab.laboratories),
    load: async () => {
      if (isAllowed()) dentists = (await fetchDentists()).dentists
    },
    view: () => html`
      ${parcelBoxTabs()}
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
        leading: avatar(icon),
        title: `${index + 1}. ${name}`,
        text: joinNonEmpty(' · ', accountKindNames[kind] ?? kind, city),
      }),
      controls,
    ],
    { id: `Listafiche_${id}`, class: 'dentist' },
  )

// ---- Adding a dentist ----

const cardWithAddButton = ({ requests, screens }: TermsKind, dentist: OtherDentist, index: number) => {
  const { id, name, kind } = dentist
  // The servers choose the first price visibility or discount. The user can then change it in the list.
  const addDentist = async () => (await sendRequest(requests.add, () => ({ account: id, kind }))).outcome
  const addButton = buttonWithStatus(
    labelWithScreenReaderText(Lang_txt_G[txtG.addToList], name),
    oneAtATime(addDentist),
    {
      id: `Btn_ADD_${id}`,
      stateId: `STATE_Btn_ADD_${id}`,
      kind: 'secondary',
      icon: 'plus',
      afterOutcome: {
        [outcomes.done]: () => openScreen(screens.list, { target: 'content' }),
        [outcomes.nothingToDo]: reloadScreen,
      },
    },
  )
  return dentistCard(dentist, index, addButton)
}

// ---- Changing and deleting a dentist's terms ----

const cardWithTerms = (termsKind: TermsKind, dentist: DentistWithTerms, index: number) => {
  const { requests, saveButtonLabel, valueControl, readValue } = termsKind
  const { id, name } = dentist
  const controlId = `inputhidden_EDITE_${id}`

  const deleteTerms = async () => (await sendRequest(requests.delete, () => ({ id }))).outcome
  const saveTerms = async () => {
    const control = document.getElementById(controlId) as HTMLInputElement | HTMLSelectElement
    const value = readValue(control.value)
    if (value === undefined) return undefined
    return (await sendRequest(requests.edit, () => ({ id, value }))).outcome
  }

  const deleteButton = buttonWithStatus(
    labelWithScreenReaderText(Lang_txt_G[txtG.remove], name),
    oneAtATime(deleteTerms),
    {
      id: `Btn_DELL_${id}`,
      stateId: `STATE_Btn_DELL_${id}`,
      kind: 'secondary',
      icon: 'trash',
      afterOutcome: { [outcomes.done]: reloadScreen, [outcomes.nothingToDo]: reloadScreen },
    },
  )
  const saveButton = buttonWithStatus(labelWithScreenReaderText(saveButtonLabel(), name), oneAtATime(saveTerms), {
    id: `Btn_EDITE_${id}`,
    stateId: `STATE_Btn_EDITE_${id}`,
    afterOutcome: { [outcomes.refused]: reloadScreen, [outcomes.nothingToDo]: reloadScreen },
  })
  const controls = [
    valueControl({ id: controlId, name, value: dentist.value }),
    html`<div class="pair">${deleteButton} ${saveButton}</div>`,
  ]
  return dentistCard(dentist, index, controls)
}

export const dentistPrivilegeScreens = defineTermsScreens(privileges)
export const specialOfferScreens = defineTermsScreens(specialOffers)
