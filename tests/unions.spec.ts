// Unions publish news and admit members. Professionals of the matching kind read the news and ask to join.
import type { Page } from '@playwright/test'
import { terminalCommands } from '../server/commands'
import type { Platform } from '../server/platform'
import { notifyUser } from '../server/shell'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import { content, expect, expectScreen, open, readStorage, signIn, test } from './app'
import { givePhoto } from './phone'

const union = 'HomeAplication_SyndicatsDL_p'

const begin = async (page: Page, platform: Platform, kind: string, screen: string, screenParams = '') => {
  await signIn(page, platform, { kind, language: 'en', session: { PAGE_TempValue: screenParams } })
  await open(page, screen)
  return content(page)
}

test('shows a union the state of its announcements, on all pages and after coming back', async ({ page, platform }) => {
  const { unions } = platform.world
  unions.news = unions.news.filter(({ account }) => account === '8')
  const headOf = { e: 'Currently being edited', n: 'Awaiting approval for publication', y: 'Syndicat des dentistes' }
  for (const [at, news] of unions.news.entries()) news.state = (['n', 'y', 'e'] as const)[at % 3]!
  const app = await begin(page, platform, 'syndicatsD', `${union}1`)
  await app.getByRole('button', { name: 'News & Announcements' }).click()
  const heads = app.locator('.news_head')
  const expected = unions.news.map(({ state }) => headOf[state])
  await expect(heads.first()).toHaveText(headOf.n)
  const showsAll = async () => {
    await app.locator('.list_end').scrollIntoViewIfNeeded()
    await expect(heads).toHaveText(expected, { timeout: 1000 })
  }
  await expect(showsAll).toPass()

  const asked = () => platform.log.filter(verb => verb.endsWith('=SYNDICATS_Anonncelist')).length
  const before = asked()
  await app.getByRole('button', { name: 'News & Announcements' }).click()
  await expect(heads.first()).toHaveText(headOf.n)
  expect(asked()).toBe(before)
  await expect(showsAll).toPass()
  await expect(app.getByRole('button', { name: 'Not available yet' })).toBeDisabled()
})

test('lets a surgeon read union news, and join once the union accepts her request', async ({ page, platform }) => {
  const { unions } = platform.world
  unions.members = unions.members.filter(({ user }) => user !== '1')
  terminalCommands.run(platform, 'announce', ['Réunion', 'du', 'quartier'])
  const app = await begin(page, platform, 'chirurgien_dentiste', 'HomeAplication_plus')
  await app.getByRole('button', { name: 'Unions' }).click()
  await expect(app.locator('.news').first()).toContainText('Réunion du quartier')
  await expect(app.getByText('Laboratoires du Sud')).toHaveCount(0)

  await app.getByRole('button', { name: 'Unions' }).click()
  const first = app.locator('.union', { hasText: 'Syndicat des dentistes' })
  const joins = () => platform.log.filter(verb => verb.endsWith('_addAbonne')).length
  const second = app.locator('.union', { hasText: 'Dentistes du Nord' })
  const join = { name: 'Click to request membership' }
  await first.getByRole('button').click()
  await second.getByRole('button').click()
  const members = await first.locator('.union_members').innerText()
  let answer = () => {}
  const answered = new Promise<void>(done => {
    answer = done
  })
  await page.route('/Apps.php?*', route => answered.then(() => route.continue()))
  await first.getByRole('button', join).dblclick()
  await expect(second.getByRole('button', join)).toBeDisabled()
  answer()
  await expect(first.getByText('Request completed')).toBeVisible()
  await expect(first.getByText('your subscription will be activated soon')).toBeVisible()
  // A pending request doesn't count as a member.
  await expect(first.locator('.union_members')).toHaveText(members, { useInnerText: true })
  expect(joins()).toBe(1)
  // The second union's card is still open.
  await second.getByRole('button', join).click()
  await expect(second.getByText('Request completed')).toBeVisible()

  await begin(page, platform, 'syndicatsD', `${union}1`)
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

  await begin(page, platform, 'chirurgien_dentiste', 'HomeAplication_p6-Syndicats_list')
  await first.getByRole('button').click()
  await expect(first.locator('.union_over')).toHaveCount(0)
})

