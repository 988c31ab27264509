// Describes what users publish: ads, products and announcements. A `Publication` combines a kind of item with the place
// where these items are shown, and `screens.ts` turns it into screens. For example, job ads are shown in two places:
//
//   const advertiserPublication: Publication = { kind: jobAds, place: { homeScreen: 'HomeAplication_Anonnce_jobe_stage_p1', … } }
//   const professionalPublication: Publication = { kind: jobAds, place: { homeScreen: 'HomeAplication_p7', … } }
import type { TemplateResult } from 'lit-html'
import type { PublisherTab } from '../core/account/publisherMenu'
import type { Guard } from '../core/guards'
import type { PersistentKey } from '../core/storage/keys'
import type { ImageUrl } from '../core/ui'
import type { ItemVerbs } from '../core/wire/items'
import type { RightName } from '../core/wire/rightsLayouts'
import type { ScreenName } from '../core/wire/screenNames'
import type { ItemForm } from './itemForm'
import type { OwnItemLists, OwnItems } from './ownItems'
import type { PublicItems } from './publicItems'

export interface Publication {
  kind: ItemKind
  place: ItemPlace
}

export interface ItemKind {
  /** Identifies this kind of item in screen parameters. */
  code: string
  /** This stored value is "y" if the account has access to the section, and "n" while the section is suspended. */
  sectionKey?: PersistentKey
  /** Shown when there are no items. */
  picture?: ImageUrl
  uploadScript: string
  requests: ItemVerbs
  ownItems: OwnItems
  /** Left out if a single list, `ItemPlace.ownListScreen`, shows the items in all states. */
  ownItemLists?: OwnItemLists
  /** Left out for items without a public list. */
  publicItems?: PublicItems
  /** Loads the code of the form, which other screens don't need. Left out if the app can't change the text. */
  createForm?: () => Promise<ItemForm>
  /** The rules below a new item's photos. By default, the rules for ads. */
  remarks?: () => string
  /**
   * Returns a preview of a new item without photos, with a button for adding photos. Returns undefined once the user
   * has tapped this button, which also calls `onUsePhotosInstead`. Only defined if photos are optional.
   */
  previewWithoutPhotos?: (onUsePhotosInstead: () => void) => TemplateResult | undefined
}

/** A publication whose screens include a public list, lists of own items, and a form. */
export interface CompletePublication extends Publication {
  kind: ItemKind &
    Required<Pick<ItemKind, 'ownItemLists' | 'publicItems' | 'createForm'>> & { requests: Required<ItemVerbs> }
}

export interface ItemPlace {
  /** The section's first screen. The other screens redirect to it if no item is selected. */
  homeScreen: ScreenName
  /** The prefix for the names of all screens except `homeScreen` and `ownListScreen`. */
  screenPrefix: string
  /** Returns the tab bar, or undefined if this kind of account can't use the screens. */
  menu: (active: PublisherTab) => TemplateResult | undefined
  /** The lists that show a message while the section is suspended. The others open the sign-in screen instead. */
  suspensionMessageReplaces?: 'publicList' | 'ownLists'

  // ---- For the public list and the pages of public items ----

  /** The title of the list. By default, the section's name. */
  listTitle?: () => string
  /** The right that staff need to see the list. */
  requiredRight?: RightName
  /** Runs before all other guards of an item's page. */
  publicPageGuard?: Guard

  // ---- For the account's own items ----

  /** The screen that lists all of them, if there isn't a separate list for each state. */
  ownListScreen?: ScreenName
  /**
   * The buttons for the lists of these items. 'states' shows a button for each state, such as "Drafts". 'all' also shows
   * buttons for a new item and for the public list, for screens whose menu doesn't contain them.
   */
  navButtons?: 'states' | 'all'
  /** How many photos an item can have. By default, `maxPhotos`. */
  photoLimit?: () => number
  /** Whether tapping a notification can open an item. */
  opensFromNotifications?: boolean
}
