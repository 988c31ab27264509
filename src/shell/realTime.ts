// Connects to the real-time server while the shell is open, and asks it for a message every few seconds. A message ends the
// session, reports changed data, or announces notifications and advertisements.
import { io } from 'socket.io-client'
import { isGuest } from '../core/account/currentAccount'
import { logSection, writeLog } from '../core/console'
import { installCode, releaseSettings } from '../core/constants'
import { isAnotherScreenOpening } from '../core/navigation'
import { changeTokens, handleTokenChange } from '../core/request/changeTokens'
import { buildRequestUrl, currentCountryServerUrls, randomServer } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { type Decoded, text } from '../core/wire/codec'
import { realTimeSettingsCodec } from '../core/wire/enteredAccount'
import { decrypt } from '../core/wire/envelope'
import { audiences, pushMessage, sessionStates } from '../core/wire/shell'
import { name_apps } from '../core/wire/verbEncoding'
import { fetchAdvertisement } from './advertisement'
import { fetchNotifications } from './notifications'

export const connectToRealTimeServer = (): void => {
  const socket = io(realTimeServerAddress(), { extraHeaders: userHeaders() })
  socket.on('connect', () => socket.emit('Missajour'))
  setInterval(() => {
    // Without this check, Socket.IO would collect the requests, and send all of them after reconnecting.
    if (socket.connected) socket.emit('Missajour')
  }, requestInterval())
  socket.on('connect_error', error => writeLog(logSection.general, `connect_error : ${error}`))
  socket.on('datamsg', handleMessage)
}

// ---- Connecting ----

const realTimeServerAddress = () => {
  const servers = decrypt(releaseSettings.passphrases.storage, persistent.socketServers).split('<@@>')
  // Without a scheme, phones use plain HTTP, and browsers use the scheme of the page. Browsers would block plain HTTP on an
  // HTTPS page.
  return `//${randomServer(servers)}`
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

/** Returns the URL of a request that the real-time server sends to an app server on the user's behalf. */
const requestAddress = (appServer: string, verb: string) => {
  const values = [session.sessionToken, persistent.language, installCode].join('<_>')
  return new URL(buildRequestUrl(appServer, `RD1@${verb}@${name_apps}@${values}`), window.location.href).href
}

/** The default is five seconds. */
const requestInterval = () => {
  const { intervalSeconds } = realTimeSettingsCodec.read(persistent.realTimeSettings)
  return Number.isInteger(intervalSeconds) && intervalSeconds > 0 ? intervalSeconds * 1000 : 5000
}

// ---- Messages ----

type Message = Decoded<typeof pushMessage>

/** The messages are about this user's session. */
const connectedUser = persistent.userId

/** The server sends an encrypted message (`ajx`) or an encrypted error (`ajxER`). */
const handleMessage = ({ ajx = '', ajxER = '' }: { ajx?: string; ajxER?: string }) => {
  // Without an error, the field is missing, empty or "vide". `read` then returns ''.
  if (text.read(ajxER)) {
    writeLog(logSection.general, `ajxER : ${decrypt(releaseSettings.passphrases.error, ajxER)}`)
    return
  }
  const message = pushMessage.read(decrypt(installCode, ajx))
  writeLog(logSection.general, `dataa : ${message.state}`)
  // While another screen is opening, the stored values that the message is compared with may already be deleted.
  if (isAnotherScreenOpening()) return
  // Don't sign out somebody else who is just signing in in another browser window.
  if (persistent.userId && persistent.userId !== connectedUser) return
  // When the session has ended, users see the same message as after a change of their data, and are signed out.
  if (message.state === sessionStates.ended) void handleTokenChange(changeTokens.user)
  if (message.state !== sessionStates.valid) return
  // Only handle what is most urgent. The next message repeats the rest.
  const changedToken = findChangedToken(message)
  if (changedToken) void handleTokenChange(changedToken)
  else fetchNews(message)
}

/** The servers replace a token when its data has changed, for example the data of the account. */
const findChangedToken = (message: Message) => {
  const { appWide, user, account, access } = changeTokens
  // Begin with the changes that affect the user least. After a change of `access` or `account`, they only have to enter the
  // account again. After a change of `appWide`, the installation is repeated.
  return [access, account, user, appWide].find(({ storageKey, responseField }) => {
    const storedToken = persistent[storageKey]
    // There is no token while the user signs in in another browser window.
    return storedToken !== '' && storedToken !== message[responseField]
  })
}

/** The servers send a new key for each kind of news when there is something to fetch. */
const fetchNews = ({ notification, everybody, city }: Message) => {
  if (isGuest() || persistent.isAdvertisementOpen) return
  if (notification !== persistent.notificationKey) {
    // If the user has turned notifications off, also don't fetch an advertisement instead. The platform requires this.
    if (persistent.notifications) void fetchNotifications()
  } else if (everybody !== session.generalAdvertisementKey) {
    void fetchAdvertisement(audiences.everybody)
  } else if (city !== session.cityAdvertisementKey) {
    void fetchAdvertisement(audiences.city)
  }
}
