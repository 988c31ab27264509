// Navigation between the screens of a publication. The screen parameters say which item is selected: first its kind,
// such as job ads, and then its id.
import { leaveScreen, openScreenThatReturnsHere } from '../core/back'
import { openScreen, pressEffectMs, waitUntilScreenCloses } from '../core/navigation'
import { joinScreenParams, readScreenParams } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { type ItemState, itemState, uploadedPictureName } from '../core/wire/items'
import type { ScreenName } from '../core/wire/screenNames'
import type { Publication } from './publication'
import type { ItemScreenSuffix } from './screens'

// The endings of the names of the screens where users manage their account's own items.
export const ownItemsOverview = 'myarticle_yne'
export const ownItemList = (state: ItemState) => `myarticle_${state}` as const
export const ownItemPage = 'myarticle_afiche'

export const itemScreenName = ({ place }: Publication, suffix: ItemScreenSuffix) =>
  `${place.screenPrefix}${suffix}` as ScreenName

/** The drafts or, for announcements, all items. Without a response, users can check there whether an item was saved. */
export const ownItemsScreenName = (publication: Publication) =>
  publication.place.ownListScreen ?? itemScreenName(publication, ownItemList(itemState.draft))

/** Returns undefined if a single list contains the items in all states. */
export const ownItemsScreenNameForState = (publication: Publication, state?: ItemState) =>
  state && !publication.place.ownListScreen ? itemScreenName(publication, ownItemList(state)) : undefined

/** The parameters that select an item. */
export const itemParams = ({ kind }: Publication, id: string, ...otherParams: string[]): string =>
  joinScreenParams(kind.code, id, ...otherParams)

/** Returns "new" if the user is creating an item, and '' if no item is selected. */
export const selectedItemId = (): string => readScreenParams()[0] ?? ''

export const deselectItem = (): void => {
  session.screenParams = ''
}

/** `id` is the item to select, or "new". By default, the selection doesn't change. */
export const openItemScreen = (
  publication: Publication,
  suffix: ItemScreenSuffix,
  { id, delayMs = pressEffectMs }: { id?: string; delayMs?: number } = {},
): void => {
  const params = id === undefined ? undefined : itemParams(publication, id)
  openScreen(itemScreenName(publication, suffix), { target: 'content', delayMs, params })
}

export const openOwnItem = (publication: Publication, id: string): void => {
  const screen = itemScreenName(publication, ownItemPage)
  const params = itemParams(publication, id)
  openScreenThatReturnsHere(screen, { target: 'content', delayMs: pressEffectMs, params })
}

export const openSectionHome = ({ place }: Publication, delayMs = pressEffectMs): void =>
  openScreen(place.homeScreen, { target: 'content', delayMs })

/** Never resolves, so that the caller doesn't continue while the previous screen opens. */
export const deselectItemAndGoBack = (): Promise<never> => {
  deselectItem()
  leaveScreen()
  return waitUntilScreenCloses()
}

// ---- The screens where users take or select a photo for an item ----

/** The file name for an empty slot. */
export const noFile = uploadedPictureName('')

const captureScreens = { camera: 'addFotoUP', library: 'addFotoUPP' } as const
export type PhotoSource = keyof typeof captureScreens

/** Slots are numbered from 1. The new photo replaces `currentPhoto`, which is '' for an empty slot. */
export const openPhotoCapture = (
  publication: Publication,
  source: PhotoSource,
  { itemId, slotNumber, currentPhoto }: { itemId: string; slotNumber: number; currentPhoto: string },
): void => {
  const params = itemParams(publication, itemId, String(slotNumber), uploadedPictureName(currentPhoto))
  openScreen(itemScreenName(publication, captureScreens[source]), { target: 'window', delayMs: pressEffectMs, params })
}

/** Reads the parameters that `openPhotoCapture` has stored. */
export const readSelectedSlot = ([id = '', slotNumber = '', replacedPhoto = noFile]: string[]) => ({
  id,
  index: Number(slotNumber) - 1,
  replacedPhoto,
})
