// What second-hand ads and job ads have in common: their requests, the places where they are shown, and the details on their pages.
import { html, type TemplateResult } from 'lit-html'
import './ads.css'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { card, icon, labelledValueList } from '../core/ui'
import {
  type Ad,
  type AdKind,
  type AdRow,
  adsConfigCodec,
  everywhere,
  type jobAdRequests,
  type OwnAd,
  type secondHandAdRequests,
} from '../core/wire/ads'
import type { RightName } from '../core/wire/rightsLayouts'
import type { CompletePublication, ItemPlace } from '../items/publication'
import { publisherMenu } from '../items/publisherMenu'

export interface AdPublication {
  kind: ReturnType<typeof defineAdKind>
  place: AdPlace
}

// ---- The kind of ad ----

export type AdRequests = typeof secondHandAdRequests | typeof jobAdRequests

type CompleteKind = CompletePublication['kind']

interface AdKindOptions
  extends Pick<CompleteKind, 'sectionKey' | 'picture' | 'ownListCard' | 'createForm' | 'previewWithoutPhotos'> {
  code: AdKind
  requests: AdRequests
  settingsKey: 'secondHandConfig' | 'jobsConfig'
  /** The name of the section with all ads of this kind. */
  title: () => string
  publicCard: (row: AdRow) => TemplateResult
  /** The main content of an ad's page, above the list of details. */
  mainContent: (ad: Ad) => unknown
}

export const adSettings = ({ settingsKey }: AdKindOptions) => adsConfigCodec.read(persistent[settingsKey])

export const defineAdKind = (options: AdKindOptions): AdKindOptions & CompleteKind => {
  const { code, requests, mainContent } = options
  return {
    ...options,
    uploadScript: `up_Mirvale_${code}`,
    lifetime: () => adSettings(options).lifetime,
    loadOwnList: async state => (await sendRequest(requests.listOwn, () => ({ state }))).rows,
    loadOwnItem: async (id, { needsRenewable = false } = {}) => {
      // If the request contains this setting, the response says whether the user can renew the ad.
      const renewable = needsRenewable ? adSettings(options).renewable : undefined
      return (await sendRequest(requests.fetchOwn, () => ({ id, renewable }))).ad
    },
    ownPageContent: (ownAd: OwnAd) => {
      // Own ads contain the key and the label of the city, and public ads only the label.
      const { key, label } = ownAd.city
      const ad = { ...ownAd, city: key === everywhere ? everywhere : label }
      return html`${mainContent(ad)} ${detailsCard(ad, [
        authorDetail(ad),
        { label: 'N°', value: ad.id, id: 'txt_tid' },
        { label: Lang_txt[txt.adPhone], value: ad.phone },
        { label: Lang_txt[txt.adWhatsapp], value: withPlusSign(ad.whatsapp) },
        // The button for renewing an ad already contains this date.
        { label: Lang_txt[txt.adEndDate], value: ad.renewable ? '' : ad.end, id: 'txt_dateDell' },
      ])}`
    },
  }
}

// ---- The places where ads are shown ----

interface AdPlace extends ItemPlace {
  /** Advertisers have their own screens for the same ads. */
  isForAdvertisers: boolean
  /** The right that staff need to see the list of all ads. */
  requiredRight?: RightName
}

/** On the advertisers' own screens. */
export const adScreensForAdvertisers = (kind: AdKind, homeScreen: AdPlace['homeScreen']): AdPlace => ({
  homeScreen,
  screenPrefix: `${homeScreen}-`,
  menu: activeTab => publisherMenu(activeTab, kind),
  navButtons: 'states',
  isForAdvertisers: true,
})

/** In a section of the app for laboratories and practices. */
export const adScreensForProfessionals = (options: Omit<AdPlace, 'menu' | 'isForAdvertisers'>): AdPlace => ({
  ...options,
  menu: () => sectionMenu(menuTab.more),
  navButtons: 'all',
  isForAdvertisers: false,
})

// ---- The details on an ad's page ----

const cityLabel = (city: string) => (city === everywhere ? Lang_txt[txt.allCities] : city)

export const cityTag = (city: string): TemplateResult =>
  html`<span class="ad_city">${icon('pin', 16)} <span>${cityLabel(city)}</span></span>`

export const detailsCard = (ad: Ad, furtherDetails: { id?: string; label: string; value: string }[]) =>
  card(
    labelledValueList([
      { label: Lang_txt[txt.adCity], value: cityLabel(ad.city), id: 'txt_ville' },
      { label: Lang_txt[txt.publicationDate], value: ad.date, id: 'txt_date' },
      { label: Lang_txt[txt.views], value: ad.views, id: 'txt_countAfiche' },
      ...furtherDetails,
    ]),
  )

export const authorDetail = ({ author }: Ad) => ({ label: Lang_txt[txt.author], value: author, id: 'txt_nameuser' })

/** Some stored numbers already have a "+" in front. */
const withPlusSign = (number: string) => number && `+${number.replace(/^\+/, '')}`
