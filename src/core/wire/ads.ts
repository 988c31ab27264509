// Second-hand ads and job ads. Both live the same life on the same verbs; the two tables below hold what differs.

import {
  type Codec,
  type Decoded,
  list,
  listPage,
  optional,
  optionalText,
  rawText,
  record,
  text,
  uriEncodedText,
  writeOutcome,
  yesNo,
} from './codec'
import { furtherPhotosCodec, itemVerbs, withRefusedFlag } from './items'
import { reads, writes, writesOnce } from './verb'

export type AdKind = 'DERIRIRIVERIV' | 'JOBESTAGE'

/** Stands for the city of an ad that is meant for all of them. */
export const everywhere = 'ALL'

/** What the phone keeps of each kind: whether the account has it, and how long the platform keeps ads. */
export const adsConfigCodec = record('<_>', 'Afiche', 'AutoDell', 'AutoTimeDell', 'AficheRenouvelableDell')

/**
 * What an ad is measured by: `figure` is the price of a second-hand ad ("0" for none), and the style of a job ad's card,
 * "1" to "7". The title of a job ad is what kind of ad it is, in its author's language.
 */
const card = { id: text, title: text, city: text, figure: text, photo: optionalText }

export interface OwnAdRow extends Record<keyof typeof card, string> {
  /** Only of job ads, whose cards show it. */
  description?: string
}

/** A row of all ads. The first one's `time` is the anchor of the next page. */
export interface AdRow extends OwnAdRow {
  date: string
  time: string
}

const dated = { ...card, date: text, time: text }

export const adRowByKind: Record<AdKind, Codec<AdRow>> = {
  DERIRIRIVERIV: record('<_>', dated),
  JOBESTAGE: record('<_>', { ...dated, description: optionalText }),
}

const ownRow: Record<AdKind, Codec<OwnAdRow>> = {
  DERIRIRIVERIV: record('<_>', card),
  JOBESTAGE: record('<_>', { ...card, description: optionalText }),
}

/** Who is kept out ("n" for nobody), and how many own ads there are of each state. It is kept with the list. */
export const adListSummaryCodec = record('<_>', 'Block_general', 'Block_user', 'y', 'n', 'e')

/** The city of an own ad, which can be chosen anew: its key and its label. */
const ownCity: Codec<{ key: string; label: string }> = {
  read: joined => {
    const [key = '', label = ''] = joined.split('@')
    return { key, label }
  },
  write: ({ key, label }) => (key === everywhere ? key : `${text.write(key)}@${text.write(label)}`),
}

/** Own ads go on behind it. A new field stands at the end of `ad` and of `ownAd` instead, so that none of theirs moves. */
const described = <City extends Codec<unknown>>(city: City) => ({
  id: text,
  date: text,
  end: text,
  account: text,
  author: text,
  city,
  views: text,
  phone: optionalText,
  whatsapp: optionalText,
  title: text,
  description: uriEncodedText,
  figure: text,
  photo: optionalText,
  photos: furtherPhotosCodec,
})

const ad = record('<_>', described(text))

const ownAd = withRefusedFlag(
  record('<_>', {
    ...described(ownCity),
    state: text,
    ownerAccount: text,
    ownerUser: text,
    /** Whether its end can be moved now. */
    renewable: yesNo,
  }),
)

/** What its author writes. The WhatsApp number has its dial code; the city is a key. */
const adText = record('<_>', 'title', 'description', 'phone', 'whatsapp', 'figure', 'city')

export type Ad = Decoded<typeof ad>
export type OwnAd = Decoded<typeof ownAd>
export type AdInput = Decoded<typeof adText>

/** What the first step of a job ad leaves for the second, which shows its card before anybody else sees it. */
export const firstStepCodec = record('<@>', 'title', 'style', 'city')

/** A value that only some screens send. */
const sometimes: Codec<string | undefined> = { read: value => value, write: value => text.write(value ?? '') }

/** What a person can say against an ad: "1" its picture, "2" its number, "3" that it is a fake, "4" its price. */
export const adReasons = ['1', '2', '3', '4']

const adVerbs = (kind: AdKind) => {
  const name = `Apps_Anonnce__ALL=${kind}`
  const outcome = { outcome: writeOutcome }
  return {
    ...itemVerbs(name),
    /** A first page is asked for with "n" and "0". */
    list: reads(
      'RD3',
      `${name}_list`,
      { offset: text, anchor: text, autoDell: sometimes },
      { rows: listPage(adRowByKind[kind]), option: rawText },
    ),
    Article_afiche: reads('RD3', `${name}_Article_afiche`, { id: text }, { ad: optional(ad) }),
    Article_Warning: writes('RD3', `${name}_Article_Warning`, { id: text, reason: text }, outcome, {
      keepsCachedLists: true,
    }),
    Article_add: writesOnce('RD3', `${name}_Article_add`, { ad: adText, autoTimeDell: text }, { ...outcome, id: text }),
    list_myarticle: reads('RD3', `${name}_list_myarticle`, { state: text }, { rows: list('<__>', ownRow[kind]) }),
    myarticle_afiche: reads(
      'RD3',
      `${name}_myarticle_afiche`,
      { id: text, renewable: sometimes },
      { ad: optional(ownAd) },
    ),
    myarticle_EditTxt: writes('RD3', `${name}_myarticle_EditTxt`, { id: text, ad: adText }, outcome),
    /** Moves the end of an ad. */
    myarticle_ADDTIME: writesOnce('RD3', `${name}_myarticle_ADDTIME`, { id: text, autoTimeDell: text }, outcome),
  }
}

export const secondHandVerbs = adVerbs('DERIRIRIVERIV')
export const jobVerbs = adVerbs('JOBESTAGE')
