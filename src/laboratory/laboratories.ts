// The laboratories of a city as a practice sees them, or one of them with what it offers.
import { html, nothing } from 'lit-html'
import { laboratoryCardKey, noPlan, offlineClassesKey, offlineProductsKey } from '../core/storage/keys'
import './laboratory.css'
import { isGuest } from '../core/account'
import { formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { catalogueList, cityAndDistrict } from '../core/lists/catalogue'
import { citySelect, selectedCity } from '../core/lists/citySelect'
import { laboratorySelect, offerOtherLaboratories, switchToLaboratory } from '../core/lists/laboratorySelect'
import { longList } from '../core/lists/longList'
import { function_MENU, menuTab } from '../core/menus'
import { reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { refreshOnResume } from '../core/request/refresh'
import { hasAnyRight, lacksRights, permissions } from '../core/rights'
import { defineScreen, draw } from '../core/screen'
import { shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import {
  avatar,
  badge,
  button,
  card,
  emptyState,
  icon,
  labelWithContext,
  loadingState,
  notice,
  oldPrice,
  pageHeader,
  row,
} from '../core/ui'
import { showMessage } from '../core/ui/popup'
import { redactionMark } from '../core/ui/redactionMark'
import { optional } from '../core/wire/codec'
import { laboratoryConfigCodec } from '../core/wire/configuration'
import {
  allLaboratoriesId,
  type Catalogue,
  catalogueClassesCodec,
  catalogueProductsCodec,
  cityLaboratoriesCode,
  cityLaboratoryCodec,
  defaultLaboratoryId,
  IDLABO_list_ClassProduits,
  type Laboratory,
  laboratoryCard,
  laboratoryListCodec,
} from '../core/wire/laboratories'
import { successCode } from '../core/wire/responseCodes'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { infoCard, maySeeDetails } from './aboutLaboratory'
import { offeredPrice } from './offeredPrice'
import { parcelBoxNav } from './parcelBoxNav'

const rights = permissions()
const sees = hasAnyRight(rights, laboratoryRights.seeCatalogue)
const seesPrices = hasAnyRight(rights, laboratoryRights.seePrices)

let reply: Catalogue | undefined

/** The laboratory that the person chose for this session, if any. */
const chosen = () => {
  const [id = '', name = ''] = session.chosenMenu.split('@')
  return id ? { id, name } : undefined
}

/** A host laboratory stands for the whole city until another one is chosen. */
const unchosen = () => (['', 'n'].includes(persistent.hasHostLaboratory) ? allLaboratoriesId : defaultLaboratoryId)

const selector = () => chosen()?.id ?? unchosen()

const shownOne = () => chosen() ?? reply?.first

/** The one that is shown. One of another city is known from the list that it was chosen from. */
let details: Laboratory | undefined

/** Without a network the person reads what they read here: no price that isn't told, and else what they pay themselves. */
const known = (of: Catalogue) =>
  of.products.map(product => {
    const shown = offeredPrice(product, of, seesPrices)
    if (typeof shown === 'string') return { ...product, price: '', discount: '' }
    return shown.full ? product : { ...product, price: shown.now, discount: '0' }
  })

/** The no-connection screen reads these when the network is gone, and the laboratory's own pages its card. */
const keepCopies = (of: Catalogue) => {
  const { laboratories: all, first, classes, client } = of
  const shown = shownOne()
  const isShown = ({ id }: Laboratory) => id === shown?.id
  details = all.find(isShown) ?? laboratoryListCodec.read(userStorage.offlineLaboratories).find(isShown)
  userStorage.offlineLaboratories = laboratoryListCodec.write(
    details && !all.includes(details) ? [...all, details] : all,
  )
  userStorage.offlineCityLaboratory = optional(cityLaboratoryCodec).write(first)
  if (all.length === 0 || !shown) return
  const others = persistent.openedCatalogues.split(',').filter(id => id !== shown.id)
  persistent.openedCatalogues = [...others, shown.id].join()
  userStorage[offlineClassesKey(shown.id)] = catalogueClassesCodec.write(classes)
  userStorage[offlineProductsKey(shown.id)] = catalogueProductsCodec.write(known(of))
  if (!details) return
  const guided = laboratoryConfigCodec.read(persistent.laboratoryConfig).GuideSuivreetapesproduction === 'y'
  const follows = seesPrices || hasAnyRight(rights, laboratoryRights.seeAllCities)
  session[laboratoryCardKey(shown.id)] = laboratoryCard.write({
    ...details,
    address: cityAndDistrict(details),
    plan: first?.plan === 'y' && guided && client && follows ? 'y' : 'n',
  })
}

const function_AutoLoding_ALL = async (fallback?: () => void) => {
  if (!hasAnyRight(rights, laboratoryRights.enter)) return
  const laboratory = selector()
  const fetched = await ask(IDLABO_list_ClassProduits, () => ({ laboratory, city: selectedCity() }), {
    codes: [successCode, cityLaboratoriesCode],
    fallback,
  })
  // Whoever has chosen another one meanwhile is on their way there, and these prices aren't its own.
  if (laboratory !== selector()) return
  reply = fetched
  if (reply.subscribed) session.practicePlan = hasAnyRight(rights, subscriptionRights.enter) ? 'y' : noPlan
  if (reply.code === successCode && sees) keepCopies(reply)
  draw()
  await offerOtherLaboratories()
}

/** Back to the city's laboratories, in whose place a chosen one stands. */
const closeChosen = () => {
  if (!chosen() || unchosen() !== allLaboratoriesId) return
  return () => {
    session.chosenMenu = ''
    reloadScreen()
  }
}

// ---- The laboratories of the city ----

const portrait = ({ name, picture, star }: Laboratory) => html`
  <span class="laboratory_portrait">
    ${avatar(name, picture)} ${star ? html`<span class="laboratory_star">${icon('star', 16)}</span>` : nothing}
  </span>`

const listed = (laboratory: Laboratory) =>
  card(
    row({
      leading: portrait(laboratory),
      title: laboratory.name,
      text: html`${joinNonEmpty(' / ', laboratory.city, laboratory.district)}<br>${joinNonEmpty(' / ', laboratory.phone, laboratory.whatsapp)}
        <span class="laboratory_more">${Lang_txt[txt.viewProducts]}</span>`,
      onTap: () => switchToLaboratory(laboratory),
    }),
  )

const bare = (laboratory: Laboratory) =>
  card(
    row({
      leading: avatar(laboratory.name, laboratory.picture),
      title: laboratory.name,
      text: html`${joinNonEmpty(' / ', laboratory.city, laboratory.district)}<br>${laboratory.phone && [laboratory.phone, html`<br>`]}${badge(Lang_txt[txt.noProductsFound], 'red')}`,
    }),
  )

const none = () => emptyState(Lang_txt[txt.noLaboratories], 'img/plus/lab.png')

const theCity = ({ laboratories, bare: others }: Catalogue) =>
  laboratories.length + others.length
    ? longList([...laboratories, ...others], (one, at) => (at < laboratories.length ? listed : bare)(one))
    : none()

// ---- One laboratory ----

const stars = '*'.repeat(23)

/** Asks for a price by WhatsApp, or by phone. */
const fonction_DemanderDevi = (name: string, className: string) => () => {
  const { phone = '', whatsapp = '' } = details ?? {}
  const message = `${Lang_txt[txt.interestedInProduct]}\n${stars}\n${className}:${name}`
  if (whatsapp) return shell().whatsapp_globalfonction(whatsapp, encodeURIComponent(message))
  if (phone) return shell().phonecall_globalfonction(phone)
  // Not everybody of a practice may know the numbers.
  showMessage('tmp4', Lang_txt[maySeeDetails() ? txt.noContactDetails : txt.missingRights], { closesOnTap: true })
}

const priceCell = (shown: ReturnType<typeof offeredPrice>, name: string, request: () => void) => {
  if (shown === 'hidden') return redactionMark('****')
  if (shown === 'none') return ''
  if (shown === 'onDemand')
    return button(labelWithContext(Lang_txt[txt.requestPrice], name), request, { kind: 'secondary', icon: 'message' })
  const money = (value: string) => (isGuest() ? redactionMark(formatPrice('**')) : formatPrice(value))
  const { now, full } = shown
  // The laboratory hasn't set one yet.
  const isUnset = isZeroOrMissing(now) && !full
  return html`<span class="price">${full ? oldPrice(money(full)) : ''}<strong>${isUnset ? '-' : money(now)}</strong></span>`
}

const offer = (of: Catalogue) =>
  of.classes.length === 0
    ? emptyState(Lang_txt[txt.noCategoryOrProduct])
    : catalogueList(of, (product, className) =>
        priceCell(offeredPrice(product, of, seesPrices), product.name, fonction_DemanderDevi(product.name, className)),
      )

const oneLaboratory = (of: Catalogue) => {
  const all = of.laboratories
  if (all.length === 0) return none()
  return [
    laboratorySelect('idselectlabo', all, shownOne()),
    details && maySeeDetails()
      ? infoCard(details.id, { ...details, address: cityAndDistrict(details), plan: '' })
      : nothing,
    offer(of),
  ]
}

const area = () => {
  if (!hasAnyRight(rights, laboratoryRights.enter)) return nothing
  if (!reply) return loadingState()
  if (!sees) return nothing
  const one = reply.code === cityLaboratoriesCode ? undefined : shownOne()
  return [
    pageHeader(one ? labelWithContext(Lang_txt[txt.laboratories], one.name) : Lang_txt[txt.laboratories], {
      back: closeChosen(),
    }),
    hasAnyRight(rights, laboratoryRights.seeAllCities) ? citySelect() : nothing,
    reply.code === cityLaboratoriesCode ? theCity(reply) : oneLaboratory(reply),
  ]
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => function_MENU(menuTab.laboratories),
  load: async () => {
    persistent.viewedLaboratoryId = ''
    await function_AutoLoding_ALL()
    // Yesterday’s prices may not be today’s.
    refreshOnResume(function_AutoLoding_ALL)
  },
  getCloseAction: closeChosen,
  view: () => [
    parcelBoxNav({
      shown: reply?.subscribed === true && hasAnyRight(rights, subscriptionRights.enter),
      parcels: reply?.parcels,
    }),
    lacksRights(rights, laboratoryRights.seeCatalogue, subscriptionRights.enter)
      ? notice(Lang_txt[txt.missingRights])
      : nothing,
    area(),
  ],
})
