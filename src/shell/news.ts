// Fetches and shows notifications and advertisements when the real-time server announces them. This code runs in the shell's
// header, so it shows most of them through the functions that `shell.ts` defines.
import { isGuest } from '../core/account/currentAccount'
import { openScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { findContentFrame, mainWindow } from '../core/shell'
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

/** Fetches one kind of news at a time. The next message announces the others again. */
export const fetchAndShowNews = ({ notification, everybody, city }: Decoded<typeof pushMessage>): void => {
  if (isGuest() || persistent.isAdvertisementOpen) return
  if (notification !== persistent.notificationKey) {
    // If the user has turned notifications off, also don't fetch an advertisement instead. The platform requires this.
    if (persistent.notifications) void fetchAndShowNotifications()
  } else if (everybody !== session.generalAdvertisementKey) {
    void fetchAndShowAdvertisement(audiences.everybody)
  } else if (city !== session.cityAdvertisementKey) {
    void fetchAndShowAdvertisement(audiences.city)
  }
}

const fetchAndShowNotifications = async () => {
  const { key, notifications } = await sendRequest(fetchNewNotificationsRequest, () => ({}))
  // Two messages in a row can fetch the same notifications.
  if (key === persistent.notificationKey) return
  persistent.notificationKey = key
  const hasContent = text.read(notifications) !== ''
  if (hasContent) mainWindow().showNotifications(notifications)
}

// ---- Advertisements ----

/** Not over another advertisement, and not while the user is typing. The next message then announces it again. */
const canShowAdvertisement = () =>
  !persistent.isAdvertisementOpen && !findContentFrame()?.contentDocument?.querySelector(':read-write:focus')

const fetchAndShowAdvertisement = async (audience: Audience) => {
  const getValues = () => ({ audience, seen: readOrResetReceivedIds(audience) })
  const advertisement = await sendRequest(fetchNewAdvertisementRequest, getValues)
  const { key, kind, data } = advertisement
  // Two messages in a row can fetch the same advertisement.
  if (key === session[storageNames[audience].latestKey] || !canShowAdvertisement()) return
  rememberAdvertisement(audience, advertisement)
  const hasContent = text.read(data) !== ''
  if (!hasContent) return
  // The format of `data` depends on the kind of advertisement.
  if (kind === 'notification') mainWindow().showNotifications(data)
  // The popup needs the audience so that the servers can count a tap on it.
  if (kind === 'popup') mainWindow().showAdvertisement(`${data}<_>${audience}`)
  if (kind === 'gotopagepub') {
    const { page } = fullPageAdvertisement.read(data)
    openScreen('HomeAplication_pagepub', { target: 'content', params: `PAGEPUB<@@>${page}`, delayMs: 500 })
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
