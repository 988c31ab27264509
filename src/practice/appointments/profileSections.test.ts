// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { PracticeProfile } from '../../core/wire/practiceProfile'
import { placeItemsAsTyped } from './profileSections'

test.each([
  { request: 'to remove one never arrived', before: 'ABC-', sent: 'BC--', stored: 'ABC-', placed: 'ABC-' },
  { request: 'to remove one was carried out', before: 'ABC-', sent: 'BC--', stored: 'BC--', placed: 'BC--' },
  {
    request: 'to add one below an empty field was carried out',
    before: 'A---',
    sent: 'A-B-',
    stored: 'AB--',
    placed: 'A-B-',
  },
])(
  'puts diplomas into the fields where the user left them if the request $request',
  ({ before, sent, stored, placed }) => {
    const toItems = (letters: string) => [...letters].map(letter => letter.replace('-', ''))
    const [itemsBefore, sentItems] = [toItems(before), toItems(sent)]
    const changes = sentItems.flatMap((item, index) =>
      item === itemsBefore[index]
        ? []
        : [[`val_imput_Diplomeformation_${index}`, { before: itemsBefore[index], now: item, sent: item }]],
    )
    const profile = { care: [], diplomas: toItems(stored) } as unknown as PracticeProfile
    placeItemsAsTyped(profile, Object.fromEntries(changes))
    expect(profile.diplomas).toEqual(toItems(placed))
  },
)
