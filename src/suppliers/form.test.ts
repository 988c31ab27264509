// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'

const ask = vi.hoisted(() => vi.fn())
vi.mock('../core/request/ask', () => ({ ask }))

import { form } from './form'
import type { OwnProduct } from './products'

test('a price that nobody touched goes back as the platform told it', async () => {
  const words = form()
  const own = { title: 'Loupe', description: '', price: '149.90', discount: '0.00', section: '', sections: [] }
  words.fill(own as unknown as OwnProduct)
  const sent = vi.fn()
  await words.edit('7', async write => {
    sent(write(words.values()))
    return 'on'
  })
  expect(sent).toHaveBeenCalledWith({
    id: '7',
    product: expect.objectContaining({ price: '149.90', discount: '0.00' }),
  })
})
