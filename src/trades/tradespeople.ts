// The people of one trade: how they are rated, where they are, and the way to reach them.
import { html, nothing } from 'lit-html'
import './trades.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { guestFooter } from '../core/guest'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { longList } from '../core/lists/longList'
import { function_MENU, menuTab } from '../core/menus'
import { openScreen, reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { defineScreen, draw, requireSectionAccess } from '../core/screen'
import { requireScreenParams } from '../core/screenParams'
import { shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import {
  avatar,
  card,
  emptyState,
  labelWithContext,
  loadingState,
  pageHeader,
  row,
  select,
  starRating,
} from '../core/ui'
import { redactionMark } from '../core/ui/redactionMark'
import { BRICOLAGE_list_listPersons, type Tradesperson, tradeChoicesCodec } from '../core/wire/trades'
import { pickedTradeCodec, screenParamKind } from './screenParams'

const words = {
  fr: { call: 'Appeler', keep: 'Ajouter aux contacts' },
  ar: { call: 'اتصال', keep: 'حفظ الرقم' },
  en: { call: 'Call', keep: 'Add to contacts' },
}

const picked = pickedTradeCodec.read(session.screenParams)

let people: Tradesperson[] | undefined
let allVotes = 0

const longestName = 42
const shownName = ({ name }: Tradesperson) => (name.length > longestName ? `${name.slice(0, longestName)}...` : name)

const numberOf = ({ phone, phone2 }: Tradesperson) => phone || phone2

/** Five stars stand for whoever has nearly all votes of the trade. */
const rating = (votes: number) => (votes && allVotes ? Math.ceil((5 * votes) / allVotes) : 0)

/** Whose card shows the ways to reach them. */
const turned = new Set<string>()

const fonction_aficheinfo = (id: string) => {
  setTimeout(() => {
    turned.add(id)
    draw()
    const ways = document.getElementById(`aficheProAction_${id}`)
    ways?.querySelector('button')?.focus()
    // On a small phone they stand one below the other.
    ways?.scrollIntoView({ block: 'nearest' })
  }, 400)
}

const markerOf = ({ id }: Tradesperson) => `aficheProAction_addcontact_${id}`

const fonction_gotoaddcontacts = (person: Tradesperson) =>
  shell().addcontacts_globalfonction(picked.trade.name, shownName(person), numberOf(person), markerOf(person))

const fonction_gotoAppl = (person: Tradesperson) => shell().phonecall_globalfonction(numberOf(person))

const action = (picture: unknown, label: string, onTap: () => void, disabled: boolean) => html`
  <button type="button" class="button secondary" ?disabled=${disabled} @click=${onTap}>${picture} <span>${label}</span></button>`

const waysToReach = (person: Tradesperson) => {
  const word = localized(words)
  const closed = isGuest() || !numberOf(person)
  const keep = html`<img id=${markerOf(person)} src="img/svg/contact-new.svg" alt="" width="28" height="28">`
  const call = html`<img src="img/svg/phone-call.svg" alt="" width="28" height="28">`
  return html`
    <div id="aficheProAction_${person.id}" class="pair helper_actions">
      ${action(call, word.call, () => fonction_gotoAppl(person), closed)}
      ${action(keep, word.keep, () => fonction_gotoaddcontacts(person), closed)}
    </div>`
}

const personCard = (person: Tradesperson) => {
  const { id, photo, city, district, votes } = person
  const name = shownName(person)
  const lead = avatar(name, photo || 'img/Vote/nf.webp')
  if (turned.has(id)) return card([row({ leading: lead, title: name }), waysToReach(person)], { id: `afichePro_${id}` })
  const text = html`
    ${starRating(rating(votes))}
    <span class="helper_phone">${isGuest() ? redactionMark('0********') : numberOf(person)}</span>
    ${joinNonEmpty(' / ', city, district)}`
  return card(
    row({ id: `aficheProInfo_${id}`, leading: lead, title: name, text, onTap: () => fonction_aficheinfo(id) }),
    {
      id: `afichePro_${id}`,
    },
  )
}

// ---- Another trade ----

const function_AutoLoding_sessionStorage = (id: string) => {
  const trade = options().find(option => option.id === id)
  if (!trade) return
  session.screenParams = pickedTradeCodec.write({ ...picked, trade })
  reloadScreen(400)
}

/** The one that is shown comes first. */
const options = () => [
  picked.trade,
  ...tradeChoicesCodec.read(picked.choices).filter(({ id }) => id && id !== picked.trade.id),
]

export default defineScreen({
  window: 'framed',
  menu: () => function_MENU(menuTab.more),
  guards: [
    requireScreenParams([screenParamKind], () => openScreen('HomeAplication_p3', { target: 'content', delayMs: 100 })),
    requireSectionAccess(() => persistent.hasTrades === 'y'),
  ],
  load: async () => {
    const reply = await ask(BRICOLAGE_list_listPersons, () => ({ trade: picked.trade.id }))
    people = reply.people.filter(({ id }) => id)
    allVotes = reply.votes.all
  },
  view: () => {
    if (people?.length === 0)
      return [
        pageHeader(picked.trade.name, { back: goBack }),
        emptyState(Lang_txt[txt.noServices], 'img/plus/bricolage1.svg'),
      ]
    return html`
      ${pageHeader(labelWithContext(Lang_txt[txt.services], picked.trade.name), { back: goBack })}
      ${select({
        id: 'idselectclass',
        label: Lang_txt[txt.tradeCategories],
        icon: 'wrench',
        value: picked.trade.id,
        options: options().map(({ id, name }) => ({ value: id, label: name })),
        onChange: function_AutoLoding_sessionStorage,
      })}
      ${people ? longList(people, personCard, { dependsOn: ({ id }) => turned.has(id) }) : loadingState()}
      ${isGuest() ? guestFooter() : nothing}`
  },
})
