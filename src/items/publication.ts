// Describes what users publish: ads, products and announcements. A `Publication` combines a kind of item with the place
// where accounts manage these items, and `screens.ts` turns it into screens. For example, job ads have two places:
//
//   const advertiserPublication: Publication = { kind: jobAds, place: { homeScreen: 'HomeAplication_Anonnce_jobe_stage_p1', … } }
//   const professionalPublication: Publication = { kind: jobAds, place: { homeScreen: 'HomeAplication_p7', … } }
import type { TemplateResult } from 'lit-html'
import type { SectionKey } from '../core/storage/keys'
import type { ImageUrl } from '../core/ui'
import type { ItemState, ItemVerbs } from '../core/wire/items'
import type { ScreenName } from '../core/wire/screenNames'
import type { PublisherTab } from './publisherMenu'

export interface Publication {
  kind: ItemKind
  place: ItemPlace
}

export interface ItemKind {
  /** Identifies this kind of item in screen parameters. */
  code: string
  /** Announcements have no section of their own. */
  sectionKey?: SectionKey
  /** Shown while the section is suspended. */
  picture?: ImageUrl
  uploadScript: string
  requests: ItemVerbs
  ownItems: OwnItems
  /** Left out for announcements, which have a single list. */
  ownItemLists?: OwnItemLists
  /**
   * Returns the form with the text of `item`, or an empty form for a new item. Left out if the app can't change the text. This is
   * a method for the same reason as those of `OwnItems`.
   */
  createForm?(item?: OwnItem): ItemForm | Promise<ItemForm>
  /** The servers' setting for how long new and renewed items are displayed. Only ads have it. */
  lifetime?: () => string
  /** The rules below a new item's photos. By default, the rules for ads. */
  remarks?: () => string
  /**
   * Shows how a new item will look if the user adds no photos, with a button for adding photos. Returns undefined once the user
   * has tapped this button. By default, the screen shows empty slots for photos, and photos are optional then, too.
   */
  previewWithoutPhotos?: () => TemplateResult | undefined
}

/** A publication whose screens include lists of own items, and a form. */
export interface CompletePublication extends Publication {
  kind: ItemKind & Required<Pick<ItemKind, 'ownItemLists' | 'createForm'>> & { requests: Required<ItemVerbs> }
}

export interface ItemPlace {
  /** The section's first screen. The other screens redirect to it if no item is selected. */
  homeScreen: ScreenName
  /** The prefix for the names of all screens except `homeScreen`. */
  screenPrefix: string
  /** Returns the tab bar, or undefined if this kind of account can't use the screens. */
  menu: (active: PublisherTab) => TemplateResult | undefined
  /** Whether the lists show a message while the section is suspended. By default, they open the sign-in screen instead. */
  saysIfSuspended?: boolean
  /**
   * The buttons for the lists of these items. 'states' shows a button for each state, such as "Drafts". 'all' also shows
   * buttons for a new item and for the public list, for screens whose menu doesn't contain them.
   */
  navButtons?: 'states' | 'all'
  /** How many photos an item can have. By default, `maxPhotos`. */
  photoLimit?: () => number
}

// ---- The lists and the page with which accounts manage their own items ----

/** The fields of an account's own item that the shared screens use. */
export interface OwnItem {
  state: string
  ownerAccount: string
  ownerUser: string
  /** The first photo, or '' if there is none. Only needed if the photos are edited on a screen of their own. */
  photo?: string
  /** The expiry date. */
  end?: string
  /** True if the user can now postpone the expiry date. */
  renewable?: boolean
}

/** These are methods, because TypeScript then also accepts specific types such as `OwnItems<OwnAd>`. */
export interface OwnItems<Item extends OwnItem = OwnItem> {
  /** The item's `renewable` is only reliable if `needsRenewable` is true. */
  loadItem(id: string, options?: { needsRenewable?: boolean }): Promise<Item | undefined>
  pageContent(item: Item, mayChange: boolean): TemplateResult
  /** By default, the labels for ads. */
  buttonLabels?(): { edit: string; delete: string }
}

/** The separate lists of drafts, items under review, and published items. */
interface OwnItemLists<Row extends { id: string } = { id: string }> {
  loadRows(state: ItemState): Promise<Row[]>
  card(row: Row): TemplateResult
}

// ---- The form for an item's text ----

export interface ItemForm<Values extends object = Record<string, string>> {
  /** Called after each change. */
  view(): unknown
  /** For example, `{ title: 'Microscope', description: 'Almost new', figure: '900', … }`. */
  values(): Values
  /** The title or, for job ads, the description. The user can only save it if it has at least `minLength` characters. */
  requiredText(): string
  minLength: number

  // ---- Only for new items ----

  /** True if the account currently can't add items. The form then lists the possible reasons. */
  isClosed?: boolean
  /** Called before the item is sent. Stores what the next step needs for a preview of the item. */
  storePreview?(): void
}
