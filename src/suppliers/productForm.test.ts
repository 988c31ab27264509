// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'

const sendRequest = vi.hoisted(() => vi.fn())
vi.mock('../core/request/sendRequest', () => ({ sendRequest }))

import { supplierProductForm } from './productForm'
import type { OwnProduct } from './products'

test.each([
  ['exactly as received', { price: '149.90', discount: '0.00' }, { price: '149.90', discount: '0.00' }],
  ['in the format that all servers understand', { price: '1 311', discount: '' }, { price: '1311', discount: '0' }],
])('saves an unchanged price %s', async (_, receivedPrice, savedPrice) => {
  const form = supplierProductForm()
  const product = { title: 'Loupe', description: '', ...receivedPrice, section: '', sections: [] }
  form.fill(product as unknown as OwnProduct)
  const request = vi.fn()
  await form.update('7', async toRequestValues => {
    request(toRequestValues(form.values()))
    return 'on'
  })
  expect(request).toHaveBeenCalledWith({ id: '7', product: expect.objectContaining(savedPrice) })
})
