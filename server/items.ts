// What ads, suppliers' products and unions' announcements have in common: whose they are, their photos, and their way to
// publication.
import { type ItemState, type ItemVerbs, maxPhotos } from '../src/core/wire/items'
import type { ScreenName } from '../src/core/wire/screenNames'
import { storageEntryCodec } from '../src/core/wire/shell'
import { terminalCommands } from './commands'
import { type Context, doneResponse, handle, type Member, nothingToDoResponse, refusedResponse } from './platform'
import { notifyAuthor } from './shell'
import { uploadedPictureUrl } from './uploads'
import type { World } from './world'

export interface Item {
  id: string
  title: string
  account: string
  /** Its author. */
  user: string
  state: ItemState
  /** A draft that its review sent back. */
  refused?: boolean
  /** When it was published, or written as long as it isn't, in milliseconds. */
  at: number
  /** Addresses by their place, '' where there is none. */
  photos: string[]
}

export const emptyPhotoSlots = () => Array<string>(maxPhotos).fill('')

export const formatDate = (time: number) => new Date(time).toLocaleDateString('fr')

/** Everybody in an account sees what is published for it. */
export const ownItem = <I extends Item>({ account }: Member, items: I[], id: string) =>
  items.find(item => item.id === id && item.account === account.id)

/** Its author may change an item, and whoever runs the account. */
export const mayChange = ({ user, link }: Member, item: Item) => item.user === user.id || link.role === 'admin'

/** Those who publish here, but for what a colleague wrote. */
export const onlyAuthors =
  (publishes: (requester: Member) => boolean, itemsOf: (world: World) => Item[]) =>
  (requester: Member, { id }: { id: string }, world: World) => {
    const item = ownItem(requester, itemsOf(world), id)
    return publishes(requester) && (!item || mayChange(requester, item))
  }

/** Changes an own item that stands in one of these states. */
export const changeItem = <I extends Item>(
  { requester }: Context,
  items: I[],
  id: string,
  states: ItemState[],
  change: (item: I) => void,
) => {
  const item = ownItem(requester, items, id)
  if (!item) return nothingToDoResponse
  if (!states.includes(item.state)) return refusedResponse
  change(item)
  return doneResponse
}

interface Published<I extends Item> {
  /** Who writes such items. */
  publishes: (requester: Member) => boolean
  itemsOf: (world: World) => I[]
  remove: (world: World, item: I) => void
  /** How the app hands an item over to its owner's page, and which page that is. */
  word: string
  ownPage: (world: World, item: I) => ScreenName
  onPublish?: (item: I, world: World) => void
  /** The states in which its photos change; a draft's alone unless stated. */
  photosIn?: ItemState[]
}

// biome-ignore lint/suspicious/noExplicitAny: each knows its own items
const reviewed: Published<any>[] = []

/** Answers what is the same for all items; their texts and lists are their own. */
export const handleItems = <I extends Item>(verbs: ItemVerbs, of: Published<I>) => {
  reviewed.push(of)
  const { itemsOf, publishes } = of
  const author = onlyAuthors(publishes, itemsOf)

  if (verbs.Article_addFoto_afiche) {
    handle(verbs.Article_addFoto_afiche, publishes, ({ id }, { world, requester }) => ({
      photos: ownItem(requester, itemsOf(world), id)?.photos,
    }))
  }

  handle(verbs.Article_addFoto_up, author, ({ id, slot, ...picture }, context) => {
    const photo = uploadedPictureUrl(picture)
    const place = Number(slot) - 1
    const places = ownItem(context.requester, itemsOf(context.world), id)?.photos ?? emptyPhotoSlots()
    if (!photo || !(place in places)) return refusedResponse
    return changeItem(context, itemsOf(context.world), id, of.photosIn ?? ['e'], item => {
      item.photos[place] = photo
    })
  })

  // What was repeated because its reply was lost is done already.
  handle(verbs.Article_addFin, author, ({ id }, context) =>
    changeItem(context, itemsOf(context.world), id, ['e', 'n'], item => {
      if (item.state === 'e') context.showMessage(`“${item.title}” waits for review. Type "publish" or "refuse ${id}".`)
      item.state = 'n'
      item.refused = false
    }),
  )

  handle(verbs.myarticle_Modifier, author, ({ id }, context) =>
    changeItem(context, itemsOf(context.world), id, ['y', 'e'], item => {
      item.state = 'e'
    }),
  )

  handle(verbs.myarticle_Dell, author, ({ id }, context) =>
    changeItem(context, itemsOf(context.world), id, ['e', 'n', 'y'], item => of.remove(context.world, item)),
  )
}

// ---- The terminal ----

const ended = {
  y: { fr: 'Publié', ar: 'تم النشر', en: 'Published' },
  e: { fr: 'Refusé', ar: 'مرفوض', en: 'Refused' },
}

/** Tells an author how the review ended; a tap opens the item. */
const settle = (world: World, of: Published<Item>, item: Item, state: 'e' | 'y') => {
  item.state = state
  item.refused = state === 'e'
  if (state === 'y') of.onPublish?.(item, world)
  notifyAuthor(world, item, {
    title: item.title,
    text: ended[state],
    target: `${of.ownPage(world, item)}.html`,
    action: storageEntryCodec.write({ store: 'SS', key: 'PAGE_TempValue', value: `${of.word}<@@>${item.id}` }),
  })
}

/** Whatever waits for review, of all kinds. */
export const waitingItems = (world: World) =>
  reviewed.flatMap(of =>
    of
      .itemsOf(world)
      .filter(({ state }: Item) => state === 'n')
      .map((item: Item) => ({ of, item })),
  )

const review = (world: World, state: 'e' | 'y', id?: string) => {
  const waiting = waitingItems(world).filter(({ item }) => !id || item.id === id)
  for (const { of, item } of waiting) settle(world, of, item, state)
  return waiting.map(({ item }) => `${item.id} ${item.title}`).join(', ') || 'Nothing like that waits for review.'
}

terminalCommands.add(
  'publish',
  '[id] – publishes what waits for review: ads, products and announcements',
  ({ world }, [id]) => review(world, 'y', id),
)

terminalCommands.add('refuse', '[id] – sends back to its author what waits for review', ({ world }, [id]) =>
  review(world, 'e', id),
)
