// The director's screens: counts, items that wait for publication, all users and accounts, and who is online.
import type { Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { content, expect, expectScreen, open, signIn, test } from './app'

const openAsDirector = async (page: Page, platform: Platform, screen: string) => {
  await signIn(page, platform, { kind: 'directeur_general', language: 'en' })
  await open(page, `HomeAplication_directeur_general_${screen}`)
  return content(page)
}

test('shows the number of users, accounts and pending requests on the director’s home screen', async ({
  page,
  platform,
}) => {
  const { world } = platform
  world.accounts = world.accounts.filter(({ id }) => Number(id) <= 10 || ['202', '206'].includes(id))
  for (const kind of ['dentiste', 'fournisseur']) world.accounts.find(account => account.kind === kind)!.state = '0'
  world.ads.all = []
  world.suppliers.products = []
  const app = await openAsDirector(page, platform, 'p1')
  await expect(app.locator('.figure')).toHaveText([`${world.users.length - 1}`, '1', '1', '1', '2', '1', '2', '2', '2'])
})

test('lists the ads that are waiting for publication', async ({ page, platform }) => {
  const { ads, suppliers, unions } = platform.world
  suppliers.products = []
  unions.news = []
  const [firstAd, secondAd] = ads.all as [(typeof ads.all)[0], (typeof ads.all)[0]]
  ads.all = [
    { ...firstAd, state: 'n', account: '2', user: '1', city: 'ALL', photos: [''] },
    { ...secondAd, state: 'n', account: '202', user: '202', city: '2' },
    { ...secondAd, id: '1', state: 'y' },
  ]
  const app = await openAsDirector(page, platform, 'p3')
  const entries = app.locator('.entry')
  await expect(entries).toHaveText([
    /^Clinique du Parc {2}\/ {2}Salma BenaliDental surgeon {2}\/ {2}Adsall cities\d/,
    /^Cabinet Berrada {2}\/ {2}Nadia BerradaDental surgeon {2}\/ {2}AdsRabat\d/,
  ])
  await expect(entries.first().locator('img')).toHaveAttribute('src', 'img/webp/nofoto.webp')

  ads.all = []
  await open(page, 'HomeAplication_directeur_general_p3')
  await expect(app.getByText('There are no results to display')).toBeVisible()
})

test('lists all users and their accounts', async ({ page, platform }) => {
  const { users, accounts } = platform.world
  Object.assign(users.find(({ id }) => id === '201')!, { district: '', name: 'Alami <b>&amp;', entered: 0 })
  Object.assign(accounts.find(({ id }) => id === '201')!, { phones: [] })
  users.push(...Array.from({ length: 60 }, (_, index) => ({ ...users[0]!, id: `${5000 + index}`, sessions: [] })))
  const app = await openAsDirector(page, platform, 'p2')
  await expect(app.locator('.entry')).toHaveCount(users.length - 1)
  const entry = app.locator('#afiche_201')
  await expect(entry).toHaveText(['01/10/2026 - Youssef Alami <b>&amp;0661200201CasablancaLast login : –'])
  await app.getByRole('button', { name: 'Accounts' }).click()
  await expect(entry).toHaveText(['( Dental lab ) 01/10/2026 - Laboratoire AtlasYoussef Alami <b>&amp;Casablanca'])
})

test('lists the users who are online now and who were online in the last 24 hours', async ({ page, platform }) => {
  const { users } = platform.world
  const now = Date.now()
  for (const user of users) user.seen = 0
  Object.assign(users.find(({ id }) => id === '202')!, { seen: now - 7_200_000, entered: 0 })
  Object.assign(users.find(({ id }) => id === '203')!, { seen: now - 3_600_000, defaultLink: '' })
  const app = await openAsDirector(page, platform, 'p4')
  const bar = page.frameLocator('#idHomeconfig')
  for (const [name, part] of [
    ['Accounts', 'p2'],
    ['Ads', 'p3'],
    ['Online', 'p4'],
  ] as const) {
    await bar.getByRole('button', { name }).click()
    await expectScreen(page, `HomeAplication_directeur_general_${part}`)
    await expect(bar.locator('[aria-current=page]')).toHaveText(name)
  }
  const headings = app.locator('.entry strong')
  await expect(headings).toHaveText(['( Director ) Direction - Administrator'])
  await app.getByRole('button', { name: 'Latest 24H' }).click()
  await expect(headings).toHaveText([
    '( Director ) Direction - Administrator',
    '( Without an account )',
    '( Dental surgeon ) Cabinet Berrada - Administrator',
  ])
  await expect(app.locator('#afiche_202 span')).toHaveText(['–', /:/])
})

test('lets only directors open the director’s screens', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'fournisseur', language: 'en' })
  await open(page, 'HomeAplication_directeur_general_p2')
  await expectScreen(page, 'Compte_UserLogin')
})
