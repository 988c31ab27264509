// The real-time connection, which tells phones about the latest change tokens and notifications.
import type { Server as HttpServer } from 'node:http'
import { Server, type Socket } from 'socket.io'
import { decrypt, encrypt } from '../src/core/wire/envelope'
import { audiences, pushMessage, sessionStates } from '../src/core/wire/shell'
import { latestAdvertisementId } from './answers/advertisements'
import { latestNotificationId } from './answers/notifications'
import { type Platform, splitAddress } from './platform'
import { changeTokens, findRequester } from './requesters'

// The names of the messages between the app and the platform: the request for news, and the response.
const newsRequest = 'Missajour'
const newsResponse = 'datamsg'

const readConnectionHeaders = ({ handshake }: Socket, passphrase: string) => {
  const { 'my-url-info': encryptedAddress = '', 'my-token-user': userId = '' } = handshake.headers
  const { query: encryptedRequest } = splitAddress(String(encryptedAddress))
  // The fourth part of the request contains the values, the session token first.
  const [, , , values = ''] = decrypt(passphrase, encryptedRequest).split('@')
  const [sessionToken = ''] = values.split('<_>')
  return { userId: String(userId), sessionToken }
}

/** Sends news to a phone when it asks for news and, from then on, whenever the news changes. */
const sendNewsTo = (socket: Socket, platform: Platform) => {
  const { userId, sessionToken } = readConnectionHeaders(socket, platform.release.passphrases.envelope)
  let lastSentNews: string | undefined

  const recordActivityAndCreateNews = () => {
    const requester = findRequester(platform.world, sessionToken)
    // A connected phone has the app open, so its user is online.
    if (requester.user) requester.user.seen = Date.now()
    return pushMessage.write({
      state: requester.user?.id === userId ? sessionStates.valid : sessionStates.ended,
      ...changeTokens(platform.world, requester),
      notification: latestNotificationId(platform.world, requester.user?.id),
      everybody: latestAdvertisementId(platform.world, audiences.everybody),
      city: latestAdvertisementId(platform.world, audiences.city),
    })
  }
  const send = (news: string) => {
    lastSentNews = news
    // `ajxER` is for errors, and "vide" means that none has occurred.
    socket.emit(newsResponse, { ajx: encrypt(platform.release.Divor_CodInstallID, news), ajxER: 'vide' })
  }

  socket.on(newsRequest, () => send(recordActivityAndCreateNews()))
  const stopListening = platform.onChange(() => {
    const news = recordActivityAndCreateNews()
    const hasAsked = lastSentNews !== undefined
    if (hasAsked && news !== lastSentNews) send(news)
  })
  socket.on('disconnect', stopListening)
}

export const startRealTimeServer = (server: HttpServer, platform: Platform): void => {
  const sockets = new Server(server, { serveClient: false, cors: { origin: '*' } })
  sockets.on('connection', socket => sendNewsTo(socket, platform))
}
