// Fetches notifications and advertisements when the real-time connection reports new ones, and passes them to the shell.
import { clearListCache } from '../core/lists/listCache'
import { sendRequest } from '../core/request/sendRequest'
import { setScreenParams } from '../core/screenParams'
import { mainWindow } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { list, text, textOrVide } from '../core/wire/codec'
import { ADS, type Audience, fullPageAdvertisement, NOTIFICATION } from '../core/wire/shell'
import type { ResponseOf } from '../core/wire/verb'
import { isAdvertisementShown } from './isAdvertisementShown'
import { openScreenKeepingMessages } from './openScreenKeepingMessages'
import { waitUntilUserIsIdle } from './waitUntilUserIsIdle'

// ---- Notifications ----

// The requests are numbered, because their responses can arrive in another order.
let lastRequest = 0
let lastAnsweredRequest = 0

/** Fetches new notifications and shows them. */
const fetchNotifications = async (): Promise<void> => {
  lastRequest++
  const thisRequest = lastRequest
  const { key, notifications } = await sendRequest(NOTIFICATION, () => ({}))
  const isAlreadyFetched = key === persistent.notificationKey
  if (isAlreadyFetched) return
  // If a later request was answered first, show these notifications as well, but keep the newer key.
  const isLatestResponse = thisRequest > lastAnsweredRequest
  if (isLatestResponse) {
    persistent.notificationKey = key
    lastAnsweredRequest = thisRequest
  }
  if (!textOrVide.read(notifications)) return
  // The notifications may be about items in the cached list, which then shows their old state.
  clearListCache()
  mainWindow().NOTIFICATION_globalfonction(notifications)
}

// ---- Advertisements ----

/**
 * Where the latest advertisement's key and the ids of the seen advertisements are stored: `t` is for advertisements to all
 * users, `v` for those to the user's city.
 */
const storageKeys = {
  t: { latest: 'generalAdvertisementKey', seen: 'seenGeneralAdvertisements' },
  v: { latest: 'cityAdvertisementKey', seen: 'seenCityAdvertisements' },
} as const

const idsCodec = list('<_>', text)

/** When the user has seen more advertisements than this, all of them may be shown again. */
const maxSeenAdvertisements = 10

/** Whether a fetched advertisement is waiting for a moment when it doesn't disturb the user. */
let isWaiting = false
const hasAdvertisement = () => isWaiting || isAdvertisementShown()

/** Returns the ids of the advertisements that the user has seen, so that the servers send another one. */
const readSeenIds = (seen: (typeof storageKeys)[Audience]['seen']) => {
  const ids = idsCodec.read(persistent[seen])
  if (ids.length <= maxSeenAdvertisements) return ids
  persistent[seen] = ''
  return []
}

/** Shows an advertisement as a notification, a popup or a page, depending on its kind. */
const showAdvertisement = ({ kind, data }: Pick<ResponseOf<typeof ADS>, 'kind' | 'data'>, audience: Audience) => {
  if (kind === 'notification') mainWindow().NOTIFICATION_globalfonction(data)
  if (kind === 'popup') mainWindow().PUBPOPUP_globalfonction(`${data}<_>${audience}`)
  if (kind === 'gotopagepub') {
    openScreenKeepingMessages('HomeAplication_pagepub')
    // Set only now, because the line above stores the current screen's parameters for when the user goes back.
    setScreenParams('PAGEPUB', fullPageAdvertisement.read(data).page)
  }
}

/**
 * Fetches a new advertisement and shows it. Popups and pages wait for a moment when they don't disturb the user.
 */
const fetchAdvertisement = async (audience: Audience): Promise<void> => {
  const { latest, seen } = storageKeys[audience]
  const { key, kind, id, data } = await sendRequest(ADS, () => ({ audience, seen: readSeenIds(seen) }), {
    isStillWanted: () => !hasAdvertisement(),
  })
  const isAlreadyFetched = key === session[latest]
  if (hasAdvertisement() || isAlreadyFetched) return
  const hasContent = textOrVide.read(data) !== ''

  if (hasContent && kind !== 'notification') {
    isWaiting = true
    await waitUntilUserIsIdle()
    isWaiting = false
  }
  // Store the key only after the wait. If the app ends before that, the servers report the advertisement again.
  session[latest] = key
  if (id) persistent[seen] = idsCodec.write([...idsCodec.read(persistent[seen]), id])
  if (hasContent) showAdvertisement({ kind, data }, audience)
}

// The names in the platform's documents.
export { fetchAdvertisement as GET_ADS, fetchNotifications as GET_NOTIFICATION }
