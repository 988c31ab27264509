// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { cacheList, clearListCache, readCachedList } from './listCache'

test('never returns the cached rows of one list for another list', () => {
  cacheList('HomeAplication_p4', 'rows', '3')
  expect(readCachedList('HomeAplication_p4')).toEqual({ rows: 'rows', option: '3' })
  expect(readCachedList('HomeAplication_p7').rows).toBe('')
  clearListCache()
  expect(readCachedList('HomeAplication_p4').rows).toBe('')
})

test('discards cached rows after an hour, or when the clock is set back', () => {
  vi.useFakeTimers()
  cacheList('HomeAplication_p4', 'first page', '')
  vi.advanceTimersByTime(50 * 60_000)
  cacheList('HomeAplication_p4', 'first and second page', '')
  expect(readCachedList('HomeAplication_p4').rows).toBe('first and second page')
  vi.advanceTimersByTime(11 * 60_000)
  expect(readCachedList('HomeAplication_p4').rows).toBe('')

  cacheList('HomeAplication_p4', 'first page', '')
  vi.setSystemTime(Date.now() - 30 * 60_000)
  expect(readCachedList('HomeAplication_p4').rows).toBe('')
  vi.useRealTimers()
})
