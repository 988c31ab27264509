// The real-time connection. While the shell is open, the server reports changes and news at once.
import { io, type Socket } from 'socket.io-client'
import { isGuest } from '../core/account'
import { logSection, Function_console as writeLog } from '../core/console'
import { Divor_CodInstallID as installCode, releaseSettings } from '../core/constants'
import { isAnotherScreenOpening } from '../core/navigation'
import { type ChangeToken, changeTokens } from '../core/request/changeTokens'
import { placements } from '../core/request/screenContext'
import { buildRequestUrl, currentCountryServerUrls, randomServer } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { type Decoded, textOrVide } from '../core/wire/codec'
import { b64_replace_decrypted as decrypt } from '../core/wire/envelope'
import { pushMessage, sessionStates } from '../core/wire/shell'
import { name_apps } from '../core/wire/verb'
import { isAdvertisementShown } from './isAdvertisementShown'
import { GET_ADS as fetchAdvertisement, GET_NOTIFICATION as fetchNotifications } from './news'

/** A message of the server: encrypted news, or an encrypted error. */
interface Message {
  ajx?: string
  ajxER?: string
}

const firstPauseMs = 5000
const longestPauseMs = 300_000

/** Returns ever longer pauses between attempts. Call `reset` after a success. */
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

/**
 * Fetches the news with this key. The server reports the same news again and again until it's fetched. During the request, and
 * for a while after a failure, this function ignores these reports.
 */
const fetchNews = async (key: string, sendNewsRequest: () => Promise<unknown>) => {
  const isPaused = key === lastFetchedKey && performance.now() < nextFetchAt
  if (isPaused) return
  startFetchPause(key)
  await sendNewsRequest()
  // Only reached after a success, which ends the pause. If the request fails, its promise never resolves.
  nextFetchAt = 0
  fetchBackoff.reset()
}

/** Whether the token in the message differs from the stored one. */
const hasTokenChanged = ({ responseField, storageKey }: ChangeToken, message: Record<string, string>) =>
  // Another browser window clears the stored tokens while it is signing in. That isn't a change.
  persistent[storageKey] !== '' && persistent[storageKey] !== message[responseField]

/** Returns the changed token, if any. If several have changed, returns the one whose change affects the user least. */
const findChangedToken = (message: Record<string, string>) => {
  const { appWide, user, account, access } = changeTokens
  // After the first two changes, the user only has to enter the account again. After the last one, the app is installed again.
  return [access, account, user, appWide].find(token => hasTokenChanged(token, message))
}

/**
 * Shows a message about a change, and then opens the screen where the user continues, such as the list of accounts. The
 * real-time connection runs in the shell's header, which lets the screen below show the message.
 */
const announceChange = (token: ChangeToken) => token.handleChange(placements.header)

/** Signs the user out after the end of the session, in the same way as after a change of the user's data. */
const signUserOut = () => announceChange(changeTokens.user)

const logServerError = (encryptedError: string) => {
  const error = decrypt(releaseSettings.passphrases.error, encryptedError)
  writeLog(logSection.general, `ajxER : ${error}`)
}

/** Fetches a new advertisement, if there is one. An advertisement is new if its key differs from the stored one. */
const fetchNewAdvertisement = ({ everybody, city }: Decoded<typeof pushMessage>) => {
  // "t" stands for advertisements to all users, and "v" for those to the user's city.
  if (everybody !== session.generalAdvertisementKey) void fetchNews(everybody, () => fetchAdvertisement('t'))
  else if (city !== session.cityAdvertisementKey) void fetchNews(city, () => fetchAdvertisement('v'))
}

/**
 * Fetches new notifications or, if there are none, a new advertisement. If the user has turned notifications off, new ones
 * aren't fetched, but still keep the app from fetching advertisements: the platform's documents define this.
 */
const fetchLatestNews = (message: Decoded<typeof pushMessage>) => {
  const hasNewNotifications = message.notification !== persistent.notificationKey
  if (!hasNewNotifications) fetchNewAdvertisement(message)
  else if (persistent.notifications === 'on') void fetchNews(message.notification, fetchNotifications)
}

