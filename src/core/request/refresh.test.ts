// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { refreshOnResume } from './refresh'

test('repeats a failed refresh after increasingly long pauses', async () => {
  vi.useFakeTimers()
  let requests = 0
  let hasNetwork = false
  refreshOnResume(onFailure => {
    requests++
    if (!hasNetwork) setTimeout(onFailure, 100)
  })
  const resumeApp = () => document.dispatchEvent(new Event('visibilitychange'))
  const requestsWithin = async (minutes: number) => {
    requests = 0
    await vi.advanceTimersByTimeAsync(minutes * 60_000)
    return requests
  }
  await requestsWithin(1)
  resumeApp()
  expect(await requestsWithin(0.1)).toBe(1)
  expect(await requestsWithin(60)).toBeLessThan(12)

  hasNetwork = true
  resumeApp()
  expect(await requestsWithin(600)).toBe(0)
})
