// @vitest-environment happy-dom
import { render } from 'lit-html'
import { expect, test } from 'vitest'
import { loadTexts } from '../core/langjs'
import { persistent } from '../core/storage/stores'
import { storeMenu } from './storeScreen'

const visibleButtons = () => {
  const container = document.createElement('div')
  render(storeMenu('HomeAplication_p2'), container)
  for (const hidden of container.querySelectorAll('[hidden]')) hidden.remove()
  return [...container.querySelectorAll('button')].map(button => button.textContent?.replace(/\s+/g, ' ').trim())
}

test('shows only the store buttons that the user may use, and the number of products in the cart', async () => {
  await loadTexts('en', 'all')
  persistent.accountSummary = '1<_>Atlas<_>dentiste'
  persistent.permissions = 'y@y,n,y,n'
  expect(visibleButtons()).toHaveLength(2)
  persistent.permissions = 'admin'
  for (const [count, label] of [
    ['', 'Waiting cart'],
    ['0', 'Waiting cart'],
    ['7', 'Waiting cart 7'],
    ['12', 'Waiting cart +9'],
  ] as const) {
    persistent.cartCount = count
    expect(visibleButtons().at(-1)).toBe(label)
  }
  persistent.guestMode = '2'
  expect(visibleButtons()).toEqual([])
})
