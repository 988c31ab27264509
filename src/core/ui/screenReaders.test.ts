// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { announce, rememberTextReadAloud } from './screenReaders'

test('doesn’t announce a text that screen readers have read in the last second', async () => {
  vi.useFakeTimers()
  document.body.innerHTML = '<p id="spoken"></p>'
  const announcedTexts = () => Array.from(document.querySelectorAll('#spoken span'), ({ textContent }) => textContent)
  rememberTextReadAloud('Order')
  await vi.advanceTimersByTimeAsync(900)
  rememberTextReadAloud('Cart')
  await vi.advanceTimersByTimeAsync(900)
  announce('Cart')
  await vi.advanceTimersByTimeAsync(0)
  expect(announcedTexts()).toEqual([])
  await vi.advanceTimersByTimeAsync(100)
  announce('Cart')
  await vi.advanceTimersByTimeAsync(0)
  expect(announcedTexts()).toEqual(['Cart'])
})
