// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { supplierProductForm } from './productForm'
import type { OwnProduct } from './productPublication'

test.each([
  ['exactly as received', { price: '149.90', discount: '0.00' }, { price: '149.90', discount: '0.00' }],
  ['in the format that all servers understand', { price: '1 311', discount: '' }, { price: '1311', discount: '0' }],
])('saves an unchanged price %s', async (_, receivedPrice, savedPrice) => {
  const product = { title: 'Loupe', description: '', ...receivedPrice, section: '', sections: [] }
  const form = await supplierProductForm(product as unknown as OwnProduct)
  expect(form.toRequestValues(form.values()).product).toMatchObject(savedPrice)
})
