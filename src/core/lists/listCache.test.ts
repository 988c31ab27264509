// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { cacheList, clearListCache, readCachedList } from './listCache'

test('a list reads only what it kept itself', () => {
  cacheList('HomeAplication_p4', 'rows', '3')
  expect(readCachedList('HomeAplication_p4')).toEqual({ rows: 'rows', option: '3' })
  expect(readCachedList('HomeAplication_p7').rows).toBe('')
  clearListCache()
  expect(readCachedList('HomeAplication_p4').rows).toBe('')
})

test('a list that somebody comes back to much later, or by another clock, is asked for anew', () => {
  vi.useFakeTimers()
  cacheList('HomeAplication_p4', 'one', '')
  vi.advanceTimersByTime(50 * 60_000)
  cacheList('HomeAplication_p4', 'one and more', '')
  expect(readCachedList('HomeAplication_p4').rows).toBe('one and more')
  vi.advanceTimersByTime(11 * 60_000)
  expect(readCachedList('HomeAplication_p4').rows).toBe('')

  cacheList('HomeAplication_p4', 'one', '')
  vi.setSystemTime(Date.now() - 30 * 60_000)
  expect(readCachedList('HomeAplication_p4').rows).toBe('')
  vi.useRealTimers()
})
