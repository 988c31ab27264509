import { expect, test } from 'vitest'
import type { WriteOutcome } from '../wire/codec'
import { mergingForm, threeWayMerge } from './mergingForm'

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
  expect(threeWayMerge({ of: now }, { of: before }, { of: mine })).toEqual({ of: saved })
})

test('after a save a form holds what was saved, a colleague’s part included, and begins from there', async () => {
  let stored = { name: 'a', phone: '1' }
  const mine = { ...stored }
  const form = mergingForm({ read: async () => stored, mine: () => mine })
  form.setBaseline(stored)
  const save = async (outcome: WriteOutcome = 'on') => {
    let sent: typeof stored | undefined
    await form.save(
      next => next,
      async values => {
        sent = await values(false)
        if (sent && outcome === 'on') stored = { ...sent }
        return { outcome }
      },
    )
    return sent
  }
  expect(await save()).toBeUndefined()
  mine.name = 'b'
  stored = { name: 'a', phone: '2' }
  expect(await save('off')).toEqual({ name: 'b', phone: '2' })
  expect(await save()).toEqual({ name: 'b', phone: '2' })
  expect(mine).toEqual({ name: 'b', phone: '2' })
  mine.name = 'a'
  expect(await save()).toEqual({ name: 'a', phone: '2' })
  stored = { name: 'c', phone: '2' }
  mine.phone = '3'
  expect(await save()).toEqual({ name: 'c', phone: '3' })
})

test.each([
  ['arrived', { price: '2', phone: '1' }, undefined],
  ['arrived before a colleague set another price', { price: '3', phone: '1' }, undefined],
  ['got lost, and a colleague set another phone', { price: '1', phone: '2' }, { price: '2', phone: '2' }],
])('a save without an answer that %s', async (_, later, next) => {
  let stored = { price: '1', phone: '1' }
  const mine = { price: '2', phone: '1' }
  const form = mergingForm({ read: async () => stored, mine: () => mine })
  form.setBaseline({ price: '0', phone: '1' })
  const send = async (values: (again: boolean) => Promise<unknown>) => {
    expect(await values(false)).toEqual(mine)
    stored = later
    expect(await values(true)).toEqual(next)
    // What was typed meanwhile is this person's last word.
    mine.price = '9'
    expect(await values(true)).toMatchObject({ price: '9' })
    return { outcome: 'on' as const }
  }
  await form.save(next => next, send)
})
