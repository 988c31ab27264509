import { expect, test } from 'vitest'
import { amount } from './amounts'

test('an amount has at most two decimals', () => {
  const written = [19.99 - 0.1, '0.10', 12, '1200.505', '', '-', 1e-9].map(amount)
  expect(written).toEqual(['19.89', '0.1', '12', '1200.51', '', '-', '0'])
})
