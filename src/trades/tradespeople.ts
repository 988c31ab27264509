// The people who work in a trade. The user can call them or save them as contacts.
import { html } from 'lit-html'
import './trades.css'
import { isGuest } from '../core/account/currentAccount'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { joinNonEmpty } from '../core/formats/strings'
import { requireSectionAccess } from '../core/guards'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs, redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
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
import { hiddenValuePlaceholder } from '../core/ui/texts/hiddenValue'
import { listTradespeopleRequest, selectedTradeCodec, selectedTradeKind, type Tradesperson } from '../core/wire/trades'

const words = {
  fr: { call: 'Appeler', saveContact: 'Ajouter aux contacts' },
  ar: { call: 'اتصال', saveContact: 'حفظ الرقم' },
  en: { call: 'Call', saveContact: 'Add to contacts' },
}

const screenParams = selectedTradeCodec.read(session.screenParams)
const selectedTrade = screenParams.trade

let people: Tradesperson[] | undefined
/** The number of votes for all people in the trade together. */
let totalVotes = 0

// ---- Selecting another trade ----

/** The selected trade comes first. */
const tradeOptions = () => [selectedTrade, ...screenParams.choices.filter(({ id }) => id && id !== selectedTrade.id)]

const showTrade = (id: string): void => {
  const trade = tradeOptions().find(option => option.id === id)
  if (!trade) return
  session.screenParams = selectedTradeCodec.write({ ...screenParams, trade })
  reloadScreen(pressEffectMs)
}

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

const shortenName = (name: string) => (name.length > 42 ? `${name.slice(0, 42)}...` : name)

const phoneNumber = ({ phone, phone2 }: Tradesperson) => phone || phone2

/** The number of stars, from 0 to 5, depends on the person's share of all votes in the trade. */
const ratingOf = ({ votes }: Tradesperson) => (votes && totalVotes ? Math.ceil((5 * votes) / totalVotes) : 0)

const detailsView = (person: Tradesperson) => html`
    ${starRating(ratingOf(person))}
    <span class="tradesperson_phone">${isGuest() ? hiddenValuePlaceholder('0********') : phoneNumber(person)}</span>
    ${joinNonEmpty(' / ', person.city, person.district)}`

// ---- Contacting a person ----

/** The ids of the people whose cards show the contact buttons instead of the details. */
const expandedIds = new Set<string>()

const openContactButtons = (personId: string): void => {
  expandedIds.add(personId)
  // The card first looks pressed for a moment.
  setTimeout(redrawScreen, pressEffectMs)
}

/** The shell replaces this icon to show whether the person was saved as a contact. */
const contactIconId = ({ id }: Tradesperson) => `aficheProAction_addcontact_${id}`

/** The trade becomes part of the contact's name. */
const addToPhoneContacts = (person: Tradesperson) => {
  const name = shortenName(person.name)
  return mainWindow().addContact(selectedTrade.name, name, phoneNumber(person), contactIconId(person))
}

const phonePerson = (person: Tradesperson) => mainWindow().dialNumber(phoneNumber(person))

const contactButtons = (person: Tradesperson) => {
  const texts = localized(words)
  return html`
    <div id="aficheProAction_${person.id}" class="pair tradesperson_actions">
      <button type="button" class="button secondary" ?disabled=${isGuest()} @click=${() => phonePerson(person)}>
        <img src="img/svg/phone-call.svg" alt="" width="28" height="28"> <span>${texts.call}</span>
      </button>
      <button type="button" class="button secondary" ?disabled=${isGuest()} @click=${() => addToPhoneContacts(person)}>
        <img id=${contactIconId(person)} src="img/svg/contact-new.svg" alt="" width="28" height="28"> <span>${texts.saveContact}</span>
      </button>
    </div>`
}

// ---- The screen ----

const personCard = (person: Tradesperson) => {
  const { id, photo } = person
  const title = shortenName(person.name)
  const leading = avatar(photo || 'img/Vote/nf.webp')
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

const emptyView = () => [
  pageHeader(selectedTrade.name, { back: goBack }),
  emptyState(Lang_txt[txt.noServices], 'img/plus/bricolage1.svg'),
]

const peopleView = () => html`
  ${pageHeader(labelWithScreenReaderText(Lang_txt[txt.services], selectedTrade.name), { back: goBack })}
  ${tradeSelect()}
  ${people ? people.map(personCard) : loadingMessage()}`

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.more),
  guards: [
    requireScreenParams([selectedTradeKind], () =>
      openScreen('HomeAplication_p3', { target: 'content', delayMs: redirectDelayMs }),
    ),
    requireSectionAccess(() => persistent.hasTrades),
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
