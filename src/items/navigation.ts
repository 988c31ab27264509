// Navigation between the screens of a publication. The screen parameters say which item is selected: first its kind,
// such as job ads, and then its id.
import { leaveScreen, openScreenThatReturnsHere } from '../core/back'
import { openScreen, pressEffectMs, redirectDelayMs, waitUntilScreenCloses } from '../core/navigation'
import { type Guard, requireSectionAccess } from '../core/screen'
import { readScreenParams, requireScreenParams, setScreenParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import { type ItemState, itemState, uploadedPictureName } from '../core/wire/items'
import type { ScreenName } from '../core/wire/screenNames'
import type { OwnItem, Publication } from './publication'

/** The suffix of a screen's name, which says what the screen does with an item. */
export type ItemScreenSuffix =
  | 'afiche'
  | 'add'
  | 'addFoto'
  | 'addFotoUP'
  | 'addFotoUPP'
  | 'myarticle_yne'
  | `myarticle_${ItemState}`
  | 'myarticle_afiche'
  | 'myarticle_EditTxt'
  | 'myarticle_EditFoto'

/** The last part of the name of the screen where users manage one of their account's own items. */
export const ownItemPage = 'myarticle_afiche'

/** Returns the name of one of the publication's screens: their common prefix, followed by the suffix. */
export const itemScreenName = ({ place }: Publication, suffix: ItemScreenSuffix) =>
  `${place.screenPrefix}${suffix}` as ScreenName

/**
 * Returns the name of the screen that lists the account's drafts or, for announcements, all of the account's
 * announcements. If the response to a request is lost, the user can check in this list whether the item was saved.
 */
export const ownItemsScreenName = (publication: Publication) =>
  publication.place.ownListScreen ?? itemScreenName(publication, 'myarticle_e')

/** Returns the name of the screen that lists the account's own items in this state, or undefined if there is none. */
export const ownItemsScreenNameForState = (publication: Publication, state?: ItemState) => {
  // Announcements aren't listed by state: a single list contains all of them.
  const hasListByState = publication.kind.ownItems.loadList !== undefined
  return state && hasListByState ? itemScreenName(publication, `myarticle_${state}`) : undefined
}

// ---- The selected item ----

/** Selects an item for the next screen, and passes on any other parameters that the screen needs. */
export const selectItemForNextScreen = ({ kind }: Publication, itemId: string, ...otherScreenParams: string[]): void =>
  setScreenParams(kind.code, itemId, ...otherScreenParams)

/** Returns the id of the selected item, "new" if the user is creating an item, or '' if no item is selected. */
export const selectedItemId = (): string => readScreenParams()[0] ?? ''

export const deselectItem = (): void => {
  session.screenParams = ''
}

// ---- Opening screens ----

interface OpenItemOptions {
  /** The id of the item to select, or "new". By default, the selection doesn't change. */
  id?: string
  /** The default delay lets the user see that the tapped button is pressed. */
  delayMs?: number
}

/**
 * Opens one of the publication's screens, for example the page or the form of an item. `suffix` is the last part of the
 * screen's name.
 */
export const openItemScreen = (
  publication: Publication,
  suffix: ItemScreenSuffix,
  { id, delayMs = pressEffectMs }: OpenItemOptions = {},
): void => {
  if (id !== undefined) selectItemForNextScreen(publication, id)
  openScreen(itemScreenName(publication, suffix), { target: 'content', delayMs })
}

/** The screens that take a photo, or select one from the phone's photo library. They fill the whole window. */
const captureScreens = { camera: 'addFotoUP', library: 'addFotoUPP' } as const
export type PhotoSource = keyof typeof captureScreens

interface PhotoSlot {
  itemId: string
  /** The slots are numbered from 1. */
  slotNumber: number
  /** The address of the slot's current photo, or '' if the slot is empty. */
  currentPhoto: string
}

/**
 * Opens the screen where the user takes or selects a photo for one of an item's photo slots. The new photo replaces the
 * current one.
 */
export const openPhotoCapture = (
  publication: Publication,
  source: PhotoSource,
  { itemId, slotNumber, currentPhoto }: PhotoSlot,
): void => {
  const photoToReplace = uploadedPictureName(currentPhoto)
  selectItemForNextScreen(publication, itemId, String(slotNumber), photoToReplace)
  openScreen(itemScreenName(publication, captureScreens[source]), { target: 'window', delayMs: pressEffectMs })
}

/** Opens one of the account's own items. Going back returns to the list that it was opened from. */
export const openOwnItem = (publication: Publication, id: string): void => {
  selectItemForNextScreen(publication, id)
  openScreenThatReturnsHere(itemScreenName(publication, ownItemPage), {
    target: 'content',
    delayMs: pressEffectMs,
  })
}

export const openSectionHome = ({ place }: Publication, delayMs = 400): void =>
  openScreen(place.homeScreen, { target: 'content', delayMs })

/**
 * Deselects the item and goes back, for example after the item was deleted. Never resolves, so that the caller doesn't
 * continue while the previous screen opens.
 */
export const deselectItemAndGoBack = (): Promise<never> => {
  deselectItem()
  leaveScreen()
  return waitUntilScreenCloses()
}

// ---- Guards ----

/**
 * If the user opens an item from a notification or an advertisement, the screen parameters can contain one of these
 * words instead of the item's kind.
 */
export const fromNotification = 'NOTIFICATION'
export const fromAdvertisement = 'ADS'

/** Returns a guard that opens the section's home screen unless an item of this publication is selected. */
export const requireSelectedItem = (
  publication: Publication,
  ...otherSources: (typeof fromNotification | typeof fromAdvertisement)[]
): Guard => {
  // With `otherSources`, the item may also come from a notification or an advertisement.
  const acceptedParamKinds = [publication.kind.code, ...otherSources]
  const openHome = () => openSectionHome(publication, redirectDelayMs)
  const requireItem = requireScreenParams(acceptedParamKinds, openHome)
  return screenName => {
    const opensWithoutParams = session.screenParams === ''
    // The home screen opens next. Mark it as already open, so that it also opens without access to the section.
    // Otherwise, accounts without access would end up on the sign-in screen.
    if (opensWithoutParams) session.contentScreen = publication.place.homeScreen
    return requireItem(screenName)
  }
}

/**
 * Returns a guard that opens the sign-in screen if the account has no access to the section for these items.
 * Announcements have no such restriction.
 */
export const requireItemsSectionAccess = ({ kind }: Publication): Guard =>
  requireSectionAccess(() => !kind.sectionKey || persistent[kind.sectionKey] === 'y')

// ---- Editing ----

/**
 * True if the item's text and photos are edited on separate screens. Announcements have no such screens: only their
 * photos can be changed, on the announcement's page.
 */
export const hasEditScreens = ({ kind }: Publication): boolean => kind.ownItems.editButtonsReplacement === undefined

/** True for drafts, and for announcements in any state. */
const isEditable = (publication: Publication, { state }: OwnItem) => {
  const isAnnouncement = !hasEditScreens(publication)
  return isAnnouncement || state === itemState.draft
}

/**
 * The key of the message "This draft has already been sent". Not used if the draft was deleted: the item's page then
 * goes back, and tells the user itself.
 */
const alreadySubmittedMessage = 'moved'

/**
 * Loads an item for editing. If a colleague has submitted or deleted the item, opens its page instead and never
 * resolves, so callers always get an item that can be edited.
 */
export const loadItemForEditing = async (publication: Publication, id: string): Promise<OwnItem> => {
  const item = await publication.kind.ownItems.loadItem(id, 'form')
  if (item && isEditable(publication, item)) return item
  const isAlreadySubmitted = item !== undefined
  if (isAlreadySubmitted) persistent.flashMessage = alreadySubmittedMessage
  openItemScreen(publication, ownItemPage, { delayMs: 0 })
  return waitUntilScreenCloses()
}

/** Opens the item's page if the item can no longer be edited, because a colleague has submitted or deleted it. */
export const leaveUnlessItemEditable = (publication: Publication, id: string): Promise<unknown> =>
  loadItemForEditing(publication, id)
