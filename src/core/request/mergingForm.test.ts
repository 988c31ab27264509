// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { WriteOutcome } from '../wire/codec'
import { writes } from '../wire/verb'

/** Calls `getValues` before each attempt, and returns the response. */
const sendRequest = vi.hoisted(() => vi.fn())
vi.mock('./sendRequest', () => ({ sendRequest }))

import { createEditMerger, threeWayMerge } from './mergingForm'

const SAVE = writes('RD3', 'Test=SAVE', {})

test.each([
  ['keeps a value that nobody changed', 'a', 'a', 'a', 'a'],
  ['keeps a colleague’s change', 'b', 'a', 'a', 'b'],
  ['saves the user’s change', 'a', 'a', 'c', 'c'],
  ['prefers the user’s change to a colleague’s', 'b', 'a', 'c', 'c'],
  ['prefers the user’s deletion of a value to a colleague’s change', 'b', 'a', '', ''],
  ['merges both users’ changes to a list', ['1', '3', '4'], ['1', '2', '3'], ['2', '3', '5'], ['3', '4', '5']],
  ['saves the user’s new order of a list', ['1', '2'], ['1', '2'], ['2', '1'], ['2', '1']],
  [
    'never mixes two users’ changes to the same object',
    { price: '2', off: '1' },
    { price: '1', off: '0' },
    { price: '3', off: '0' },
    { price: '3', off: '0' },
  ],
])('%s', (_, current, before, after, merged) => {
  const values = { current: { value: current }, before: { value: before }, after: { value: after } }
  expect(threeWayMerge(values)).toEqual({ value: merged })
})

test('saves only what the user has changed since the last save', async () => {
  let stored = { name: 'a', phone: '1' }
  const formValues = { ...stored }
  const form = createEditMerger({ fetchStoredValues: async () => stored, getFormValues: () => formValues })
  form.setBaseline(stored)
  const save = async (outcome: WriteOutcome = 'on') => {
    let sent: typeof stored | 'alreadySaved' | undefined
    sendRequest.mockImplementation(async (_verb, getValues) => {
      sent = await getValues(false)
      if (sent !== 'alreadySaved' && outcome === 'on') stored = { ...sent } as typeof stored
      return { outcome }
    })
    await form.save(SAVE, merged => merged)
    return sent
  }
  expect(await save()).toBe('alreadySaved')
  formValues.name = 'b'
  stored = { name: 'a', phone: '2' }
  expect(await save('off')).toEqual({ name: 'b', phone: '2' })
  expect(await save()).toEqual({ name: 'b', phone: '2' })
  expect(formValues).toEqual({ name: 'b', phone: '2' })
  formValues.name = 'a'
  expect(await save()).toEqual({ name: 'a', phone: '2' })
  stored = { name: 'c', phone: '2' }
  formValues.phone = '3'
  expect(await save()).toEqual({ name: 'c', phone: '3' })
})

test.each([
  ['doesn’t save again if the first request arrived', { price: '2', phone: '1' }, 'alreadySaved'],
  ['accepts that the servers have stored a text with other white space', { price: '2 \n', phone: '1' }, 'alreadySaved'],
  [
    'saves again if the first request was lost, and keeps a colleague’s new phone number',
    { price: '1', phone: '2' },
    { price: '2', phone: '2' },
  ],
])('without a response, %s', async (_, storedLater, repeatedSave) => {
  let stored = { price: '1', phone: '1' }
  const formValues = { price: '2', phone: '1' }
  const form = createEditMerger({ fetchStoredValues: async () => stored, getFormValues: () => formValues })
  form.setBaseline({ price: '0', phone: '1' })
  sendRequest.mockImplementation(async (_verb, getValues) => {
    expect(await getValues(false)).toEqual(formValues)
    stored = storedLater
    expect(await getValues(true)).toEqual(repeatedSave)
    // What the user has typed in the meantime wins.
    formValues.price = '9'
    expect(await getValues(true)).toMatchObject({ price: '9' })
    return { outcome: 'on' }
  })
  await form.save(SAVE, merged => merged)
})
