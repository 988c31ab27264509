// The notifications that the platform sends to its users.
import { toScreenName } from '../../src/core/wire/knownScreens'
import { fetchNewNotificationsRequest, notificationListCodec } from '../../src/core/wire/shell'
import { newId, registerHandler } from '../handlers'
import { authorIdOrElseAdminId } from '../people'
import { allowAnyMember } from '../requesters'
import { terminalCommands } from '../terminal'
import { pickTranslation, type Translations } from '../translations'
import type { World } from '../world'

export interface Notification {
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

/** When a phone receives an id that it doesn't know, it requests the user's new notifications. */
export const latestNotificationId = ({ notifications }: World, userId?: string): string =>
  notifications.filter(({ user }) => user === userId).at(-1)?.id ?? '0'

/**
 * When the user taps the notification, the app stores the kind and the id of its item, such as an order, and then opens the
 * item's screen, which reads them.
 */
export const notificationTapAction = (screenParamsKind: string, itemId: string): string =>
  `SS<___>PAGE_TempValue<___>${screenParamsKind}<@@>${itemId}`

type NewNotification = Pick<Notification, 'title'> & Partial<Omit<Notification, 'id' | 'user'>>

export const notifyUser = (
  world: World,
  userId: string,
  { from = 'MirVale', title, text = '', target = 'statubar', action = 'vide' }: NewNotification,
): void => {
  world.notifications.push({ id: newId(world), user: userId, from, title, text, target, action })
}

/** Notifies the author of an item, such as an ad, or the administrator if the author can no longer open the account. */
export const notifyAuthor = (
  world: World,
  item: { user: string; account: string },
  notification: NewNotification,
): void => notifyUser(world, authorIdOrElseAdminId(world, item), notification)

registerHandler(fetchNewNotificationsRequest, allowAnyMember, (_, { world, requester, language }) => {
  const { user, session } = requester
  // Ids increase, so newer notifications have greater ids.
  const notificationsAfter = (lastId: number) =>
    world.notifications.filter(({ id, user: userId }) => userId === user.id && Number(id) > lastId)

  // Phones only send this request if they don't have the latest notification. If no notification was created since the last
  // request, the last response was probably lost, so send its notifications again.
  const hasNew = notificationsAfter(session.notifiedUpTo).length > 0
  if (hasNew) {
    session.notifiedUpToBefore = session.notifiedUpTo
    session.notifiedUpTo = world.lastId
  }
  const lastReceivedId = session.notifiedUpToBefore ?? session.notifiedUpTo
  const notifications = notificationsAfter(lastReceivedId).map(notification => ({
    ...notification,
    text: typeof notification.text === 'string' ? notification.text : pickTranslation(notification.text, language),
  }))
  return {
    key: latestNotificationId(world, user.id),
    notifications: notificationListCodec.write(notifications),
  }
})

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
