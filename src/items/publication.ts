// Defines what users publish: ads, products and announcements. `ItemKind` describes a kind of item, for example job ads.
// `ItemPlace` describes the screens that show the items, for example those of advertisers. A `Publication` combines the
// two, and `screens.ts` turns it into screens.
import type { TemplateResult } from 'lit-html'
import type { PublisherTab } from '../core/publisherMenu'
import type { Guard } from '../core/screen'
import type { PersistentKey } from '../core/storage/keys'
import type { ImageUrl } from '../core/ui'
import type { Codec, WriteOutcome } from '../core/wire/codec'
import type { ItemState, ItemVerbs } from '../core/wire/items'
import type { RightName } from '../core/wire/rightsLayouts'
import type { ScreenName } from '../core/wire/screenNames'

/** The fields of a public item that the shared screens use. */
export interface PublicItem {
  title: string
  phone: string
  whatsapp: string
}

/** The fields of an account's own item that the shared screens use. */
export interface OwnItem {
  state: string
  ownerAccount: string
  ownerUser: string
  /** The first photo. */
  photo: string
  /** The other photos, with '' for each empty slot. */
  photos: string[]
  /** True if the platform has refused to publish the item, which is then a draft again. */
  refused?: boolean
  /** The expiry date. */
  end?: string
  /** True if the expiry date can be postponed now. */
  renewable?: boolean
}

/** One page of the public list. The optional fields are only read from the first page. */
export interface ItemsPage<Row> {
  rows: Row[]
  /** True while the section is blocked for everybody, or only for this user. */
  isBlocked?: boolean
  /** The number of items that the user can change, for each state. */
  counts?: Partial<Record<ItemState, string>>
  /** `isBlocked` and `counts` as the server sent them, to be cached with the list. */
  option?: string
}

type WriteResponse = Promise<{ outcome: WriteOutcome }>

// biome-ignore lint/suspicious/noExplicitAny: only the kind itself knows its records
export interface ItemKind<Row = any, Item extends PublicItem = any, OwnRow = any, Own extends OwnItem = any> {
  /** Identifies this kind of item in screen parameters. */
  code: string
  /**
   * The key of the section's state on the phone: "y" if the account has access to the section, and "n" while the
   * section is suspended.
   */
  sectionKey?: PersistentKey
  /** Shown when there are no items. */
  picture?: ImageUrl
  uploadScript: string
  verbs: ItemVerbs

  /** The public list and the page of each item. Left out for items that have no such screens. */
  publicItems?: {
    /** The section's name. */
    title: () => string
    rowCodec: Codec<Row>
    requestPage(offset: string, anchor: string, place: ItemPlace): Promise<ItemsPage<Row>>
    /**
     * Returns the row's time. Requests for further pages contain the time of the first row, so that newer items don't
     * shift the pages.
     */
    anchor: (row: Row) => string
    card: (row: Row) => TemplateResult
    loadItem: (id: string) => Promise<Item | undefined>
    pageContent(item: Item, place: ItemPlace): TemplateResult
    report: (id: string, reason: string) => WriteResponse
  }

  /** The lists and the page with which the account manages its own items. */
  ownItems: {
    /** Loads the items in one state. Omitted if a single list, `ItemPlace.ownListScreen`, shows all of them. */
    loadList?: (state: ItemState) => Promise<OwnRow[]>
    card?: (row: OwnRow) => TemplateResult
    /**
     * `use` says what the item is for, because only the page needs to know whether the expiry date can be postponed.
     */
    loadItem: (id: string, use: 'page' | 'form') => Promise<Own | undefined>
    /** Displayed above the item's state. */
    pageTitle?: (item: Own) => TemplateResult
    pageContent: (item: Own, mayChange: boolean) => TemplateResult
    postponeExpiry?: (id: string) => WriteResponse
    /** By default, the labels for ads. */
    buttonLabels?: () => { edit: string; delete: string }
  }

  /** True if the app can't change the text. The photos can then be changed on the item's page, in any state. */
  hasFixedText?: true
  /** Loads the code of the form, which other screens don't need. */
  createForm?: () => Promise<ItemForm<Own>>

  /** The rules below a new item's photos. By default, the rules for ads. */
  remarks?: () => string
  /**
   * Returns a preview of a new item without photos, with a button for adding photos. Returns undefined once the user
   * has tapped this button, which also calls `onUsePhotosInstead`. Only defined if photos are optional.
   */
  previewWithoutPhotos?: (onUsePhotosInstead: () => void) => TemplateResult | undefined
}

// biome-ignore lint/suspicious/noExplicitAny: only the form itself knows its values
type FormValues = Record<string, any>

/** The form for an item's text. The screen is re-rendered after each change. */
export interface ItemForm<Own> {
  /** Called before the form for a new item opens, for example to load the sections of the shop for a new product. */
  prepareNewItem?: () => Promise<unknown>
  fill: (item: Own) => void
  /** `showsErrors` is true once the user has tried to submit the form. */
  view: (showsErrors: boolean) => unknown
  /** True if the account currently can't add items. The form then lists the possible reasons. */
  isClosed?: () => boolean
  /** If the user and a colleague have changed the same value, the user's version is saved. */
  values: () => FormValues
  /** Converts the values for the requests `create` and `editText`. Colleagues may have changed some. */
  toRequestValues(values: FormValues): FormValues
  /** Called before a new item is sent. */
  beforeCreate?: () => void
}

export interface ItemPlace {
  /** The section's first screen. The other screens redirect to it if no item is selected. */
  homeScreen: ScreenName
  /** The prefix for the names of all screens except `homeScreen` and `ownListScreen`. */
  screenPrefix: string
  /** The screen that lists all of the account's own items, if there isn't a separate list for each state. */
  ownListScreen?: ScreenName
  /** Returns the tab bar. If the account has no such bar, opens another screen and returns undefined. */
  menu: (active: PublisherTab) => TemplateResult | undefined
  /**
   * The buttons for the lists of the account's own items. 'states' shows a button for each state, such as "Drafts".
   * 'all' also shows buttons for a new item and for the public list, for screens whose menu doesn't contain them.
   */
  navButtons?: 'states' | 'all'
  /** The title of the public list. By default, the section's name. */
  listTitle?: () => string
  /** The right that staff need to see the public list. */
  requiredRight?: RightName
  /** Runs before all other guards of an item's public page. */
  publicPageGuard?: Guard
  /** How many photos an item can have. By default, `maxPhotos`. */
  photoLimit?: () => number
  /** False if tapping a notification can't open the account's own items. */
  opensFromNotifications?: false
  /** Which lists are replaced by a message while the section is suspended. */
  suspensionMessageReplaces?: 'publicList' | 'ownLists'
}

export interface Publication {
  kind: ItemKind
  place: ItemPlace
}
