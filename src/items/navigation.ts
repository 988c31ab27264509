// Navigation between the screens of a publication. The selected item is passed on in the screen parameters: the code of
// its kind, then its id.
import { leaveScreen, openWithReturn } from '../core/back'
import { openScreen, waitForNextScreen } from '../core/navigation'
import { type Guard, requireSectionAccess } from '../core/screen'
import { readScreenParams, requireScreenParams, setScreenParams } from '../core/screenParams'
import { persistent, session } from '../core/storage/stores'
import type { ItemState } from '../core/wire/items'
import type { ScreenName } from '../core/wire/screenNames'
import type { OwnItem, Publication } from './publication'

/** The end of a screen's name, which says what the screen does with an item. */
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

export const itemScreenName = ({ place }: Publication, suffix: ItemScreenSuffix) =>
  `${place.screenPrefix}${suffix}` as ScreenName

/** The list where the user can check an edited item after a lost response, when the item's id is no longer known. */
export const ownListScreenName = (publication: Publication) =>
  publication.place.ownListScreen ?? itemScreenName(publication, 'myarticle_e')

// ---- The selected item ----

export const setItemParams = ({ kind }: Publication, id: string, ...furtherValues: string[]) =>
  setScreenParams(kind.code, id, ...furtherValues)

/** The id of the item that the previous screen has selected, or "new". */
export const selectedItemId = () => readScreenParams()[0] ?? ''

// ---- Opening screens ----

interface OpenItemOptions {
  /** The item to select, or "new". By default, the selected item stays the same. */
  id?: string
  /** The photo slot to fill, and the name of the photo that it contains now. */
  slot?: { number: number; currentPhoto: string }
  target?: 'content' | 'window'
  delayMs?: number
}

export const openItemScreen = (
  publication: Publication,
  suffix: ItemScreenSuffix,
  { id, slot, target = 'content', delayMs = 400 }: OpenItemOptions = {},
) => {
  if (id !== undefined) {
    const slotParams = slot ? [String(slot.number), slot.currentPhoto] : []
    setItemParams(publication, id, ...slotParams)
  }
  openScreen(itemScreenName(publication, suffix), { target, delayMs })
}

/** Opens one of the account's own items. Going back returns to the list that it was opened from. */
export const openOwnItem = (publication: Publication, id: string) => {
  setItemParams(publication, id)
  openWithReturn(itemScreenName(publication, 'myarticle_afiche'), { target: 'content', delayMs: 400 })
}

export const openHome = ({ place }: Publication, delayMs = 400) =>
  openScreen(place.homeScreen, { target: 'content', delayMs })

/** Deselects the item and goes back, for example after the item was deleted. */
export const leaveItem = () => {
  session.screenParams = ''
  leaveScreen()
  return waitForNextScreen()
}

// ---- Guards ----

/** Requires a selected item. Notifications and advertisements can open some screens too, with their own parameters. */
export const requireItem =
  (publication: Publication, ...otherParamKinds: ('NOTIFICATION' | 'ADS')[]): Guard =>
  name => {
    const { kind, place } = publication
    // Without any parameters, record the home as the last screen, so that its guard lets the user in.
    if (!session.screenParams) session.contentScreen = place.homeScreen
    return requireScreenParams([kind.code, ...otherParamKinds], () => openHome(publication, 100))(name)
  }

export const requireItemsEnabled = ({ kind }: Publication): Guard =>
  requireSectionAccess(() => !kind.sectionKey || persistent[kind.sectionKey] === 'y')

// ---- Editing ----

/** False for kinds whose items are edited on the item's page, in any state. */
export const hasEditScreens = ({ kind }: Publication) => kind.ownItems.editButtonsReplacement === undefined

/** Loads an item for editing. If a colleague has submitted or deleted it meanwhile, opens its page, which says so. */
export const loadForEdit = async (publication: Publication, id: string): Promise<OwnItem> => {
  const item = await publication.kind.ownItems.loadItem(id, 'form')
  const isEditable = item && (item.state === 'e' || !hasEditScreens(publication))
  if (isEditable) return item
  // The page itself reports an item that has been deleted.
  if (item) persistent.flashMessage = 'moved'
  openItemScreen(publication, 'myarticle_afiche', { delayMs: 0 })
  return waitForNextScreen()
}
