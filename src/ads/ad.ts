// What second-hand ads and job ads have in common: their lifetime, their details and where they are shown.
import { html, type TemplateResult } from 'lit-html'
import './ads.css'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { ask } from '../core/request/ask'
import { persistent } from '../core/storage/stores'
import { card, factList, icon, withLineBreaks } from '../core/ui'
import {
  type Ad,
  type AdInput,
  type AdKind,
  type AdRow,
  adListSummaryCodec,
  adRowByKind,
  adsConfigCodec,
  everywhere,
  type jobVerbs,
  type OwnAd,
  type OwnAdRow,
  type secondHandVerbs,
} from '../core/wire/ads'
import type { ItemForm, Kind, Placement, Save } from '../items/publication'

/** Where the phone stores what an account may do with each kind of ads. */
export const adsKeys = {
  DERIRIRIVERIV: { config: 'secondHandConfig', section: 'hasSecondHand' },
  JOBESTAGE: { config: 'jobsConfig', section: 'hasJobs' },
} as const

export interface AdPlacement extends Placement {
  /** True on advertisers' screens, which also show the author of each ad. */
  advertisers?: true
}

/** The fields that an ad's page shows to the owner and to everybody else alike. */
export type AdDetails = Omit<Ad, 'account' | 'phone' | 'whatsapp'>

interface Differences extends Pick<Kind, 'instead' | 'picture'> {
  verbs: typeof secondHandVerbs | typeof jobVerbs
  title: () => string
  card: (row: AdRow) => TemplateResult
  ownCard: (row: OwnAdRow) => TemplateResult
  /** The main content of an ad's page, above the list of details. */
  body: (ad: AdDetails) => unknown
  form: () => Promise<ItemForm<OwnAd>>
}

/** The name of an ad's city, or "all cities". */
const placeName = (city: string) => (city === everywhere ? Lang_txt[txt.allCities] : city)

export const cityTag = (city: string) =>
  html`<span class="ad_place">${icon('pin', 16)} <span>${placeName(city)}</span></span>`

/** The platform's settings for how long ads are kept. The app sends them back without interpreting them. */
const lifetime = (word: AdKind) => adsConfigCodec.read(persistent[adsKeys[word].config])

export const adLifetimeOf = (word: AdKind) => lifetime(word).AutoTimeDell

/**
 * Saves an edited ad. An ad needs at least one phone number: if this user has removed one and a colleague the other,
 * the numbers in this user's form are saved.
 */
export const updateAd = (
  { myarticle_EditTxt }: typeof secondHandVerbs | typeof jobVerbs,
  id: string,
  save: Save,
  numbers: () => Pick<AdInput, 'phone' | 'whatsapp'>,
) =>
  save(
    ad => ({ id, ad: { ...(ad as AdInput), ...(ad.phone || ad.whatsapp ? {} : numbers()) } }),
    values => ask(myarticle_EditTxt, values),
  )

const fact = (label: string, value: unknown, id?: string) => ({ label, value, id })

const adFacts = (ad: AdDetails, author: boolean | undefined, ...more: ReturnType<typeof fact>[]) =>
  card(
    factList([
      fact(Lang_txt[txt.adCity], placeName(ad.city), 'txt_ville'),
      fact(Lang_txt[txt.publicationDate], ad.date, 'txt_date'),
      fact(Lang_txt[txt.views], ad.views, 'txt_countAfiche'),
      fact(Lang_txt[txt.author], author && ad.author, 'txt_nameuser'),
      ...more,
    ]),
  )

export const createAdKind = (word: AdKind, of: Differences): Kind<AdRow, Ad, OwnAdRow, OwnAd> => {
  const { verbs, title, body } = of
  return {
    word,
    switch: adsKeys[word].section,
    script: `up_Mirvale_${word}`,
    verbs,
    all: {
      title,
      row: adRowByKind[word],
      anchor: row => row.time,
      card: of.card,
      async request(offset, anchor, { advertisers }: AdPlacement) {
        const autoDell = advertisers && lifetime(word).AutoDell
        const { rows, option } = await ask(verbs.list, () => ({ offset, anchor, autoDell }))
        const { Block_general, Block_user, ...counts } = adListSummaryCodec.read(option)
        return { rows, option, counts, blocked: Block_general !== 'n' || Block_user !== 'n' }
      },
      load: async id => (await ask(verbs.Article_afiche, () => ({ id }))).ad,
      body: (ad, { advertisers }: AdPlacement) => html`
        ${body(ad)} ${adFacts(ad, advertisers, fact(Lang_txt[txt.adEndDate], ad.end, 'txt_dateDell'))}`,
      report: (id, reason) => ask(verbs.Article_Warning, () => ({ id, reason })),
    },
    own: {
      list: async state => (await ask(verbs.list_myarticle, () => ({ state }))).rows,
      card: of.ownCard,
      load: async (id, use) => {
        const renewable = use === 'page' ? lifetime(word).AficheRenouvelableDell : undefined
        return (await ask(verbs.myarticle_afiche, () => ({ id, renewable }))).ad
      },
      body: ({ city, phone, whatsapp, ...ad }) => {
        const shown = { ...ad, city: city.key === everywhere ? everywhere : city.label }
        const more = [
          fact('N°', ad.id, 'txt_tid'),
          fact(Lang_txt[txt.adPhone], phone),
          fact(Lang_txt[txt.adWhatsapp], whatsapp && `+${whatsapp.replace(/^\+/, '')}`),
        ]
        return html`${body(shown)} ${adFacts(shown, true, ...more)}`
      },
      extend: id => ask(verbs.myarticle_ADDTIME, () => ({ id, autoTimeDell: adLifetimeOf(word) })),
    },
    picture: of.picture,
    form: of.form,
    instead: of.instead,
  }
}

export const descriptionCard = (text: string) =>
  text && card(html`<h2>${Lang_txt[txt.descriptionHeading]}</h2><p id="txt_i8">${withLineBreaks(text)}</p>`)
