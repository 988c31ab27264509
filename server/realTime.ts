// The real-time connection, which tells phones about the latest change tokens and notifications.
import type { Server as HttpServer } from 'node:http'
import { Server, type Socket } from 'socket.io'
import { decrypt, encrypt } from '../src/core/wire/envelope'
import { pushMessage, sessionStates } from '../src/core/wire/shell'
import { type Platform, type Requester, splitAddress } from './platform'
import { latestNewsIds } from './shell'

// The names of the messages between the app and the platform: the request for news, and the response.
const newsRequest = 'Missajour'
const newsResponse = 'datamsg'

/** Reads the session token from the encrypted address that a phone sends when it connects. */
const sessionTokenOf = (address: string, passphrase: string) => {
  const { query: encryptedRequest } = splitAddress(address)
  // The fourth part of the request contains the values, the session token first.
  const [, , , values = ''] = decrypt(passphrase, encryptedRequest).split('@')
  const [sessionToken = ''] = values.split('<_>')
  return sessionToken
}

/** Reads the user's id and the session token from the headers that a phone sends when it connects. */
const readConnectionHeaders = ({ handshake }: Socket, passphrase: string) => {
  const { 'my-url-info': encryptedAddress = '', 'my-token-user': userId = '' } = handshake.headers
  return { userId: String(userId), sessionToken: sessionTokenOf(String(encryptedAddress), passphrase) }
}

/**
 * Creates the message that tells a phone whether its session is still valid. It also contains the current change tokens, and
 * the ids of the latest notification and advertisements.
 */
const createNews = (platform: Platform, requester: Requester, userId: string) =>
  pushMessage.write({
    state: requester.user?.id === userId ? sessionStates.valid : sessionStates.ended,
    ...platform.tokens(requester),
    ...latestNewsIds(platform.world, requester),
  })

/** Returns encrypted news for a phone (`ajx`). The field `ajxER` is for errors, and "vide" means that no error has occurred. */
const encryptNews = ({ release }: Platform, news: string) => ({
  ajx: encrypt(release.Divor_CodInstallID, news),
  ajxER: 'vide',
})

/**
 * Sends news to a phone when it asks for news and, from then on, whenever the news changes. Also records the phone's user as
 * active, because a connected phone has the app open.
 */
const sendNewsTo = (socket: Socket, platform: Platform) => {
  const { userId, sessionToken } = readConnectionHeaders(socket, platform.release.passphrases.envelope)
  let lastSentNews: string | undefined

  const recordActivityAndCreateNews = () => {
    const requester = platform.findRequester(sessionToken)
    platform.recordActivity(requester)
    return createNews(platform, requester, userId)
  }
  const send = (news: string) => {
    lastSentNews = news
    socket.emit(newsResponse, encryptNews(platform, news))
  }

  socket.on(newsRequest, () => send(recordActivityAndCreateNews()))
  const stopListening = platform.onChange(() => {
    const news = recordActivityAndCreateNews()
    const hasAsked = lastSentNews !== undefined
    if (hasAsked && news !== lastSentNews) send(news)
  })
  socket.on('disconnect', stopListening)
}

/** Accepts connections from all phones on which the app is open, and keeps these phones up to date. */
export const startRealTimeServer = (server: HttpServer, platform: Platform): void => {
  const sockets = new Server(server, { serveClient: false, cors: { origin: '*' } })
  sockets.on('connection', socket => sendNewsTo(socket, platform))
}
