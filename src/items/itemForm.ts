import type { OwnItem } from './ownItems'

type FormValues = Record<string, unknown>

/** The form for an item's text. The screen is rendered again after each change. */
export interface ItemForm {
  /** Called before the form for a new item opens, for example to load the sections of the shop for a new product. */
  prepareNewItem?(): Promise<unknown>
  fill(item: OwnItem): void
  /** `showsErrors` is true once the user has tried to submit the form. */
  view(showsErrors: boolean): unknown
  /** True if the account currently can't add items. The form then lists the possible reasons. */
  isClosed?(): boolean
  /** If the user and a colleague have changed the same value, the user's version is saved. */
  values(): FormValues
  /** Converts the values for the requests that create or edit the item. Colleagues may have changed some of them. */
  toRequestValues(values: FormValues): FormValues
  /** Called before a new item is sent. */
  beforeCreate?(): void
}
