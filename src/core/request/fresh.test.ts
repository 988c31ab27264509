// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { renewOnResume } from './fresh'

test('what grew old is asked for until the network is awake, by one, and rarely when it is the servers that sleep', async () => {
  vi.useFakeTimers()
  const asked: number[] = []
  let isAwake = false
  renewOnResume(fallback => {
    asked.push(Date.now())
    if (!isAwake) setTimeout(fallback, 100)
  })
  const takeUp = () => document.dispatchEvent(new Event('visibilitychange'))
  const after = async (minutes: number) => {
    asked.length = 0
    await vi.advanceTimersByTimeAsync(minutes * 60_000)
    return asked.length
  }
  await after(1)
  takeUp()
  expect(await after(0.1)).toBe(1)
  expect(await after(60)).toBeLessThan(12)

  isAwake = true
  takeUp()
  expect(await after(600)).toBe(0)
})
