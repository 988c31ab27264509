// Unions publish news and admit members. Professionals of the matching kind read the news and ask to join.
import type { Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { terminalCommands } from '../server/terminal'
import { content, expect, expectScreen, open, signIn, test } from './app'
import { givePhoto } from './phone'
import { countRequests, createResponse, holdRequests } from './servers'

const unionScreens = 'HomeAplication_SyndicatsDL_p'

/** Signs in to an account of this kind, and opens a screen. `screenParams` tells the screen which item to show. */
const openAs = async (page: Page, platform: Platform, kind: string, screen: string, screenParams = '') => {
  await signIn(page, platform, { kind, language: 'en', session: { PAGE_TempValue: screenParams } })
  await open(page, screen)
  return content(page)
}

test('labels a union’s announcements as drafts, under review or published', async ({ page, platform }) => {
  const { unions } = platform.world
  unions.news = unions.news.filter(({ account }) => account === '8')
  const headOf = { e: 'Currently being edited', n: 'Awaiting approval for publication', y: 'Syndicat des dentistes' }
  for (const [index, news] of unions.news.entries()) news.state = (['n', 'y', 'e'] as const)[index % 3]!
  const app = await openAs(page, platform, 'syndicatsD', `${unionScreens}1`)
  await app.getByRole('button', { name: 'News & Announcements' }).click()
  const heads = app.locator('.news_head')
  const expected = unions.news.map(({ state }) => headOf[state])
  await expect(heads.first()).toHaveText(headOf.n)
  const expectAllStates = async () => {
    await app.locator('.list_end').scrollIntoViewIfNeeded()
    await expect(heads).toHaveText(expected, { timeout: 1000 })
  }
  await expect(expectAllStates).toPass()

  const listRequests = () => countRequests(platform, '=SYNDICATS_Anonncelist')
  const before = listRequests()
  await app.getByRole('button', { name: 'News & Announcements' }).click()
  await expect(heads.first()).toHaveText(headOf.n)
  expect(listRequests()).toBe(before)
  await expect(expectAllStates).toPass()
  await expect(app.getByRole('button', { name: 'Not available yet' })).toBeDisabled()
})

test('lets a surgeon join a union once the union accepts her request', async ({ page, platform }) => {
  const { unions } = platform.world
  unions.members = unions.members.filter(({ user }) => user !== '1')
  terminalCommands.run(platform, 'announce', ['Réunion', 'du', 'quartier'])
  const app = await openAs(page, platform, 'chirurgien_dentiste', 'HomeAplication_plus')
  await app.getByRole('button', { name: 'Unions' }).click()
  await expect(app.locator('.news').first()).toContainText('Réunion du quartier')
  await expect(app.getByText('Laboratoires du Sud')).toHaveCount(0)

  await app.getByRole('button', { name: 'Unions' }).click()
  const first = app.locator('.union', { hasText: 'Syndicat des dentistes' })
  const second = app.locator('.union', { hasText: 'Dentistes du Nord' })
  const join = { name: 'Click to request membership' }
  await first.getByRole('button').click()
  await second.getByRole('button').click()
  const members = await first.locator('.row_text').innerText()
  const releaseRequests = await holdRequests(page)
  await first.getByRole('button', join).dblclick()
  await second.getByRole('button', join).click()
  releaseRequests()
  await expect(first.getByText('Request completed')).toBeVisible()
  // The screen reloads, which closes all cards.
  await expect(second.getByRole('button', join)).toHaveCount(0)
  await first.getByRole('button').click()
  await expect(first.getByText('your subscription will be activated soon')).toBeVisible()
  // A pending request doesn't count as a member.
  await expect(first.locator('.row_text')).toHaveText(members, { useInnerText: true })
  expect(countRequests(platform, '_addAbonne')).toBe(1)

  await openAs(page, platform, 'syndicatsD', `${unionScreens}1`)
  await app.getByRole('button', { name: 'Members' }).click()
  await app.getByRole('button', { name: 'All members' }).click()
  await expect(app.locator('.row_title').first()).toHaveText('Nadia Berrada')
  const requests = app.getByRole('button', { name: 'Membership requests' })
  await requests.click()
  await expect(requests).toHaveAttribute('aria-current', 'page')
  const request = app.locator('.request', { hasText: 'Salma Benali' })
  await expect(request).toContainText('Casablanca')
  await request.getByRole('button', { name: 'Accept' }).click()
  await expect(request).toHaveCount(0)
  await app.getByRole('button', { name: 'All members' }).click()
  await expect(app.locator('.row_title').first()).toHaveText('Salma Benali')

  await openAs(page, platform, 'chirurgien_dentiste', 'HomeAplication_p6-Syndicats_list')
  await expect(first).toBeVisible()
  await expect(first.getByRole('button')).toHaveCount(0)
})

for (const [name, user, failure, reason] of [
  ['a guest', { guest: true }, '', 'You do not have all the permissions'],
  ['a dentist whose request is refused', { kind: 'dentiste' }, 'on<@>1174<@>off', 'Please try again later'],
] as const)
  test(`tells ${name} why they can’t join a union`, async ({ page, platform }) => {
    await signIn(page, platform, { ...user, language: 'en' })
    await open(page, 'HomeAplication_p6-Syndicats_list')
    const app = content(page)
    await app.locator('.union button').first().click()
    if (failure) {
      const response = createResponse(platform, failure)
      platform.state.trouble = verb => (verb.endsWith('_addAbonne') ? response : undefined)
    }
    await app.getByRole('button', { name: 'Click to request membership' }).click()
    await expect(app.getByText(reason)).toBeVisible()
  })

test('confirms a request to join a union if the response was lost and the app has repeated the request', async ({
  page,
  platform,
}) => {
  const app = await openAs(page, platform, 'dentiste', 'HomeAplication_p6-Syndicats_list')
  platform.state.trouble = verb =>
    verb.endsWith('_addAbonne') && countRequests(platform, '_addAbonne') === 1 ? 'lost' : undefined
  await app.locator('.union button').first().click()
  await app.getByRole('button', { name: 'Click to request membership' }).click()
  await expect(app.getByText('Request completed')).toBeVisible()
})

test('shows only the results of the latest search for members', async ({ page, platform }) => {
  const app = await openAs(page, platform, 'syndicatsD', `${unionScreens}3-Abonne`, 'ABONNE<@@>vide')
  const field = app.getByLabel('Member’s name')
  const names = app.locator('.row_title')
  const receivedSearches = () => countRequests(platform, '_Recherche')
  const heldSearches: (() => void)[] = []
  await page.route('**/Apps.php*', async route => {
    // Only the searches are held back. The header sends requests of its own.
    const isSearch = route.request().frame().name() === 'idHomeframe'
    if (isSearch) await new Promise<void>(release => heldSearches.push(release))
    await route.continue()
  })
  await field.fill('ka')
  await field.fill('kar')
  await field.fill('berrada, nadia')
  await expect.poll(() => heldSearches.length).toBe(2)
  heldSearches[1]?.()
  await expect(names).toHaveText(['Nadia Berrada'])
  heldSearches[0]?.()
  await expect.poll(receivedSearches).toBe(2)
  await expect(names).toHaveText(['Nadia Berrada'])

  const member = platform.world.unions.members.find(({ user, union }) => user === '202' && union === '8')
  await app.getByRole('button', { name: `N° ${member?.id}` }).click()
  await expect(app.getByRole('dialog')).toContainText(`${member?.id}`)
  await app.getByRole('dialog').getByRole('button').click()

  await field.fill('karim')
  await expect.poll(() => heldSearches.length).toBe(3)
  await field.fill('k')
  heldSearches[2]?.()
  await expect.poll(receivedSearches).toBe(3)
  await expect(names).toHaveCount(0)
})

for (const [user, role, announcement, state, buttons] of [
  ['administrators', 'admin', 'a draft', 'e', ['Publish this ad', 'Modify the text content', 'Delete this ad']],
  ['administrators', 'admin', 'an announcement under review', 'n', ['Delete this ad']],
  ['administrators', 'admin', 'a published announcement', 'y', ['Modify the advertisement', 'Delete this ad']],
  ['staff', 'user', 'a published announcement', 'y', []],
] as const)
  test(`offers ${user} only the permitted actions for ${announcement}`, async ({ page, platform }) => {
    Object.assign(platform.world.unions.news.find(({ id }) => id === '703')!, { state, user: '202' })
    await signIn(page, platform, {
      kind: 'syndicatsD',
      language: 'en',
      permissions: role === 'admin' ? 'admin' : 'vide',
      session: { PAGE_TempValue: 'ANONNCE<@@>703' },
    })
    await open(page, `${unionScreens}2-Anonnce_myarticle_afiche`)
    const app = content(page)
    await expect(app.getByText('Dépistage dans les écoles')).toBeVisible()
    await expect(app.locator('#AllPage .button')).toHaveCount(buttons.length)
    await expect(app.getByRole('button', { name: /Choose a photo|Replace/ })).toHaveCount(role === 'admin' ? 4 : 0)
    for (const name of buttons) await expect(app.getByRole('button', { name })).toBeVisible()
  })

test('lets a union add photos to an announcement, submit it for review and delete it', async ({ page, platform }) => {
  const { unions } = platform.world
  const announcement = unions.news.find(({ id }) => id === '703')!
  announcement.state = 'y'
  const announcementPage = `${unionScreens}2-Anonnce_myarticle_afiche` as const
  const app = await openAs(page, platform, 'syndicatsD', announcementPage, 'ANONNCE<@@>703')
  await app.getByRole('button', { name: 'Modify the advertisement' }).click()
  await expect(app.getByRole('button', { name: 'Publish this ad' })).toBeVisible()
  await app.getByRole('button', { name: 'Choose a photo, 3' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(app.getByRole('button', { name: 'Replace, Photo 3' })).toBeVisible()
  expect(announcement.photos[2]).toMatch(/_RESIZE\.jpg$/)
  await app.getByRole('button', { name: 'Replace, Photo 1' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect.poll(() => announcement.photos[0]).toMatch(/_RESIZE\.jpg$/)

  await app.getByRole('button', { name: 'Publish this ad' }).click()
  await expectScreen(page, `${unionScreens}1`)
  expect(announcement.state).toBe('n')
  await openAs(page, platform, 'syndicatsD', announcementPage, 'ANONNCE<@@>703')
  await app.getByRole('button', { name: 'Delete this ad' }).click()
  await expectScreen(page, `${unionScreens}1`)
  expect(unions.news).not.toContain(announcement)
})
