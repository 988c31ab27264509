// The people who work in a trade, with their rating, city and phone number. The user can call them or save them as contacts.
import { html, nothing } from 'lit-html'
import './trades.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { guestFooter } from '../core/guest'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { lazyCardList } from '../core/lists/longList'
import { menuTab, sectionMenu } from '../core/menus'
import { openScreen, pressEffectMs, redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen, requireSectionAccess } from '../core/screen'
import { requireScreenParams } from '../core/screenParams'
import { mainWindow } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import {
  avatar,
  card,
  emptyState,
  labelWithScreenReaderText,
  loadingMessage,
  pageHeader,
  row,
  select,
  starRating,
} from '../core/ui'
import { hiddenValuePlaceholder } from '../core/ui/hiddenValue'
import { listTradespeopleRequest, type Tradesperson, tradeChoicesCodec } from '../core/wire/trades'
import { selectedTradeCodec, tradeParamKind } from './screenParams'

const words = {
  fr: { call: 'Appeler', saveContact: 'Ajouter aux contacts' },
  ar: { call: 'اتصال', saveContact: 'حفظ الرقم' },
  en: { call: 'Call', saveContact: 'Add to contacts' },
}

const screenParams = selectedTradeCodec.read(session.screenParams)
const selectedTrade = screenParams.trade

/** Undefined while the people are loading. */
let people: Tradesperson[] | undefined
/** The total number of votes for all people in the trade. */
let totalVotes = 0

// ---- Selecting another trade ----

/** Returns the trades that can be selected, with the selected one first. */
const tradeOptions = () => {
  const choices = tradeChoicesCodec.read(screenParams.choices)
  return [selectedTrade, ...choices.filter(({ id }) => id && id !== selectedTrade.id)]
}

/** Called when the user selects another trade. Reloads the screen with the people of this trade. */
const showTrade = (id: string): void => {
  const trade = tradeOptions().find(option => option.id === id)
  if (!trade) return
  session.screenParams = selectedTradeCodec.write({ ...screenParams, trade })
  reloadScreen(pressEffectMs)
}

/** Returns the select for switching to another trade. */
const tradeSelect = () =>
  select({
    id: 'idselectclass',
    label: Lang_txt[txt.tradeCategories],
    icon: 'wrench',
    value: selectedTrade.id,
    options: tradeOptions().map(({ id, name }) => ({ value: id, label: name })),
    onChange: showTrade,
  })

// ---- A person's details ----

const maxNameLength = 42
/** Shortens long names, for the card and for the phone's contacts. */
const shortenName = (name: string) => (name.length > maxNameLength ? `${name.slice(0, maxNameLength)}...` : name)

const phoneNumber = ({ phone, phone2 }: Tradesperson) => phone || phone2

/** Returns a rating from 0 to 5 stars, based on the person's share of all votes in the trade. */
const ratingOf = ({ votes }: Tradesperson) => (votes && totalVotes ? Math.ceil((5 * votes) / totalVotes) : 0)

/** Renders the rating, the phone number and the city of a person. Guests can't see the phone number. */
const detailsView = (person: Tradesperson) => html`
    ${starRating(ratingOf(person))}
    <span class="tradesperson_phone">${isGuest() ? hiddenValuePlaceholder('0********') : phoneNumber(person)}</span>
    ${joinNonEmpty(' / ', person.city, person.district)}`

// ---- Contacting a person ----

/** The ids of the people whose cards show the contact buttons instead of the details. */
const expandedIds = new Set<string>()

/**
 * Moves the focus to the first button, because the tapped row has disappeared. Also scrolls to the buttons, which may
 * be out of view on a small phone.
 */
const focusButtons = (container: HTMLElement | null) => {
  container?.querySelector('button')?.focus()
  container?.scrollIntoView({ block: 'nearest' })
}

/** Replaces the details on a person's card with the buttons for calling the person and saving the phone number. */
const showContactButtons = (personId: string) => {
  expandedIds.add(personId)
  redrawScreen()
  focusButtons(document.getElementById(`aficheProAction_${personId}`))
}

/** Called when the user taps a person's card. The card looks pressed for a moment before it shows the contact buttons. */
const openContactButtons = (personId: string): void => {
  setTimeout(() => showContactButtons(personId), pressEffectMs)
}

