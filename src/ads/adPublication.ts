// What the declarations of second-hand ads and job ads have in common: the kind of ad, and the places where it is shown.
import type { TemplateResult } from 'lit-html'
import './ads.css'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import {
  type Ad,
  type AdKind,
  type AdRow,
  adsConfigCodec,
  type jobAdRequests,
  type OwnAd,
  type OwnAdRow,
  type secondHandAdRequests,
} from '../core/wire/ads'
import type { Decoded } from '../core/wire/codec'
import type { ItemState } from '../core/wire/items'
import type { RightName } from '../core/wire/rightsLayouts'
import type { ItemForm, ItemKind, ItemPlace } from '../items/publication'
import { publisherMenu } from '../items/publisherMenu'

export interface AdPublication {
  kind: AdItemKind
  place: AdPlace
}

// ---- The kind of ad ----

export type AdRequests = typeof secondHandAdRequests | typeof jobAdRequests

export interface AdItemKind extends ItemKind {
  code: AdKind
  requests: AdRequests
  /** The name of the section with all ads of this kind. */
  title: () => string
  settings: () => Decoded<typeof adsConfigCodec>
  publicCard: (row: AdRow) => TemplateResult
  /** The content of an ad's page above the list of details. */
  mainContent: (ad: Ad | OwnAd) => TemplateResult
  loadOwnList: (state: ItemState) => Promise<OwnAdRow[]>
  ownListCard: (row: OwnAdRow) => TemplateResult
  createForm: (ad?: OwnAd) => ItemForm
}

/** The fields of `AdItemKind` that work in the same way for both kinds. */
export const commonFields = (code: AdKind, requests: AdRequests, settingsKey: 'secondHandConfig' | 'jobsConfig') => {
  const settings = () => adsConfigCodec.read(persistent[settingsKey])
  return {
    code,
    requests,
    settings,
    uploadScript: `up_Mirvale_${code}`,
    lifetime: () => settings().lifetime,
    loadOwnList: async (state: ItemState) => (await sendRequest(requests.listOwn, () => ({ state }))).rows,
    loadOwnItem: async (id: string, { needsRenewable = false } = {}) => {
      // If the request contains this setting, the response says whether the user can renew the ad.
      const renewable = needsRenewable ? settings().renewable : undefined
      return (await sendRequest(requests.fetchOwn, () => ({ id, renewable }))).ad
    },
  }
}

// ---- The place where ads are shown ----

interface AdPlace extends ItemPlace {
  /** Advertisers have their own screens for the same ads. */
  isForAdvertisers: boolean
  /** The right that staff need to see the list of all ads. */
  requiredRight?: RightName
}

export const advertiserPlace = (kind: AdKind, homeScreen: AdPlace['homeScreen']): AdPlace => ({
  homeScreen,
  screenPrefix: `${homeScreen}-`,
  menu: activeTab => publisherMenu(activeTab, kind),
  navButtons: 'states',
  isForAdvertisers: true,
})

/** What the sections with ads for laboratories and practices have in common. */
export const professionalPlace = {
  menu: () => sectionMenu(menuTab.more),
  navButtons: 'all',
  isForAdvertisers: false,
} as const
