import { expect, test } from 'vitest'
import { amount, inCurrency } from './amounts'

test('an amount has at most two decimals', () => {
  const written = [19.99 - 0.1, '0.10', 12, '1200.505', '', '-', 1e-9].map(amount)
  expect(written).toEqual(['19.89', '0.1', '12', '1200.51', '', '-', '0'])
})

test('thousands stand apart, and cents have two digits', () => {
  const read = [950, '39.9', 1700, '1234567.5', '**'].map(value => inCurrency(value, 'DH').replaceAll('\u00a0', '_'))
  expect(read).toEqual(['950 DH', '39.90 DH', '1_700 DH', '1_234_567.50 DH', '** DH'])
})
