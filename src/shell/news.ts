// Fetches notifications and advertisements when the real-time connection reports new ones, and passes them to the shell.
import { clearListCache } from '../core/lists/listCache'
import { sendRequest } from '../core/request/sendRequest'
import { setScreenParams } from '../core/screenParams'
import { mainWindow } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { list, optionalText, text } from '../core/wire/codec'
import {
  type Audience,
  fetchNewAdvertisementRequest,
  fetchNewNotificationsRequest,
  fullPageAdvertisement,
} from '../core/wire/shell'
import type { ResponseOf } from '../core/wire/verb'
import { isAdvertisementShown } from './isAdvertisementShown'
import { openScreenKeepingMessages } from './openScreenKeepingMessages'
import { waitUntilUserIsIdle } from './waitUntilUserIsIdle'

// ---- Notifications ----

let requestCount = 0
/** The number of the request that returned the stored key. */
let storedKeyRequest = 0

/**
 * Stores the key of the latest notifications. Does nothing if the response to a later request has already arrived,
 * because its key is newer.
 */
const storeKeyUnlessOutdated = (key: string, requestNumber: number) => {
  if (requestNumber < storedKeyRequest) return
  persistent.notificationKey = key
  storedKeyRequest = requestNumber
}

/** Shows new notifications. Clears the cached list, because the items in it may have changed. */
const showNewNotifications = (notifications: string) => {
  clearListCache()
  mainWindow().NOTIFICATION_globalfonction(notifications)
}

/** Fetches the latest notifications, and shows them unless the app has fetched them before. */
export const fetchNotifications = async (): Promise<void> => {
  // Number the requests, because their responses may arrive in another order.
  requestCount++
  const requestNumber = requestCount
  const { key, notifications } = await sendRequest(fetchNewNotificationsRequest, () => ({}))
  const isAlreadyFetched = key === persistent.notificationKey
  if (isAlreadyFetched) return
  // With an outdated key, the app would fetch and show the same notifications again.
  storeKeyUnlessOutdated(key, requestNumber)
  const hasContent = optionalText.read(notifications) !== ''
  if (hasContent) showNewNotifications(notifications)
}

// ---- Advertisements ----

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

/** Waits until an advertisement wouldn't disturb the user. */
const waitToShow = async () => {
  isWaitingToShow = true
  await waitUntilUserIsIdle()
  isWaitingToShow = false
}

/**
 * Whether an advertisement is waiting until the user is idle, or one with a countdown is open. The app then ignores new
 * advertisements.
 */
const hasAdvertisement = () => isWaitingToShow || isAdvertisementShown()

/**
 * Returns the ids of the advertisements that the phone has received, so that the servers don't send them again. If the list is
 * too long, clears it.
 */
const readOrResetReceivedIds = (audience: Audience) => {
  const { receivedIds: idsName } = storageNames[audience]
  const ids = idsCodec.read(persistent[idsName])
  if (ids.length <= maxReceivedIds) return ids
  persistent[idsName] = ''
  return []
}

/** Adds an advertisement to the stored list of received ones. */
const addReceivedId = (id: string, audience: Audience) => {
  const { receivedIds: idsName } = storageNames[audience]
  const ids = idsCodec.read(persistent[idsName])
  persistent[idsName] = idsCodec.write([...ids, id])
}

/**
 * Stores the key and the id of a received advertisement. If the servers later report a different key, there is a new
 * advertisement. The ids keep the servers from sending the same advertisement again.
 */
const storeAsReceived = (
  { key, id }: Pick<ResponseOf<typeof fetchNewAdvertisementRequest>, 'key' | 'id'>,
  audience: Audience,
) => {
  const { lastKey: keyName } = storageNames[audience]
  session[keyName] = key
  if (id) addReceivedId(id, audience)
}

/** Opens an advertisement that fills a whole screen. */
const openFullPageAdvertisement = (data: string) => {
  openScreenKeepingMessages('HomeAplication_pagepub')
  // Set the parameters last: opening the screen stores the previous ones, so that going back can restore them.
  setScreenParams('PAGEPUB', fullPageAdvertisement.read(data).page)
}

/** Shows an advertisement as a popup. The popup needs the audience so that the servers can count a tap on it. */
const showPopup = (data: string, audience: Audience) => mainWindow().PUBPOPUP_globalfonction(`${data}<_>${audience}`)

/** Shows an advertisement as a notification, a popup or a page ("gotopagepub"). The format of `data` depends on the kind. */
const showAdvertisement = (
  { kind, data }: Pick<ResponseOf<typeof fetchNewAdvertisementRequest>, 'kind' | 'data'>,
  audience: Audience,
) => {
  if (kind === 'notification') mainWindow().NOTIFICATION_globalfonction(data)
  if (kind === 'popup') showPopup(data, audience)
  if (kind === 'gotopagepub') openFullPageAdvertisement(data)
}

/** Marks an advertisement as received, and shows it if it has content. */
const storeAndShowAdvertisement = async (
  advertisement: ResponseOf<typeof fetchNewAdvertisementRequest>,
  audience: Audience,
) => {
  const hasContent = optionalText.read(advertisement.data) !== ''
  // Popups and full-page advertisements wait until they wouldn't disturb the user.
  const couldDisturbUser = hasContent && advertisement.kind !== 'notification'
  if (couldDisturbUser) await waitToShow()
  // Stored only after the wait: if the shell closes before that, the app fetches the advertisement again.
  storeAsReceived(advertisement, audience)
  if (hasContent) showAdvertisement(advertisement, audience)
}

/** Fetches an advertisement and shows it, unless the phone has already received it, or another one is waiting or open. */
export const fetchAdvertisement = async (audience: Audience): Promise<void> => {
  const advertisement = await sendRequest(
    fetchNewAdvertisementRequest,
    () => ({ audience, seen: readOrResetReceivedIds(audience) }),
    {
      isStillWanted: () => !hasAdvertisement(),
    },
  )
  const isAlreadyReceived = advertisement.key === session[storageNames[audience].lastKey]
  const hasAnotherArrivedMeanwhile = hasAdvertisement()
  if (isAlreadyReceived || hasAnotherArrivedMeanwhile) return
  await storeAndShowAdvertisement(advertisement, audience)
}

// Exported under the names that the platform's documentation uses.
export { fetchAdvertisement as GET_ADS, fetchNotifications as GET_NOTIFICATION }
