// What a kind of item defines for the lists and the page with which accounts manage their own items.
import type { TemplateResult } from 'lit-html'
import type { WriteOutcome } from '../core/wire/codec'
import type { ItemState } from '../core/wire/items'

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

type Row = { id: string }

/** These are methods, because TypeScript then also accepts specific types such as `OwnItems<OwnAd>`. */
export interface OwnItems<Item extends OwnItem = OwnItem> {
  /** `use` says what the item is for, because only the page needs to know whether the expiry date can be postponed. */
  loadItem(id: string, use: 'page' | 'form'): Promise<Item | undefined>
  /** Displayed above the item's state. */
  pageTitle?(item: Item): TemplateResult
  pageContent(item: Item, mayChange: boolean): TemplateResult
  postponeExpiry?(id: string): Promise<{ outcome: WriteOutcome }>
  /** By default, the labels for ads. */
  buttonLabels?(): { edit: string; delete: string }
}

/** The separate lists of drafts, items under review, and published items. */
export interface OwnItemLists {
  loadRows(state: ItemState): Promise<Row[]>
  card(row: Row): TemplateResult
}
