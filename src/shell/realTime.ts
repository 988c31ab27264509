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
import { textOrVide } from '../core/wire/codec'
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
  nextFetchAt = 0
  fetchBackoff.reset()
}

/**
 * Returns the changed token, if any. Ignores tokens that aren't stored, because another browser window clears them
 * while it is signing in.
 */
const findChangedToken = (message: Record<string, string>) => {
  const { appWide, user, account, access } = changeTokens
  return [access, account, user, appWide].find(
    ({ responseField, storageKey }) => persistent[storageKey] && message[responseField] !== persistent[storageKey],
  )
}

const logServerError = (encryptedError: string) => {
  const error = decrypt(releaseSettings.passphrases.error, encryptedError)
  writeLog(logSection.general, `ajxER : ${error}`)
}

/**
 * Handles a message of the server: an ended session, a changed token, new notifications or a new advertisement. Only
 * handles the first of them, because the server repeats the others in its next message.
 */
const onMessage = ({ ajx = '', ajxER = '' }: Message) => {
  if (textOrVide.read(ajxER)) return logServerError(ajxER)
  const message = pushMessage.read(decrypt(installCode, ajx))
  writeLog(logSection.general, `dataa : ${message.state}`)
  // While the user is leaving, the stored tokens are already cleared.
  if (isAnotherScreenOpening()) return

  if (message.state === sessionStates.ended) return changeTokens.user.handleChange(placements.header)
  if (message.state !== sessionStates.valid) return
  const changedToken = findChangedToken(message)
  if (changedToken) return changedToken.handleChange(placements.header)

  if (isAdvertisementShown() || isGuest()) return
  // The keys of the latest notification, and of the latest advertisements for all users and for those of the user's city.
  const { notification, everybody, city } = message
  if (notification !== persistent.notificationKey) {
    if (persistent.notifications === 'on') void fetchNews(notification, fetchNotifications)
  } else if (everybody !== session.generalAdvertisementKey) {
    void fetchNews(everybody, () => fetchAdvertisement('t'))
  } else if (city !== session.cityAdvertisementKey) {
    void fetchNews(city, () => fetchAdvertisement('v'))
  }
}

// ---- The connection ----

/** Returns the address of a request that the real-time server sends for the user. */
const addressForServer = (server: string, verb: string) => {
  const values = [session.sessionToken, persistent.language, installCode].join('<_>')
  return new URL(buildRequestUrl(server, `RD1@${verb}@${name_apps}@${values}`), window.location.href).href
}

/** Returns how often the app asks the server for news, in milliseconds. By default, every five seconds. */
const readRequestInterval = () => {
  const seconds = Number(persistent.realTimeSettings.split('<_>')[1])
  return Number.isInteger(seconds) && seconds > 0 ? seconds * 1000 : 5000
}

/** Opens the connection. After a network error, Socket.IO reconnects by itself. */
const openSocket = () => {
  const server = randomServer(currentCountryServerUrls())
  const socketServers = decrypt(releaseSettings.passphrases.storage, persistent.socketServers)
  const socketServer = randomServer(socketServers.split('<@@>'))

  // Without a scheme: plain HTTP on phones, and HTTPS in browsers if the page came over HTTPS, as they require.
  return io(`//${socketServer}`, {
    // Long random delays, because a server that restarts couldn't accept all phones at the same time.
    reconnectionDelay: 5000,
    reconnectionDelayMax: 60_000,
    randomizationFactor: 1,
    extraHeaders: {
      // With the first address, the server checks the session. With the second one, it reports that the shell was closed.
      // That doesn't end the session, because taking a photo closes the shell, too.
      'my-url-info': addressForServer(server, 'CompteUser_TokenVariable'),
      'my-url-ofline': addressForServer(server, 'CompteUser_disconnect'),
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
    if (!socket.active) setTimeout(() => socket.connect(), 2 * Math.random() * connectionBackoff.nextPauseMs())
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
    connectionBackoff.reset()
    onMessage(message)
  })
}
