// @vitest-environment happy-dom
import { render } from 'lit-html'
import { expect, test, vi } from 'vitest'
import { createProductForm } from './products'

const product = { title: 'Loupe', description: '', price: '250', discount: '0', section: '' }

test('saves the general section if the list doesn’t contain the product’s section', () => {
  const form = createProductForm([], { ...product, section: 'all' } as Parameters<typeof createProductForm>[1])
  expect(form.values().section).toBe('')
})

test('shows the final price while the discount is below the price, and resets the discount with the price', () => {
  const form = createProductForm([], product as Parameters<typeof createProductForm>[1])
  // The form announces the discount a second later, when the test has already ended.
  vi.useFakeTimers()
  const field = (id: string) => document.getElementById(id) as HTMLInputElement
  const displayed = () => {
    render(form.view(), document.body)
    return [field('txt_i7').value, field('txt_i9').value, document.getElementById('txt_i10')?.textContent]
  }
  const type = (id: string, text: string) => {
    field(id).value = text
    field(id).dispatchEvent(new Event('input'))
    return displayed()
  }
  expect(displayed()).toEqual(['250', '0', '250'])
  expect(type('txt_i9', '0')).toEqual(['250', '', undefined])
  expect(type('txt_i9', '249')).toEqual(['250', '249', '1'])
  expect(type('txt_i9', '250')).toEqual(['250', '0', undefined])
  type('txt_i9', '30')
  expect(type('txt_i7', '0300')).toEqual(['300', '0', undefined])
  expect(form.values()).toMatchObject({ price: '300', discount: '0' })
})
