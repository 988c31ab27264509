// Defines two screens for the terms that a laboratory gives to individual dentists. One lists the dentists who already have
// such terms, and the other adds dentists to this list.
import { html, nothing, type TemplateResult } from 'lit-html'
import './laboratory.css'
import { goBack } from '../core/back'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { accountKindNames, Lang_txt, Lang_txt_G } from '../core/langjs'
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
  labelWithScreenReaderText,
  loadingMessage,
  pageHeader,
  row,
  tabBar,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import type { privilegeRequests } from '../core/wire/laboratoryMenus'
import { laboratoryRights } from '../core/wire/rights'
import type { ResponseOf } from '../core/wire/verb'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { selectedPracticeKind } from './screenParams'

interface TermsKind {
  screen: 'Privileges' | 'SpecialOffers'
  requests: typeof privilegeRequests
  title: () => string
  saveButtonLabel: () => string
  valueControl: (options: { id: string; value: string; error: unknown }) => TemplateResult
  /** Converts the text in the control to the value to save, for example "7,5" to "7.5". */
  parseValue: (controlValue: string) => string
  findError: (value: string) => string | undefined
}

/** `id` identifies the terms, not the dentist. `value` is a price visibility or a percentage. */
type DentistWithTerms = ResponseOf<TermsKind['requests']['list']>['dentists'][number]
/** `id` identifies the dentist's account. */
type OtherDentist = ResponseOf<TermsKind['requests']['listOtherDentists']>['dentists'][number]

type Tab = 'List' | 'Add'

const screenName = ({ screen }: TermsKind, tab: Tab) =>
  `HomeAplication_laboratoire_dentaire_p1_Menu-${screen}-${tab}` as const

const openTab = (termsKind: TermsKind, tab: Tab) => openScreen(screenName(termsKind, tab), { target: 'content' })

const dentistCard = ({ id, name, kind, city, icon }: OtherDentist, index: number, controls: unknown) =>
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

const controlIdOf = (termsId: string) => `inputhidden_EDITE_${termsId}`

/** The error in the control that the user has last tried to save, until they change its value. */
let inputError: { controlId: string; text: string } | undefined

const errorOf = ({ id }: { id: string }) => (inputError?.controlId === controlIdOf(id) ? inputError.text : undefined)

const clearErrorOnInput = ({ target }: Event) => {
  if ((target as Element).id !== inputError?.controlId) return
  inputError = undefined
  redrawScreen()
}

/** Returns undefined if the value is invalid. The control then shows an error. */
const saveIfValid = async ({ requests, parseValue, findError }: TermsKind, id: string) => {
  const control = document.getElementById(controlIdOf(id)) as HTMLInputElement | HTMLSelectElement
  const value = parseValue(control.value)
  const error = findError(value)
  inputError = error ? { controlId: control.id, text: error } : undefined
  redrawScreen()
  if (error) return undefined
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
    screenToCheck: screenName(termsKind, 'List'),
  })
  return outcome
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
      [outcomes.refused]: reloadWithMessage,
      [outcomes.nothingToDo]: reloadScreen,
    },
  })
  const saveLabel = labelWithScreenReaderText(termsKind.saveButtonLabel(), name)
  const saveButton = buttonWithStatus(saveLabel, () => saveIfValid(termsKind, id), {
    id: `Btn_EDITE_${id}`,
    stateId: `STATE_Btn_EDITE_${id}`,
    // If nothing was saved, a colleague may have deleted the terms, so load the current list.
    afterOutcome: { [outcomes.refused]: reloadWithMessage, [outcomes.nothingToDo]: reloadWithMessage },
  })
  const controls = html`
    ${termsKind.valueControl({ id: controlIdOf(id), value, error: errorOf(dentist) })}
    <div class="pair">
      ${deleteButton}
      ${saveButton}
    </div>`
  return dentistCard(dentist, index, controls)
}

// ---- Dentists who can be added ----

