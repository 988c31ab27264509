// Long lists come page by page, or are drawn as far as somebody looks. None may end before everybody stands there.
import type { Frame } from '@playwright/test'
import type { Item } from '../server/items'
import type { World } from '../server/world'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, pullDown, suspendAppUntil, test } from './app'
import { visit } from './visits'

const length = 60

const grow = <Row extends { id: string }>(rows: Row[], isListed: (row: Row) => boolean) => {
  const [first, ...others] = rows.filter(isListed)
  for (let at = others.length + 1; at < length; at++) rows.push({ ...first!, id: `${9000 + at}` })
}

const lists: Partial<Record<ScreenName, { card: string; fill: (world: World) => void }>> = {
  'HomeAplication_p11-fichepatient_list': {
    card: '.card',
    fill: ({ patients }) => grow(patients, ({ account }) => account !== ''),
  },
  'HomeAplication_SyndicatsDL_p3-List': {
    card: '.card',
    fill: ({ unions }) => grow(unions.members, ({ union, waits }) => union === '8' && !waits),
  },
  Gistion_page_G2_Supervisors: {
    card: '#id_ListeAdminCOPMTEGENERAL .card',
    fill: ({ links }) => grow(links, ({ account, role }) => account === '1' && role === 'user'),
  },
}

for (const [screen, { card, fill }] of Object.entries(lists))
  test(`${screen} goes on until everybody stands there`, async ({ page, platform }) => {
    fill(platform.world)
    const cards = (await visit(page, platform, screen as ScreenName)).at(-1)!.locator(card)
    await expect(async () => {
      await cards.last().scrollIntoViewIfNeeded()
      expect(await cards.count()).toBe(length)
    }).toPass({ intervals: [100] })
  })

/** What the lists show that are kept for whoever comes back, and where their own is deleted. */
const keptLists: Partial<Record<ScreenName, [kind: string, ownPage?: ScreenName]>> = {
  HomeAplication_p4: ['DERIRIRIVERIV', 'HomeAplication_p4-DerirIriverivArticle_myarticle_afiche'],
  HomeAplication_p7: ['JOBESTAGE', 'HomeAplication_p7-JobeStageArticle_myarticle_afiche'],
  HomeAplication_Anonnce_bonne_occasion_p1: [
    'DERIRIRIVERIV',
    'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_afiche',
  ],
  HomeAplication_Anonnce_jobe_stage_p1: ['JOBESTAGE', 'HomeAplication_Anonnce_jobe_stage_p1-myarticle_afiche'],
  HomeAplication_p6: ['ANONNCE'],
  'HomeAplication_SyndicatsDL_p2-Anonnce': ['ANONNCE', 'HomeAplication_SyndicatsDL_p2-Anonnce_myarticle_afiche'],
}

for (const [screen, [kind, ownPage]] of Object.entries(keptLists))
  test(`${screen} shows what is new when it is pulled down, and nothing that is gone`, async ({ page, platform }) => {
    const app = (await visit(page, platform, screen as ScreenName)).at(-1) as Frame
    const card = ({ id }: Item) => app.locator(`#afiche_${id}`)
    const shown = await app.locator('[id^=afiche_]').evaluateAll(all => all.map(({ id }) => id.slice(7)))
    const { ads, unions } = platform.world
    const items: Item[] = kind === 'ANONNCE' ? unions.news : ads.all
    const [theirs, stays] = shown.map(id => items.find(item => item.id === id)) as [Item, Item]

    // A colleague takes one away, and this person publishes another.
    const { account } = platform.findRequester('session')
    const mine = { ...theirs, id: '9001', user: '1', at: Date.now(), ...(ownPage && { account: account?.id }) }
    items.splice(items.indexOf(theirs), 1, mine)
    await pullDown(app)
    await expect(card(mine)).toBeVisible()
    await expect(card(theirs)).toHaveCount(0)
    if (!ownPage) return

    await app.evaluate(handed => sessionStorage.setItem('mirvaleTOKEN_PAGE_TempValue', handed), `${kind}<@@>${mine.id}`)
    await app.goto(`/?${ownPage}`)
    const remove = app.locator('#idDellGo')
    await remove.click()
    await expect(remove).toHaveCount(0)
    await app.goto(`/?${screen}`)
    await expect(card(stays)).toBeVisible()
    await expect(card(mine)).toHaveCount(0)
  })

const mornings: Partial<Record<ScreenName, { shown: string; change: (world: World) => void; now: string }>> = {
  HomeAplication_p5: {
    shown: '#pageclick_appointmentswaiting',
    change: ({ appointments }) => {
      for (const booking of appointments.bookings) booking.confirmed = false
      appointments.bookings.length = 7
    },
    now: '7',
  },
  'HomeAplication_p5-appointmentswaiting': {
    shown: '.part_entry',
    change: ({ appointments }) => {
      for (const booking of appointments.bookings) Object.assign(booking, { confirmed: false, name: 'Zineb' })
    },
    now: 'Zineb',
  },
  HomeAplication_p1: {
    shown: '.row:has-text("Onlay")',
    change: ({ menus }) => {
      for (const product of menus.products) product.price = '1234'
    },
    now: '1234',
  },
  HomeAplication_p2_HistoryListCommand: {
    shown: '.order',
    change: ({ store }) => {
      for (const order of store.orders) order.state = '3'
    },
    now: 'Confirmer la livraison',
  },
  HomeAplication_fournisseur_p1: {
    shown: '#div_afiche_info2',
    change: ({ suppliers }) => {
      for (const shop of Object.values(suppliers.shops)) shop.visits = { '2020-01-01': 987 }
    },
    now: '0Aujourd’hui 987Au total',
  },
}

for (const [screen, { shown, change, now }] of Object.entries(mornings))
  test(`${screen} shows in the morning how things stand by then`, async ({ page, platform }) => {
    await page.clock.install()
    const app = (await visit(page, platform, screen as ScreenName)).at(-1)!
    const place = app.locator(shown).first()
    await expect(place).toBeVisible()
    await expect(place).not.toContainText(now)
    change(platform.world)
    await suspendAppUntil(page, '2031-01-15T08:00:00')
    await expect(place).toContainText(now)
  })
