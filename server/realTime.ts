// The real-time connection: tells each phone that uses the app which change tokens and notifications are the latest.
import type { Server as HttpServer } from 'node:http'
import { Server } from 'socket.io'
import { b64_replace_decrypted, encrypted_replace_b64 } from '../src/core/wire/envelope'
import { pushMessage, sessionStates } from '../src/core/wire/shell'
import type { Platform } from './platform'
import { latestNewsIds } from './shell'

/** Reads the session token from the encrypted address that a phone sends when it connects. */
const sessionTokenOf = (address: string, passphrase: string) => {
  const [, encryptedRequest = ''] = address.split(/\?(.*)/s)
  // The fourth part of the request contains the values, the session token first.
  const [, , , values = ''] = b64_replace_decrypted(passphrase, encryptedRequest).split('@')
  const [sessionToken = ''] = values.split('<_>')
  return sessionToken
}

/** Connects the phones on which the app is open, and sends each of them a message when its tokens or news have changed. */
export const startRealTimeServer = (server: HttpServer, platform: Platform): void => {
  const { world, release, findRequester, recordActivity, tokens, onChange } = platform

  const sockets = new Server(server, { serveClient: false, cors: { origin: '*' } })
  sockets.on('connection', socket => {
    const { 'my-url-info': address = '', 'my-token-user': userId = '' } = socket.handshake.headers
    const sessionToken = sessionTokenOf(String(address), release.passphrases.envelope)
    let hasAskedForMessages = false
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
    /** Sends a message, encrypted with the code of the app's release. `ajxER` would contain an error; "vide" means none. */
    const send = (message: string) => {
      lastMessage = message
      const passphrase = release.Divor_CodInstallID
      socket.emit('datamsg', { ajx: encrypted_replace_b64(passphrase, message), ajxER: 'vide' })
    }

    // The app sends "Missajour" every few seconds to ask for a message. In between, it gets each change at once.
    socket.on('Missajour', () => {
      hasAskedForMessages = true
      send(createMessage())
    })
    const stopListening = onChange(() => {
      const message = createMessage()
      if (hasAskedForMessages && message !== lastMessage) send(message)
    })
    socket.on('disconnect', stopListening)
  })
}
