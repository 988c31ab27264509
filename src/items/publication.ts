// What users publish: ads, products and announcements. A kind describes what is published. A place describes where that
// is shown and who owns it there. A publication combines the two, and `screens.ts` turns it into screens.
import type { TemplateResult } from 'lit-html'
import type { PublisherTab } from '../core/menus'
import type { AskOptions } from '../core/request/ask'
import type { mergingForm } from '../core/request/mergingForm'
import type { Guard } from '../core/screen'
import type { PersistentKey } from '../core/storage/keys'
import type { ImageUrl } from '../core/ui'
import type { Codec, WriteOutcome } from '../core/wire/codec'
import type { ItemState, ItemVerbs } from '../core/wire/items'
import type { RightName } from '../core/wire/rights'
import type { ScreenName } from '../core/wire/screenNames'

/** The fields of a public item that the shared screens use. Only the item's kind uses the rest of the record. */
export interface PublicItem {
  title: string
  phone: string
  whatsapp: string
}

/** The fields of the account's own items that the shared screens use. */
export interface OwnItem {
  state: string
  ownerAccount: string
  ownerUser: string
  /** The first photo. `photoGallery` holds the others, with '' for each empty slot. */
  photo: string
  photos: string[]
  /** True when the review rejected the item. */
  refused?: boolean
  /** The item's expiry date, and whether it can be postponed now. */
  end?: string
  renewable?: boolean
}

/** One page of the public list. The optional fields are only read from the first page. */
export interface ItemsPage<Row> {
  rows: Row[]
  /** True while the user is blocked from the section. */
  blocked?: boolean
  /** How many items the user has in each state. */
  counts?: Partial<Record<ItemState, string>>
  /** `blocked` and `counts` as the server sent them, to be cached with the list. */
  option?: string
}

type Outcome = Promise<{ outcome: WriteOutcome }>

// biome-ignore lint/suspicious/noExplicitAny: only the kind itself knows its records
export interface Kind<Row = any, Item extends PublicItem = any, OwnRow = any, Own extends OwnItem = any> {
  /** The word in front of the item's id when one screen hands an item over to another. */
  word: string
  /** The key of a stored value: "y" if the account has the section, "n" while the section is suspended. */
  switch?: PersistentKey
  /** The section's picture. */
  picture?: ImageUrl
  /** The name of the server script that photos are uploaded to. */
  script: string
  verbs: ItemVerbs

  /** The public list of items, and the public page of each. */
  all?: {
    /** The section's name. */
    title: () => string
    row: Codec<Row>
    request(offset: string, anchor: string, place: Placement): Promise<ItemsPage<Row>>
    /** Returns the row's time. Requests for further pages send the time of the first row. */
    anchor: (row: Row) => string
    card: (row: Row) => TemplateResult
    load: (id: string) => Promise<Item | undefined>
    body(item: Item, place: Placement): TemplateResult
    report: (id: string, reason: string) => Outcome
  }

  /** The account's own items by state, and the page of each with its actions. */
  own: {
    /** Loads the items in one state. Omitted when a single list, `Placement.list`, shows all of them. */
    list?: (state: ItemState) => Promise<OwnRow[]>
    card?: (row: OwnRow) => TemplateResult
    /** Loads an item. Only its page (`use` is 'page') asks whether the expiry date can be postponed. */
    load: (id: string, use: 'page' | 'form') => Promise<Own | undefined>
    /** Shown above the item's state. */
    head?: (item: Own) => TemplateResult
    /** `mayChange` is true for users who may change the item. */
    body: (item: Own, mayChange: boolean) => TemplateResult
    /** Postpones the item's expiry date. */
    extend?: (id: string) => Outcome
    /** Shown instead of the buttons that open the photo editor and the text editor. */
    editors?: () => TemplateResult
    /** The labels of the edit and delete buttons; those of ads by default. */
    texts?: () => { change: string; remove: string }
  }

  /** May be loaded lazily, because only the screens that create or edit an item need it. */
  form?: () => ItemForm<Own> | Promise<ItemForm<Own>>

  /** The remarks below a new item's photos; those of ads by default. */
  notes?: () => string
  /** Shown instead of a new item's photo slots until the user asks for photos. */
  instead?: (wantPictures: () => void) => TemplateResult | undefined
}

// biome-ignore lint/suspicious/noExplicitAny: only the form itself knows what it holds
type Words = Record<string, any>
export type Save = ReturnType<typeof mergingForm<Words>>['save']

/** The form for an item's text. The screen is re-rendered after each change. */
export interface ItemForm<Own> {
  /** Loads what the form needs for a new item. */
  load?: () => Promise<unknown>
  /** Fills the form with the item's current values. */
  fill: (item: Own) => void
  /** `tried` is true once the user has tried to submit the form: from then on, invalid fields show their errors. */
  view: (tried: boolean) => unknown
  /** True when nothing can be added for now; the view says why. */
  closed?: () => boolean
  /** The values to save. When colleagues edit the same item, each value is merged as a whole. */
  values: () => Words
  add: (options: Pick<AskOptions, 'screenToCheck'>) => Promise<{ outcome: WriteOutcome; id: string }>
  edit: (id: string, save: Save) => Promise<WriteOutcome>
}

export interface Placement {
  /** The section's first screen. The other screens redirect there when no item was handed over. */
  home: ScreenName
  /** The prefix of the other screens' names. */
  base: string
  /** The single list of all the account's own items, for kinds that have no list per state. */
  list?: ScreenName
  /** The tab bar at the top; undefined after a redirect, because the account has no such bar. */
  menu: (active: PublisherTab) => TemplateResult | undefined
  /**
   * The navigation between the account's own items. 'all' has buttons for each state, a new item and the public list.
   * 'states' only has the states, published items first, because these places have the other buttons elsewhere.
   */
  around?: 'states' | 'all'
  /** Runs before all other guards of an item's public page. */
  gate?: (of: Publication) => Guard
  /** The lists that show a message while the section is suspended: the public one, or the account's own. */
  suspended?: 'all' | 'own'
}

export interface Publication<K extends Kind = Kind> {
  kind: K
  place: Placement
  /** The title of the public list; the section's name by default. */
  heading?: () => string
  /** The right that staff need to see the public list. */
  right?: RightName
  /** How many pictures an item can have; ten unless stated. */
  slots?: () => number
  /** False when no notification leads to the account's own items. */
  notified?: false
}
