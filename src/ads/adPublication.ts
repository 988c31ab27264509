// What second-hand ads and job ads have in common: their requests, the details on their pages, and where they are shown.
import { html, type TemplateResult } from 'lit-html'
import './ads.css'
import { publisherMenu } from '../core/account/publisherMenu'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { requireSectionToBeOpen } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { card, icon, labelledValueList } from '../core/ui'
import {
  type Ad,
  type AdKind,
  type AdRow,
  adListSummaryCodec,
  adRowByKind,
  adsConfigCodec,
  everywhere,
  type jobAdRequests,
  type OwnAd,
  type OwnAdRow,
  type secondHandAdRequests,
} from '../core/wire/ads'
import type { ItemKind, ItemPlace, OwnItems, PublicItems } from '../items/publication'

export const adSettings = (kind: AdKind) =>
  adsConfigCodec.read(persistent[kind === 'JOBESTAGE' ? 'jobsConfig' : 'secondHandConfig'])

// ---- The details on an ad's page ----

/** The details that both pages can display. */
type AdDetails = Omit<Ad, 'account' | 'phone' | 'whatsapp'>

const cityLabel = (city: string) => (city === everywhere ? Lang_txt[txt.allCities] : city)

export const cityTag = (city: string): TemplateResult =>
  html`<span class="ad_city">${icon('pin', 16)} <span>${cityLabel(city)}</span></span>`

const commonFacts = ({ city, date, views }: AdDetails) => [
  { label: Lang_txt[txt.adCity], value: cityLabel(city), id: 'txt_ville' },
  { label: Lang_txt[txt.publicationDate], value: date, id: 'txt_date' },
  { label: Lang_txt[txt.views], value: views, id: 'txt_countAfiche' },
]

const authorFact = ({ author }: AdDetails) => ({ label: Lang_txt[txt.author], value: author, id: 'txt_nameuser' })

const publicFactsCard = (ad: AdDetails, { showsAuthor }: { showsAuthor: boolean }) =>
  card(
    labelledValueList([
      ...commonFacts(ad),
      ...(showsAuthor ? [authorFact(ad)] : []),
      { label: Lang_txt[txt.adEndDate], value: ad.end, id: 'txt_dateDell' },
    ]),
  )

/** Some stored numbers already have a "+" in front. */
const withPlusSign = (number: string) => number && `+${number.replace(/^\+/, '')}`

/** Contact numbers that the ad doesn't have are left out. */
const ownFactsCard = (ad: AdDetails, { phone, whatsapp }: Pick<OwnAd, 'phone' | 'whatsapp'>) =>
  card(
    labelledValueList([
      ...commonFacts(ad),
      authorFact(ad),
      { label: 'N°', value: ad.id, id: 'txt_tid' },
      { label: Lang_txt[txt.adPhone], value: phone },
      { label: Lang_txt[txt.adWhatsapp], value: withPlusSign(whatsapp) },
    ]),
  )

// ---- The kind of ad ----

export interface AdPlace extends ItemPlace {
  /** Advertisers also see the author of each ad. */
  isForAdvertisers?: boolean
}

interface AdKindOptions extends Pick<ItemKind, 'sectionKey' | 'picture' | 'createForm' | 'previewWithoutPhotos'> {
  code: AdKind
  requests: typeof secondHandAdRequests | typeof jobAdRequests
  title: () => string
  publicCard: (row: AdRow) => TemplateResult
  ownCard: (row: OwnAdRow) => TemplateResult
  /** The main content of an ad's page, above the list of details. */
  mainContent: (ad: AdDetails) => unknown
}

const publicAds = ({ code, requests, title, publicCard, mainContent }: AdKindOptions): PublicItems<AdRow, Ad> => ({
  title,
  rowCodec: adRowByKind[code],
  anchor: row => row.time,
  card: publicCard,
  requestPage: async (offset, anchor, { isForAdvertisers }: AdPlace) => {
    // Only the requests of advertisers contain this setting.
    const autoDelete = isForAdvertisers ? adSettings(code).autoDelete : undefined
    const { rows, option } = await sendRequest(requests.list, () => ({ offset, anchor, autoDelete }))
    const { sectionBlocked, userBlocked, ...counts } = adListSummaryCodec.read(option)
    return { rows, option, counts, isBlocked: sectionBlocked || userBlocked }
  },
  loadItem: async id => (await sendRequest(requests.fetchPublished, () => ({ id }))).ad,
  pageContent: (ad, { isForAdvertisers = false }: AdPlace) =>
    html`${mainContent(ad)} ${publicFactsCard(ad, { showsAuthor: isForAdvertisers })}`,
  report: (id, reason) => sendRequest(requests.report, () => ({ id, reason })),
})

const ownAds = ({ code, requests, mainContent }: AdKindOptions): OwnItems<OwnAd> => ({
  loadItem: async (id, use) => {
    // If the request contains this setting, the response says whether the user can postpone the expiry date.
    const renewable = use === 'page' ? adSettings(code).renewable : undefined
    return (await sendRequest(requests.fetchOwn, () => ({ id, renewable }))).ad
  },
  pageContent: ownAd => {
    // Own ads contain the key and the label of the city, and public ads only the label.
    const { key, label } = ownAd.city
    const ad = { ...ownAd, city: key === everywhere ? everywhere : label }
    return html`${mainContent(ad)} ${ownFactsCard(ad, ownAd)}`
  },
  postponeExpiry: id => sendRequest(requests.extend, () => ({ id, lifetime: adSettings(code).lifetime })),
})

export const defineAdKind = (options: AdKindOptions): ItemKind => ({
  ...options,
  uploadScript: `up_Mirvale_${options.code}`,
  publicItems: publicAds(options),
  ownItems: ownAds(options),
  ownItemLists: {
    loadRows: async state => (await sendRequest(options.requests.listOwn, () => ({ state }))).rows,
    card: options.ownCard,
  },
})

// ---- The places where ads are shown ----

/** On the advertisers' own screens. If `jobs` is true, the menu has tabs for job ads instead of second-hand ads. */
export const adScreensForAdvertisers = (homeScreen: AdPlace['homeScreen'], { jobs = false } = {}): AdPlace => ({
  homeScreen,
  screenPrefix: `${homeScreen}-`,
  menu: activeTab => publisherMenu(activeTab, { jobs }),
  listTitle: () => Lang_txt[txt.latestAds],
  navButtons: 'states',
  suspensionMessageReplaces: 'publicList',
  acceptsNotificationParams: true,
  isForAdvertisers: true,
})

/** In a section of the app for laboratories and practices. */
export const adScreensForProfessionals = (kind: AdKind, options: Omit<AdPlace, 'menu'>): AdPlace => ({
  ...options,
  menu: () => sectionMenu(menuTab.more),
  navButtons: 'all',
  // The platform can switch off this kind of ad for laboratories and practices.
  publicPageGuard: requireSectionToBeOpen(() => adSettings(kind).enabled),
})
