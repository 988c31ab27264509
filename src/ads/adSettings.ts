import { persistent } from '../core/storage/stores'
import { type AdKind, adsConfigCodec } from '../core/wire/ads'

const settingsKeys = { DERIRIRIVERIV: 'secondHandConfig', JOBESTAGE: 'jobsConfig' } as const

/**
 * The platform's settings for a kind of ad. The app only uses `isOpen`, and sends the others back to the servers.
 * `lifetime` says how long a new or extended ad is kept.
 */
export const adSettings = (kind: AdKind) => {
  const { enabled, autoDelete, lifetime, renewable } = adsConfigCodec.read(persistent[settingsKeys[kind]])
  return { isOpen: enabled !== 'n', autoDelete, lifetime, renewable }
}
