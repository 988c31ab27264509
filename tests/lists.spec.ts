// Long lists that load while the user scrolls, and the update of lists when they are pulled down.
import type { Frame } from '@playwright/test'
import type { Item } from '../server/answers/items'
import { findRequester } from '../server/requesters'
import type { World } from '../server/world'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, pullDown, test } from './app'
import { visit } from './visits'

const listLength = 60

/** Copies the first row that the list displays until the list has 60 rows. */
const extendList = <Row extends { id: string }>(rows: Row[], isListed: (row: Row) => boolean) => {
  const [first, ...others] = rows.filter(isListed)
  for (let index = others.length + 1; index < listLength; index++) rows.push({ ...first!, id: `${9000 + index}` })
}

const lists: Partial<Record<ScreenName, { card: string; fill: (world: World) => void }>> = {
  'HomeAplication_p11-fichepatient_list': {
    card: '.card',
    fill: ({ patients }) => extendList(patients, ({ account }) => account !== ''),
  },
  'HomeAplication_SyndicatsDL_p3-List': {
    card: '.card',
    fill: ({ unions }) => extendList(unions.members, ({ union, waits }) => union === '8' && !waits),
  },
  Gistion_page_G2_Supervisors: {
    card: '#id_ListeAdminCOPMTEGENERAL .card',
    fill: ({ links }) => extendList(links, ({ account, role }) => account === '1' && role === 'user'),
  },
}

for (const [screen, { card, fill }] of Object.entries(lists))
  test(`${screen} shows a long list to its end when the user scrolls down`, async ({ page, platform }) => {
    fill(platform.world)
    const cards = (await visit(page, platform, screen as ScreenName)).at(-1)!.locator(card)
    await expect(async () => {
      await cards.last().scrollIntoViewIfNeeded()
      expect(await cards.count()).toBe(listLength)
    }).toPass({ intervals: [100] })
  })

/**
 * Lists that stay stored while the user looks at an item. `ownItemScreen` is the screen on which users delete their own
 * items.
 */
const storedLists: Partial<Record<ScreenName, { kind: string; ownItemScreen?: ScreenName }>> = {
  HomeAplication_p4: {
    kind: 'DERIRIRIVERIV',
    ownItemScreen: 'HomeAplication_p4-DerirIriverivArticle_myarticle_afiche',
  },
  HomeAplication_p7: {
    kind: 'JOBESTAGE',
    ownItemScreen: 'HomeAplication_p7-JobeStageArticle_myarticle_afiche',
  },
  HomeAplication_Anonnce_bonne_occasion_p1: {
    kind: 'DERIRIRIVERIV',
    ownItemScreen: 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_afiche',
  },
  HomeAplication_Anonnce_jobe_stage_p1: {
    kind: 'JOBESTAGE',
    ownItemScreen: 'HomeAplication_Anonnce_jobe_stage_p1-myarticle_afiche',
  },
  HomeAplication_p6: { kind: 'ANONNCE' },
  'HomeAplication_SyndicatsDL_p2-Anonnce': { kind: 'ANONNCE' },
}

for (const [screen, { kind, ownItemScreen }] of Object.entries(storedLists))
  test(`${screen} shows new items and hides deleted items after a pull to refresh`, async ({ page, platform }) => {
    const app = (await visit(page, platform, screen as ScreenName)).at(-1) as Frame
    const card = ({ id }: Item) => app.locator(`#afiche_${id}`)
    const ids = await app.locator('[id^=afiche_]').evaluateAll(cards => cards.map(({ id }) => id.slice(7)))
    const { ads, unions } = platform.world
    const items: Item[] = kind === 'ANONNCE' ? unions.news : ads.all
    const [deletedItem, otherItem] = ids.map(id => items.find(item => item.id === id)) as [Item, Item]

    // Another user deletes an item, and this user publishes one.
    const { account } = findRequester(platform.world, 'session')
    const newItem = {
      ...deletedItem,
      id: '9001',
      user: '1',
      at: Date.now(),
      ...(ownItemScreen && { account: account?.id }),
    }
    items.splice(items.indexOf(deletedItem), 1, newItem)
    await pullDown(app)
    await expect(card(newItem)).toBeVisible()
    await expect(card(deletedItem)).toHaveCount(0)
    if (!ownItemScreen) return

    // The user deletes the new item on its own page. The stored list must not show it again.
    const storedItem = `${kind}<@@>${newItem.id}`
    await app.evaluate(item => sessionStorage.setItem('mirvaleTOKEN_PAGE_TempValue', item), storedItem)
    await app.goto(`/?${ownItemScreen}`)
    const deleteButton = app.locator('#idDellGo')
    await deleteButton.click()
    await expect(deleteButton).toHaveCount(0)
    await app.goto(`/?${screen}`)
    await expect(card(otherItem)).toBeVisible()
    await expect(card(newItem)).toHaveCount(0)
  })