/** Returns the id of the icon that shows whether the person was saved as a contact. */
const contactIconId = ({ id }: Tradesperson) => `aficheProAction_addcontact_${id}`

/** Saves a person as a contact on the phone. The trade is part of the contact's name. */
const addToPhoneContacts = (person: Tradesperson) => {
  const name = shortenName(person.name)
  return mainWindow().addcontacts_globalfonction(selectedTrade.name, name, phoneNumber(person), contactIconId(person))
}

/** Calls a person. */
const phonePerson = (person: Tradesperson) => mainWindow().phonecall_globalfonction(phoneNumber(person))

interface ContactButton {
  image: unknown
  label: string
  isDisabled: boolean
  onTap: () => void
}

const contactButton = ({ image, label, isDisabled, onTap }: ContactButton) => html`
  <button type="button" class="button secondary" ?disabled=${isDisabled} @click=${onTap}>${image} <span>${label}</span></button>`

/**
 * Returns buttons that call a person or save the phone number. The buttons are disabled for guests, and if the phone number
 * is unknown.
 */
const contactButtons = (person: Tradesperson) => {
  const texts = localized(words)
  const isDisabled = isGuest() || !phoneNumber(person)
  const callPerson = () => phonePerson(person)
  const saveAsContact = () => addToPhoneContacts(person)
  const callButton = contactButton({
    image: html`<img src="img/svg/phone-call.svg" alt="" width="28" height="28">`,
    label: texts.call,
    isDisabled,
    onTap: callPerson,
  })
  const saveButton = contactButton({
    image: html`<img id=${contactIconId(person)} src="img/svg/contact-new.svg" alt="" width="28" height="28">`,
    label: texts.saveContact,
    isDisabled,
    onTap: saveAsContact,
  })
  return html`
    <div id="aficheProAction_${person.id}" class="pair tradesperson_actions">
      ${callButton}
      ${saveButton}
    </div>`
}

// ---- The screen ----

/**
 * Returns a card for a person with photo, name and details. After a tap on the card, buttons for contacting the person
 * replace the details.
 */
const personCard = (person: Tradesperson) => {
  const { id, photo } = person
  const title = shortenName(person.name)
  const leading = avatar(title, photo || 'img/Vote/nf.webp')
  const content = expandedIds.has(id)
    ? [row({ leading, title }), contactButtons(person)]
    : row({
        id: `aficheProInfo_${id}`,
        leading,
        title,
        text: detailsView(person),
        onTap: () => openContactButtons(id),
      })
  return card(content, { id: `afichePro_${id}` })
}

/** Displayed if nobody works in the trade. The user can only go back, and can't switch to another trade. */
const emptyView = () => [
  pageHeader(selectedTrade.name, { back: goBack }),
  emptyState(Lang_txt[txt.noServices], 'img/plus/bricolage1.svg'),
]

/** Renders the people who offer services in the selected trade, below a list for switching to another trade. */
const peopleView = () => html`
  ${pageHeader(labelWithScreenReaderText(Lang_txt[txt.services], selectedTrade.name), { back: goBack })}
  ${tradeSelect()}
  ${people ? lazyCardList(people, personCard, { rerenderOnChangeOf: ({ id }) => expandedIds.has(id) }) : loadingMessage()}
  ${isGuest() ? guestFooter() : nothing}`

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.more),
  guards: [
    requireScreenParams([tradeParamKind], () =>
      openScreen('HomeAplication_p3', { target: 'content', delayMs: redirectDelayMs }),
    ),
    requireSectionAccess(() => persistent.hasTrades === 'y'),
  ],
  load: async () => {
    const response = await sendRequest(listTradespeopleRequest, () => ({ trade: selectedTrade.id }))
    people = response.people.filter(({ id }) => id)
    totalVotes = response.votes.all
  },
  view: () => (people?.length === 0 ? emptyView() : peopleView()),
})

// Exported under the names that the platform's documentation uses.
export {
  addToPhoneContacts as fonction_gotoaddcontacts,
  openContactButtons as fonction_aficheinfo,
  phonePerson as fonction_gotoAppl,
  showTrade as function_AutoLoding_sessionStorage,
}