/**
 * Handles a message of the real-time server: signs the user out if their session has ended, or else announces a change, or else
 * fetches news. One step for each message is enough, because the server repeats the rest in its next message.
 */
const onMessage = ({ ajx: encryptedMessage = '', ajxER: encryptedError = '' }: Message) => {
  if (textOrVide.read(encryptedError)) return logServerError(encryptedError)
  const message = pushMessage.read(decrypt(installCode, encryptedMessage))
  writeLog(logSection.general, `dataa : ${message.state}`)
  // While the user is leaving, the stored tokens are already cleared.
  if (isAnotherScreenOpening()) return

  if (message.state === sessionStates.ended) return signUserOut()
  if (message.state !== sessionStates.valid) return
  const changedToken = findChangedToken(message)
  if (changedToken) return announceChange(changedToken)
  if (!isAdvertisementShown() && !isGuest()) fetchLatestNews(message)
}

// ---- The connection ----

/** Returns the address of a request that the real-time server sends to an app server for the user. */
const requestAddress = (appServer: string, verb: string) => {
  const values = [session.sessionToken, persistent.language, installCode].join('<_>')
  return new URL(buildRequestUrl(appServer, `RD1@${verb}@${name_apps}@${values}`), window.location.href).href
}

/** Returns how often the app asks the server for news, in milliseconds. By default, every five seconds. */
const readRequestInterval = () => {
  const seconds = Number(persistent.realTimeSettings.split('<_>')[1])
  return Number.isInteger(seconds) && seconds > 0 ? seconds * 1000 : 5000
}

/** Connects to one of the real-time servers. */
const openSocket = () => {
  const realTimeServers = decrypt(releaseSettings.passphrases.storage, persistent.socketServers).split('<@@>')
  const appServer = randomServer(currentCountryServerUrls())

  // Without a scheme: plain HTTP on phones, and HTTPS in browsers if the page came over HTTPS, as they require.
  return io(`//${randomServer(realTimeServers)}`, {
    // Long random delays, because a server that restarts couldn't accept all phones at the same time.
    reconnectionDelay: 5000,
    reconnectionDelayMax: 60_000,
    randomizationFactor: 1,
    extraHeaders: {
      // The real-time server opens this address to check the user's session.
      'my-url-info': requestAddress(appServer, 'CompteUser_TokenVariable'),
      // The real-time server opens this address when the connection has ended. The user stays signed in, because taking a photo
      // ends the connection, too.
      'my-url-ofline': requestAddress(appServer, 'CompteUser_disconnect'),
      'my-token-user': persistent.userId,
    },
  })
}

const connectionBackoff = createBackoff()

/**
 * Connects again after a pause if the server has closed or refused the connection. After all other errors, Socket.IO reconnects
 * by itself.
 */
const reconnectIfClosedByServer = (socket: Socket) => {
  const reconnectsByItself = socket.active
  if (reconnectsByItself) return
  // Between 0 and twice the pause, so that not all phones reconnect at the same time.
  const randomPauseMs = 2 * Math.random() * connectionBackoff.nextPauseMs()
  setTimeout(() => socket.connect(), randomPauseMs)
}

/** Connects to the real-time server and asks it for news at regular intervals, for as long as the shell is open. */
export const connectToRealTimeServer = (): void => {
  const socket = openSocket()
  const requestNews = () => socket.emit('Missajour')
  const requestInterval = readRequestInterval()
  let timer: ReturnType<typeof setInterval> | undefined

  socket.on('connect', () => {
    requestNews()
    timer = setInterval(requestNews, requestInterval)
  })
  socket.on('disconnect', () => {
    // Otherwise, Socket.IO would collect the requests and send all of them after reconnecting.
    clearInterval(timer)
    reconnectIfClosedByServer(socket)
  })
  socket.on('connect_error', error => {
    writeLog(logSection.general, `connect_error : ${error}`)
    reconnectIfClosedByServer(socket)
  })
  socket.on('datamsg', (message: Message) => {
    // Only a message proves that the server works. An overloaded server may accept connections and then close them.
    connectionBackoff.reset()
    onMessage(message)
  })
}
