// The code that ads, suppliers' products and unions' announcements share. All of them belong to an account, have photos, and
// are reviewed before they are published.
import { fillSlots, type ItemState, type ItemVerbs, itemState, maxPhotos } from '../../src/core/wire/items'
import type { ScreenName } from '../../src/core/wire/screenNames'
import { type Context, doneResponse, nothingToDoResponse, refusedResponse, registerHandler } from '../handlers'
import type { Member } from '../requesters'
import { uploadedPictureUrl } from '../web/uploads'
import type { World } from '../world'

export interface Item {
  id: string
  title: string
  account: string
  /** The id of the author. */
  user: string
  state: ItemState
  /** The time when the item was created, in milliseconds. */
  at: number
  /** The address of the photo in each slot, or '' for an empty slot. */
  photos: string[]
}

export const photoSlots = (photos: string[] = []): string[] => fillSlots(photos, maxPhotos)

/** Finds an item of the requester's account by its id, even if a colleague is the author. */
export const findItemOfAccount = <I extends Item>({ account }: Member, items: I[], id: string) =>
  items.find(item => item.id === id && item.account === account.id)

export const canChangeItem = ({ user, link }: Member, item: Item): boolean =>
  item.user === user.id || link.role === 'admin'

/** Creates the access rule for changing an item, which also requires the right to publish such items. */
export const authorOrAdminAccessRule =
  (canPublish: (requester: Member) => boolean, getItems: (world: World) => Item[]) =>
  (requester: Member, { id }: { id: string }, world: World): boolean => {
    const item = findItemOfAccount(requester, getItems(world), id)
    // For an unknown item, the right to publish is enough, so that the handler can respond that there is no such item.
    return canPublish(requester) && (!item || canChangeItem(requester, item))
  }

/** Changes an item of the requester's account, if it is in one of the given states. */
export const changeItemOfAccount = <I extends Item>(
  { requester }: Context,
  items: I[],
  { id, states }: { id: string; states: ItemState[] },
  change: (item: I) => void,
) => {
  const item = findItemOfAccount(requester, items, id)
  if (!item) return nothingToDoResponse
  if (!states.includes(item.state)) return refusedResponse
  change(item)
  return doneResponse
}

interface ItemKind<I extends Item> {
  canPublish: (requester: Member) => boolean
  getItems: (world: World) => I[]
  deleteItem: (world: World, item: I) => void
  /** The screen that opens when the user taps the notification about an item's review. */
  notificationScreen: (world: World, item: I) => ScreenName
  /** The first part of the parameters for `notificationScreen`, such as "VENDEUR" in "VENDEUR<@@>2001". */
  screenParamsKind: string
  /** The states in which an item's photos can be changed. By default, only the photos of drafts can be changed. */
  photoStates?: ItemState[]
}

/** All kinds of items, for their review in `reviews.ts`. */
// biome-ignore lint/suspicious/noExplicitAny: each kind has its own type of items
export const itemKinds: ItemKind<any>[] = []

/** Handles the requests that all kinds of items have in common. Each kind handles its own texts and lists. */
export const registerItemHandlers = <I extends Item>(verbs: ItemVerbs, kind: ItemKind<I>): void => {
  itemKinds.push(kind)
  const { getItems, canPublish, deleteItem, photoStates = [itemState.draft] } = kind
  const authorOrAdminOnly = authorOrAdminAccessRule(canPublish, getItems)
  const { draft, inReview, published } = itemState

  if (verbs.listPhotos) {
    registerHandler(verbs.listPhotos, canPublish, ({ id }, { world, requester }) => ({
      photos: findItemOfAccount(requester, getItems(world), id)?.photos,
    }))
  }

  registerHandler(verbs.addPhoto, authorOrAdminOnly, ({ id, slot, ...picture }, { world, requester }) => {
    const url = uploadedPictureUrl(picture)
    if (!url) return refusedResponse
    const item = findItemOfAccount(requester, getItems(world), id)
    if (!item) return nothingToDoResponse
    const slotIndex = Number(slot) - 1
    if (!photoStates.includes(item.state) || !(slotIndex in item.photos)) return refusedResponse
    item.photos[slotIndex] = url
    return doneResponse
  })

  // Submits a draft for review. Also accepts an item that is already in review, because the app repeats the request if the
  // response was lost.
  registerHandler(verbs.submit, authorOrAdminOnly, ({ id }, context) =>
    changeItemOfAccount(context, getItems(context.world), { id, states: [draft, inReview] }, item => {
      if (item.state === draft)
        context.showMessage(`“${item.title}” waits for review. Type "publish" or "refuse ${id}".`)
      item.state = inReview
    }),
  )

  // Makes a published item a draft again, so that it can be edited.
  registerHandler(verbs.returnToDraft, authorOrAdminOnly, ({ id }, context) =>
    changeItemOfAccount(context, getItems(context.world), { id, states: [published, draft] }, item => {
      item.state = draft
    }),
  )

  registerHandler(verbs.delete, authorOrAdminOnly, ({ id }, context) =>
    changeItemOfAccount(context, getItems(context.world), { id, states: [draft, inReview, published] }, item =>
      deleteItem(context.world, item),
    ),
  )
}
