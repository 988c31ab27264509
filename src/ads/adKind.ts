// What second-hand ads and job ads have in common: their requests, lifetime and details.
import { html, type TemplateResult } from 'lit-html'
import './ads.css'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { card, icon, labelledValueList, lineBreaksToHtml } from '../core/ui'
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
import type { ItemForm, ItemKind, ItemPlace } from '../items/publication'

/** For each kind of ad, the storage keys of the platform's settings, and of whether the account has this section. */
const adStorageKeys = {
  DERIRIRIVERIV: { config: 'secondHandConfig', section: 'hasSecondHand' },
  JOBESTAGE: { config: 'jobsConfig', section: 'hasJobs' },
} as const

export interface AdPlace extends ItemPlace {
  /** Advertisers also see the author of each ad. */
  isForAdvertisers?: boolean
}

/**
 * The platform's settings for a kind of ad. The app only uses `isOpen`, and sends the others back to the servers.
 * `lifetime` says how long a new or extended ad is kept.
 */
export const adSettings = (kind: AdKind) => {
  const storedSettings = persistent[adStorageKeys[kind].config]
  const { enabled, autoDelete, lifetime, renewable } = adsConfigCodec.read(storedSettings)
  return { isOpen: enabled !== 'n', autoDelete, lifetime, renewable }
}

/** The fields of an ad that both its public page and its owner's page can display. */
type AdDetails = Omit<Ad, 'account' | 'phone' | 'whatsapp'>

const cityLabel = (city: string) => (city === everywhere ? Lang_txt[txt.allCities] : city)

export const cityTag = (city: string): TemplateResult =>
  html`<span class="ad_city">${icon('pin', 16)} <span>${cityLabel(city)}</span></span>`

export const descriptionCard = (text: string) =>
  text && card(html`<h2>${Lang_txt[txt.descriptionHeading]}</h2><p id="txt_i8">${lineBreaksToHtml(text)}</p>`)

const commonFacts = ({ city, date, views }: AdDetails) => [
  { label: Lang_txt[txt.adCity], value: cityLabel(city), id: 'txt_ville' },
  { label: Lang_txt[txt.publicationDate], value: date, id: 'txt_date' },
  { label: Lang_txt[txt.views], value: views, id: 'txt_countAfiche' },
]

const authorFact = ({ author }: AdDetails) => ({ label: Lang_txt[txt.author], value: author, id: 'txt_nameuser' })

const publicFacts = (ad: AdDetails, showsAuthor: boolean) =>
  card(
    labelledValueList([
      ...commonFacts(ad),
      ...(showsAuthor ? [authorFact(ad)] : []),
      { label: Lang_txt[txt.adEndDate], value: ad.end, id: 'txt_dateDell' },
    ]),
  )

/** Some stored numbers already have a "+" in front. */
const withPlusSign = (number: string) => number && `+${number.replace(/^\+/, '')}`

/** Missing details are left out. */
const ownFacts = (ad: AdDetails, { phone, whatsapp }: OwnAd) =>
  card(
    labelledValueList([
      ...commonFacts(ad),
      authorFact(ad),
      { label: 'N°', value: ad.id, id: 'txt_tid' },
      { label: Lang_txt[txt.adPhone], value: phone },
      { label: Lang_txt[txt.adWhatsapp], value: withPlusSign(whatsapp) },
    ]),
  )

interface AdKindOptions extends Pick<ItemKind, 'previewWithoutPhotos' | 'picture'> {
  verbs: typeof secondHandAdRequests | typeof jobAdRequests
  title: () => string
  publicCard: (row: AdRow) => TemplateResult
  ownCard: (row: OwnAdRow) => TemplateResult
  /** The main content of an ad's page, above the list of details. */
  mainContent: (ad: AdDetails) => unknown
  createForm: () => Promise<ItemForm<OwnAd>>
}

export const defineAdKind = (
  code: AdKind,
  { verbs, title, publicCard, ownCard, mainContent, ...options }: AdKindOptions,
): ItemKind<AdRow, Ad, OwnAdRow, OwnAd> => ({
  ...options,
  verbs,
  code,
  sectionKey: adStorageKeys[code].section,
  uploadScript: `up_Mirvale_${code}`,
  publicItems: {
    title,
    rowCodec: adRowByKind[code],
    anchor: row => row.time,
    card: publicCard,
    requestPage: async (offset, anchor, { isForAdvertisers }: AdPlace) => {
      // Only the requests of advertisers contain this setting.
      const autoDelete = isForAdvertisers ? adSettings(code).autoDelete : undefined
      const { rows, option } = await sendRequest(verbs.list, () => ({ offset, anchor, autoDelete }))
      const { sectionBlocked, userBlocked, ...counts } = adListSummaryCodec.read(option)
      // Either the section or the user is blocked.
      return { rows, option, counts, isBlocked: sectionBlocked !== 'n' || userBlocked !== 'n' }
    },
    loadItem: async id => (await sendRequest(verbs.fetchPublished, () => ({ id }))).ad,
    pageContent: (ad, { isForAdvertisers = false }: AdPlace) =>
      html`${mainContent(ad)} ${publicFacts(ad, isForAdvertisers)}`,
    report: (id, reason) => sendRequest(verbs.report, () => ({ id, reason })),
  },
  ownItems: {
    loadList: async state => (await sendRequest(verbs.listOwn, () => ({ state }))).rows,
    card: ownCard,
    loadItem: async (id, use) => {
      // If the request contains this setting, the response says whether the user can postpone the expiry date.
      const renewable = use === 'page' ? adSettings(code).renewable : undefined
      return (await sendRequest(verbs.fetchOwn, () => ({ id, renewable }))).ad
    },
    pageContent: ownAd => {
      // Own ads contain the city with its key and its label, but `mainContent` and `ownFacts` expect a string.
      const { key, label } = ownAd.city
      const ad = { ...ownAd, city: key === everywhere ? everywhere : label }
      return html`${mainContent(ad)} ${ownFacts(ad, ownAd)}`
    },
    postponeExpiry: id => sendRequest(verbs.extend, () => ({ id, lifetime: adSettings(code).lifetime })),
  },
})
