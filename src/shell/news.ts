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

// Requests are numbered, because their responses can arrive in another order.
let requestCount = 0
/** The highest number of a request whose key is stored. */
let storedKeyRequest = 0

/** Stores the key of the latest notifications, unless the response to a later request has already stored a newer key. */
const storeLatestKey = (key: string, requestNumber: number) => {
  if (requestNumber < storedKeyRequest) return
  persistent.notificationKey = key
  storedKeyRequest = requestNumber
}

/** Fetches new notifications and shows them. */
const fetchNotifications = async (): Promise<void> => {
  requestCount++
  const requestNumber = requestCount
  const { key, notifications } = await sendRequest(NOTIFICATION, () => ({}))
  const isAlreadyFetched = key === persistent.notificationKey
  if (isAlreadyFetched) return
  storeLatestKey(key, requestNumber)
  if (!textOrVide.read(notifications)) return
  // The notifications may be about items in the cached list, which then shows their old state.
  clearListCache()
  mainWindow().NOTIFICATION_globalfonction(notifications)
}

// ---- Advertisements ----

/**
 * Where the values for each audience are stored: `t` is for advertisements to all users, `v` for those to the user's city.
 * The servers change the `newsKey` when there is a new advertisement. `seenIds` are the advertisements that the phone has
 * already received.
 */
const storageKeys = {
  t: { newsKey: 'generalAdvertisementKey', seenIds: 'seenGeneralAdvertisements' },
  v: { newsKey: 'cityAdvertisementKey', seenIds: 'seenCityAdvertisements' },
} as const

const idsCodec = list('<_>', text)

/** When the user has seen more advertisements than this, all of them may be shown again. */
const maxSeenAdvertisements = 10

/** True while a fetched advertisement waits for a moment when it doesn't disturb the user. Others are ignored meanwhile. */
let isWaitingToShow = false
const hasAdvertisement = () => isWaitingToShow || isAdvertisementShown()

/** Returns the ids of the advertisements that the user has seen, so that the servers send another one. */
const readSeenIds = (storageKey: (typeof storageKeys)[Audience]['seenIds']) => {
  const ids = idsCodec.read(persistent[storageKey])
  if (ids.length <= maxSeenAdvertisements) return ids
  persistent[storageKey] = ''
  return []
}

/** Opens an advertisement that fills a whole screen. */
const openFullPageAdvertisement = (data: string) => {
  openScreenKeepingMessages('HomeAplication_pagepub')
  // Set only now, because the line above stores the current screen's parameters for when the user goes back.
  setScreenParams('PAGEPUB', fullPageAdvertisement.read(data).page)
}

/** Shows an advertisement as a notification, a popup or a page. The format of `data` depends on this kind. */
const showAdvertisement = ({ kind, data }: Pick<ResponseOf<typeof ADS>, 'kind' | 'data'>, audience: Audience) => {
  const { NOTIFICATION_globalfonction: showNotifications, PUBPOPUP_globalfonction: showPopup } = mainWindow()
  if (kind === 'notification') showNotifications(data)
  // When the user taps the popup, the servers need the audience to count the tap.
  if (kind === 'popup') showPopup(`${data}<_>${audience}`)
  if (kind === 'gotopagepub') openFullPageAdvertisement(data)
}

/**
 * Fetches a new advertisement and shows it. Popups and pages wait for a moment when they don't disturb the user.
 */
const fetchAdvertisement = async (audience: Audience): Promise<void> => {
  const { newsKey, seenIds } = storageKeys[audience]
  const { key, kind, id, data } = await sendRequest(ADS, () => ({ audience, seen: readSeenIds(seenIds) }), {
    isStillWanted: () => !hasAdvertisement(),
  })
  const isAlreadyFetched = key === session[newsKey]
  // Only one advertisement is shown at a time.
  if (hasAdvertisement() || isAlreadyFetched) return
  const hasContent = textOrVide.read(data) !== ''
  if (hasContent && kind !== 'notification') {
    isWaitingToShow = true
    await waitUntilUserIsIdle()
    isWaitingToShow = false
  }

  // Store the key and the id only after the wait. If the shell closes before that, it later fetches the advertisement again.
  session[newsKey] = key
  // The next request contains this id, so that the servers return another advertisement.
  if (id) persistent[seenIds] = idsCodec.write([...idsCodec.read(persistent[seenIds]), id])
  if (hasContent) showAdvertisement({ kind, data }, audience)
}

// The names in the platform's documents.
export { fetchAdvertisement as GET_ADS, fetchNotifications as GET_NOTIFICATION }
