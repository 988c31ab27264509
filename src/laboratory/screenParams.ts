// What the laboratory's screens leave for each other: whose menu is being worked on, and which class or product.

import { openScreen } from '../core/navigation'
import type { Guard } from '../core/screen'
import { setCurrentItemKey } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { type Codec, type Decoded, record, text, yesNo } from '../core/wire/codec'
import { practiceKindLabels } from '../core/wire/laboratoryMenus'
import { isPractice, type PracticeKind } from '../core/wire/professions'

/** The choice lasts for the session. */
export const chosenClientKind = (): PracticeKind => {
  const [kind = ''] = session.chosenMenu.split('@')
  return isPractice(kind) ? kind : 'chirurgien_dentiste'
}

export const setChosenClientKind = (kind: PracticeKind) => {
  session.chosenMenu = `${kind}@${practiceKindLabels[kind]}`
}

export const classToFillCodec = record('<@>', 'id', 'name')
export type ClassToFill = Decoded<typeof classToFillCodec>

export const pickedProductCodec = record('<@>', {
  className: text,
  id: text,
  name: text,
  price: text,
  discount: text,
  shown: yesNo,
  description: text,
})
export type PickedProduct = Decoded<typeof pickedProductCodec>

/** Takes what was handed over; a value of another form opens the menu instead. */
export const requireLaboratoryParams =
  <T>(codec: Codec<T>, fields: number, take: (value: T) => void): Guard =>
  () => {
    const { screenParams: value } = session
    if (value.split('<@>').length !== fields) {
      openScreen('HomeAplication_laboratoire_dentaire_p1', { target: 'content', delayMs: 100 })
      return false
    }
    setCurrentItemKey(value)
    take(codec.read(value))
    return true
  }
