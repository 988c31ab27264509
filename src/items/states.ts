// The label, icon and colour of each state of an item, in the order that an item goes through them.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { type ItemState, itemStates } from '../core/wire/items'

/** Each label is one word, such as "Draft", and each description a few words, such as "Not yet published". */
export const itemStateLabelsAndIcons = () =>
  ({
    e: { icon: 'pencil', tone: 'orange', label: Lang_txt[txt.draft], description: Lang_txt[txt.notYetPublished] },
    n: { icon: 'clock', tone: 'blue', label: Lang_txt[txt.waiting], description: Lang_txt[txt.underReview] },
    y: { icon: 'check-circle', tone: 'green', label: Lang_txt[txt.published], description: Lang_txt[txt.visibleToAll] },
  }) as const satisfies Record<ItemState, unknown>

/** Returns the item's state, or undefined if the item isn't loaded or has a state that the app doesn't know. */
export const validItemState = (item?: { state: string }): ItemState | undefined =>
  itemStates.find(state => state === item?.state)
