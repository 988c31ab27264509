// Asks the real-time server for changes and news every few seconds while the shell is open.
import { io, type Socket } from 'socket.io-client'
import { isGuest } from '../core/account'
import { logSection, writeLog } from '../core/console'
import { installCode, releaseSettings } from '../core/constants'
import { isAnotherScreenOpening } from '../core/frames'
import { type ChangeToken, changeTokens, handleTokenChange } from '../core/request/changeTokens'
import { placements } from '../core/request/screenContext'
import { buildRequestUrl, currentCountryServerUrls, randomServer } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { type Decoded, optionalText } from '../core/wire/codec'
import { decrypt } from '../core/wire/envelope'
import { pushMessage, sessionStates } from '../core/wire/shell'
import { name_apps } from '../core/wire/verb'
import { fetchAdvertisement } from './fetchAdvertisement'
import { fetchNotifications } from './fetchNotifications'
import { hasUndismissedAdvertisement } from './storedAdvertisement'

/** A message from the server: encrypted news, or an encrypted error. */
interface Message {
  ajx?: string
  ajxER?: string
}

const firstPauseMs = 5000
const longestPauseMs = 300_000

/** Each pause between attempts is twice as long as the last, up to five minutes. Call `reset` after a success. */
const createBackoff = () => {
  let pauseMs = 0
  return {
    nextPauseMs: () => {
      pauseMs = Math.min(2 * pauseMs || firstPauseMs, longestPauseMs)
      return pauseMs
    },
    reset: () => {
      pauseMs = 0
    },
  }
}

// ---- Messages ----

const fetchBackoff = createBackoff()
/** The news that the app has just tried to fetch, and when it may try again. */
let pause: { key: string; until: number } | undefined

/** Does nothing while fetching the same news is paused. The pause gets longer after each failure. */
const fetchNews = async (key: string, sendNewsRequest: () => Promise<unknown>) => {
  const isPaused = pause?.key === key && performance.now() < pause.until
  if (isPaused) return
  // If the request fails, `sendNewsRequest` never resolves. So start the pause now, and end it after a success.
  pause = { key, until: performance.now() + fetchBackoff.nextPauseMs() }
  await sendNewsRequest()
  pause = undefined
  fetchBackoff.reset()
}

/** Ignores a missing stored token, because another browser window clears the stored tokens while it is signing in. */
const hasTokenChanged = ({ responseField, storageKey }: ChangeToken, message: Record<string, string>) =>
  persistent[storageKey] !== '' && persistent[storageKey] !== message[responseField]

const findChangedToken = (message: Record<string, string>) => {
  const { appWide, user, account, access } = changeTokens
  // Begin with the changes that affect the user least. After a change of `access` or `account`, they only have to enter the
  // account again. After a change of `appWide`, the installation is repeated.
  return [access, account, user, appWide].find(token => hasTokenChanged(token, message))
}

/**
 * Tells the user what has changed, for example the account, and then opens the screen where they continue, such as the list of
 * accounts. This code runs in the shell's header, which has no room for the message, so the screen below displays it.
 */
const announceChange = (token: ChangeToken) => handleTokenChange(token, placements.header)

/** An advertisement is new if its key differs from the stored one. */
const fetchNewAdvertisement = ({ everybody, city }: Decoded<typeof pushMessage>) => {
  // "t" requests the advertisement for all users, and "v" the one for the user's city.
  if (everybody !== session.generalAdvertisementKey) void fetchNews(everybody, () => fetchAdvertisement('t'))
  else if (city !== session.cityAdvertisementKey) void fetchNews(city, () => fetchAdvertisement('v'))
}

const fetchLatestNews = (message: Decoded<typeof pushMessage>) => {
  const hasNewNotifications = message.notification !== persistent.notificationKey
  // If there are new notifications but the user has turned notifications off, fetch nothing, not even an advertisement.
  // The platform requires this.
  const areNotificationsOn = persistent.notifications === 'on'
  if (!hasNewNotifications) fetchNewAdvertisement(message)
  else if (areNotificationsOn) void fetchNews(message.notification, fetchNotifications)
}

/** Handles only the most urgent part of a message, because the next message repeats what wasn't handled. */
const handleDecryptedMessage = (message: Decoded<typeof pushMessage>) => {
  // Sign the user out. They see the same message as after a change of their data.
  if (message.state === sessionStates.ended) return announceChange(changeTokens.user)
  if (message.state !== sessionStates.valid) return
  // The servers replace a token when its data has changed, for example the data of the account.
  const changedToken = findChangedToken(message)
  if (changedToken) return announceChange(changedToken)
  // Guests get no news, and other users get none while an advertisement is open.
  if (!hasUndismissedAdvertisement() && !isGuest()) fetchLatestNews(message)
}

const onMessage = ({ ajx: encryptedMessage = '', ajxER: encryptedError = '' }: Message) => {
  // Without an error, the field is missing, empty or "vide". `read` then returns ''.
  const hasError = optionalText.read(encryptedError) !== ''
  if (hasError) {
    writeLog(logSection.general, `ajxER : ${decrypt(releaseSettings.passphrases.error, encryptedError)}`)
    return
  }
  const message = pushMessage.read(decrypt(installCode, encryptedMessage))
  writeLog(logSection.general, `dataa : ${message.state}`)
  // While another screen is opening, ignore the message. The stored values that it is compared with may already be deleted.
  if (!isAnotherScreenOpening()) handleDecryptedMessage(message)
}

// ---- The connection ----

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

/**
 * The pauses before the app connects again. Reset by each message, because only a message proves that the server works. An
 * overloaded server may accept connections and then close them.
 */
const connectionBackoff = createBackoff()

/**
 * Reconnects after a pause if the server has closed or refused the connection. In all other cases, Socket.IO reconnects by
 * itself.
 */
const ensureReconnection = (socket: Socket) => {
  const reconnectsByItself = socket.active
  if (reconnectsByItself) return
  // A random time, up to twice the next pause, so that not all phones reconnect at the same time.
  setTimeout(() => socket.connect(), 2 * Math.random() * connectionBackoff.nextPauseMs())
}

/**
 * Asks the server for news at regular intervals, but only while connected. Otherwise, Socket.IO would collect the requests
 * and send all of them after reconnecting.
 */
const requestNewsWhileConnected = (socket: Socket) => {
  const requestNews = () => socket.emit('Missajour')
  const requestInterval = readRequestInterval()
  let timer: ReturnType<typeof setInterval> | undefined

  socket.on('connect', () => {
    requestNews()
    timer = setInterval(requestNews, requestInterval)
  })
  socket.on('disconnect', () => clearInterval(timer))
}

export const connectToRealTimeServer = (): void => {
  const socket = io(realTimeServerAddress(), { ...reconnectionDelays, extraHeaders: userHeaders() })
  requestNewsWhileConnected(socket)
  socket.on('disconnect', () => ensureReconnection(socket))
  socket.on('connect_error', error => {
    writeLog(logSection.general, `connect_error : ${error}`)
    ensureReconnection(socket)
  })
  socket.on('datamsg', (message: Message) => {
    connectionBackoff.reset()
    onMessage(message)
  })
}
