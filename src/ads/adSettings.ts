import { persistent } from '../core/storage/stores'
import { type AdKind, adsConfigCodec } from '../core/wire/ads'

/** The platform's settings for a kind of ad. The app sends all of them except `enabled` back with its requests. */
export const adSettings = (kind: AdKind) =>
  adsConfigCodec.read(persistent[kind === 'JOBESTAGE' ? 'jobsConfig' : 'secondHandConfig'])
