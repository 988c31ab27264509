// Fetches what the server has announced, and hands it to the shell.

import { clearListCache } from '../core/lists/listCache'
import { ask } from '../core/request/ask'
import { setScreenParams } from '../core/screenParams'
import { shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { list, text, textOrVide } from '../core/wire/codec'
import { ADS, type Audience, fullPageAdvertisement, NOTIFICATION } from '../core/wire/shell'
import { interruptWith } from './interruptWith'
import { isAdvertisementShown } from './isAdvertisementShown'
import { untilFree } from './untilFree'

let asked = 0
let answered = 0

export const GET_NOTIFICATION = async () => {
  const turn = ++asked
  const { key, notifications } = await ask(NOTIFICATION, () => ({}))
  // A slow answer comes when the next one has brought the same.
  if (key === persistent.notificationKey) return
  // Or it has something else to tell, but an older key.
  if (turn > answered) persistent.notificationKey = key
  answered = Math.max(turn, answered)
  if (!textOrVide.read(notifications)) return
  // What they tell about may stand in it as it was.
  clearListCache()
  shell().NOTIFICATION_globalfonction(notifications)
}

const keys = {
  t: { latest: 'generalAdvertisementKey', seen: 'seenGeneralAdvertisements' },
  v: { latest: 'cityAdvertisementKey', seen: 'seenCityAdvertisements' },
} as const

const ids = list('<_>', text)

/** After so many advertisements the first ones may come again. */
const remembered = 10

/** One that waits until the person is free. If the app ends first, it is announced anew. */
let isWaiting = false
const isTaken = () => isWaiting || isAdvertisementShown()

export const GET_ADS = async (audience: Audience) => {
  const { latest, seen } = keys[audience]
  const alreadySeen = () => {
    const known = ids.read(persistent[seen])
    if (known.length <= remembered) return known
    persistent[seen] = ''
    return []
  }
  const { key, kind, id, data } = await ask(ADS, () => ({ audience, seen: alreadySeen() }), {
    isStillWanted: () => !isTaken(),
  })
  // Here, too, a slow answer comes when the next one has brought the same.
  if (isTaken() || key === session[latest]) return
  if (kind !== 'notification' && textOrVide.read(data)) {
    isWaiting = true
    await untilFree()
    isWaiting = false
  }
  session[latest] = key
  if (id) persistent[seen] = ids.write([...ids.read(persistent[seen]), id])
  if (!textOrVide.read(data)) return
  if (kind === 'notification') shell().NOTIFICATION_globalfonction(data)
  if (kind === 'popup') shell().PUBPOPUP_globalfonction(`${data}<_>${audience}`)
  if (kind !== 'gotopagepub') return
  // The way back leads to what the person was doing.
  interruptWith('HomeAplication_pagepub')
  setScreenParams('PAGEPUB', fullPageAdvertisement.read(data).page)
}
