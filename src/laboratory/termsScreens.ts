// A laboratory can give special terms to individual dentists, such as a discount. Each kind of terms has two screens: one lists
// the dentists who have such terms, and the other adds dentists to this list.
import { html, nothing, type TemplateResult } from 'lit-html'
import './laboratory.css'
import { currentUserRights, hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { accountKindNames, Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { lazyCardList } from '../core/lists/longList'
import { openScreen, reloadScreen, reloadWithMessage } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { buttonWithStatus, emptyState, labelWithScreenReaderText, loadingMessage, pageHeader, tabBar } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { laboratoryRights } from '../core/wire/rights'
import { cardWithTerms, dentistCard, errorOf, type OtherDentist, type TermsKind } from './dentistTerms'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { selectedPracticeKind } from './screenParams'

type Tab = keyof TermsKind['screens']

const addDentist = async (termsKind: TermsKind, { id, kind }: OtherDentist) => {
  const { outcome } = await sendRequest(termsKind.requests.add, () => ({ account: id, kind }), {
    screenToCheck: termsKind.screens.list,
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
      [outcomes.done]: () => openScreen(termsKind.screens.list, { target: 'content' }),
      [outcomes.refused]: reloadWithMessage,
      [outcomes.nothingToDo]: reloadScreen,
    },
  })
  return dentistCard(dentist, index, addButton)
}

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

interface DentistList<Dentist> {
  fetchDentists: () => Promise<{ dentists: Dentist[] }>
  renderCard: (termsKind: TermsKind, dentist: Dentist, index: number) => TemplateResult
  emptyText: () => string
}

const defineDentistListScreen = <Dentist extends OtherDentist>(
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
      const response = await fetchDentists()
      dentists = response.dentists
    },
    view: () => html`
      ${parcelBoxNavBar()}
      ${pageHeader(html`${Lang_txt[txt.productList]} - ${termsKind.title()}`, { back: goBack, subtitle: accountKindNames[selectedPracticeKind()] })}
      ${listAndAddTabs(termsKind, tab)}
      ${content()}`,
  })
}

const practiceKindToList = () => ({ practiceKind: selectedPracticeKind() })

export const defineTermsScreens = (termsKind: TermsKind) => ({
  list: defineDentistListScreen(termsKind, 'list', {
    fetchDentists: () => sendRequest(termsKind.requests.list, practiceKindToList),
    renderCard: cardWithTerms,
    emptyText: () => Lang_txt[txt.noClientsInList],
  }),
  add: defineDentistListScreen(termsKind, 'add', {
    fetchDentists: () => sendRequest(termsKind.requests.listOtherDentists, practiceKindToList),
    renderCard: cardWithAddButton,
    emptyText: () => Lang_txt[txt.noClients],
  }),
})
