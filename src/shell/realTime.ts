// Asks the real-time server for changes and news every few seconds while the shell is open.
import { io, type Socket } from 'socket.io-client'
import { isGuest } from '../core/account'
import { logSection, writeLog } from '../core/console'
import { installCode, releaseSettings } from '../core/constants'
import { isAnotherScreenOpening } from '../core/navigation'
import { type ChangeToken, changeTokens } from '../core/request/changeTokens'
import { placements } from '../core/request/screenContext'
import { buildRequestUrl, currentCountryServerUrls, randomServer } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { type Decoded, optionalText } from '../core/wire/codec'
import { decrypt } from '../core/wire/envelope'
import { pushMessage, sessionStates } from '../core/wire/shell'
import { name_apps } from '../core/wire/verb'
import { isAdvertisementShown } from './isAdvertisementShown'
import { fetchAdvertisement, fetchNotifications } from './news'

/** A message from the server: encrypted news, or an encrypted error. */
interface Message {
  ajx?: string
  ajxER?: string
}

const firstPauseMs = 5000
const longestPauseMs = 300_000

/** Creates pauses between attempts: each is twice as long as the last, up to five minutes. Call `reset` after a success. */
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
let lastFetchedKey = ''
let nextFetchAt = 0

/** Starts a pause, during which the news with this key isn't fetched again. After each failure, the pause is longer. */
const startFetchPause = (key: string) => {
  lastFetchedKey = key
  nextFetchAt = performance.now() + fetchBackoff.nextPauseMs()
}

/** Called when the news has been fetched. Ends the current pause, and makes the next one short again. */
const endFetchPause = () => {
  nextFetchAt = 0
  fetchBackoff.reset()
}

/** Fetches the news with this key. Does nothing during the pause that follows an attempt to fetch the same news. */
const fetchNews = async (key: string, sendNewsRequest: () => Promise<unknown>) => {
  const isPaused = key === lastFetchedKey && performance.now() < nextFetchAt
  if (isPaused) return
  // If the request fails, `sendNewsRequest` never resolves. So start the pause now, and end it after a success.
  startFetchPause(key)
  await sendNewsRequest()
  endFetchPause()
}

/**
 * Whether the token in the message differs from the stored one. Ignores a missing stored token, because another browser
 * window clears the stored tokens while it is signing in.
 */
const hasTokenChanged = ({ responseField, storageKey }: ChangeToken, message: Record<string, string>) =>
  persistent[storageKey] !== '' && persistent[storageKey] !== message[responseField]

/** Returns the changed token, if any. If several have changed, returns the one whose change affects the user least. */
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
const announceChange = (token: ChangeToken) => token.handleChange(placements.header)

/** Signs the user out because the session has ended. They see the same message as after a change of their data. */
const signUserOut = () => announceChange(changeTokens.user)

const logServerError = (encryptedError: string) => {
  const error = decrypt(releaseSettings.passphrases.error, encryptedError)
  writeLog(logSection.general, `ajxER : ${error}`)
}

/** Fetches a new advertisement, if there is one. An advertisement is new if its key differs from the stored one. */
const fetchNewAdvertisement = ({ everybody, city }: Decoded<typeof pushMessage>) => {
  // "t" requests the advertisement for all users, and "v" the one for the user's city.
  if (everybody !== session.generalAdvertisementKey) void fetchNews(everybody, () => fetchAdvertisement('t'))
  else if (city !== session.cityAdvertisementKey) void fetchNews(city, () => fetchAdvertisement('v'))
}

/** Fetches new notifications or, if there are none, a new advertisement. */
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
  if (message.state === sessionStates.ended) return signUserOut()
  if (message.state !== sessionStates.valid) return
  // The servers replace a token when its data has changed, for example the data of the account.
  const changedToken = findChangedToken(message)
  if (changedToken) return announceChange(changedToken)
  // Guests get no news, and other users get none while an advertisement is open.
  if (!isAdvertisementShown() && !isGuest()) fetchLatestNews(message)
}

/** Logs a message from the real-time server, and handles it unless another screen is opening. */
const onMessage = ({ ajx: encryptedMessage = '', ajxER: encryptedError = '' }: Message) => {
  // Without an error, the field is missing, empty or "vide". `read` then returns ''.
  const hasError = optionalText.read(encryptedError) !== ''
  if (hasError) return logServerError(encryptedError)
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

/** Returns the interval between the requests for news, in milliseconds. The default is five seconds. */
const readRequestInterval = () => {
  const seconds = Number(persistent.realTimeSettings.split('<_>')[1])
  return Number.isInteger(seconds) && seconds > 0 ? seconds * 1000 : 5000
}

/** The real-time server sends this request to check the user's session. */
const sessionCheck = 'CompteUser_TokenVariable'

/**
 * The real-time server sends this request when the connection has ended. The user stays signed in, because the connection also
 * ends when they take a photo.
 */
const disconnectionReport = 'CompteUser_disconnect'

/** Returns the headers that tell the real-time server about the user. */
const userHeaders = () => {
  const appServer = randomServer(currentCountryServerUrls())
  return {
    // The server calls this address to check the user's session.
    'my-url-info': requestAddress(appServer, sessionCheck),
    // The server calls this address when the connection has ended.
    'my-url-ofline': requestAddress(appServer, disconnectionReport),
    'my-token-user': persistent.userId,
  }
}

/** Returns the address of one of the real-time servers. */
const realTimeServerAddress = () => {
  const servers = decrypt(releaseSettings.passphrases.storage, persistent.socketServers).split('<@@>')
  // Without a scheme, phones use plain HTTP, and browsers use the scheme of the page. Browsers would block plain HTTP on an
  // HTTPS page.
  return `//${randomServer(servers)}`
}

/** Long random delays, so that phones don't all reconnect at the same time after a restart of the server. */
const reconnectionDelays = { reconnectionDelay: 5000, reconnectionDelayMax: 60_000, randomizationFactor: 1 }

/** Connects to one of the real-time servers. */
const openSocket = () => io(realTimeServerAddress(), { ...reconnectionDelays, extraHeaders: userHeaders() })

/**
 * The pauses before the app connects again. Reset by each message, because only a message proves that the server works. An
 * overloaded server may accept connections and then close them.
 */
const connectionBackoff = createBackoff()

/** Returns a random time, up to twice the next pause, so that not all phones reconnect at the same time. */
const randomPauseMs = () => 2 * Math.random() * connectionBackoff.nextPauseMs()

/**
 * Reconnects after a pause if the server has closed or refused the connection. In all other cases, Socket.IO reconnects by
 * itself.
 */
const ensureReconnection = (socket: Socket) => {
  const reconnectsByItself = socket.active
  if (!reconnectsByItself) setTimeout(() => socket.connect(), randomPauseMs())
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

/** Connects to the real-time server and asks it for news at regular intervals, for as long as the shell is open. */
export const connectToRealTimeServer = (): void => {
  const socket = openSocket()
  requestNewsWhileConnected(socket)
  socket.on('disconnect', () => ensureReconnection(socket))
  socket.on('connect_error', error => {
    writeLog(logSection.general, `connect_error : ${error}`)
    ensureReconnection(socket)
  })
  socket.on('datamsg', (message: Message) => {
    // A message proves that the server works, so the next pause before reconnecting may be short again.
    connectionBackoff.reset()
    onMessage(message)
  })
}
