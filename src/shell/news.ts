// Fetches and shows notifications and advertisements when the real-time server announces them. This code runs in the shell's
// header, so it shows most of them through the functions that `shell.ts` defines.
import { isGuest } from '../core/account/currentAccount'
import { openScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { mainWindow } from '../core/shell'
import { clearListCache } from '../core/storage/listCache'
import { persistent, session } from '../core/storage/stores'
import { type Decoded, list, text } from '../core/wire/codec'
import {
  type Audience,
  audiences,
  fetchNewAdvertisementRequest,
  fetchNewNotificationsRequest,
  fullPageAdvertisement,
  type pushMessage,
} from '../core/wire/shell'
import { waitUntilUserIsIdle } from './waitUntilUserIsIdle'

/** Fetches one kind of news at a time. The next message announces the others again. */
export const fetchAndShowNews = ({ notification, everybody, city }: Decoded<typeof pushMessage>): void => {
  // Guests get no news, and other users get none while an advertisement with a countdown is open.
  if (isGuest() || persistent.isAdvertisementOpen) return
  if (notification !== persistent.notificationKey) {
    // If the user has turned notifications off, also don't fetch an advertisement instead. The platform requires this.
    if (persistent.notifications) void fetchUnlessPaused(notification, fetchAndShowNotifications)
  } else if (everybody !== session.generalAdvertisementKey) {
    void fetchUnlessPaused(everybody, () => fetchAndShowAdvertisement(audiences.everybody))
  } else if (city !== session.cityAdvertisementKey) {
    void fetchUnlessPaused(city, () => fetchAndShowAdvertisement(audiences.city))
  }
}

/** The pause after a failure: at first five seconds, then twice as long each time, up to five minutes. */
export const nextPauseMs = (lastPauseMs = 0): number => Math.min(2 * lastPauseMs || 5000, 300_000)

let unfinishedFetch: { key: string; pauseMs: number; retryAt: number } | undefined

/**
 * Calls `fetch`, unless it was just called for the same `key` and hasn't finished yet. Another key needn't wait, but its next
 * pause is longer, too.
 */
const fetchUnlessPaused = async (key: string, fetch: () => Promise<unknown>) => {
  const isPaused = unfinishedFetch?.key === key && performance.now() < unfinishedFetch.retryAt
  if (isPaused) return
  const pauseMs = nextPauseMs(unfinishedFetch?.pauseMs)
  unfinishedFetch = { key, pauseMs, retryAt: performance.now() + pauseMs }
  // Never resolves if the servers don't respond.
  await fetch()
  unfinishedFetch = undefined
}

// ---- Notifications ----

let requestCount = 0
/** The number of the request that returned the stored key. */
let storedKeyRequest = 0

/** Shows nothing if the app has fetched the notifications before. */
const fetchAndShowNotifications = async () => {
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
  const hasContent = text.read(notifications) !== ''
  if (!hasContent) return
  // The items in the cached list may have changed.
  clearListCache()
  mainWindow().showNotifications(notifications)
}

// ---- Advertisements ----

let isWaitingToShow = false

/** The app ignores new advertisements while one is waiting until the user is idle, or one with a countdown is open. */
const isAnotherWaitingOrOpen = () => isWaitingToShow || persistent.isAdvertisementOpen

/** Ignores the response if the phone has already received the advertisement. */
const fetchAndShowAdvertisement = async (audience: Audience) => {
  const getValues = () => ({ audience, seen: readOrResetReceivedIds(audience) })
  const isStillWanted = () => !isAnotherWaitingOrOpen()
  const advertisement = await sendRequest(fetchNewAdvertisementRequest, getValues, { isStillWanted })
  const { key, kind, data } = advertisement
  const { latestKey } = storageNames[audience]
  // Another one may have arrived before the response.
  if (key === session[latestKey] || isAnotherWaitingOrOpen()) return

  const hasContent = text.read(data) !== ''
  // Popups and full-page advertisements wait until they wouldn't disturb the user.
  if (hasContent && kind !== 'notification') {
    isWaitingToShow = true
    await waitUntilUserIsIdle()
    isWaitingToShow = false
  }
  // Remembered only after the wait: if the shell closes before that, the app fetches the advertisement again.
  rememberAdvertisement(audience, advertisement)
  if (!hasContent) return
  // The format of `data` depends on the kind of advertisement.
  if (kind === 'notification') mainWindow().showNotifications(data)
  // The popup needs the audience so that the servers can count a tap on it.
  if (kind === 'popup') mainWindow().showAdvertisement(`${data}<_>${audience}`)
  if (kind === 'gotopagepub') {
    const { page } = fullPageAdvertisement.read(data)
    openScreen('HomeAplication_pagepub', { target: 'content', params: `PAGEPUB<@@>${page}` })
  }
}

/**
 * If the real-time server reports another key than `latestKey`, the app fetches a new advertisement. `ids` tells the servers
 * which ones not to send again.
 */
const storageNames = {
  [audiences.everybody]: { latestKey: 'generalAdvertisementKey', ids: 'seenGeneralAdvertisements' },
  [audiences.city]: { latestKey: 'cityAdvertisementKey', ids: 'seenCityAdvertisements' },
} as const

const idsCodec = list('<_>', text)

/** After more than ten, forgets all ids, so that the list doesn't grow for ever. The app may then show an old one again. */
const readOrResetReceivedIds = (audience: Audience) => {
  const { ids: idsName } = storageNames[audience]
  if (idsCodec.read(persistent[idsName]).length > 10) persistent[idsName] = ''
  return idsCodec.read(persistent[idsName])
}

const rememberAdvertisement = (audience: Audience, { key, id }: { key: string; id: string }) => {
  const { latestKey, ids } = storageNames[audience]
  session[latestKey] = key
  if (id) persistent[ids] = idsCodec.write([...idsCodec.read(persistent[ids]), id])
}

// Exported under the names that the platform's documentation uses.
export { fetchAndShowAdvertisement as GET_ADS, fetchAndShowNotifications as GET_NOTIFICATION }
