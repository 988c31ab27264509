// A practice looks for somebody who repairs things, in its own city.
import { readFileSync } from 'node:fs'
import { content, expect, expectScreen, open, signIn, test } from './app'
import { recordOpenedLinks } from './phone'

test('a practice finds who repairs its chair, calls, and keeps the number', async ({ page, platform }) => {
  const { people } = platform.world.trades
  const [first] = people as [(typeof people)[0]]
  const others = people.filter(({ city, trade }) => city === '1' && trade === 'plomberie')
  const opened = await recordOpenedLinks(page)
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_plus')
  const app = content(page)
  await app.getByRole('button', { name: 'Helping' }).click()
  await app.getByRole('button', { name: 'Dental chairs 4', exact: true }).click()
  await app.getByRole('button', { name: first.name }).click()
  await app.getByRole('button', { name: 'Call' }).click()
  await expect.poll(() => opened).toEqual([`tel:${first.phones[0]}`])

  const card = page.waitForEvent('download')
  await app.getByRole('button', { name: 'Add to contacts' }).click()
  const kept = readFileSync(await (await card).path(), 'utf8')
  expect(kept).toContain(`FN:Dental chairs : ${first.name}`)
  expect(kept).toContain(first.phones[0])
  await expect(app.locator('img[src$="check3.svg"]')).toBeVisible()

  await app.getByRole('combobox').selectOption('Plumbing')
  await expect(app.locator('[id^=aficheProInfo_] .row_title')).toHaveText(others.map(({ name }) => name))
  await expect(app.getByRole('combobox').locator('option').first()).toHaveText('Plumbing')
  await expectScreen(page, 'HomeAplication_p3-BricolageService')
  await page.keyboard.press('Escape')
  await expectScreen(page, 'HomeAplication_p3')
  await page.keyboard.press('Escape')
  await expectScreen(page, 'HomeAplication_plus')
})

const long = 'Maintenance des fauteuils et unités du port'
const chairs = 'BRICOLAGE<@@>Fauteuils<_>1-service-fauteuil-dentaire<@@>vide'

for (const guest of [false, true])
  test(`numbers and ratings, as ${guest ? 'a guest' : 'a practice'} sees them`, async ({ page, platform }) => {
    const { trades } = platform.world
    trades.people = [
      { name: long, phones: ['', '0611111111'], votes: 8 },
      { name: long.slice(1), phones: ['0622222222'], votes: 9 },
      { name: 'Aziz', phones: [], votes: 0 },
      { name: 'Samir', phones: ['0633333333'], votes: 23 },
    ].map((one, at) => ({ ...trades.people[0]!, ...one, id: `${at}` }))
    await signIn(page, platform, { kind: 'dentiste', language: 'en', guest, session: { PAGE_TempValue: chairs } })
    await open(page, 'HomeAplication_p3-BricolageService')
    const app = content(page)
    const numbers = ['0611111111', '0622222222', '', '0633333333']
    await expect(app.locator('.row_title')).toHaveText([`${long.slice(0, 42)}...`, long.slice(1), 'Aziz', 'Samir'])
    await expect(app.locator('.tradesperson_phone')).toHaveText(guest ? Array(4).fill('0********') : numbers)
    const stars = app.getByRole('img', { name: 'of 5' })
    expect(await stars.evaluateAll(all => all.map(of => [of.ariaLabel, of.querySelectorAll('.full').length]))).toEqual([
      ['1 of 5', 1],
      ['2 of 5', 2],
      ['0 of 5', 0],
      ['3 of 5', 3],
    ])
    await app.getByRole('button', { name: 'Samir' }).click()
    await expect(app.getByRole('button', { name: 'Call' })).toBeEnabled({ enabled: !guest })
  })

test('all ways to reach somebody come into sight on a small phone', async ({ page, platform }) => {
  await page.setViewportSize({ width: 320, height: 568 })
  await signIn(page, platform, { kind: 'dentiste', session: { PAGE_TempValue: chairs } })
  await open(page, 'HomeAplication_p3-BricolageService')
  await content(page).locator('.row_title').nth(1).tap()
  await expect(content(page).getByRole('button', { name: 'Ajouter aux contacts' })).toBeInViewport({ ratio: 1 })
})

test('a city without helpers says so, and staff without the right is not asked for', async ({ page, platform }) => {
  platform.world.trades.people = []
  await signIn(page, platform, { kind: 'laboratoire_dentaire', language: 'en' })
  await open(page, 'HomeAplication_p3')
  await expect(content(page).getByText('There are currently no services to display')).toBeVisible()

  await signIn(page, platform, { kind: 'laboratoire_dentaire', language: 'en', permissions: 'y@y@y@n@y@y@y' })
  platform.log.length = 0
  await open(page, 'HomeAplication_p3')
  await expect(content(page).getByText('You do not have all the permissions.')).toBeVisible()
  expect(platform.log).not.toContain('Apps_DL__BricolageService=BRICOLAGE_list')
})
