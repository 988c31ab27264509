// The formats, states and requests that all kinds of items share. Items are ads, suppliers' products and unions'
// announcements.
import { type Codec, optional, optionalText, text, writeOutcome } from './codec'
import { reads, writes } from './verb'

/** The states of an item. After the review, it is published or becomes a draft again. */
export const itemState = { draft: 'e', inReview: 'n', published: 'y' } as const
export type ItemState = 'e' | 'n' | 'y'
export const itemStates = ['e', 'n', 'y'] as const

const refusedFlag = '<_>refused'

/**
 * Adds the field `refused`, which says whether the platform has refused to publish the item. Older servers don't send
 * this field.
 */
export const withRefusedFlag = <Item extends object>(record: Codec<Item>): Codec<Item & { refused?: boolean }> => ({
  read: joined => {
    const refused = joined.endsWith(refusedFlag)
    // Remove the flag first. Otherwise, it would be read as the record's last field if an older server has left this
    // field out.
    const fields = refused ? joined.slice(0, -refusedFlag.length) : joined
    return { ...record.read(fields), refused }
  },
  write: item => `${record.write(item)}${item.refused === true ? refusedFlag : ''}`,
})

export const maxPhotos = 10

/** Returns a list with exactly `length` texts. Missing texts are ''. */
const fillSlots = (texts: string[], length: number) => Array.from({ length }, (_, index) => texts[index] ?? '')

/**
 * Reads and writes the addresses of an item's pictures. The list always has `pictureCount` entries, and unused entries
 * are ''.
 */
export const pictureUrlsCodec = (separator: string, pictureCount: number): Codec<string[]> => ({
  read: joined => fillSlots(joined.split(separator), pictureCount).map(optionalText.read),
  write: addresses => fillSlots(addresses, pictureCount).map(optionalText.write).join(separator),
})

/** The photos of an item except the first photo, which has its own field. */
export const furtherPhotosCodec = pictureUrlsCodec('<__>', maxPhotos - 1)

/** Extracts the name of a picture from its address on the upload server. Returns "vide" if there is no name. */
export const uploadedPictureName = (address: string): string =>
  address.split('/').at(-1)?.split('_RESIZE.jpg')[0] || 'vide'

/** The photos of an item, or undefined if the item no longer exists. */
const photoList = optional(pictureUrlsCodec('<_>', maxPhotos))

/**
 * A photo for the item with this `id`. The photo's address on the upload server is `base`/`name`, where `name` comes
 * from the upload script. `slot` is the photo's position in the item, from "1" to "10".
 */
const uploadedPhoto = { id: text, name: text, base: text, slot: text }

const itemId = { id: text }
const outcome = { outcome: writeOutcome }

/** Returns the requests that add photos to an item, submit it for review, turn it into a draft again, or delete it. */
export const defineItemRequests = (namePrefix: string) => {
  // `RD3` marks requests that are sent with the user's session.
  const fetchPhotos = reads('RD3', `${namePrefix}_Article_addFoto_afiche`, itemId, { photos: photoList })
  const addPhoto = writes('RD3', `${namePrefix}_Article_addFoto_up`, uploadedPhoto, outcome)
  const submitForReview = writes('RD3', `${namePrefix}_Article_addFin`, itemId, outcome)
  const turnIntoDraft = writes('RD3', `${namePrefix}_myarticle_Modifier`, itemId, outcome)
  const deleteItem = writes('RD3', `${namePrefix}_myarticle_Dell`, itemId, outcome)
  // These are the servers' names for the requests, without `namePrefix` and the "_" after it.
  return {
    Article_addFoto_afiche: fetchPhotos,
    Article_addFoto_up: addPhoto,
    Article_addFin: submitForReview,
    myarticle_Modifier: turnIntoDraft,
    myarticle_Dell: deleteItem,
  }
}

/**
 * The requests for one kind of item. Announcements need no request for photos, because each announcement already
 * contains its photos.
 */
export type ItemVerbs = Omit<ReturnType<typeof defineItemRequests>, 'Article_addFoto_afiche'> &
  Partial<Pick<ReturnType<typeof defineItemRequests>, 'Article_addFoto_afiche'>>
