// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { writes } from '../wire/verb'

/** Calls `getValues` before each attempt, and returns the response. */
const sendRequest = vi.hoisted(() => vi.fn())
vi.mock('./sendRequest', () => ({ sendRequest }))

import { mergeAndSave, threeWayMerge } from './mergeAndSave'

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

test.each([
  ['saves only what the user has changed', { name: 'b' }, { name: 'a', phone: '2' }, { name: 'b', phone: '2' }],
  ['saves nothing if the user has changed nothing', {}, { name: 'a', phone: '2' }, 'alreadySaved'],
  ['saves nothing if a colleague has made the same change', { name: 'b' }, { name: 'b', phone: '1' }, 'alreadySaved'],
])('%s', async (_, change, stored, expected) => {
  const loadedValues = { name: 'a', phone: '1' }
  let sent: unknown
  sendRequest.mockImplementation(async (_verb, getValues) => {
    sent = await getValues(false)
    return { outcome: 'on' }
  })
  const { mergedValues } = await mergeAndSave(SAVE, {
    loadedValues,
    getEditedValues: () => ({ ...loadedValues, ...change }),
    fetchStoredValues: async () => stored,
    toRequestValues: merged => merged,
  })
  expect(sent).toEqual(expected)
  expect(mergedValues).toEqual({ ...stored, ...change })
})

test.each([
  ['doesn’t save again if the first request arrived', { price: '2', phone: '1' }, 'alreadySaved'],
  ['accepts that the servers have stored a text with other white space', { price: '2 \n', phone: '1' }, 'alreadySaved'],
  [
    'saves again if the first request was lost, and keeps a colleague’s new phone number',
    { price: '1', phone: '2' },
    { price: '2', phone: '2' },
  ],
  [
    'keeps the hours that a colleague has added to a closed half-day',
    { price: '1', phone: '1', hours: '9:00' },
    { price: '2', phone: '1', hours: '9:00' },
  ],
])('without a response, %s', async (_, storedLater, repeatedSave) => {
  let stored = { price: '1', phone: '1', hours: undefined as string | undefined }
  const editedValues = { ...stored, price: '2' }
  sendRequest.mockImplementation(async (_verb, getValues) => {
    expect(await getValues(false)).toEqual(editedValues)
    stored = { ...stored, ...storedLater }
    expect(await getValues(true)).toEqual(repeatedSave)
    // What the user has typed in the meantime wins.
    editedValues.price = '9'
    expect(await getValues(true)).toMatchObject({ price: '9' })
    return { outcome: 'on' }
  })
  await mergeAndSave(SAVE, {
    loadedValues: { ...stored, price: '0' },
    getEditedValues: () => editedValues,
    fetchStoredValues: async () => stored,
    toRequestValues: merged => merged,
  })
})
