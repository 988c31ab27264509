// What the laboratory's screens leave for each other: whose menu is being worked on, and which class or product.
import { takeInHand } from '../core/handOver'
import { openScreen } from '../core/navigation'
import type { Check } from '../core/screen'
import { session } from '../core/storage/stores'
import { clientLabels } from '../core/wire/laboratoryMenus'
import { type Notation, record, text, type Value, yes } from '../core/wire/notation'
import { isPractice, type PracticeKind } from '../core/wire/professions'

/** The choice lasts for the session. */
export const chosenClient = (): PracticeKind => {
  const [kind = ''] = session.PAGE_AUTOLODING.split('@')
  return isPractice(kind) ? kind : 'chirurgien_dentiste'
}

export const chooseClient = (kind: PracticeKind) => {
  session.PAGE_AUTOLODING = `${kind}@${clientLabels[kind]}`
}

export const classToFill = record('<@>', 'id', 'name')
export type ClassToFill = Value<typeof classToFill>

export const pickedProduct = record('<@>', {
  className: text,
  id: text,
  name: text,
  price: text,
  discount: text,
  shown: yes,
  description: text,
})
export type PickedProduct = Value<typeof pickedProduct>

/** Takes what was handed over; a value of another notation opens the menu instead. */
export const handedOver =
  <T>(notation: Notation<T>, fields: number, take: (value: T) => void): Check =>
  () => {
    const { PAGE_TempValue: value } = session
    if (value.split('<@>').length !== fields) {
      openScreen('HomeAplication_laboratoire_dentaire_p1', { in: 'content', after: 100 })
      return false
    }
    takeInHand(value)
    take(notation.read(value))
    return true
  }
