// The director looks at the platform: counts, people, accounts, and who is there.
import type { Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { content, expect, open, signIn, test } from './app'

const begin = async (page: Page, platform: Platform, screen: string) => {
  await signIn(page, platform, { kind: 'directeur_general', language: 'en' })
  await open(page, `HomeAplication_directeur_general_${screen}`)
  return content(page)
}

test('the home counts who is on the platform, and what waits', async ({ page, platform }) => {
  const { accounts } = platform.world
  for (const kind of ['dentiste', 'fournisseur']) accounts.find(account => account.kind === kind)!.state = '0'
  const app = await begin(page, platform, 'p1')
  const figures = app.locator('.figure')
  await expect(figures).toHaveText(['27', '1', '1', '6', '10', '5', '9', '3', /\d+/])
  await expect(app.locator('.row', { hasText: 'Account activation requests' })).toContainText('3')
})

test('people and their accounts stand side by side', async ({ page, platform }) => {
  const { users, accounts } = platform.world
  Object.assign(users.find(({ id }) => id === '201')!, { district: '', name: 'Alami <b>&amp;', entered: 0 })
  Object.assign(accounts.find(({ id }) => id === '201')!, { phones: [] })
  const app = await begin(page, platform, 'p2')
  const entry = app.locator('#afiche_201')
  await expect(entry).toHaveText(['01/10/2026 - Youssef Alami <b>&amp;0661200201Casablancalast login : –'])
  await app.getByRole('button', { name: 'Accounts' }).click()
  await expect(entry).toHaveText(['( Dental lab ) 01/10/2026 - Laboratoire AtlasYoussef Alami <b>&amp;Casablanca'])
})

test('who is there now, and who was today', async ({ page, platform }) => {
  const { users } = platform.world
  const now = Date.now()
  for (const user of users) user.seen = 0
  Object.assign(users.find(({ id }) => id === '202')!, { seen: now - 7_200_000 })
  Object.assign(users.find(({ id }) => id === '203')!, { seen: now - 3_600_000, defaultLink: '' })
  const app = await begin(page, platform, 'p4')
  const headings = app.locator('.entry strong')
  await expect(headings).toHaveText(['( Director ) Direction - Administrator'])
  await app.getByRole('button', { name: 'Latest 24H' }).click()
  await expect(headings).toHaveText([
    '( Director ) Direction - Administrator',
    '( Without an account )',
    '( Dental surgeon ) Cabinet Berrada - Administrator',
  ])
})

test('nobody else sees any of it', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'fournisseur', language: 'en' })
  await open(page, 'HomeAplication_directeur_general_p2')
  await page.waitForURL('/?Compte_UserLogin')
  await expect(page.getByText('Dental Fournitures')).toBeVisible()
})
