// Defines what second-hand ads and job ads have in common: their requests, and the details on their pages.
import { html, type TemplateResult } from 'lit-html'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import {
  type Ad,
  type AdInput,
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
import { type AdDetails, ownFactsCard, publicFactsCard } from './adDetails'

/** The platform's settings for a kind of ad. The app sends all of them except `enabled` back with its requests. */
export const adSettings = (kind: AdKind) =>
  adsConfigCodec.read(persistent[kind === 'JOBESTAGE' ? 'jobsConfig' : 'secondHandConfig'])

export const adRequestValues = (kind: AdKind, ad: AdInput, formContacts: Pick<AdInput, 'phone' | 'whatsapp'>) => ({
  // If a colleague has removed the ad's other number, add the one from the form.
  ad: ad.phone || ad.whatsapp ? ad : { ...ad, ...formContacts },
  lifetime: adSettings(kind).lifetime,
})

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
    return { rows, option, counts, isBlocked: sectionBlocked !== 'n' || userBlocked !== 'n' }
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
