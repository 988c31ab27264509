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

/** Functions with an item are methods, because TypeScript then also accepts those for specific items, such as ads. */
export interface ItemKind {
  /** Identifies this kind of item in screen parameters. */
  code: string
  /** Announcements have no section of their own. */
  sectionKey?: SectionKey
  /** Shown while the section is suspended. */
  picture?: ImageUrl
  uploadScript: string
  requests: ItemVerbs

  // ---- The lists of the account's own items. Left out for announcements, which have a single list. ----

  loadOwnList?(state: ItemState): Promise<{ id: string }[]>
  ownListCard?(row: { id: string }): TemplateResult

  // ---- The page of an own item ----

  /** The item's `renewable` is only reliable if `needsRenewable` is true. */
  loadOwnItem(id: string, options?: { needsRenewable?: boolean }): Promise<OwnItem | undefined>
  ownPageContent(item: OwnItem, mayChange: boolean): TemplateResult
  /** By default, the labels for ads. */
  ownPageButtonLabels?: () => { edit: string; delete: string }

  // ---- The form and the photos ----

  /**
   * Returns the form with the text of `item`, or an empty form for a new item. Left out if the app can't change the text.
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
  kind: Required<Pick<ItemKind, 'loadOwnList' | 'ownListCard' | 'createForm'>> &
    ItemKind & { requests: Required<Omit<ItemVerbs, 'renew'>> }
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

/** What the shared screens need to know about one of the account's own items. */
export interface OwnItem {
  id: string
  state: string
  ownerAccount: string
  ownerUser: string
  /** The first photo, or '' if there is none. Only needed if the photos are edited on a screen of their own. */
  photo?: string
  /** True if the user can now postpone the expiry date `end`. Only ads expire. */
  renewable?: boolean
  end?: string
}

export interface ItemForm<Values extends object = Record<string, string>> {
  /** Called after each change. */
  view(): unknown
  /** For example, `{ title: 'Microscope', description: 'Almost new', figure: '900', … }`. */
  values(): Values
  /** The title or, for job ads, the description. The user can only save it if it has at least `minLength` characters. */
  requiredText(): string
  minLength: number
  /** If the user has changed one of these values, all of them replace a colleague's, like a price with its discount. */
  dependentValues?: (keyof Values)[]

  // ---- Only for new items ----

  /** True if the account currently can't add items. The form then lists the possible reasons. */
  isClosed?: boolean
  /** Called before the item is sent. Stores what the next step needs for a preview of the item. */
  storePreview?(): void
}
