// Long lists come page by page, or are drawn as far as somebody looks. None may end before everybody stands there.
import type { World } from '../server/world'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, test } from './app'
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
