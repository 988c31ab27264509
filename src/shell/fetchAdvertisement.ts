// Fetches a new advertisement, and shows it when it wouldn't disturb the user.
import { sendRequest } from '../core/request/sendRequest'
import { mainWindow } from '../core/shell'
import { optionalText } from '../core/wire/codec'
import { type Audience, fetchNewAdvertisementRequest, fullPageAdvertisement } from '../core/wire/shell'
import type { ResponseOf } from '../core/wire/verb'
import { openScreenKeepingMessages } from './openScreenKeepingMessages'
import { latestAdvertisementKey, readOrResetReceivedIds, rememberAdvertisement } from './receivedAdvertisements'
import { hasUndismissedAdvertisement } from './storedAdvertisement'
import { waitUntilUserIsIdle } from './waitUntilUserIsIdle'

type Advertisement = ResponseOf<typeof fetchNewAdvertisementRequest>

const openFullPageAdvertisement = (data: string) => {
  const { page } = fullPageAdvertisement.read(data)
  openScreenKeepingMessages('HomeAplication_pagepub', `PAGEPUB<@@>${page}`)
}

/** The format of `data` depends on the kind of advertisement. */
const showAdvertisement = ({ kind, data }: Advertisement, audience: Audience) => {
  if (kind === 'notification') mainWindow().NOTIFICATION_globalfonction(data)
  // The popup needs the audience so that the servers can count a tap on it.
  if (kind === 'popup') mainWindow().PUBPOPUP_globalfonction(`${data}<_>${audience}`)
  if (kind === 'gotopagepub') openFullPageAdvertisement(data)
}

let isWaitingToShow = false

/** The app ignores new advertisements while one is waiting until the user is idle, or one with a countdown is open. */
const isAnotherWaitingOrOpen = () => isWaitingToShow || hasUndismissedAdvertisement()

/** Ignores the response if the phone has already received the advertisement. */
export const fetchAdvertisement = async (audience: Audience): Promise<void> => {
  const getValues = () => ({ audience, seen: readOrResetReceivedIds(audience) })
  const isStillWanted = () => !isAnotherWaitingOrOpen()
  const advertisement = await sendRequest(fetchNewAdvertisementRequest, getValues, { isStillWanted })
  // Another one may have arrived before the response.
  if (advertisement.key === latestAdvertisementKey(audience) || isAnotherWaitingOrOpen()) return

  const hasContent = optionalText.read(advertisement.data) !== ''
  // Popups and full-page advertisements wait until they wouldn't disturb the user.
  if (hasContent && advertisement.kind !== 'notification') {
    isWaitingToShow = true
    await waitUntilUserIsIdle()
    isWaitingToShow = false
  }
  // Remembered only after the wait: if the shell closes before that, the app fetches the advertisement again.
  rememberAdvertisement(audience, advertisement)
  if (hasContent) showAdvertisement(advertisement, audience)
}

// Exported under the name that the platform's documentation uses.
export { fetchAdvertisement as GET_ADS }