const addDentist = async (termsKind: TermsKind, { id, kind }: OtherDentist) => {
  const { outcome } = await sendRequest(termsKind.requests.add, () => ({ account: id, kind }), {
    screenToCheck: screenName(termsKind, 'List'),
  })
  return outcome
}

const cardWithAddButton = (termsKind: TermsKind, dentist: OtherDentist, index: number) => {
  const { id, name } = dentist
  const addLabel = labelWithScreenReaderText(Lang_txt_G[txtG.addToList], name)
  const addButton = buttonWithStatus(addLabel, () => addDentist(termsKind, dentist), {
    id: `Btn_ADD_${id}`,
    stateId: `STATE_Btn_ADD_${id}`,
    kind: 'secondary',
    icon: 'plus',
    afterOutcome: {
      [outcomes.done]: () => openTab(termsKind, 'List'),
      [outcomes.refused]: reloadWithMessage,
      [outcomes.nothingToDo]: reloadScreen,
    },
  })
  return dentistCard(dentist, index, addButton)
}

// ---- The screens ----

const listAndAddTabs = (termsKind: TermsKind, activeTab: Tab) => {
  const tabFor = (tab: Tab) => ({ active: tab === activeTab, onTap: () => openTab(termsKind, tab) })
  return tabBar(
    [
      { ...tabFor('List'), id: 'idgoto_list', icon: 'list', label: Lang_txt_G[txtG.list] },
      { ...tabFor('Add'), id: 'idgoto_add', icon: 'plus', label: Lang_txt_G[txtG.addNew] },
    ],
    { id: 'terms_tabs', label: termsKind.title() },
  )
}

interface DentistList<Dentist> {
  fetchDentists: (getValues: () => { practiceKind: string }) => Promise<{ dentists: Dentist[] }>
  renderCard: (termsKind: TermsKind, dentist: Dentist, index: number) => TemplateResult
  emptyText: () => string
}

const defineTab = <Dentist extends OtherDentist>(
  termsKind: TermsKind,
  tab: Tab,
  { fetchDentists, renderCard, emptyText }: DentistList<Dentist>,
): ScreenDefinition => {
  const isAllowed = () => hasAnyRight(currentUserRights(), laboratoryRights.seeCatalogue)
  let dentists: Dentist[] | undefined

  const content = () => {
    if (!isAllowed()) return nothing
    if (!dentists) return loadingMessage()
    if (dentists.length === 0) return emptyState(emptyText())
    const renderDentist = (dentist: Dentist, index: number) => renderCard(termsKind, dentist, index)
    return lazyCardList(dentists, renderDentist, { rerenderOnChangeOf: errorOf })
  }

  return defineScreen({
    window: 'framed',
    slidesIn: false,
    menu: () => sectionMenu(menuTab.laboratories),
    load: async () => {
      if (!isAllowed()) return
      const response = await fetchDentists(() => ({ practiceKind: selectedPracticeKind() }))
      dentists = response.dentists
    },
    view: () => html`
      ${parcelBoxNavBar()}
      ${pageHeader(html`${Lang_txt[txt.productList]} - ${termsKind.title()}`, { back: goBack, subtitle: accountKindNames[selectedPracticeKind()] })}
      ${listAndAddTabs(termsKind, tab)}
      ${content()}`,
    onFirstRender: () => document.addEventListener('input', clearErrorOnInput),
  })
}

export const defineTermsScreens = (termsKind: TermsKind) => ({
  list: defineTab(termsKind, 'List', {
    fetchDentists: getValues => sendRequest(termsKind.requests.list, getValues),
    renderCard: cardWithTerms,
    emptyText: () => Lang_txt[txt.noClientsInList],
  }),
  add: defineTab(termsKind, 'Add', {
    fetchDentists: getValues => sendRequest(termsKind.requests.listOtherDentists, getValues),
    renderCard: cardWithAddButton,
    emptyText: () => Lang_txt[txt.noClients],
  }),
})
