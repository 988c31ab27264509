// The advertisements that the platform shows its users: notifications, popups and full pages.
import { nothingFoundCode } from '../../src/core/wire/responseCodes'
import {
  advertisementGoneCode,
  audiences,
  countAdvertisementTapRequest,
  fetchAdvertisedPageRequest,
  fetchNewAdvertisementRequest,
  fullPageAdvertisement,
  notificationRecord,
  popupAdvertisement,
} from '../../src/core/wire/shell'
import { newId, registerHandler } from '../handlers'
import { allowAnyMember } from '../requesters'
import { terminalCommands } from '../terminal'
import type { World } from '../world'
import { notificationTapAction } from './notifications'

export interface Advertisement {
  id: string
  kind: 'notification' | 'popup' | 'gotopagepub'
  data: string
  clicks: number
  /** When the advertisement ends, in milliseconds since 1970. */
  end: number
}

const currentAdvertisements = ({ advertisements }: World, audience: string) => {
  // No advertisement is only for the users in a city.
  if (audience !== audiences.everybody) return []
  return advertisements.filter(({ end }) => Date.now() < end)
}

/** When a phone receives an id that it doesn't know, it requests the advertisement. */
export const latestAdvertisementId = (world: World, audience: string): string =>
  currentAdvertisements(world, audience).at(-1)?.id ?? '0'

registerHandler(fetchNewAdvertisementRequest, allowAnyMember, ({ audience, seen }, { world }) => {
  const ads = currentAdvertisements(world, audience)
  const ad = ads.filter(({ id }) => !seen.includes(id)).at(-1)
  return { key: latestAdvertisementId(world, audience), kind: ad?.kind, id: ad?.id, data: ad?.data }
})

registerHandler(countAdvertisementTapRequest, allowAnyMember, ({ id }, { world }) => {
  const ad = world.advertisements.find(ad => ad.id === id)
  if (!ad) return { code: advertisementGoneCode }
  ad.clicks++
  return {}
})

registerHandler(fetchAdvertisedPageRequest, allowAnyMember, ({ page }, { world }) =>
  Object.hasOwn(world.advertisedPages, page) ? { ...world.advertisedPages[page] } : { code: nothingFoundCode },
)

// ---- The terminal ----

/** The data has to contain the advertisement's id, so `createData` gets it. */
export const addAdvertisement = (
  world: World,
  kind: Advertisement['kind'],
  createData: (id: string) => string,
): void => {
  const id = newId(world)
  // Only a minute, because phones show the advertisement again whenever the user opens another account.
  const end = Date.now() + 60_000
  world.advertisements.push({ id, kind, data: createData(id), clicks: 0, end })
}

/** The keys are the kinds that can be typed after the command "ad". */
const addSampleAdvertisement: Record<string, (world: World, title: string) => void> = {
  notification: (world, title) =>
    addAdvertisement(world, 'notification', id =>
      notificationRecord.write({ from: id, title, text: 'MirVale', target: 'Gistion_page_Guide.html', action: 'vide' }),
    ),
  popup: (world, title) =>
    addAdvertisement(world, 'popup', id =>
      popupAdvertisement.write({
        id,
        title,
        type: 'txte',
        page: 'all',
        option: { seconds: 5, content: title, isFullScreen: false },
        // A tap opens a screen of the app, here the guide.
        action: `data<_-_>Gistion_page_Guide.html<___>${notificationTapAction('ADS', id)}`,
      }),
    ),
  page: (world, title) =>
    addAdvertisement(world, 'gotopagepub', id => {
      world.advertisedPages[id] = { title, message: title }
      return fullPageAdvertisement.write({ id, title, page: id })
    }),
}

terminalCommands.add(
  'ad popup | page | notification [text]',
  'shows an advertisement to everybody, for a minute',
  ({ world }, words) => {
    const [kind = '', ...text] = words
    const addSample = Object.hasOwn(addSampleAdvertisement, kind) ? addSampleAdvertisement[kind] : undefined
    if (!addSample) return 'Which kind: popup, page or notification?'
    addSample(world, text.join(' ') || 'Salon dentaire de Casablanca')
    return 'On its way.'
  },
)
