import { expect, test, vi } from 'vitest'
import { picturePlugins } from './plugin'

const invalidDrawing = vi.hoisted(() => new Error('The drawing is invalid.'))
vi.mock('sharp', () => ({
  default: () => {
    throw invalidDrawing
  },
}))

test('an invalid drawing doesn’t stop the development server', async () => {
  const use = vi.fn()
  const { configureServer } = picturePlugins[0] as { configureServer: (server: object) => void }
  configureServer({ middlewares: { use } })
  const sendRequestedPicture = use.mock.lastCall?.[0]
  const showError = vi.fn()
  sendRequestedPicture({ url: '/img/plus/lab.png' }, {}, showError)
  await vi.waitFor(() => expect(showError).toHaveBeenCalledWith(invalidDrawing))
})
