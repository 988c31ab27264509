// How the screens of a publication lead to each other: by the item's id behind the kind's word.
import { goUp, openFromHere } from '../core/back'
import { handedValues, requireHandOver, setHandOver } from '../core/handOver'
import { openScreen, untilNextScreen } from '../core/navigation'
import { type Guard, requireSectionAccess } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import type { ItemState } from '../core/wire/items'
import type { ScreenName } from '../core/wire/screenNames'
import type { OwnItem, Publication } from './publication'

/** What the name of a screen ends in says what it does. */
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

/** Where an item that is being changed is found once nothing says which one it was. */
export const ownListScreenName = (of: Publication) => of.place.list ?? screenNameOf(of, 'myarticle_e')

interface Way {
  /** The item to hand over, or "new". */
  id?: string
  /** The place of a picture, and the file that is there now. */
  slot?: [number, string]
  in?: 'content' | 'window'
  after?: number
}

export const handItem = ({ kind }: Publication, id: string, ...more: string[]) => setHandOver(kind.word, id, ...more)

export const openItemScreen = (
  of: Publication,
  suffix: ItemScreenSuffix,
  { id, slot, in: where = 'content', after = 400 }: Way = {},
) => {
  if (id !== undefined) handItem(of, id, ...(slot ?? []).map(String))
  openScreen(screenNameOf(of, suffix), { in: where, after })
}

/** Opens an own item from a list or a shelf. The way back leads there again, whichever it is. */
export const openOwnItem = (of: Publication, id: string) => {
  handItem(of, id)
  openFromHere(screenNameOf(of, 'myarticle_afiche'), { in: 'content', after: 400 })
}

export const openHome = ({ place }: Publication, after = 400) => openScreen(place.home, { in: 'content', after })

/** The item that was handed over; a picture that was just taken for it has left more behind the id. */
export const handedId = () => handedValues()[0] ?? ''

/** An item must have been handed over. Notifications and the platform's own ads lead to some screens too. */
export const requireItem =
  (of: Publication, ...more: ('NOTIFICATION' | 'ADS')[]): Guard =>
  name => {
    // Whoever comes with nothing at all may enter the home.
    if (!session.handOver) session.contentScreen = of.place.home
    return requireHandOver([of.kind.word, ...more], () => openHome(of, 100))(name)
  }

export const requireItemsEnabled = ({ kind }: Publication): Guard =>
  requireSectionAccess(() => !kind.switch || persistent[kind.switch] === 'y')

/** The item is gone: back to where the person came from. */
export const leaveItem = () => {
  session.handOver = ''
  goUp()
  return untilNextScreen()
}

/** An own item that is to be changed. Where a colleague has sent it on, or taken it away, its page tells that. */
export const loadForEdit = async (of: Publication, id: string): Promise<OwnItem> => {
  const { load, editors } = of.kind.own
  const item = await load(id, 'form')
  // What has no screens for its changes takes them on its page, however it stands.
  if (item && (item.state === 'e' || editors)) return item
  persistent.flashMessage = 'moved'
  openItemScreen(of, 'myarticle_afiche', { after: 0 })
  return untilNextScreen()
}
