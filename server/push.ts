// The real-time connection: tells each phone that uses the app what changed and what is new.
import type { Server as HttpServer } from 'node:http'
import { Server } from 'socket.io'
import { b64_replace_decrypted, encrypted_replace_b64 } from '../src/core/wire/envelope'
import { pushMessage, sessionStates } from '../src/core/wire/shell'
import type { Platform } from './platform'
import { latestIds } from './shell'

/** The session in the address by which the platform is to ask who is there. */
const sessionOf = (address: string, passphrase: string) => {
  const request = b64_replace_decrypted(passphrase, address.split('?').slice(1).join('?'))
  return request.split('@')[3]?.split('<_>')[0] ?? ''
}

export const servePush = (server: HttpServer, platform: Platform) => {
  const { world, release, askerOf, tokens } = platform

  const newsFor = (session: string, user: string) => {
    const asker = askerOf(session)
    return pushMessage.write({
      state: asker.user?.id === user ? sessionStates.valid : sessionStates.ended,
      ...tokens(asker),
      ...latestIds(world, asker),
    })
  }

  const sockets = new Server(server, { serveClient: false, cors: { origin: '*' } })
  sockets.on('connection', socket => {
    const { 'my-url-info': address = '', 'my-token-user': user = '' } = socket.handshake.headers
    const session = sessionOf(String(address), release.passphrases.envelope)
    let told = ''
    const send = (news: string) => {
      told = news
      socket.emit('datamsg', { ajx: encrypted_replace_b64(release.Divor_CodInstallID, news), ajxER: 'vide' })
    }
    socket.on('Missajour', () => send(newsFor(session, String(user))))
    const stop = platform.onChange(() => {
      const news = newsFor(session, String(user))
      if (told && news !== told) send(news)
    })
    socket.on('disconnect', stop)
  })
}
