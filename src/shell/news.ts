// Fetches notifications and advertisements when the real-time connection reports new ones, and passes them to the shell.
import { sendRequest } from '../core/request/sendRequest'
import { setScreenParams } from '../core/screenParams'
import { mainWindow } from '../core/shell'
import { clearListCache } from '../core/storage/listCache'
import { persistent, session } from '../core/storage/stores'
import { list, optionalText, text } from '../core/wire/codec'
import {
  type Audience,
  fetchNewAdvertisementRequest,
  fetchNewNotificationsRequest,
  fullPageAdvertisement,
} from '../core/wire/shell'
import type { ResponseOf } from '../core/wire/verb'
import { hasUndismissedAdvertisement } from './storedAdvertisement'
import { openScreenKeepingMessages } from './openScreenKeepingMessages'
import { waitUntilUserIsIdle } from './waitUntilUserIsIdle'

// ---- Notifications ----

let requestCount = 0
/** The number of the request that returned the stored key. */
let storedKeyRequest = 0

/** Fetches the latest notifications, and shows them unless the app has fetched them before. */
export const fetchNotifications = async (): Promise<void> => {
  // Number the requests, because their responses may arrive in another order.
  requestCount++
  const requestNumber = requestCount
  const { key, notifications } = await sendRequest(fetchNewNotificationsRequest, () => ({}))
  const isAlreadyFetched = key === persistent.notificationKey
  if (isAlreadyFetched) return
  // If a later request has already stored its key, keep that one. With an outdated key, the app would fetch and show the
  // same notifications again.
  if (requestNumber >= storedKeyRequest) {
    persistent.notificationKey = key
    storedKeyRequest = requestNumber
  }
  const hasContent = optionalText.read(notifications) !== ''
  if (!hasContent) return
  // The items in the cached list may have changed.
  clearListCache()
  mainWindow().NOTIFICATION_globalfonction(notifications)
}

// ---- Advertisements ----

type Advertisement = ResponseOf<typeof fetchNewAdvertisementRequest>

/**
 * The names of the stored values for each audience: `t` is all users, and `v` is the user's city. `lastKey` is the key of the
 * latest advertisement, which changes when there is a new one. `receivedIds` are the ids of the advertisements that the phone
 * has already received.
 */
const storageNames = {
  t: { lastKey: 'generalAdvertisementKey', receivedIds: 'seenGeneralAdvertisements' },
  v: { lastKey: 'cityAdvertisementKey', receivedIds: 'seenCityAdvertisements' },
} as const

const idsCodec = list('<_>', text)

/** How many received advertisements the phone remembers. Beyond that, it forgets all of them, and may show them again. */
const maxReceivedIds = 10

let isWaitingToShow = false

/** The app ignores new advertisements while one is waiting until the user is idle, or one with a countdown is open. */
const isAnotherWaitingOrOpen = () => isWaitingToShow || hasUndismissedAdvertisement()

/** The servers don't send these advertisements again. */
const readOrResetReceivedIds = (audience: Audience) => {
  const { receivedIds: idsName } = storageNames[audience]
  const ids = idsCodec.read(persistent[idsName])
  if (ids.length <= maxReceivedIds) return ids
  persistent[idsName] = ''
  return []
}

/**
 * Stores the key and the id of a received advertisement. If the servers later report a different key, there is a new
 * advertisement. The ids keep the servers from sending the same advertisement again.
 */
const storeAsReceived = ({ key, id }: Advertisement, audience: Audience) => {
  const { lastKey: keyName, receivedIds: idsName } = storageNames[audience]
  session[keyName] = key
  if (id) persistent[idsName] = idsCodec.write([...idsCodec.read(persistent[idsName]), id])
}

const openFullPageAdvertisement = (data: string) => {
  const { page } = fullPageAdvertisement.read(data)
  openScreenKeepingMessages('HomeAplication_pagepub', () => setScreenParams('PAGEPUB', page))
}

/** The format of `data` depends on the kind of advertisement. */
const showAdvertisement = ({ kind, data }: Advertisement, audience: Audience) => {
  if (kind === 'notification') mainWindow().NOTIFICATION_globalfonction(data)
  // The popup needs the audience so that the servers can count a tap on it.
  if (kind === 'popup') mainWindow().PUBPOPUP_globalfonction(`${data}<_>${audience}`)
  if (kind === 'gotopagepub') openFullPageAdvertisement(data)
}

const storeAndShowAdvertisement = async (advertisement: Advertisement, audience: Audience) => {
  const hasContent = optionalText.read(advertisement.data) !== ''
  // Popups and full-page advertisements wait until they wouldn't disturb the user.
  const couldDisturbUser = hasContent && advertisement.kind !== 'notification'
  if (couldDisturbUser) {
    isWaitingToShow = true
    await waitUntilUserIsIdle()
    isWaitingToShow = false
  }
  // Stored only after the wait: if the shell closes before that, the app fetches the advertisement again.
  storeAsReceived(advertisement, audience)
  if (hasContent) showAdvertisement(advertisement, audience)
}

/** Fetches an advertisement and shows it, unless the phone has already received it, or another one is waiting or open. */
export const fetchAdvertisement = async (audience: Audience): Promise<void> => {
  const advertisement = await sendRequest(
    fetchNewAdvertisementRequest,
    () => ({ audience, seen: readOrResetReceivedIds(audience) }),
    { isStillWanted: () => !isAnotherWaitingOrOpen() },
  )
  const isAlreadyReceived = advertisement.key === session[storageNames[audience].lastKey]
  // Check again, because another one may have arrived before the response.
  if (isAlreadyReceived || isAnotherWaitingOrOpen()) return
  await storeAndShowAdvertisement(advertisement, audience)
}

// Exported under the names that the platform's documentation uses.
export { fetchAdvertisement as GET_ADS, fetchNotifications as GET_NOTIFICATION }
