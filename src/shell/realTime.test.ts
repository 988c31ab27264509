// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { installCode } from '../core/constants'
import { persistent } from '../core/storage/stores'
import { encrypt } from '../core/wire/envelope'
import { pushMessage } from '../core/wire/shell'

type Listener = (message?: object) => void
/** The response if there are no new notifications. */
const noNews = { key: '', notifications: '' }
const { socket, sendRequest, logOutChangedUser } = vi.hoisted(() => {
  const listeners: Record<string, Listener> = {}
  const on = (event: string, listener: Listener) => Object.assign(listeners, { [event]: listener })
  return { socket: { listeners, on, emit: () => {} }, sendRequest: vi.fn(), logOutChangedUser: vi.fn() }
})
vi.mock('socket.io-client', () => ({ io: () => socket }))
vi.mock('../core/request/changeHandlers', () => ({ logOutChangedUser }))
vi.mock('../core/request/sendRequest', () => ({ sendRequest }))

import { connectToRealTimeServer } from './realTime'

const encryptedMessage = (news: object) => {
  const unchangedFields = { state: 'on', TVG: '', TVU: '', TVC: '', TVCU: '', everybody: '', city: '' }
  return encrypt(installCode, pushMessage.write({ ...unchangedFields, notification: 'new', ...news }))
}

test('keeps the user signed in while another browser window is signing in', () => {
  persistent.notifications = true
  sendRequest.mockResolvedValue(noNews)
  connectToRealTimeServer()
  socket.listeners.datamsg?.({ ajx: encryptedMessage({ TVC: 'stored when it has signed in', notification: 'first' }) })
  expect(sendRequest).toHaveBeenCalledOnce()
})

test('keeps the user signed in while the server sends the stored token, even if that is "vide"', () => {
  persistent.userChangeToken = 'vide'
  sendRequest.mockClear()
  connectToRealTimeServer()
  socket.listeners.datamsg?.({ ajx: encryptedMessage({ TVU: 'vide', notification: 'second' }) })
  expect(sendRequest).toHaveBeenCalledOnce()
  persistent.userChangeToken = ''
})

test('signs the user out when the server reports that the session has ended', async () => {
  connectToRealTimeServer()
  socket.listeners.datamsg?.({ ajx: encryptedMessage({ state: 'off' }) })
  await vi.waitFor(() => expect(logOutChangedUser).toHaveBeenCalledOnce())
})

test('requests notifications less often while the servers don’t respond', async () => {
  vi.useFakeTimers()
  persistent.notifications = true
  const ajx = encryptedMessage({})
  socket.emit = () => socket.listeners.datamsg?.({ ajx })
  connectToRealTimeServer()

  sendRequest.mockReturnValue(new Promise(() => {}))
  socket.listeners.connect?.()
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(sendRequest.mock.calls.length).toBeGreaterThan(10)
  expect(sendRequest.mock.calls.length).toBeLessThan(20)

  // Once the servers respond again, the requests return to their normal rate.
  sendRequest.mockClear().mockResolvedValue(noNews)
  await vi.advanceTimersByTimeAsync(310_000)
  sendRequest.mockClear()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sendRequest).toHaveBeenCalledTimes(2)
})
