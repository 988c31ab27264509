// The review of ads, products and announcements before they are published. A developer does it in the terminal.
import { itemState } from '../../src/core/wire/items'
import { terminalCommands } from '../terminal'
import type { Translations } from '../translations'
import type { World } from '../world'
import { type Item, type ItemKind, itemKinds } from './items'
import { notificationTapAction, notifyAuthor } from './notifications'

/** Refused items become drafts again. */
type ReviewedState = typeof itemState.published | typeof itemState.draft

const reviewNotifications: Record<ReviewedState, Translations> = {
  [itemState.published]: { fr: 'Publié', ar: 'تم النشر', en: 'Published' },
  [itemState.draft]: { fr: 'Refusé', ar: 'مرفوض', en: 'Refused' },
}

interface ReviewableItem {
  kind: ItemKind<Item>
  item: Item
}

/** Publishes or refuses an item. The author can open it by tapping the notification. */
const finishReview = (world: World, { kind, item }: ReviewableItem, state: ReviewedState) => {
  const isPublished = state === itemState.published
  item.state = state
  item.refused = !isPublished
  if (isPublished) kind.onPublish?.(item)
  notifyAuthor(world, item, {
    title: item.title,
    text: reviewNotifications[state],
    target: `${kind.notificationScreen(world, item)}.html`,
    action: notificationTapAction(kind.screenParamsKind, item.id),
  })
}

export const itemsInReview = (world: World): ReviewableItem[] =>
  itemKinds.flatMap(kind => {
    const items: Item[] = kind.getItems(world)
    return items.filter(({ state }) => state === itemState.inReview).map(item => ({ kind, item }))
  })

/** Without an id, this publishes or refuses all items that wait for review. */
const finishReviews = (world: World, state: ReviewedState, id?: string) => {
  const reviewed = itemsInReview(world).filter(({ item }) => !id || item.id === id)
  for (const waiting of reviewed) finishReview(world, waiting, state)
  return reviewed.map(({ item }) => `${item.id} ${item.title}`).join(', ') || 'No such item waits for review.'
}

terminalCommands.add(
  'publish [id]',
  'publishes all ads, products and announcements that wait for review, or only the one with this id',
  ({ world }, [id]) => finishReviews(world, itemState.published, id),
)

terminalCommands.add(
  'refuse [id]',
  'sends all items that wait for review back to their authors, or only the one with this id',
  ({ world }, [id]) => finishReviews(world, itemState.draft, id),
)
