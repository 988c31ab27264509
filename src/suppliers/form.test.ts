// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'

const ask = vi.hoisted(() => vi.fn())
vi.mock('../core/request/ask', () => ({ ask }))

import { createProductForm } from './form'
import type { EditableProduct } from './products'

test.each([
  ['exactly as it was received', { price: '149.90', discount: '0.00' }, { price: '149.90', discount: '0.00' }],
  ['in the format that all servers understand', { price: '1 311', discount: '' }, { price: '1311', discount: '0' }],
])('saves an unchanged price %s', async (_, told, saved) => {
  const words = createProductForm()
  const product = { title: 'Loupe', description: '', ...told, section: '', sections: [] }
  words.fill(product as unknown as EditableProduct)
  const sent = vi.fn()
  await words.edit('7', async write => {
    sent(write(words.values()))
    return 'on'
  })
  expect(sent).toHaveBeenCalledWith({ id: '7', product: expect.objectContaining(saved) })
})
