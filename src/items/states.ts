// The label, icon and colour of each state of an item, in the order that an item goes through them.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import type { IconName, Tone } from '../core/ui'
import { type ItemState, itemStates } from '../core/wire/items'

interface StateLabelsAndIcon {
  icon: IconName
  tone: Tone
  /** One word, such as "Draft". */
  label: string
  /** A few words, such as "Not yet published". */
  description: string
}

export const itemStateLabelsAndIcons = (): Record<ItemState, StateLabelsAndIcon> => ({
  e: { icon: 'pencil', tone: 'orange', label: Lang_txt[txt.draft], description: Lang_txt[txt.notYetPublished] },
  n: { icon: 'clock', tone: 'blue', label: Lang_txt[txt.waiting], description: Lang_txt[txt.underReview] },
  y: { icon: 'check-circle', tone: 'green', label: Lang_txt[txt.published], description: Lang_txt[txt.visibleToAll] },
})

/** Returns the item's state, or undefined if the item isn't loaded or has a state that the app doesn't know. */
export const validItemState = (item?: { state: string }): ItemState | undefined =>
  itemStates.find(state => state === item?.state)
