// Remembers which advertisements the phone has received.
import { persistent, session } from '../core/storage/stores'
import { list, text } from '../core/wire/codec'
import { type Audience, audiences } from '../core/wire/shell'

/**
 * If the real-time server reports another key than `latestKey`, the app fetches a new advertisement. `ids` tells the servers
 * which ones not to send again.
 */
const storageNames = {
  [audiences.everybody]: { latestKey: 'generalAdvertisementKey', ids: 'seenGeneralAdvertisements' },
  [audiences.city]: { latestKey: 'cityAdvertisementKey', ids: 'seenCityAdvertisements' },
} as const

const idsCodec = list('<_>', text)

export const latestAdvertisementKey = (audience: Audience): string => session[storageNames[audience].latestKey]

/** After more than ten, forgets all ids, so that the list doesn't grow for ever. The app may then show an old one again. */
export const readOrResetReceivedIds = (audience: Audience): string[] => {
  const { ids: idsName } = storageNames[audience]
  if (idsCodec.read(persistent[idsName]).length > 10) persistent[idsName] = ''
  return idsCodec.read(persistent[idsName])
}

export const rememberAdvertisement = (audience: Audience, { key, id }: { key: string; id: string }): void => {
  const { latestKey, ids } = storageNames[audience]
  session[latestKey] = key
  if (id) persistent[ids] = idsCodec.write([...idsCodec.read(persistent[ids]), id])
}
