// Connects to the real-time server while the shell is open, and asks it for a message every few seconds.
import { io, type Socket } from 'socket.io-client'
import { logSection, writeLog } from '../core/console'
import { installCode, releaseSettings } from '../core/constants'
import { buildRequestUrl, currentCountryServerUrls, randomServer } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { decrypt } from '../core/wire/envelope'
import { name_apps } from '../core/wire/verbEncoding'
import { type EncryptedMessage, handleMessage } from './realTimeMessages'
import { nextPauseMs } from './retryPauses'

/** Returns the URL of a request that the real-time server sends to an app server on the user's behalf. */
const requestAddress = (appServer: string, verb: string) => {
  const values = [session.sessionToken, persistent.language, installCode].join('<_>')
  return new URL(buildRequestUrl(appServer, `RD1@${verb}@${name_apps}@${values}`), window.location.href).href
}

/** The default is five seconds. */
const readRequestInterval = () => {
  const seconds = Number(persistent.realTimeSettings.split('<_>')[1])
  return Number.isInteger(seconds) && seconds > 0 ? seconds * 1000 : 5000
}

/** Tells the real-time server about the user, and which addresses the server has to call. */
const userHeaders = () => {
  const appServer = randomServer(currentCountryServerUrls())
  return {
    // Called to check the user's session.
    'my-url-info': requestAddress(appServer, 'CompteUser_TokenVariable'),
    // Called when the connection has ended. The user stays signed in, because it also ends when they take a photo.
    'my-url-ofline': requestAddress(appServer, 'CompteUser_disconnect'),
    'my-token-user': persistent.userId,
  }
}

const realTimeServerAddress = () => {
  const servers = decrypt(releaseSettings.passphrases.storage, persistent.socketServers).split('<@@>')
  // Without a scheme, phones use plain HTTP, and browsers use the scheme of the page. Browsers would block plain HTTP on an
  // HTTPS page.
  return `//${randomServer(servers)}`
}

/** Long random delays, so that phones don't all reconnect at the same time after a restart of the server. */
const reconnectionDelays = { reconnectionDelay: 5000, reconnectionDelayMax: 60_000, randomizationFactor: 1 }

/** How long the app waits before it connects again, after the server has closed or refused the connection. */
let reconnectionPauseMs = 0

/** In all other cases, Socket.IO reconnects by itself. */
const reconnectIfClosedByServer = (socket: Socket) => {
  const reconnectsByItself = socket.active
  if (reconnectsByItself) return
  reconnectionPauseMs = nextPauseMs(reconnectionPauseMs)
  // A random time, up to twice the pause, so that not all phones reconnect at the same time.
  setTimeout(() => socket.connect(), 2 * Math.random() * reconnectionPauseMs)
}

/**
 * Asks the server for a message at regular intervals, but only while connected. Otherwise, Socket.IO would collect the requests
 * and send all of them after reconnecting.
 */
const requestMessagesWhileConnected = (socket: Socket) => {
  const requestMessage = () => socket.emit('Missajour')
  const requestInterval = readRequestInterval()
  let timer: ReturnType<typeof setInterval> | undefined

  socket.on('connect', () => {
    requestMessage()
    timer = setInterval(requestMessage, requestInterval)
  })
  socket.on('disconnect', () => clearInterval(timer))
}

export const connectToRealTimeServer = (): void => {
  const socket = io(realTimeServerAddress(), { ...reconnectionDelays, extraHeaders: userHeaders() })
  requestMessagesWhileConnected(socket)
  socket.on('disconnect', () => reconnectIfClosedByServer(socket))
  socket.on('connect_error', error => {
    writeLog(logSection.general, `connect_error : ${error}`)
    reconnectIfClosedByServer(socket)
  })
  socket.on('datamsg', (message: EncryptedMessage) => {
    // Only a message proves that the server works. An overloaded server may accept connections and then close them.
    reconnectionPauseMs = 0
    handleMessage(message)
  })
}
