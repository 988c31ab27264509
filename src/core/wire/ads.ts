// Second-hand ads and job ads. Both use the same requests, but with different row formats.
import {
  type Codec,
  type Decoded,
  list,
  optional,
  outcome,
  pageOfLongList,
  paging,
  rawText,
  separatedFields,
  separatedTexts,
  text,
  uriEncodedText,
  yesNo,
  yesUnlessNo,
} from './codec'
import { defineItemRequests, furtherPhotosCodec } from './items'
import { reads, writes, writesOnce } from './verb'

export type AdKind = 'DERIRIRIVERIV' | 'JOBESTAGE'

/** The city of an ad that is displayed in all cities. */
export const everywhere = 'ALL'

/**
 * Whether the account can use this kind of ad, how long ads are displayed, and whether users can renew ads. The app
 * sends all of them except `enabled` back, so it doesn't decode them.
 */
export const adsConfigCodec = separatedFields('<_>', {
  enabled: yesUnlessNo,
  autoDelete: rawText,
  lifetime: rawText,
  renewable: rawText,
})

/**
 * `figure` is the asking price in a second-hand ad ("0" for none), or the style of a job ad's card ("1" to "7"). The
 * title of a job ad says what kind of job ad it is, in the author's language.
 */
const card = { id: text, title: text, city: text, figure: text, photo: text }

export interface OwnAdRow extends Record<keyof typeof card, string> {
  /** Only job ads have a description here, because their cards show it. */
  description?: string
}

/** Requests for further pages contain the `time` of the first row, so that new ads don't shift the pages. */
export interface AdRow extends OwnAdRow {
  date: string
  time: string
}

const dated = { ...card, date: text, time: text }

export const adRowByKind: Record<AdKind, Codec<AdRow>> = {
  DERIRIRIVERIV: separatedFields('<_>', dated),
  JOBESTAGE: separatedFields('<_>', { ...dated, description: text }),
}

const ownRow: Record<AdKind, Codec<OwnAdRow>> = {
  DERIRIRIVERIV: separatedFields('<_>', card),
  JOBESTAGE: separatedFields('<_>', { ...card, description: text }),
}

/** Whether the section or the user is blocked, and the number of the user's own ads in each state. */
const listSummary = separatedFields('<_>', {
  sectionBlocked: yesUnlessNo,
  userBlocked: yesUnlessNo,
  y: text,
  n: text,
  e: text,
})

/** The form for editing an ad needs the city's key and label. */
const ownCity: Codec<{ key: string; label: string }> = {
  read: joined => {
    const [key = '', label = ''] = joined.split('@')
    return { key: text.read(key), label: text.read(label) }
  },
  write: ({ key, label }) => (key === everywhere ? key : `${text.write(key)}@${text.write(label)}`),
}

/**
 * Don't add any fields here: the servers identify fields by their position, and this would shift the fields that
 * `ownAd` adds. Add new fields at the end of `ad` and `ownAd` instead.
 */
const adFields = {
  id: text,
  date: text,
  end: text,
  account: text,
  author: text,
  city: text,
  views: text,
  phone: text,
  whatsapp: text,
  title: text,
  description: uriEncodedText,
  figure: text,
  photo: text,
  photos: furtherPhotosCodec,
}

const ad = separatedFields('<_>', adFields)

const ownAd = separatedFields('<_>', {
  ...adFields,
  // This field has the same position as in `adFields`, but another format.
  city: ownCity,
  state: text,
  ownerAccount: text,
  ownerUser: text,
  /** Whether the user can renew the ad now. */
  renewable: yesNo,
})

/** `whatsapp` includes the dial code. `city` is the key of the city, not its name. */
const adText = separatedTexts('<_>', 'title', 'description', 'phone', 'whatsapp', 'figure', 'city')

export type Ad = Decoded<typeof ad>
export type OwnAd = Decoded<typeof ownAd>
export type AdInput = Decoded<typeof adText>

/** For values that only some screens send. */
const optionalValue: Codec<string | undefined> = { read: value => value, write: value => text.write(value ?? '') }

const adVerbs = (kind: AdKind) => {
  const name = `Apps_Anonnce__ALL=${kind}`
  return {
    ...defineItemRequests(name),
    list: reads(
      'RD3',
      `${name}_list`,
      // The servers' settings for how long ads are kept are sent back unchanged: as `autoDelete` here, and as
      // `lifetime` in the requests below.
      { ...paging, autoDelete: optionalValue },
      { rows: pageOfLongList(adRowByKind[kind]), summary: listSummary },
    ),
    fetchPublished: reads('RD3', `${name}_Article_afiche`, { id: text }, { ad: optional(ad) }),
    // Reporting an ad doesn't change the list of ads.
    report: writes('RD3', `${name}_Article_Warning`, { id: text, reason: text }, outcome, {
      keepsCachedLists: true,
    }),
    create: writesOnce('RD3', `${name}_Article_add`, { input: adText, lifetime: text }, { ...outcome, id: text }),
    listOwn: reads('RD3', `${name}_list_myarticle`, { state: text }, { rows: list('<__>', ownRow[kind]) }),
    /** With the setting `renewable`, the response says whether the user can renew the ad now. */
    fetchOwn: reads('RD3', `${name}_myarticle_afiche`, { id: text, renewable: optionalValue }, { ad: optional(ownAd) }),
    editText: writes('RD3', `${name}_myarticle_EditTxt`, { id: text, input: adText }, outcome),
    renew: writesOnce('RD3', `${name}_myarticle_ADDTIME`, { id: text, lifetime: text }, outcome),
  }
}

export const secondHandAdRequests = adVerbs('DERIRIRIVERIV')
export const jobAdRequests = adVerbs('JOBESTAGE')
