// The real-time connection: tells each phone that uses the app which change tokens and notifications are the latest.
import type { Server as HttpServer } from 'node:http'
import { Server } from 'socket.io'
import { b64_replace_decrypted, encrypted_replace_b64 } from '../src/core/wire/envelope'
import { pushMessage, sessionStates } from '../src/core/wire/shell'
import type { Platform } from './platform'
import { latestNewsIds } from './shell'

/** Reads the session token from the encrypted address that a phone sends when it connects. */
const sessionTokenOf = (address: string, passphrase: string) => {
  // The encrypted request follows the question mark. Its fourth part begins with the session token.
  const request = b64_replace_decrypted(passphrase, address.split('?').slice(1).join('?'))
  return request.split('@')[3]?.split('<_>')[0] ?? ''
}

/** Connects the phones on which the app is open, and sends each of them a message when its tokens or news have changed. */
export const servePush = (server: HttpServer, platform: Platform) => {
  const { world, release, findRequester, recordActivity, tokens, onChange } = platform

  const sockets = new Server(server, { serveClient: false, cors: { origin: '*' } })
  sockets.on('connection', socket => {
    const { 'my-url-info': address = '', 'my-token-user': userId = '' } = socket.handshake.headers
    const sessionToken = sessionTokenOf(String(address), release.passphrases.envelope)
    let lastMessage = ''

    /** Describes the user's session, change tokens and latest news. */
    const createMessage = () => {
      const requester = findRequester(sessionToken)
      // A phone is connected only while the app is open.
      recordActivity(requester)
      return pushMessage.write({
        state: requester.user?.id === String(userId) ? sessionStates.valid : sessionStates.ended,
        ...tokens(requester),
        ...latestNewsIds(world, requester),
      })
    }
    const send = (message: string) => {
      lastMessage = message
      socket.emit('datamsg', { ajx: encrypted_replace_b64(release.Divor_CodInstallID, message), ajxER: 'vide' })
    }

    // The phone asks for a message every few seconds. Between two requests, it gets each change at once.
    socket.on('Missajour', () => send(createMessage()))
    const stopListening = onChange(() => {
      const message = createMessage()
      // `lastMessage` is empty until the phone has asked for the first time.
      if (lastMessage && message !== lastMessage) send(message)
    })
    socket.on('disconnect', stopListening)
  })
}
