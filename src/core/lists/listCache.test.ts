// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { forgetList, keepList, keptList } from './listCache'

test('a list reads only what it kept itself', () => {
  keepList('HomeAplication_p4', 'rows', '3')
  expect(keptList('HomeAplication_p4')).toEqual({ rows: 'rows', option: '3' })
  expect(keptList('HomeAplication_p7').rows).toBe('')
  forgetList()
  expect(keptList('HomeAplication_p4').rows).toBe('')
})

test('a list that somebody comes back to much later, or by another clock, is asked for anew', () => {
  vi.useFakeTimers()
  keepList('HomeAplication_p4', 'one', '')
  vi.advanceTimersByTime(50 * 60_000)
  keepList('HomeAplication_p4', 'one and more', '')
  expect(keptList('HomeAplication_p4').rows).toBe('one and more')
  vi.advanceTimersByTime(11 * 60_000)
  expect(keptList('HomeAplication_p4').rows).toBe('')

  keepList('HomeAplication_p4', 'one', '')
  vi.setSystemTime(Date.now() - 30 * 60_000)
  expect(keptList('HomeAplication_p4').rows).toBe('')
  vi.useRealTimers()
})
