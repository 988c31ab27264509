// The real-time connection: tells each phone that uses the app which change tokens and notifications are the latest.
import type { Server as HttpServer } from 'node:http'
import { Server, type Socket } from 'socket.io'
import { b64_replace_decrypted, encrypted_replace_b64 } from '../src/core/wire/envelope'
import { pushMessage, sessionStates } from '../src/core/wire/shell'
import { type Platform, splitAddress } from './platform'
import { latestNewsIds } from './shell'

// The names of the messages on the connection: the app's request for news, and the platform's response.
const newsRequest = 'Missajour'
const newsResponse = 'datamsg'

/** Reads the session token from the encrypted address that a phone sends when it connects. */
const sessionTokenOf = (address: string, passphrase: string) => {
  const { query: encryptedRequest } = splitAddress(address)
  // The fourth part of the request contains the values, the session token first.
  const [, , , values = ''] = b64_replace_decrypted(passphrase, encryptedRequest).split('@')
  const [sessionToken = ''] = values.split('<_>')
  return sessionToken
}

/**
 * Describes whether a phone's session is still valid, and which change tokens and news are the latest. The user counts as
 * active, because a phone is connected only while the app is open.
 */
const createNews = (platform: Platform, sessionToken: string, userId: string) => {
  const requester = platform.findRequester(sessionToken)
  platform.recordActivity(requester)
  return pushMessage.write({
    state: requester.user?.id === userId ? sessionStates.valid : sessionStates.ended,
    ...platform.tokens(requester),
    ...latestNewsIds(platform.world, requester),
  })
}

/** The value of the field `ajxER` in messages without an error. */
const noError = 'vide'

/** Sends news to a phone whenever it asks for them, and from its first request on also as soon as something has changed. */
const sendNewsTo = (socket: Socket, platform: Platform) => {
  const { release } = platform
  const { 'my-url-info': address = '', 'my-token-user': userId = '' } = socket.handshake.headers
  const sessionToken = sessionTokenOf(String(address), release.passphrases.envelope)
  let lastSentNews: string | undefined

  const send = (news: string) => {
    lastSentNews = news
    const { Divor_CodInstallID: installCode } = release
    socket.emit(newsResponse, { ajx: encrypted_replace_b64(installCode, news), ajxER: noError })
  }

  socket.on(newsRequest, () => send(createNews(platform, sessionToken, String(userId))))
  const stopListening = platform.onChange(() => {
    const news = createNews(platform, sessionToken, String(userId))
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
