// The review of ads, products and announcements before they are published. A developer does it in the terminal.
import { itemState } from '../../src/core/wire/items'
import { terminalCommands } from '../terminal'
import type { World } from '../world'
import { type Item, itemKinds } from './items'
import { notificationTapAction, notifyAuthor } from './notifications'

export const itemsInReview = (world: World) =>
  itemKinds.flatMap(kind => {
    const items: Item[] = kind.getItems(world)
    return items.filter(({ state }) => state === itemState.inReview).map(item => ({ kind, item }))
  })

/** Refused items become drafts again. */
const reviewResults = {
  published: { state: itemState.published, notification: { fr: 'Publié', ar: 'تم النشر', en: 'Published' } },
  refused: { state: itemState.draft, notification: { fr: 'Refusé', ar: 'مرفوض', en: 'Refused' } },
}

/** Without an id, this publishes or refuses all items that wait for review. */
const finishReviews = (world: World, result: keyof typeof reviewResults, id?: string) => {
  const { state, notification } = reviewResults[result]
  const reviewed = itemsInReview(world).filter(({ item }) => !id || item.id === id)
  for (const { kind, item } of reviewed) {
    item.state = state
    // The author can open the item by tapping the notification.
    notifyAuthor(world, item, {
      title: item.title,
      text: notification,
      target: `${kind.notificationScreen(world, item)}.html`,
      action: notificationTapAction(kind.screenParamsKind, item.id),
    })
  }
  return reviewed.map(({ item }) => `${item.id} ${item.title}`).join(', ') || 'No such item waits for review.'
}

terminalCommands.add(
  'publish [id]',
  'publishes all ads, products and announcements that wait for review, or only the one with this id',
  ({ world }, [id]) => finishReviews(world, 'published', id),
)

terminalCommands.add(
  'refuse [id]',
  'sends all items that wait for review back to their authors, or only the one with this id',
  ({ world }, [id]) => finishReviews(world, 'refused', id),
)
