// @vitest-environment happy-dom
import { render } from 'lit-html'
import { expect, test } from 'vitest'
import { loadTexts } from '../core/langjs'
import { persistent } from '../core/storage/stores'
import { function_MENU3 } from './sideMenu'

/** The buttons that a person sees. */
const seen = () => {
  const place = document.createElement('div')
  render(function_MENU3('HomeAplication_p2'), place)
  for (const hidden of place.querySelectorAll('[hidden]')) hidden.remove()
  return [...place.querySelectorAll('button')].map(button => button.textContent?.replace(/\s+/g, ' ').trim())
}

test('the store’s buttons follow the person’s rights and the cart', async () => {
  await loadTexts('en', 'both')
  persistent.accountSummary = '1<_>Atlas<_>dentiste'
  persistent.permissions = 'y@y,n,y,n'
  expect(seen()).toHaveLength(2)
  persistent.permissions = 'admin'
  for (const [count, shown] of [
    ['', 'Waiting cart'],
    ['0', 'Waiting cart'],
    ['7', 'Waiting cart 7'],
    ['12', 'Waiting cart +9'],
  ] as const) {
    persistent.cartCount = count
    expect(seen().at(-1)).toBe(shown)
  }
  persistent.guestMode = '2'
  expect(seen()).toEqual([])
})
