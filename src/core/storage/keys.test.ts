import { expect, test } from 'vitest'
import { keyNameInStorage } from './keys'
import { persistentKeys } from './persistentKeys'
import { sessionKeys } from './sessionKeys'

test('each stored value has its own key in the browser’s storage', () => {
  for (const groups of [persistentKeys, sessionKeys]) {
    const keys = Object.values(groups).flatMap(group => Object.entries<string | readonly string[]>(group))
    const names = keys.map(([key, declaration]) => [key, [declaration].flat()[0]] as [string, string])
    for (const [key, stored] of names)
      expect([keyNameInStorage(key), keyNameInStorage(stored)]).toEqual([stored, stored])
    expect(new Set(names.map(([, stored]) => stored)).size).toBe(names.length)
  }
})
