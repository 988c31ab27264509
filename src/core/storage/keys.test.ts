import { expect, test } from 'vitest'
import { keyNameInStorage } from './keys'
import { persistentKeys } from './persistentKeys'
import { sessionKeys } from './sessionKeys'

test('each stored value has its own key in the browser’s storage', () => {
  for (const groups of [persistentKeys, sessionKeys]) {
    const keys = Object.values(groups).flatMap(group => Object.entries<string>(group))
    for (const [key, stored] of keys)
      expect([keyNameInStorage(key), keyNameInStorage(stored)]).toEqual([stored, stored])
    expect(new Set(keys.map(([, stored]) => stored)).size).toBe(keys.length)
  }
})
