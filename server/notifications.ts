// The notifications that the platform sends to its users, and the advertisements that it shows them.
import { toScreenName } from '../src/core/wire/knownScreens'
import { nothingFoundCode } from '../src/core/wire/responseCodes'
import {
  advertisementGoneCode,
  countAdvertisementTapRequest,
  fetchAdvertisedPageRequest,
  fetchNewAdvertisementRequest,
  fetchNewNotificationsRequest,
  fullPageAdvertisement,
  notificationListCodec,
  notificationRecord,
  popupAdvertisement,
  storageEntryCodec,
} from '../src/core/wire/shell'
import { terminalCommands } from './commands'
import { newId } from './ids'
import { authorIdOrElseAdminId } from './people'
import { type Requester, registerHandler } from './platform'
import { allowAnyMember } from './rights'
import { pickTranslation, type Translations } from './translations'
import type { World } from './world'

interface Notification {
  id: string
  user: string
  from: string
  title: string
  /** The message. If it is translated, the phone gets it in the user's language. */
  text: string | Translations
  /** The screen that a tap opens, or "statubar" for none. */
  target: string
  /** The entry that the phone writes to its storage before it opens the screen, or "vide" for none. */
  action: string
}

interface Advertisement {
  id: string
  kind: 'notification' | 'popup' | 'gotopagepub'
  data: string
  clicks: number
  /** When the advertisement ends, in milliseconds since 1970. */
  end: number
}

export interface News {
  notifications: Notification[]
  advertisements: Advertisement[]
  /** Full-page advertisements, by the advertisement's id. */
  pages: Record<string, { title: string; message: string }>
}

/** All advertisements are for everybody ("t"), and none are only for the users in a city. */
const currentAdvertisements = ({ shell }: World, audience: string) =>
  shell.advertisements.filter(({ end }) => audience === 't' && Date.now() < end)

const lastIdOf = (items: { id: string }[]) => items.at(-1)?.id ?? '0'

/** When a phone receives an id that it doesn't know, it requests the notification or advertisement. */
export const latestNewsIds = (world: World, requester: Requester) => {
  const { notifications } = world.shell
  return {
    notification: lastIdOf(notifications.filter(({ user }) => user === requester.user?.id)),
    everybody: lastIdOf(currentAdvertisements(world, 't')),
    city: lastIdOf([]),
  }
}

/**
 * When the user taps the notification, the app stores the kind and the id of its item, such as an order, and then opens the
 * item's screen, which reads them.
 */
export const notificationTapAction = (screenParamsKind: string, itemId: string): string =>
  storageEntryCodec.write({ store: 'SS', key: 'PAGE_TempValue', value: `${screenParamsKind}<@@>${itemId}` })

type NewNotification = Pick<Notification, 'title'> & Partial<Omit<Notification, 'id' | 'user'>>

export const notifyUser = (
  world: World,
  userId: string,
  { from = 'MirVale', title, text = '', target = 'statubar', action = 'vide' }: NewNotification,
): void => {
  world.shell.notifications.push({ id: newId(world), user: userId, from, title, text, target, action })
}

/** Notifies the author of an item, such as an ad, or the administrator if the author can no longer open the account. */
export const notifyAuthor = (
  world: World,
  item: { user: string; account: string },
  { text, ...notification }: NewNotification & { text: Translations },
): void => {
  const userId = authorIdOrElseAdminId(world, item)
  const hasSeveralAccounts = world.links.filter(link => link.user === userId).length > 1
  const account = world.accounts.find(({ id }) => id === item.account)
  // Users with several accounts see which one the item belongs to.
  const suffix = hasSeveralAccounts ? ` – ${account?.name}` : ''
  notifyUser(world, userId, {
    ...notification,
    text: { fr: text.fr + suffix, ar: text.ar + suffix, en: text.en + suffix },
  })
}

registerHandler(fetchNewNotificationsRequest, allowAnyMember, (_, { world, requester, language }) => {
  const { user, session } = requester
  // Ids increase, so newer notifications have greater ids.
  const notificationsAfter = (lastId: number) =>
    world.shell.notifications.filter(({ id, user: userId }) => userId === user.id && Number(id) > lastId)

  // Phones only send this request if they don't have the latest notification. If no notification was created since the last
  // request, the last response was probably lost, so send its notifications again.
  const hasNew = notificationsAfter(session.heard).length > 0
  if (hasNew) {
    session.heardBefore = session.heard
    session.heard = world.lastId
  }
  const lastReceivedId = session.heardBefore ?? session.heard
  const notifications = notificationsAfter(lastReceivedId).map(notification => ({
    ...notification,
    text: typeof notification.text === 'string' ? notification.text : pickTranslation(notification.text, language),
  }))
  return {
    key: latestNewsIds(world, requester).notification,
    notifications: notificationListCodec.write(notifications),
  }
})

registerHandler(fetchNewAdvertisementRequest, allowAnyMember, ({ audience, seen }, { world }) => {
  const ads = currentAdvertisements(world, audience)
  const ad = ads.filter(({ id }) => !seen.includes(id)).at(-1)
  return { key: lastIdOf(ads), kind: ad?.kind, id: ad?.id, data: ad?.data }
})

registerHandler(countAdvertisementTapRequest, allowAnyMember, ({ id }, { world }) => {
  const ad = world.shell.advertisements.find(ad => ad.id === id)
  if (!ad) return { code: advertisementGoneCode }
  ad.clicks++
  return {}
})

registerHandler(fetchAdvertisedPageRequest, allowAnyMember, ({ page }, { world }) =>
  Object.hasOwn(world.shell.pages, page) ? { ...world.shell.pages[page] } : { code: nothingFoundCode },
)

// ---- The terminal ----

terminalCommands.add(
  'notify [screen] text',
  'notifies all users whose browser allows it; a tap opens the screen',
  ({ world }, words) => {
    const screen = toScreenName(words[0] ?? '')
    const title = words.slice(screen ? 1 : 0).join(' ') || 'Bonjour !'
    const signedInUsers = world.users.filter(({ sessions }) => sessions.length)
    for (const { id } of signedInUsers) notifyUser(world, id, { title, target: screen && `${screen}.html` })
    return signedInUsers.length ? 'On its way.' : 'Nobody is signed in.'
  },
)

/** The data has to contain the advertisement's id, so `createData` gets it. */
export const addAdvertisement = (
  world: World,
  kind: Advertisement['kind'],
  createData: (id: string) => string,
): void => {
  const id = newId(world)
  // Only a minute, because phones show the advertisement again whenever the user opens another account.
  const end = Date.now() + 60_000
  world.shell.advertisements.push({ id, kind, data: createData(id), clicks: 0, end })
}

/** The keys are the kinds that can be typed after the command "ad". */
const addSampleAdvertisement: Record<string, (world: World, title: string) => void> = {
  notification: (world, title) =>
    addAdvertisement(world, 'notification', id =>
      notificationRecord.write({
        from: id,
        title,
        text: 'MirVale',
        target: 'Gistion_page_Guide.html',
        action: 'vide',
      }),
    ),
  popup: (world, title) =>
    addAdvertisement(world, 'popup', id =>
      popupAdvertisement.write({
        id,
        title,
        type: 'txte',
        page: 'all',
        option: { seconds: '5', content: title, fullScreen: '' },
        // A tap opens a screen of the app, here the guide.
        action: `data<_-_>Gistion_page_Guide.html<___>${notificationTapAction('ADS', id)}`,
      }),
    ),
  page: (world, title) =>
    addAdvertisement(world, 'gotopagepub', id => {
      world.shell.pages[id] = { title, message: title }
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
