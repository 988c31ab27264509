// What a kind of item defines for its public list and for the page of each item.
import type { TemplateResult } from 'lit-html'
import type { Codec, WriteOutcome } from '../core/wire/codec'
import type { ItemState } from '../core/wire/items'
import type { ItemPlace } from './publication'

type ListRow = { id: string }

/** The fields of a public item that the shared screens use. */
export interface PublicItem {
  title: string
  phone: string
  whatsapp: string
}

/** One page of the list. The optional fields are only read from the first page. */
export interface ItemsPage {
  rows: ListRow[]
  /** True while the section is blocked for everybody, or only for this user. */
  isBlocked?: boolean
  /** The number of items that the user can change, for each state. */
  counts?: Partial<Record<ItemState, string>>
  /** `isBlocked` and `counts` as the server sent them, to be cached with the list. */
  option?: string
}

/** These are methods, because TypeScript then also accepts specific types such as `PublicItems<AdRow, Ad>`. */
export interface PublicItems<Row extends ListRow = ListRow, Item extends PublicItem = PublicItem> {
  /** The section's name. */
  title(): string
  rowCodec: Codec<Row>
  requestPage(offset: string, anchor: string, place: ItemPlace): Promise<ItemsPage>
  /** Returns the row's time. Later requests contain that of the first row, so that new items don't shift the pages. */
  anchor(row: Row): string
  card(row: Row): TemplateResult
  loadItem(id: string): Promise<Item | undefined>
  pageContent(item: Item, place: ItemPlace): TemplateResult
  report(id: string, reason: string): Promise<{ outcome: WriteOutcome }>
}
