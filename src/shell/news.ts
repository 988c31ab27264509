// Fetches notifications and advertisements when the real-time connection reports new ones, and passes them to the shell.
import { clearListCache } from '../core/lists/listCache'
import { sendRequest } from '../core/request/sendRequest'
import { setScreenParams } from '../core/screenParams'
import { mainWindow } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { list, optionalText, text } from '../core/wire/codec'
import {
  type Audience,
  ADS as fetchNewAdvertisementRequest,
  NOTIFICATION as fetchNewNotificationsRequest,
  fullPageAdvertisement,
} from '../core/wire/shell'
import type { ResponseOf } from '../core/wire/verb'
import { isAdvertisementShown } from './isAdvertisementShown'
import { openScreenKeepingMessages } from './openScreenKeepingMessages'
import { waitUntilUserIsIdle } from './waitUntilUserIsIdle'

// ---- Notifications ----

let requestCount = 0
/** The number of the request whose response contained the stored key. */
let storedKeyRequest = 0

/**
 * Stores the key of the latest notifications. If the response to a later request has arrived first, keeps its key, which is
 * newer.
 */
const storeKeyUnlessOutdated = (key: string, requestNumber: number) => {
  if (requestNumber < storedKeyRequest) return
  persistent.notificationKey = key
  storedKeyRequest = requestNumber
}

/** Shows new notifications. Clears the cached list, because it may show the old state of the items that they are about. */
const showNewNotifications = (notifications: string) => {
  clearListCache()
  mainWindow().NOTIFICATION_globalfonction(notifications)
}

/**
 * Fetches notifications and shows them, unless their key is the stored one: the app has then already fetched them. If a response
 * arrives after that of a later request, its notifications are shown, too, but its key is outdated and isn't stored.
 */
const fetchNotifications = async (): Promise<void> => {
  requestCount++
  const requestNumber = requestCount
  const { key, notifications } = await sendRequest(fetchNewNotificationsRequest, () => ({}))
  const isAlreadyFetched = key === persistent.notificationKey
  if (isAlreadyFetched) return
  storeKeyUnlessOutdated(key, requestNumber)
  const hasContent = optionalText.read(notifications) !== ''
  if (hasContent) showNewNotifications(notifications)
}

// ---- Advertisements ----

/**
 * Where the values for each audience are stored: `t` is for advertisements to all users, `v` for those to the user's city.
 * The servers change the key of an audience when there is a new advertisement for it, and the phone stores the `lastKey`.
 * `receivedIds` are the advertisements that the phone has already received.
 */
const storageNames = {
  t: { lastKey: 'generalAdvertisementKey', receivedIds: 'seenGeneralAdvertisements' },
  v: { lastKey: 'cityAdvertisementKey', receivedIds: 'seenCityAdvertisements' },
} as const

const idsCodec = list('<_>', text)

/** When the user has seen more advertisements than this, all of them may be shown again. */
const maxSeenAdvertisements = 10

let isWaitingToShow = false

/** Waits for a moment when an advertisement doesn't disturb the user. */
const waitToShow = async () => {
  isWaitingToShow = true
  await waitUntilUserIsIdle()
  isWaitingToShow = false
}

/** Whether an advertisement is open, or waits until it doesn't disturb the user. Others are ignored meanwhile. */
const hasAdvertisement = () => isWaitingToShow || isAdvertisementShown()

/**
 * Returns the ids of the advertisements that the user has seen, so that the servers send another one. If there are too many,
 * deletes all of them.
 */
const readOrResetSeenIds = (audience: Audience) => {
  const { receivedIds: seenIdsName } = storageNames[audience]
  const ids = idsCodec.read(persistent[seenIdsName])
  if (ids.length <= maxSeenAdvertisements) return ids
  persistent[seenIdsName] = ''
  return []
}

/**
 * Stores that an advertisement was received. The app only fetches another one when the servers report a new `key`. It then sends
 * them the ids of the received advertisements, so that they don't return one of these again.
 */
const storeAsReceived = (
  { key, id }: Pick<ResponseOf<typeof fetchNewAdvertisementRequest>, 'key' | 'id'>,
  audience: Audience,
) => {
  const { lastKey: keyName, receivedIds: idsName } = storageNames[audience]
  session[keyName] = key
  if (id) persistent[idsName] = idsCodec.write([...idsCodec.read(persistent[idsName]), id])
}

/** Opens an advertisement that fills a whole screen. */
const openFullPageAdvertisement = (data: string) => {
  openScreenKeepingMessages('HomeAplication_pagepub')
  // Set only now, because the line above stores the current screen's parameters for when the user goes back.
  setScreenParams('PAGEPUB', fullPageAdvertisement.read(data).page)
}

/**
 * Shows an advertisement as a notification, a popup or a page ("gotopagepub"). The format of `data` depends on this kind. A
 * popup also gets the audience, which the servers need to count a tap on it.
 */
const showAdvertisement = (
  { kind, data }: Pick<ResponseOf<typeof fetchNewAdvertisementRequest>, 'kind' | 'data'>,
  audience: Audience,
) => {
  const { NOTIFICATION_globalfonction: showNotifications, PUBPOPUP_globalfonction: showPopup } = mainWindow()
  if (kind === 'notification') showNotifications(data)
  if (kind === 'popup') showPopup(`${data}<_>${audience}`)
  if (kind === 'gotopagepub') openFullPageAdvertisement(data)
}

/**
 * Fetches a new advertisement and shows it, if it has content. Popups and pages first wait until they don't disturb the user.
 * Only then are they stored as received, so the app fetches them again if the shell closes during the wait.
 */
const fetchAdvertisement = async (audience: Audience): Promise<void> => {
  const advertisement = await sendRequest(
    fetchNewAdvertisementRequest,
    () => ({ audience, seen: readOrResetSeenIds(audience) }),
    {
      isStillWanted: () => !hasAdvertisement(),
    },
  )
  const isAlreadyReceived = advertisement.key === session[storageNames[audience].lastKey]
  const hasAnotherArrivedMeanwhile = hasAdvertisement()
  if (isAlreadyReceived || hasAnotherArrivedMeanwhile) return
  const hasContent = optionalText.read(advertisement.data) !== ''
  const couldDisturbUser = hasContent && advertisement.kind !== 'notification'
  if (couldDisturbUser) await waitToShow()
  storeAsReceived(advertisement, audience)
  if (hasContent) showAdvertisement(advertisement, audience)
}

// The platform's documents call these functions by the names after `as`.
export { fetchAdvertisement as GET_ADS, fetchNotifications as GET_NOTIFICATION }
