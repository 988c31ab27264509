// @vitest-environment happy-dom
import { render } from 'lit-html'
import { expect, test, vi } from 'vitest'

const readCoordinates = vi.hoisted(() => vi.fn())
vi.mock('../device/position', () => ({ readCoordinates }))

import { setRenderer } from '../draw'
import { installState } from '../storage/keys'
import { persistent } from '../storage/stores'
import { gpsPositionScreen } from './positionCapture'

test('waits 16 seconds for the location at each attempt, even if the phone has answered the last one with “0,0”', async () => {
  vi.useFakeTimers()
  persistent.installState = installState.finished
  readCoordinates.mockResolvedValueOnce('0,0').mockReturnValue(new Promise(() => {}))
  const { view, onFirstRender } = gpsPositionScreen({ autoStart: true, onPosition: () => undefined })
  setRenderer(() => render(view(), document.body))
  const retryButton = () => document.getElementById('btnGPS')

  onFirstRender?.()
  await vi.advanceTimersByTimeAsync(10_000)
  retryButton()?.click()
  await vi.advanceTimersByTimeAsync(15_000)
  expect(retryButton()).toBeNull()
  await vi.advanceTimersByTimeAsync(1000)
  expect(retryButton()).not.toBeNull()
})
