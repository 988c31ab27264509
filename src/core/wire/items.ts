// What everything that people publish has in common on the wire: ads, suppliers' products and unions' announcements.
import { type Codec, escapeSeparators, optional, text, writeOutcome } from './codec'
import { reads, writes } from './verb'

/** A draft isn't visible to others. Its author sends it to review, and the review publishes it or sends it back. */
export const itemState = { draft: 'e', inReview: 'n', published: 'y' } as const
export type ItemState = 'e' | 'n' | 'y'
export const itemStates = ['e', 'n', 'y'] as const

const sentBack = '<_>refused'

/** A draft that its review sent back says so behind its record; servers that don't know that end before. */
export const withRefusedFlag = <Item extends object>(record: Codec<Item>): Codec<Item & { refused?: boolean }> => ({
  read: joined => ({ ...record.read(joined), refused: joined.endsWith(sentBack) }),
  write: item => `${record.write(item)}${item.refused === true ? sentBack : ''}`,
})

export const maxPhotos = 10

/** Addresses of pictures by their place; '' where there is none. */
export const pictureSlotsCodec = (separator: string, count: number): Codec<string[]> => ({
  read: joined => {
    const parts = joined.split(separator)
    return Array.from({ length: count }, (_, at) => (parts[at] === 'vide' ? '' : (parts[at] ?? '')))
  },
  write: addresses => Array.from({ length: count }, (_, at) => escapeSeparators(addresses[at] ?? '')).join(separator),
})

/** The pictures behind the first one, as a record has them. */
export const furtherPhotosCodec = pictureSlotsCodec('<__>', maxPhotos - 1)

/** What the upload server knows a picture by. */
export const uploadName = (address: string) => address.split('/').at(-1)?.split('_RESIZE.jpg')[0] || 'vide'

/** All places, or none when the item itself is gone. */
const photoList = optional(pictureSlotsCodec('<_>', maxPhotos))

const outcome = { outcome: writeOutcome }

/** The verbs of an item's photos and of its way to publication; `name` is how their names begin. */
export const itemVerbs = (name: string) => ({
  Article_addFoto_afiche: reads('RD3', `${name}_Article_addFoto_afiche`, { id: text }, { photos: photoList }),
  /** The stored picture's name is the upload script's, and its place is "1" to "10". */
  Article_addFoto_up: writes(
    'RD3',
    `${name}_Article_addFoto_up`,
    { id: text, name: text, base: text, slot: text },
    outcome,
  ),
  /** Sends a draft to review. */
  Article_addFin: writes('RD3', `${name}_Article_addFin`, { id: text }, outcome),
  /** Makes a published item a draft again. */
  myarticle_Modifier: writes('RD3', `${name}_myarticle_Modifier`, { id: text }, outcome),
  myarticle_Dell: writes('RD3', `${name}_myarticle_Dell`, { id: text }, outcome),
})

/** Announcements tell their photos with all the rest. */
export type ItemVerbs = Omit<ReturnType<typeof itemVerbs>, 'Article_addFoto_afiche'> &
  Partial<Pick<ReturnType<typeof itemVerbs>, 'Article_addFoto_afiche'>>
