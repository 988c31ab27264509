// Connects to the real-time server while the shell is open, and asks it for a message every few seconds. A message ends the
// session, reports changed data, or announces notifications and advertisements, which the app then fetches and shows.
import { io } from 'socket.io-client'
import { isGuest } from '../core/account/currentAccount'
import { logSection, writeLog } from '../core/console'
import { installCode, releaseSettings } from '../core/constants'
import { isAnotherScreenOpening, openScreen } from '../core/navigation'
import { changeTokens, handleTokenChange } from '../core/request/changeTokens'
import { sendRequest } from '../core/request/sendRequest'
import { buildRequestUrl, currentCountryServerUrls, randomServer } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { type Decoded, list, text } from '../core/wire/codec'
import { realTimeSettingsCodec } from '../core/wire/enteredAccount'
import { decrypt } from '../core/wire/envelope'
import {
  type Audience,
  audiences,
  fetchNewAdvertisementRequest,
  fetchNewNotificationsRequest,
  fullPageAdvertisement,
  pushMessage,
  sessionStates,
} from '../core/wire/shell'
import { name_apps } from '../core/wire/verbEncoding'
import { showAdvertisement } from './advertisement'
import { showNotifications } from './notifications'

export const connectToRealTimeServer = (): void => {
  const socket = io(realTimeServerAddress(), { extraHeaders: userHeaders() })
  socket.on('connect', () => socket.emit('Missajour'))
  // `volatile` requests are dropped while the connection is lost. Otherwise, Socket.IO would send all of them afterwards.
  setInterval(() => socket.volatile.emit('Missajour'), requestInterval())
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

/** What the server sends: an encrypted message, or an encrypted error. */
interface EncryptedMessage {
  ajx?: string
  ajxER?: string
}

const handleMessage = ({ ajx: encryptedMessage = '', ajxER: encryptedError = '' }: EncryptedMessage) => {
  // Without an error, the field is missing, empty or "vide". `read` then returns ''.
  const hasError = text.read(encryptedError) !== ''
  if (hasError) {
    writeLog(logSection.general, `ajxER : ${decrypt(releaseSettings.passphrases.error, encryptedError)}`)
    return
  }
  const message = pushMessage.read(decrypt(installCode, encryptedMessage))
  writeLog(logSection.general, `dataa : ${message.state}`)
  // While another screen is opening, ignore the message. The stored values that it is compared with may already be deleted.
  if (!isAnotherScreenOpening()) handleDecryptedMessage(message)
}

type Message = Decoded<typeof pushMessage>

/** Handles only the most urgent part of a message, because the next message repeats what wasn't handled. */
const handleDecryptedMessage = (message: Message) => {
  const hasSessionEnded = message.state === sessionStates.ended
  if (!hasSessionEnded && message.state !== sessionStates.valid) return
  // After the end of the session, users see the same message as after a change of their data, and are signed out.
  const changedToken = hasSessionEnded ? changeTokens.user : findChangedToken(message)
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

// ---- Notifications and advertisements ----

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

const fetchNotifications = async () => {
  const { key, notifications } = await sendRequest(fetchNewNotificationsRequest, () => ({}))
  // Two messages in a row can fetch the same notifications.
  if (key === persistent.notificationKey) return
  persistent.notificationKey = key
  if (notifications) void showNotifications(notifications)
}

const storageNames = {
  [audiences.everybody]: { latestKey: 'generalAdvertisementKey', seenIds: 'seenGeneralAdvertisements' },
  [audiences.city]: { latestKey: 'cityAdvertisementKey', seenIds: 'seenCityAdvertisements' },
} as const
const idsCodec = list('<_>', text)

const fetchAdvertisement = async (audience: Audience) => {
  const { latestKey, seenIds } = storageNames[audience]
  // After more than ten, forget all of them, so that the list doesn't grow for ever. The app may then show an old one again.
  if (idsCodec.read(persistent[seenIds]).length > 10) persistent[seenIds] = ''
  const seen = idsCodec.read(persistent[seenIds])
  const { key, kind, id, data } = await sendRequest(fetchNewAdvertisementRequest, () => ({ audience, seen }))
  // Two messages in a row can fetch the same advertisement.
  if (key === session[latestKey]) return
  session[latestKey] = key
  if (id) persistent[seenIds] = idsCodec.write([...seen, id])
  // The format of `data` depends on the kind of advertisement.
  if (!data) return
  if (kind === 'notification') void showNotifications(data)
  // The popup needs the audience so that the servers can count a tap on it.
  if (kind === 'popup') showAdvertisement(`${data}<_>${audience}`)
  if (kind === 'gotopagepub') {
    const { page } = fullPageAdvertisement.read(data)
    openScreen('HomeAplication_pagepub', { target: 'content', params: `PAGEPUB<@@>${page}`, delayMs: 500 })
  }
}

// Exported under the names that the platform's documentation uses.
export { fetchAdvertisement as GET_ADS, fetchNotifications as GET_NOTIFICATION }
