// The real-time connection. While the shell is open, the server reports changes and news at once.
import { io } from 'socket.io-client'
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

/**
 * Fetches the news with this key. The server reports them again and again until they are fetched, so after a failure,
 * waits longer each time.
 */
const fetchNews = async (key: string, sendNewsRequest: () => Promise<unknown>) => {
  const now = performance.now()
  const mustWait = key === lastFetchedKey && now < nextFetchAt
  if (mustWait) return
  lastFetchedKey = key
  nextFetchAt = now + fetchBackoff.nextPauseMs()
  // If the request fails, this promise never resolves, so the pause stays.
  await sendNewsRequest()
  nextFetchAt = 0
  fetchBackoff.reset()
}

/**
 * Returns the changed token, if any. Ignores tokens that aren't stored, because another browser window clears them
 * while it is signing in.
 */
const findChangedToken = (message: Record<string, string>) => {
  const { appWide, user, account, access } = changeTokens
  // If several tokens have changed, the first one in this list counts. The list begins with the changes that affect the user
  // least: they only have to enter the account again. After an app-wide change, the installation starts again.
  return [access, account, user, appWide].find(
    ({ responseField, storageKey }) => persistent[storageKey] && message[responseField] !== persistent[storageKey],
  )
}

/**
 * Shows a message about a change, and then opens the screen where the user continues, such as the list of accounts. The
 * real-time connection runs in the shell's header, which lets the screen below show the message.
 */
const announceChange = (token: ChangeToken) => token.handleChange(placements.header)

const logServerError = (encryptedError: string) => {
  const error = decrypt(releaseSettings.passphrases.error, encryptedError)
  writeLog(logSection.general, `ajxER : ${error}`)
}

/**
 * Fetches new notifications, or else a new advertisement. The message contains a key for each kind of news. There is news if
 * the key differs from the stored one.
 */
const fetchLatestNews = ({ notification, everybody, city }: Decoded<typeof pushMessage>) => {
  const hasNewNotifications = notification !== persistent.notificationKey
  if (hasNewNotifications) {
    // If the user has turned notifications off, new ones are never fetched. Until they turn them on again, this function always
    // ends here, so the app fetches no advertisements either.
    if (persistent.notifications === 'on') void fetchNews(notification, fetchNotifications)
    return
  }
  // "t" stands for advertisements to all users, and "v" for those to the user's city.
  if (everybody !== session.generalAdvertisementKey) void fetchNews(everybody, () => fetchAdvertisement('t'))
  else if (city !== session.cityAdvertisementKey) void fetchNews(city, () => fetchAdvertisement('v'))
}

/**
 * Handles a message of the real-time server. It can report that the session has ended, that something has changed for the user,
 * or that there is news. Only handles the first of these, because the server repeats the others in its next message.
 */
const onMessage = ({ ajx: encryptedMessage = '', ajxER: encryptedError = '' }: Message) => {
  if (textOrVide.read(encryptedError)) return logServerError(encryptedError)
  const message = pushMessage.read(decrypt(installCode, encryptedMessage))
  writeLog(logSection.general, `dataa : ${message.state}`)
  // While the user is leaving, the stored tokens are already cleared.
  if (isAnotherScreenOpening()) return

  const hasSessionEnded = message.state === sessionStates.ended
  if (!hasSessionEnded && message.state !== sessionStates.valid) return
  // After the end of the session, the user has to sign in again, just as after a change of the user's data.
  const changedToken = hasSessionEnded ? changeTokens.user : findChangedToken(message)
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

/**
 * Connects to a real-time server. This server gets two addresses of an app server, which handles the app's usual requests: one
 * to check the user's session, and one to report that the connection has ended.
 */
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
      'my-url-info': requestAddress(appServer, 'CompteUser_TokenVariable'),
      // The user stays signed in when the connection has ended, because taking a photo ends it, too.
      'my-url-ofline': requestAddress(appServer, 'CompteUser_disconnect'),
      'my-token-user': persistent.userId,
    },
  })
}

/** Connects to the real-time server and asks it for news at regular intervals, for as long as the shell is open. */
export const connectToRealTimeServer = (): void => {
  const socket = openSocket()
  const requestNews = () => socket.emit('Missajour')
  const requestInterval = readRequestInterval()
  let timer: ReturnType<typeof setInterval> | undefined

  const connectionBackoff = createBackoff()
  const reconnectIfClosedByServer = () => {
    // After a network error, Socket.IO reconnects by itself. It doesn't if the server has closed or refused the connection.
    const reconnectsByItself = socket.active
    if (reconnectsByItself) return
    // Between 0 and twice the pause, so that not all phones reconnect at the same time.
    const randomPauseMs = 2 * Math.random() * connectionBackoff.nextPauseMs()
    setTimeout(() => socket.connect(), randomPauseMs)
  }

  socket.on('connect', () => {
    requestNews()
    timer = setInterval(requestNews, requestInterval)
  })
  socket.on('disconnect', () => {
    // Otherwise, Socket.IO would collect the requests and send all of them after reconnecting.
    clearInterval(timer)
    reconnectIfClosedByServer()
  })
  socket.on('connect_error', error => {
    writeLog(logSection.general, `connect_error : ${error}`)
    reconnectIfClosedByServer()
  })
  socket.on('datamsg', (message: Message) => {
    // Only a message proves that the server works. An overloaded server may accept connections and then close them.
    connectionBackoff.reset()
    onMessage(message)
  })
}
