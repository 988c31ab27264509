// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { cacheList, clearListCache, readCachedList } from './listCache'

test('never returns the cached rows of one list for another list', () => {
  cacheList('HomeAplication_p4', 'rows')
  expect(readCachedList('HomeAplication_p4')).toBe('rows')
  expect(readCachedList('HomeAplication_p7')).toBe('')
  clearListCache()
  expect(readCachedList('HomeAplication_p4')).toBe('')
})
