// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { announce, keepLangAttributesUpdated, rememberTextReadAloud } from './screenReaders'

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

test('announces both texts if two appear at the same time', async () => {
  document.body.innerHTML = '<p id="spoken"></p>'
  announce('Saved')
  announce('Check your number')
  await Promise.resolve()
  expect(document.getElementById('spoken')?.innerHTML).toBe('<span>Saved</span><span>Check your number</span>')
})

test('marks the language of a word in front of an Arabic name', async () => {
  vi.useRealTimers()
  document.documentElement.lang = 'fr'
  keepLangAttributesUpdated()
  document.body.innerHTML = '<main id="AllPage"><strong><bdi>Fournisseur</bdi> مستلزمات</strong></main>'
  await vi.waitFor(() => expect(document.querySelector('strong')?.lang).toBe('ar'))
  expect(document.querySelector('bdi')?.lang).toBe('fr')
})
