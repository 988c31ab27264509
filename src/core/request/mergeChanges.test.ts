import { expect, test } from 'vitest'
import { mergeChanges } from './mergeChanges'

test.each([
  ['keeps a value that nobody changed', 'a', 'a', 'a', 'a'],
  ['keeps a colleague’s change', 'b', 'a', 'a', 'b'],
  ['saves the user’s change', 'a', 'a', 'c', 'c'],
  ['prefers the user’s change to a colleague’s', 'b', 'a', 'c', 'c'],
  ['prefers the user’s deletion of a value to a colleague’s change', 'b', 'a', '', ''],
  ['keeps the hours that a colleague has added to a closed half-day', '9:00', undefined, undefined, '9:00'],
  ['merges both users’ changes to a list', ['1', '3', '4'], ['1', '2', '3'], ['2', '3', '5'], ['3', '4', '5']],
  ['saves the user’s new order of a list', ['1', '2'], ['1', '2'], ['2', '1'], ['2', '1']],
  [
    'never mixes two users’ changes to the same object',
    { price: '2', off: '1' },
    { price: '1', off: '0' },
    { price: '3', off: '0' },
    { price: '3', off: '0' },
  ],
])('%s', (_, stored, loaded, edited, merged) => {
  const values = { stored: { value: stored }, loaded: { value: loaded }, edited: { value: edited } }
  expect(mergeChanges<{ value: unknown }>(values)).toEqual({ value: merged })
})
