// How the screens of a publication lead to each other: by the item's id behind the kind's word.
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

export const screenNameOf = ({ place }: Publication, suffix: ItemScreenSuffix) => `${place.base}${suffix}` as ScreenName

/** The list where the user can check an edited item after a lost response, when the item's id is no longer known. */
export const ownListScreenName = (of: Publication) => of.place.list ?? screenNameOf(of, 'myarticle_e')

interface Way {
  /** The item to hand over, or "new". */
  id?: string
  /** The number of a photo slot, and the name of the file that is in it now. */
  slot?: [number, string]
  in?: 'content' | 'window'
  after?: number
}

export const handItem = ({ kind }: Publication, id: string, ...more: string[]) =>
  setScreenParams(kind.word, id, ...more)

export const openItemScreen = (
  of: Publication,
  suffix: ItemScreenSuffix,
  { id, slot, in: where = 'content', after = 400 }: Way = {},
) => {
  if (id !== undefined) handItem(of, id, ...(slot ?? []).map(String))
  openScreen(screenNameOf(of, suffix), { target: where, delayMs: after })
}

/** Opens one of the account's own items. Going back returns to the list that it was opened from. */
export const openOwnItem = (of: Publication, id: string) => {
  handItem(of, id)
  openWithReturn(screenNameOf(of, 'myarticle_afiche'), { target: 'content', delayMs: 400 })
}

export const openHome = ({ place }: Publication, after = 400) =>
  openScreen(place.home, { target: 'content', delayMs: after })

/** The id of the item that was handed over. More values follow the id after a photo was taken for the item. */
export const selectedItemId = () => readScreenParams()[0] ?? ''

/** Requires a handed-over item. Notifications and the platform's advertisements can open some screens too. */
export const requireItem =
  (of: Publication, ...more: ('NOTIFICATION' | 'ADS')[]): Guard =>
  name => {
    // Without any hand-over, record the home as the last screen, so that its guard lets the user in.
    if (!session.screenParams) session.contentScreen = of.place.home
    return requireScreenParams([of.kind.word, ...more], () => openHome(of, 100))(name)
  }

export const requireItemsEnabled = ({ kind }: Publication): Guard =>
  requireSectionAccess(() => !kind.switch || persistent[kind.switch] === 'y')

/** Forgets the handed-over item and goes back, for example after the item was deleted. */
export const leaveItem = () => {
  session.screenParams = ''
  leaveScreen()
  return waitForNextScreen()
}

/** Loads an item for editing. If a colleague has submitted or deleted it meanwhile, its page opens and says so. */
export const loadForEdit = async (of: Publication, id: string): Promise<OwnItem> => {
  const { load, editors } = of.kind.own
  const item = await load(id, 'form')
  // Kinds with `editors` have no edit screens: their items are edited on the item's page, in any state.
  if (item && (item.state === 'e' || editors)) return item
  // The page itself reports an item that has been deleted.
  if (item) persistent.flashMessage = 'moved'
  openItemScreen(of, 'myarticle_afiche', { after: 0 })
  return waitForNextScreen()
}