test('scrolls the join button into view for a union at the bottom of the screen', async ({ page, platform }) => {
  platform.world.unions.members = []
  const app = await begin(page, platform, 'chirurgien_dentiste', 'HomeAplication_p6-Syndicats_list')
  const { x, y } = (await app.locator('.union_name').nth(1).boundingBox())!
  await page.setViewportSize({ width: 390, height: Math.ceil(y + 50) })
  await page.touchscreen.tap(x + 80, y + 25)
  await expect(app.getByRole('button', { name: 'Click to request' })).toBeInViewport({ ratio: 1 })
})

for (const [who, of, trouble, why] of [
  ['a guest', { guest: true }, '', 'You do not have all the permissions'],
  ['somebody whose request fails', { kind: 'dentiste' }, 'on<@>1150', 'Please try again later'],
] as const)
  test(`tells ${who} why they can’t join`, async ({ page, platform }) => {
    await signIn(page, platform, { ...of, language: 'en' })
    await open(page, 'HomeAplication_p6-Syndicats_list')
    const app = content(page)
    await app.getByRole('button', { name: 'Join' }).first().click()
    const ajx = encrypted_replace_b64(platform.release.Divor_CodInstallID, trouble)
    const failed = { ajx, ajxER: 'vide', ...platform.tokens(platform.findRequester('session')) }
    platform.state.trouble = verb => (trouble && verb.endsWith('_addAbonne') ? failed : undefined)
    await app.getByRole('button', { name: 'Click to request membership' }).click()
    await expect(app.getByText(why)).toBeVisible()
  })

test('shows member search results only for the text typed last', async ({ page, platform }) => {
  const app = await begin(page, platform, 'syndicatsD', `${union}3-Abonne`, 'ABONNE<@@>vide')
  const field = app.getByLabel('Member’s name')
  const names = app.locator('.row_title')
  await expect(app.getByText('Type at least three letters')).toBeVisible()
  const searched = () => platform.log.filter(verb => verb.endsWith('_Recherche')).length
  const answers: (() => void)[] = []
  await page.route('**/Apps.php*', async route => {
    // Only delay the search: the header sends requests of its own.
    if (route.request().frame().name() === 'idHomeframe') await new Promise<void>(resolve => answers.push(resolve))
    await route.continue()
  })
  await field.fill('ka')
  await field.fill('kar')
  await field.fill('berrada, nadia')
  await expect.poll(() => answers.length).toBe(2)
  answers[1]?.()
  await expect(names).toHaveText(['Nadia Berrada'])
  answers[0]?.()
  await expect.poll(searched).toBe(2)
  await expect(names).toHaveText(['Nadia Berrada'])

  const member = platform.world.unions.members.find(({ user, union }) => user === '202' && union === '8')
  await app.getByRole('button', { name: `N° ${member?.id}` }).click()
  await expect(app.getByRole('dialog')).toContainText(`${member?.id}`)
  await app.getByRole('dialog').getByRole('button').click()

  await field.fill('karim')
  await expect.poll(() => answers.length).toBe(3)
  await field.fill('k')
  answers[2]?.()
  await expect.poll(searched).toBe(3)
  await expect(names).toHaveCount(0)
})

const ownPage = `${union}2-Anonnce_myarticle_afiche`

