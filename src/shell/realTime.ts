// The real-time connection. While the shell is open, the server reports changes and news at once.
import { io } from 'socket.io-client'
import { isGuest } from '../core/account'
import { logSection, Function_console as writeLog } from '../core/console'
import { Divor_CodInstallID as installCode, releaseSettings } from '../core/constants'
import { isAnotherScreenOpening } from '../core/navigation'
import { changeTokens } from '../core/request/changeTokens'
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
const fetchNews = async (key: string, fetch: () => Promise<unknown>) => {
  const now = performance.now()
  const mustWait = key === lastFetchedKey && now < nextFetchAt
  if (mustWait) return
  lastFetchedKey = key
  nextFetchAt = now + fetchBackoff.nextPauseMs()
  await fetch()
  // Only reached after a success: if the request fails, the promise of `fetch` never resolves.
  nextFetchAt = 0
  fetchBackoff.reset()
}

/**
 * Returns the changed token, if any. Ignores tokens that aren't stored, because another browser window clears them
 * while it is signing in.
 */
const findChangedToken = (message: Record<string, string>) => {
  const { appWide, user, account, access } = changeTokens
  // If several tokens have changed, the first one in this list counts. The list begins with the changes that affect the
  // user least: they only have to enter the account again. After an app-wide change, the installation starts again.
  return [access, account, user, appWide].find(
    ({ responseField, storageKey }) => persistent[storageKey] && message[responseField] !== persistent[storageKey],
  )
}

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
    // If the user has turned notifications off, new ones are never fetched. Until they turn them on again, this function
    // always ends here, so the app fetches no advertisements either.
    if (persistent.notifications === 'on') void fetchNews(notification, fetchNotifications)
    return
  }
  // "t" stands for advertisements to all users, and "v" for those to the user's city.
  if (everybody !== session.generalAdvertisementKey) void fetchNews(everybody, () => fetchAdvertisement('t'))
  else if (city !== session.cityAdvertisementKey) void fetchNews(city, () => fetchAdvertisement('v'))
}

/**
 * Handles a message of the real-time server: an ended session, a changed token, or news. Only handles the first of them,
 * because the server repeats the others in its next message.
 */
const onMessage = ({ ajx: encryptedMessage = '', ajxER: encryptedError = '' }: Message) => {
  if (textOrVide.read(encryptedError)) return logServerError(encryptedError)
  const message = pushMessage.read(decrypt(installCode, encryptedMessage))
  writeLog(logSection.general, `dataa : ${message.state}`)
  // While the user is leaving, the stored tokens are already cleared.
  if (isAnotherScreenOpening()) return

  if (message.state === sessionStates.ended) return changeTokens.user.handleChange(placements.header)
  if (message.state !== sessionStates.valid) return
  const changedToken = findChangedToken(message)
  // Shows a message on the screen below the header, and then opens the screen where the user continues, such as the list of
  // accounts.
  if (changedToken) return changedToken.handleChange(placements.header)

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

/** Connects to a real-time server. After a network error, Socket.IO reconnects by itself. */
const openSocket = () => {
  const realTimeServers = decrypt(releaseSettings.passphrases.storage, persistent.socketServers).split('<@@>')
  // An app server responds to the app's usual requests. The real-time server asks it whether the user's session is valid.
  const appServer = randomServer(currentCountryServerUrls())

  // Without a scheme: plain HTTP on phones, and HTTPS in browsers if the page came over HTTPS, as they require.
  return io(`//${randomServer(realTimeServers)}`, {
    // Long random delays, because a server that restarts couldn't accept all phones at the same time.
    reconnectionDelay: 5000,
    reconnectionDelayMax: 60_000,
    randomizationFactor: 1,
    extraHeaders: {
      // The real-time server opens this address to check the session.
      'my-url-info': requestAddress(appServer, 'CompteUser_TokenVariable'),
      // The server opens this address when the connection has ended. That doesn't end the session, because taking a photo
      // closes the shell, too.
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
  /** Reconnects if the server has closed or refused the connection, because Socket.IO then doesn't. */
  const reconnectIfClosedByServer = () => {
    if (socket.active) return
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
