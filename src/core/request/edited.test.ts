import { expect, test } from 'vitest'
import { edited, laidOn } from './edited'

test.each([
  ['nobody changed it', 'a', 'a', 'a', 'a'],
  ['a colleague did', 'b', 'a', 'a', 'b'],
  ['this person did', 'a', 'a', 'c', 'c'],
  ['both did', 'b', 'a', 'c', 'c'],
  ['this person emptied it', 'b', 'a', '', ''],
  ['words that both added and took away', ['1', '3', '4'], ['1', '2', '3'], ['2', '3', '5'], ['3', '4', '5']],
  ['words that this person put in order', ['1', '2'], ['1', '2'], ['2', '1'], ['2', '1']],
  [
    'what belongs together',
    { price: '2', off: '1' },
    { price: '1', off: '0' },
    { price: '3', off: '0' },
    { price: '3', off: '0' },
  ],
])('%s', (_, now, before, mine, saved) => {
  expect(laidOn({ of: now }, { of: before }, { of: mine })).toEqual({ of: saved })
})

test('what the servers hold already is not sent, and what was saved once is no change any more', async () => {
  let held = { name: 'a', phone: '1' }
  const form = edited(async () => held)
  form.begins(held)
  expect(await form.changes({ name: 'a', phone: '1' })).toBeUndefined()
  const mine = { name: 'b', phone: '1' }
  held = { name: 'a', phone: '2' }
  expect(await form.changes(mine)).toEqual({ name: 'b', phone: '2' })
  form.goesOn()
  held = { name: 'c', phone: '2' }
  expect(await form.changes({ name: 'b', phone: '3' })).toEqual({ name: 'c', phone: '3' })
})

test.each([
  ['arrived', { price: '2', phone: '1' }, undefined],
  ['arrived before a colleague set another price', { price: '3', phone: '1' }, undefined],
  ['got lost, and a colleague set another phone', { price: '1', phone: '2' }, { price: '2', phone: '2' }],
])('a save without an answer that %s', async (_, later, next) => {
  let held = { price: '1', phone: '1' }
  const form = edited(async () => held)
  form.begins({ price: '0', phone: '1' })
  const mine = { price: '2', phone: '1' }
  expect(await form.changes(mine)).toEqual(mine)
  held = later
  expect(await form.changes(mine, true)).toEqual(next)
  // What was typed meanwhile is this person's last word.
  expect(await form.changes({ ...mine, price: '9' }, true)).toMatchObject({ price: '9' })
})
