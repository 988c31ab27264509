// The states of an item in words and marks, in the order in which it goes through them.
import { Lang_txt } from '../core/langjs'
import type { IconName, Tone } from '../core/ui'
import type { ItemState } from '../core/wire/items'

interface Shown {
  icon: IconName
  tone: Tone
  /** In a word, and in a few. */
  label: string
  title: string
}

export const publicationStates = (): Record<ItemState, Shown> => ({
  e: { icon: 'pencil', tone: 'orange', label: Lang_txt[381], title: Lang_txt[94] },
  n: { icon: 'clock', tone: 'blue', label: Lang_txt[382], title: Lang_txt[95] },
  y: { icon: 'check-circle', tone: 'green', label: Lang_txt[383], title: Lang_txt[96] },
})
