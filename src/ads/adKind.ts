// Defines what second-hand ads and job ads have in common: their requests, and the details on their pages.
import { html, type TemplateResult } from 'lit-html'
import { sendRequest } from '../core/request/sendRequest'
import {
  type Ad,
  type AdKind,
  type AdRow,
  adListSummaryCodec,
  adRowByKind,
  everywhere,
  type jobAdRequests,
  type OwnAd,
  type OwnAdRow,
  type secondHandAdRequests,
} from '../core/wire/ads'
import type { ItemKind, ItemPlace } from '../items/publication'
import { type AdDetails, ownFactsCard, publicFactsCard } from './adDetails'
import { adSettings } from './adSettings'

export interface AdPlace extends ItemPlace {
  /** Advertisers also see the author of each ad. */
  isForAdvertisers?: boolean
}

interface AdKindOptions extends Pick<ItemKind, 'sectionKey' | 'picture' | 'createForm' | 'previewWithoutPhotos'> {
  verbs: typeof secondHandAdRequests | typeof jobAdRequests
  title: () => string
  publicCard: (row: AdRow) => TemplateResult
  ownCard: (row: OwnAdRow) => TemplateResult
  /** The main content of an ad's page, above the list of details. */
  mainContent: (ad: AdDetails) => unknown
}

export const defineAdKind = (
  code: AdKind,
  { verbs, title, publicCard, ownCard, mainContent, ...options }: AdKindOptions,
): ItemKind => ({
  ...options,
  verbs,
  code,
  uploadScript: `up_Mirvale_${code}`,
  publicItems: {
    title,
    rowCodec: adRowByKind[code],
    anchor: (row: AdRow) => row.time,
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
    pageContent: (ad: Ad, { isForAdvertisers = false }: AdPlace) =>
      html`${mainContent(ad)} ${publicFactsCard(ad, { showsAuthor: isForAdvertisers })}`,
    report: (id, reason) => sendRequest(verbs.report, () => ({ id, reason })),
  },
  ownItemLists: {
    loadRows: async state => (await sendRequest(verbs.listOwn, () => ({ state }))).rows,
    card: ownCard,
  },
  ownItems: {
    loadItem: async (id, use) => {
      // If the request contains this setting, the response says whether the user can postpone the expiry date.
      const renewable = use === 'page' ? adSettings(code).renewable : undefined
      return (await sendRequest(verbs.fetchOwn, () => ({ id, renewable }))).ad
    },
    pageContent: (ownAd: OwnAd) => {
      // Own ads contain the key and the label of the city, and public ads only the label.
      const { key, label } = ownAd.city
      const ad = { ...ownAd, city: key === everywhere ? everywhere : label }
      return html`${mainContent(ad)} ${ownFactsCard(ad, ownAd)}`
    },
    postponeExpiry: id => sendRequest(verbs.extend, () => ({ id, lifetime: adSettings(code).lifetime })),
  },
})
