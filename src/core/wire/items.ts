// What all kinds of items share. Items are ads, suppliers' products and unions' announcements.
import { type Codec, type Fields, optional, outcome, text } from './codec'
import { reads, type Verb, writes } from './verb'

/** The states of an item. After the review, it is published or becomes a draft again. */
export const itemState = { draft: 'e', inReview: 'n', published: 'y' } as const
export type ItemState = (typeof itemState)[keyof typeof itemState]

export const maxPhotos = 10

/** Adds empty texts, or removes the last ones. */
export const fillSlots = (texts: string[], length: number): string[] =>
  Array.from({ length }, (_, index) => texts[index] ?? '')

/** The list always has `pictureCount` entries, and unused entries are ''. */
export const pictureUrlsCodec = (separator: string, pictureCount: number): Codec<string[]> => ({
  read: joined => fillSlots(joined.split(separator), pictureCount).map(text.read),
  write: addresses => fillSlots(addresses, pictureCount).map(text.write).join(separator),
})

/** The photos of an item except the first photo, which has its own field. */
export const furtherPhotosCodec = pictureUrlsCodec('<__>', maxPhotos - 1)

/** Returns "vide" if there is no name. */
export const uploadedPictureName = (address: string): string =>
  address.split('/').at(-1)?.split('_RESIZE.jpg')[0] || 'vide'

/** The photos of an item, or undefined if the item no longer exists. */
const photoList = optional(pictureUrlsCodec('<_>', maxPhotos))

/**
 * A photo for the item with this `id`. The photo's address on the upload server is `base`/`name`, where `name` comes
 * from the upload script. `slot` is the photo's position in the item, from "1" to "10".
 */
export const uploadedPhoto = { id: text, name: text, base: text, slot: text }

const itemId = { id: text }

export const defineItemRequests = (prefix: string) => ({
  listPhotos: reads('RD3', `${prefix}_Article_addFoto_afiche`, itemId, { photos: photoList }),
  addPhoto: writes('RD3', `${prefix}_Article_addFoto_up`, uploadedPhoto, outcome),
  submit: writes('RD3', `${prefix}_Article_addFin`, itemId, outcome),
  returnToDraft: writes('RD3', `${prefix}_myarticle_Modifier`, itemId, outcome),
  delete: writes('RD3', `${prefix}_myarticle_Dell`, itemId, outcome),
})

type SharedVerbs = ReturnType<typeof defineItemRequests>

/** Only ads have all of these. Announcements lack all optional ones: their text is fixed, and they already contain their photos. */
export interface ItemVerbs extends Omit<SharedVerbs, 'listPhotos'> {
  listPhotos?: SharedVerbs['listPhotos']
  /** Both contain what the user has typed in the item's form. */
  create?: Verb<Fields, typeof outcome & typeof itemId>
  editText?: Verb<Fields, typeof outcome>
  /** Extends the time for which the item is displayed. */
  renew?: Verb<typeof itemId & { lifetime: Codec<string> }, typeof outcome>
}
