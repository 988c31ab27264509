// The terms that a laboratory grants to single dentists. There are two kinds: privileges decide how a dentist sees the
// prices, and special offers are discounts in percent. Each kind has a screen that lists the dentists who have such terms,
// and one that adds dentists to this list.
import { html, nothing, type TemplateResult } from 'lit-html'
import './laboratory.css'
import { goBack } from '../core/back'
import { toLatinDigitsAndPoint } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { Lang_txt, Lang_txt_G, langCC, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { lazyCardList } from '../core/lists/longList'
import { menuTab, function_MENU as sectionMenu } from '../core/menus'
import { openScreen, reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { currentUserRights, hasAnyRight } from '../core/rights'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import {
  actionStatusButton,
  avatar,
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
import { priceVisibility, privilegeVerbs, specialOfferVerbs } from '../core/wire/laboratoryMenus'
import { laboratoryRights } from '../core/wire/rights'
import { priceVisibilityOptions } from './labels'
import { selectedPracticeKind } from './screenParams'
import { subscriptionNavBar } from './subscriptionNavBar'

// ---- The two kinds of terms ----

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
type TermsError = keyof typeof errorTexts.fr

/** How the screens for privileges differ from those for special offers. */
interface PrivilegesOrOffers {
  /** The part of the screens' names that differs. */
  screen: 'Privileges' | 'SpecialOffers'
  verbs: typeof privilegeVerbs
  title: () => string
  changeLabel: () => string
  /** Returns the control in which the user changes a dentist's privilege or special offer. */
  valueControl: (options: { id: string; value: string; error: unknown }) => TemplateResult
  /** Converts what the control contains to the value that is sent. */
  parseValue: (controlValue: string) => string
  /** Returns the reason why a value can't be sent, or undefined if it's valid. */
  findError: (value: string) => TermsError | undefined
}

const privileges: PrivilegesOrOffers = {
  screen: 'Privileges',
  verbs: privilegeVerbs,
  title: () => Lang_txt[txt.privileges],
  changeLabel: () => Lang_txt[txt.editPrivilege],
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

const specialOffers: PrivilegesOrOffers = {
  screen: 'SpecialOffers',
  verbs: specialOfferVerbs,
  title: () => Lang_txt[txt.specialOffers],
  changeLabel: () => Lang_txt[txt.editPercentage],
  valueControl: ({ id, value, error }) =>
    field({
      id,
      label: `${Lang_txt[txt.discountPercentage]} :`,
      value: isNumber(value) ? value : '',
      inputmode: 'decimal',
      error,
    }),
  parseValue: toLatinDigitsAndPoint,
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

const screenName = ({ screen }: PrivilegesOrOffers, tab: Tab) =>
  `HomeAplication_laboratoire_dentaire_p1_Menu-${screen}-${tab}` as const

const openTab = (terms: PrivilegesOrOffers, tab: Tab) => openScreen(screenName(terms, tab), { target: 'content' })

interface Dentist {
  id: string
  name: string
  kind: string
  city: string
  icon: string
  /** The dentist's privilege or special offer. Missing for dentists who have none yet. */
  value?: string
}

/**
 * Returns a card for a dentist with photo, kind of practice and city, and below them the controls that the screen offers.
 */
const dentistCard = ({ id, name, kind, city, icon }: Dentist, index: number, controls: unknown) =>
  card(
    [
      row({
        leading: avatar(name, icon || defaultAvatar),
        title: `${index + 1}. ${name}`,
        text: joinNonEmpty(' · ', langCC[kind] ?? kind, city),
      }),
      controls,
    ],
    { id: `Listafiche_${id}`, class: 'dentist' },
  )

// ---- Dentists who have a privilege or a special offer ----

const controlIdOf = (dentistId: string) => `inputhidden_EDITE_${dentistId}`

/** The control whose value can't be saved. Cleared when the user corrects the value. */
let invalidControl: { id: string; error: TermsError } | undefined

/** Returns the error to display at a control, or undefined if there is none. */
const errorAt = (controlId: string) => (invalidControl?.id === controlId ? invalidControl.error : undefined)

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
const saveTerms = async ({ verbs, parseValue, findError }: PrivilegesOrOffers, dentistId: string) => {
  const controlId = controlIdOf(dentistId)
  // Read the control itself, because its value isn't stored while the user types.
  const control = document.getElementById(controlId) as HTMLInputElement | HTMLSelectElement
  const value = parseValue(control.value)
  const error = findError(value)
  invalidControl = error && { id: controlId, error }
  redrawScreen()
  if (error) return undefined
  // The field shows what is saved: "7.5" if the user has typed "7,5".
  control.value = value
  // Only this control is saved. The controls of the other dentists keep their unsaved input.
  const { outcome } = await sendRequest(verbs.edit, () => ({ id: dentistId, value }), { savedFields: [control] })
  return outcome
}

/** Deletes the privilege or special offer of a dentist, and returns the outcome. */
const deleteTerms = async (terms: PrivilegesOrOffers, dentistId: string) => {
  const { dell: deleteVerb } = terms.verbs
  const { outcome } = await sendRequest(deleteVerb, () => ({ id: dentistId }), {
    // Deleting saves no fields, so the unsaved input for other dentists is kept.
    savedFields: [],
    // If there is no response, the user can see in the list whether the dentist was removed from it.
    screenToCheck: screenName(terms, 'List'),
  })
  return outcome
}

/**
 * Returns the button that deletes a dentist's privilege or special offer. The screen then reloads, because the dentist is no
 * longer in the list.
 */
const deleteButton = (terms: PrivilegesOrOffers, { id, name }: Dentist) =>
  actionStatusButton(labelWithScreenReaderText(Lang_txt_G[txtG.remove], name), () => deleteTerms(terms, id), {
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

/** Returns the button that saves a dentist's privilege or special offer. */
const saveButton = (terms: PrivilegesOrOffers, { id, name }: Dentist) =>
  actionStatusButton(labelWithScreenReaderText(terms.changeLabel(), name), () => saveTerms(terms, id), {
    id: `Btn_EDITE_${id}`,
    stateId: `STATE_Btn_EDITE_${id}`,
    // If nothing was saved, a colleague may have deleted the privilege or the offer, so show the current list.
    afterOutcome: { [outcomes.refused]: reloadWithMessage, [outcomes.nothingToDo]: reloadWithMessage },
  })

/** Returns a card for a dentist who has a privilege or a special offer, with a control for changing it. */
const cardWithPrivilegeOrOffer = (terms: PrivilegesOrOffers, dentist: Dentist, index: number) => {
  const { id, value: privilegeOrOffer = '' } = dentist
  const controlId = controlIdOf(id)
  const error = errorAt(controlId)
  const valueControl = terms.valueControl({
    id: controlId,
    value: privilegeOrOffer,
    error: error && localized(errorTexts)[error],
  })
  const controls = html`
    ${valueControl}
    <div class="pair">
      ${deleteButton(terms, dentist)}
      ${saveButton(terms, dentist)}
    </div>`
  return dentistCard(dentist, index, controls)
}

// ---- Dentists who can be added ----

/**
 * Adds a dentist to the list of those who have a privilege or a special offer, and returns the outcome. In this list, the
 * user then enters the dentist's privilege or offer.
 */
const addDentist = async (terms: PrivilegesOrOffers, { id, kind }: Dentist) => {
  const { outcome } = await sendRequest(terms.verbs.add, () => ({ account: id, kind }), {
    // If there is no response, the user can see in the list whether the dentist was added.
    screenToCheck: screenName(terms, 'List'),
  })
  return outcome
}

/**
 * Returns a card for a dentist who has no privilege or special offer yet. Its button adds the dentist to the list of those
 * who have one, and opens this list.
 */
const cardWithAddButton = (terms: PrivilegesOrOffers, dentist: Dentist, index: number) => {
  const { id, name } = dentist
  const addButton = actionStatusButton(
    labelWithScreenReaderText(Lang_txt_G[txtG.addToList], name),
    () => addDentist(terms, dentist),
    {
      id: `Btn_ADD_${id}`,
      stateId: `STATE_Btn_ADD_${id}`,
      kind: 'secondary',
      icon: 'plus',
      afterOutcome: {
        [outcomes.done]: () => openTab(terms, 'List'),
        [outcomes.refused]: reloadWithMessage,
        [outcomes.nothingToDo]: reloadScreen,
      },
    },
  )
  return dentistCard(dentist, index, addButton)
}

// ---- Both screens ----

/**
 * Returns two tabs: one with the dentists who have a privilege or a special offer, and one for adding other dentists to
 * them.
 */
const termsTabs = (terms: PrivilegesOrOffers, activeTab: Tab) =>
  tabBar(
    [
      {
        id: 'idgoto_list',
        icon: 'list',
        label: Lang_txt_G[txtG.list],
        active: activeTab === 'List',
        onTap: () => openTab(terms, 'List'),
      },
      {
        id: 'idgoto_add',
        icon: 'plus',
        label: Lang_txt_G[txtG.addNew],
        active: activeTab === 'Add',
        onTap: () => openTab(terms, 'Add'),
      },
    ],
    { id: 'terms_tabs', label: terms.title() },
  )

/**
 * Renders the dentists who have a privilege or a special offer (tab `List`), or those to whom the laboratory can give one
 * (tab `Add`). If there are none, a text says so.
 */
const dentistList = (terms: PrivilegesOrOffers, tab: Tab, dentists: Dentist[]) => {
  const canAddDentists = tab === 'Add'
  // These texts call the dentists the laboratory's clients.
  if (dentists.length === 0) return emptyState(Lang_txt[canAddDentists ? txt.noClients : txt.noClientsInList])
  const renderDentist = canAddDentists ? cardWithAddButton : cardWithPrivilegeOrOffer
  return lazyCardList(dentists, (dentist, index) => renderDentist(terms, dentist, index), {
    // Render a dentist again when the error at the dentist's control appears or disappears.
    dependsOn: ({ id }) => errorAt(controlIdOf(id)),
  })
}

/**
 * Defines a screen for privileges or special offers, which a laboratory grants to single dentists. Each tab is a screen of
 * its own: `List` shows the dentists who have a privilege or an offer, and `Add` those who have none yet.
 */
const defineTermsScreen = (terms: PrivilegesOrOffers, tab: Tab): ScreenDefinition => {
  const isAllowed = () => hasAnyRight(currentUserRights(), laboratoryRights.seeCatalogue)
  /** Undefined while the dentists are loading. */
  let dentists: Dentist[] | undefined

  const content = () => {
    if (!isAllowed()) return nothing
    return dentists ? dentistList(terms, tab, dentists) : loadingMessage()
  }

  return defineScreen({
    window: 'framed',
    slidesIn: false,
    menu: () => sectionMenu(menuTab.laboratories),
    load: async () => {
      if (!isAllowed()) return
      const verb = tab === 'List' ? terms.verbs.List : terms.verbs.ListAdd
      // `client` is the kind of practice that the dentists work in.
      const response = await sendRequest(verb, () => ({ practiceKind: selectedPracticeKind() }))
      dentists = response.dentists
    },
    view: () => html`
      ${subscriptionNavBar()}
      ${pageHeader(html`${Lang_txt[txt.productList]} - ${terms.title()}`, { back: goBack, subtitle: langCC[selectedPracticeKind()] })}
      ${termsTabs(terms, tab)}
      ${content()}`,
    // After an attempt to save an invalid discount, its field shows an error until the user types in it again.
    onFirstRender: () => document.addEventListener('input', clearErrorOnInput),
  })
}

const defineBothScreens = (terms: PrivilegesOrOffers) => ({
  list: defineTermsScreen(terms, 'List'),
  add: defineTermsScreen(terms, 'Add'),
})
export const dentistPrivilegeScreens = defineBothScreens(privileges)
export const specialOfferScreens = defineBothScreens(specialOffers)