for (const [state, role, buttons] of [
  ['e', 'admin', ['Publish this ad', 'Modify the text content', 'Delete this ad']],
  ['n', 'admin', ['Delete this ad']],
  ['y', 'admin', ['Modify the advertisement', 'Delete this ad']],
  ['y', 'user', []],
] as const)
  test(`offers ${role}s the permitted actions on an announcement in state "${state}"`, async ({ page, platform }) => {
    Object.assign(platform.world.unions.news.find(({ id }) => id === '703')!, { state, user: '202' })
    await signIn(page, platform, {
      kind: 'syndicatsD',
      language: 'en',
      permissions: role === 'admin' ? 'admin' : 'vide',
      session: { PAGE_TempValue: 'ANONNCE<@@>703' },
    })
    await open(page, ownPage)
    const app = content(page)
    await expect(app.getByText('Dépistage dans les écoles')).toBeVisible()
    await expect(app.locator('.own_actions .button, .foot .button')).toHaveCount(buttons.length)
    await expect(app.getByRole('button', { name: /Choose a photo|Replace/ })).toHaveCount(role === 'admin' ? 4 : 0)
    for (const name of buttons) await expect(app.getByRole('button', { name })).toBeVisible()
  })

test('lets a union add photos to an announcement, submit it for review and delete it', async ({ page, platform }) => {
  const { unions } = platform.world
  const news = () => unions.news.find(({ id }) => id === '703')
  Object.assign(news()!, { state: 'y' })
  const app = await begin(page, platform, 'syndicatsD', `${union}2-Anonnce`, 'ANONNCE<@@>vide')
  const card = app.locator('#afiche_703')
  await card.click()
  await expect(app.getByText('Published and visible')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(card).toBeInViewport()
  await card.click()
  await app.getByRole('button', { name: 'Modify the advertisement' }).click()
  await expect(app.getByText('Nobody else sees this')).toBeVisible()
  await app.getByRole('button', { name: 'Choose a photo, 3' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(app.getByRole('button', { name: 'Replace, Photo 3' })).toBeVisible()
  expect(news()?.photos[2]).toMatch(/_RESIZE\.jpg$/)
  await app.getByRole('button', { name: 'Replace, Photo 1' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect.poll(() => news()?.photos[0]).toMatch(/_RESIZE\.jpg$/)
  // The full-size photo fails to load, so the reduced one is shown.
  await page.route(/upload\/[^_]+\.jpg$/, route => route.abort())
  await app.getByRole('button', { name: 'Enlarge the photo, 3' }).click()
  const large = app.getByRole('dialog').getByRole('img')
  await expect.poll(() => large.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
  // Tapping the photo zooms in on that spot.
  await large.click({ position: { x: 9, y: 600 } })
  expect(await large.evaluate(image => image.parentElement?.scrollTop)).toBeGreaterThan(600)
  await page.keyboard.press('Escape')

  await app.getByRole('button', { name: 'Publish this ad' }).click()
  await expectScreen(page, `${union}2-Anonnce`)
  await expect(card).toContainText('Awaiting approval')
  expect(news()?.state).toBe('n')

  // Once the author has been notified of the publication, the list no longer shows the old state.
  const heard = () => readStorage(page, 'LS_CompteUser_NOTIFICATION')
  await expect.poll(heard).toEqual(['0'])
  news()!.state = 'y'
  notifyUser(platform.world, '1', { title: 'Published' })
  platform.changed()
  await expect.poll(heard).not.toEqual(['0'])
  await card.click()
  await expect(app.getByText('Published and visible')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(card).toBeVisible()
  await expect(card).not.toContainText('Awaiting approval')

  await card.click()
  await app.getByRole('button', { name: 'Delete this ad' }).click()
  await expectScreen(page, `${union}2-Anonnce`)
  await expect(card).toHaveCount(0)
  expect(news()).toBeUndefined()

  // A colleague deletes another announcement.
  const other = app.locator('#afiche_704')
  await other.waitFor()
  unions.news = unions.news.filter(({ id }) => id !== '704')
  await other.click()
  await expect(app.getByRole('dialog')).toContainText('no longer available')
  await expectScreen(page, `${union}2-Anonnce`)
  await expect(other).toHaveCount(0)
})
