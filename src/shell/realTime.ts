// While the shell is open, the server tells at once when something changed or is new.
import { io } from 'socket.io-client'
import { isGuest } from '../core/account'
import { Function_console, logSection } from '../core/console'
import { Divor_CodInstallID, releaseSettings } from '../core/constants'
import { isLeaving } from '../core/navigation'
import { changeTokenKinds } from '../core/request/changeTokens'
import { randomServer, requestUrl, serversForCountry } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { textOrVide } from '../core/wire/codec'
import { b64_replace_decrypted } from '../core/wire/envelope'
import { pushMessage, sessionStates } from '../core/wire/shell'
import { name_apps } from '../core/wire/verb'
import { GET_ADS, GET_NOTIFICATION } from './announcements'
import { isAdvertisementShown } from './isAdvertisementShown'

interface Message {
  ajx?: string
  ajxER?: string
}

const { appWide, user, account, link } = changeTokenKinds

const longestPause = 300_000

/** How long a server in trouble is left alone: twice as long each time, until something works again. */
const growingPause = () => {
  let pause = 0
  return {
    next: () => {
      pause = Math.min(2 * pause || 5000, longestPause)
      return pause
    },
    end: () => {
      pause = 0
    },
  }
}

const betweenFetches = growingPause()
let fetched = ''
let notBefore = 0

/** What couldn't be fetched is announced again and again. Anything newer needn't wait for it. */
const fetchNews = async (news: string, fetch: () => Promise<unknown>) => {
  const now = performance.now()
  if (news === fetched && now < notBefore) return
  fetched = news
  notBefore = now + betweenFetches.next()
  await fetch()
  notBefore = 0
  betweenFetches.end()
}

/** One message starts one thing at most; the next message brings what is left. */
const receive = ({ ajx = '', ajxER = '' }: Message) => {
  if (textOrVide.read(ajxER)) {
    return Function_console(
      logSection.general,
      `ajxER : ${b64_replace_decrypted(releaseSettings.passphrases.error, ajxER)}`,
    )
  }
  const text = b64_replace_decrypted(Divor_CodInstallID, ajx)
  const news = pushMessage.read(text)
  Function_console(logSection.general, `dataa : ${news.state}`)
  // Whoever is leaving has already dropped what the tokens are compared with.
  if (isLeaving()) return
  if (news.state === sessionStates.ended) return user.changed('z')
  if (news.state !== sessionStates.valid) return
  // Another window of the browser that is just signing in has emptied them.
  const token = [link, account, user, appWide].find(
    ({ member, key }) => persistent[key] && news[member] !== persistent[key],
  )
  if (token) return token.changed('z')

  if (isAdvertisementShown() || isGuest()) return
  if (news.notification !== persistent.notificationKey) {
    if (persistent.notifications === 'on') void fetchNews(news.notification, GET_NOTIFICATION)
  } else if (news.everybody !== session.generalAdvertisementKey) void fetchNews(news.everybody, () => GET_ADS('t'))
  else if (news.city !== session.cityAdvertisementKey) void fetchNews(news.city, () => GET_ADS('v'))
}

/** The server asks for these by itself: who is there, and that the shell closed, as for each photo. No session ends then. */
const addressFor = (server: string, verb: string) => {
  const values = [session.sessionToken, persistent.language, Divor_CodInstallID].join('<_>')
  return new URL(requestUrl(server, `RD1@${verb}@${name_apps}@${values}`), window.location.href).href
}

export const connect = () => {
  const server = randomServer(serversForCountry())
  const host = randomServer(
    b64_replace_decrypted(releaseSettings.passphrases.storage, persistent.socketServers).split('<@@>'),
  )
  const seconds = Number(persistent.realTimeSettings.split('<_>')[1])
  const period = Number.isInteger(seconds) && seconds > 0 ? seconds * 1000 : 5000

  // On a phone that is plain HTTP. A page that came by HTTPS may ask for nothing else.
  const socket = io(`//${host}`, {
    // All phones lose a server in the same moment, and it can't take them all back in one.
    reconnectionDelay: 5000,
    reconnectionDelayMax: 60_000,
    randomizationFactor: 1,
    extraHeaders: {
      'my-url-info': addressFor(server, 'CompteUser_TokenVariable'),
      'my-url-ofline': addressFor(server, 'CompteUser_disconnect'),
      'my-token-user': persistent.userId,
    },
  })
  const ask = () => socket.emit('Missajour')
  let timer: ReturnType<typeof setInterval> | undefined
  const betweenConnections = growingPause()
  /** After a lost connection it comes back by itself, but not after one that the server has ended or refused. */
  const comeBack = () => {
    if (!socket.active) setTimeout(() => socket.connect(), 2 * Math.random() * betweenConnections.next())
  }
  socket.on('connect', () => {
    ask()
    timer = setInterval(ask, period)
  })
  socket.on('disconnect', () => {
    // What is asked without a connection would all be sent at once when it comes back.
    clearInterval(timer)
    comeBack()
  })
  socket.on('connect_error', error => {
    Function_console(logSection.general, `connect_error : ${error}`)
    comeBack()
  })
  socket.on('datamsg', (message: Message) => {
    betweenConnections.end()
    receive(message)
  })
}
