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

test('keeps the user signed in while the server sends the stored token, even if that is "vide"', () => {
  persistent.userChangeToken = 'vide'
  persistent.notifications = true
  sendRequest.mockResolvedValue(noNews)
  connectToRealTimeServer()
  socket.listeners.datamsg?.({ ajx: encryptedMessage({ TVU: 'vide', notification: 'new' }) })
  expect(sendRequest).toHaveBeenCalledOnce()
  persistent.userChangeToken = ''
})

test('signs the user out when the server reports that the session has ended', async () => {
  connectToRealTimeServer()
  socket.listeners.datamsg?.({ ajx: encryptedMessage({ state: 'off' }) })
  await vi.waitFor(() => expect(logOutChangedUser).toHaveBeenCalledOnce())
})
