// @vitest-environment happy-dom
import { render } from 'lit-html'
import { expect, test, vi } from 'vitest'

const readCoordinates = vi.hoisted(() => vi.fn())
vi.mock('../device/position', () => ({ readCoordinates }))

import { setRenderer } from '../draw'
import { installState } from '../storage/keys'
import { persistent } from '../storage/stores'
import { gpsPositionScreen } from './positionCapture'

const retryButton = () => document.getElementById('btnGPS')

const openScreen = () => {
  vi.useFakeTimers()
  persistent.installState = installState.finished
  const { view, onFirstRender } = gpsPositionScreen({ autoStart: true, onPosition: () => undefined })
  setRenderer(() => render(view(), document.body))
  onFirstRender?.()
}

test('waits 16 seconds for the location at each attempt, even if the phone has answered the last one with “0,0”', async () => {
  readCoordinates.mockResolvedValueOnce('0,0').mockReturnValueOnce(new Promise(() => {}))
  openScreen()
  await vi.advanceTimersByTimeAsync(10_000)
  retryButton()?.click()
  await vi.advanceTimersByTimeAsync(15_000)
  expect(retryButton()).toBeNull()
  await vi.advanceTimersByTimeAsync(1000)
  expect(retryButton()).not.toBeNull()
})

test('removes the retry button if the location arrives after the timeout', async () => {
  readCoordinates.mockImplementationOnce(() => new Promise(resolve => setTimeout(resolve, 20_000, '34.02,-6.84')))
  openScreen()
  await vi.advanceTimersByTimeAsync(16_000)
  expect(retryButton()).not.toBeNull()
  await vi.advanceTimersByTimeAsync(4000)
  expect(retryButton()).toBeNull()
})
