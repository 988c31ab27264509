// What people publish: ads, products, announcements. A kind says what is published, a place where that is shown and who
// owns it there, and a publication joins the two. `screens.ts` turns it into screens.
import type { TemplateResult } from 'lit-html'
import type { AskOptions } from '../core/request/ask'
import type { mergingForm } from '../core/request/mergingForm'
import type { Guard } from '../core/screen'
import type { PersistentKey } from '../core/storage/keys'
import type { ImageUrl } from '../core/ui'
import type { Codec, WriteOutcome } from '../core/wire/codec'
import type { ItemState, ItemVerbs } from '../core/wire/items'
import type { RightName } from '../core/wire/rights'
import type { ScreenName } from '../core/wire/screenNames'

/** What is asked of everybody's items; the rest of the record is the kind's alone. */
export interface PublicItem {
  title: string
  phone: string
  whatsapp: string
}

/** What is asked of an own item. */
export interface OwnItem {
  state: string
  ownerAccount: string
  ownerUser: string
  /** The first picture, and those behind it by their place. */
  photo: string
  photos: string[]
  /** Its review sent it back. */
  refused?: boolean
  /** When it ends, and whether that can be moved now. */
  end?: string
  renewable?: boolean
}

/** A page of everybody's items. The first one also says what follows. */
export interface ItemsPage<Row> {
  rows: Row[]
  /** The person is kept out for now. */
  blocked?: boolean
  /** How many items the person has of each state. */
  counts?: Partial<Record<ItemState, string>>
  /** Both as they came, to be kept with the list. */
  option?: string
}

type Outcome = Promise<{ outcome: WriteOutcome }>

// biome-ignore lint/suspicious/noExplicitAny: only the kind itself knows its records
export interface Kind<Row = any, Item extends PublicItem = any, OwnRow = any, Own extends OwnItem = any> {
  /** The word by which screens hand an item to each other. */
  word: string
  /** It is "y" for accounts that have the section, and "n" while that is suspended. */
  switch?: PersistentKey
  /** The section's picture. */
  picture?: ImageUrl
  /** The upload script of its pictures. */
  script: string
  verbs: ItemVerbs

  /** Everybody's items, page by page, and the page of each. */
  all?: {
    /** The section's name. */
    title: () => string
    row: Codec<Row>
    request(offset: string, anchor: string, place: Placement): Promise<ItemsPage<Row>>
    /** The time that the next pages are asked for with. */
    anchor: (row: Row) => string
    card: (row: Row) => TemplateResult
    load: (id: string) => Promise<Item | undefined>
    body(item: Item, place: Placement): TemplateResult
    report: (id: string, reason: string) => Outcome
  }

  /** One's own items by state, and the page of each with what can be done about it. */
  own: {
    /** Without it they all stand in the one list above them. */
    list?: (state: ItemState) => Promise<OwnRow[]>
    card?: (row: OwnRow) => TemplateResult
    /** Only the page of an item needs to know whether its end can be moved. */
    load: (id: string, use: 'page' | 'form') => Promise<Own | undefined>
    /** Stands above the item's state. */
    head?: (item: Own) => TemplateResult
    /** Only some people may change it. */
    body: (item: Own, mayChange: boolean) => TemplateResult
    /** Moves the end of an item. */
    extend?: (id: string) => Outcome
    /** Stands in place of the ways to the screens that change its pictures and its words. */
    editors?: () => TemplateResult
    /** Its buttons, where they don't say the same as an ad's. */
    texts?: () => { change: string; remove: string }
  }

  /** Only the screens that write need it, so it can come when they ask. */
  form?: () => ItemForm<Own> | Promise<ItemForm<Own>>

  /** Stands below the pictures of a new item, where it isn't the same as an ad's. */
  notes?: () => string
  /** Stands in place of the pictures of a new item until the person wants some. */
  instead?: (wantPictures: () => void) => TemplateResult | undefined
}

// biome-ignore lint/suspicious/noExplicitAny: only the form itself knows what it holds
type Words = Record<string, any>
export type Save = ReturnType<typeof mergingForm<Words>>['save']

/** What a person fills in. The screen is drawn anew after each change. */
export interface ItemForm<Own> {
  /** What a new item needs before anybody can fill it in. */
  load?: () => Promise<unknown>
  /** Takes over what an item says now. */
  fill: (item: Own) => void
  /** Once somebody has tried to send it, each field says what is wrong with it. */
  view: (tried: boolean) => unknown
  /** True when nothing can be added for now; the view says why. */
  closed?: () => boolean
  /** What the form holds, as it is saved: each of it is changed as a whole. */
  values: () => Words
  add: (options: Pick<AskOptions, 'seenOn'>) => Promise<{ outcome: WriteOutcome; id: string }>
  edit: (id: string, save: Save) => Promise<WriteOutcome>
}

export interface Placement {
  /** Where everybody's items are shown. Whoever was handed no item is sent there. */
  home: ScreenName
  /** How the names of its other screens begin. */
  base: string
  /** Where one's own items stand when they have no list for each state. */
  list?: ScreenName
  /** The bar on top; undefined when the window was sent away. */
  menu: (active: 'all' | 'my' | 'add') => TemplateResult | undefined
  /**
   * The way around one's own items. A menu that leads to a new one and to everybody's leaves only their states, of which
   * what is published comes first.
   */
  around?: 'states' | 'all'
  /** Comes before any other test on the page of an item. */
  gate?: (of: Publication) => Guard
  /** The lists that say so when the section is suspended: everybody's, or one's own. */
  suspended?: 'all' | 'own'
}

export interface Publication<K extends Kind = Kind> {
  kind: K
  place: Placement
  /** Stands above everybody's items, in place of the section's name. */
  heading?: () => string
  /** What staff must be allowed to see everybody's items. */
  right?: RightName
  /** How many pictures an item can have; ten unless stated. */
  slots?: () => number
  /** False when no notification leads to an own item. */
  notified?: false
}
