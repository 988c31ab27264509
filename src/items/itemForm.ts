// The form for an item's text. For example, a form for ads can have these values:
//
//   { title: 'Microscope', description: 'Almost new', price: '900', city: '2' }
import type { OwnItem } from './ownItems'

export interface ItemForm<Item = OwnItem, Values = Record<string, unknown>> {
  /** Called after each change. `showsErrors` is true once the user has tried to submit the form. */
  view(showsErrors: boolean): unknown
  /** Shows the text of an existing item. */
  fill(item: Item): void
  values(): Values
  /** Converts the form's values, merged with those that colleagues have changed, to the values of a request. */
  toRequestValues(values: Values): Record<string, unknown>

  // ---- Only for new items ----

  /** Loads what the form needs, such as the sections of the shop for a new product. */
  prepareNewItem?(): Promise<unknown>
  /** True if the account currently can't add items. The form then lists the possible reasons. */
  isClosed?(): boolean
  /** Called before the item is sent. Stores what the next step needs for a preview of the item. */
  storePreview?(): void
}
