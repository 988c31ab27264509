// Practices and laboratories find tradespeople in their city.
import { readFileSync } from 'node:fs'
import { content, expect, expectScreen, open, signIn, test } from './app'
import { recordOpenedLinks } from './phone'

test('lets a practice call a tradesperson and save their phone number', async ({ page, platform }) => {
  const { people } = platform.world.trades
  const [tradesperson] = people as [(typeof people)[0]]
  const plumbers = people.filter(({ city, trade }) => city === '1' && trade === 'plomberie')
  const opened = await recordOpenedLinks(page)
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_plus')
  const app = content(page)
  await app.getByRole('button', { name: 'Helping' }).click()
  await app.getByRole('button', { name: 'Dental chairs 4', exact: true }).click()
  await app.getByRole('button', { name: tradesperson.name }).click()
  await app.getByRole('button', { name: 'Call' }).click()
  await expect.poll(() => opened).toEqual([`tel:${tradesperson.phones[0]}`])

  const download = page.waitForEvent('download')
  await app.getByRole('button', { name: 'Add to contacts' }).click()
  const contact = readFileSync(await (await download).path(), 'utf8')
  expect(contact).toContain(`FN:Dental chairs : ${tradesperson.name}`)
  expect(contact).toContain(tradesperson.phones[0])
  await expect(app.locator('img[src$="check3.svg"]')).toBeVisible()

  await app.getByRole('combobox').selectOption('Plumbing')
  await expect(app.locator('[id^=aficheProInfo_] .row_title')).toHaveText(plumbers.map(({ name }) => name))
  await expect(app.getByRole('combobox').locator('option').first()).toHaveText('Plumbing')
  await expectScreen(page, 'HomeAplication_p3-BricolageService')
  await page.keyboard.press('Escape')
  await expectScreen(page, 'HomeAplication_p3')
  await page.keyboard.press('Escape')
  await expectScreen(page, 'HomeAplication_plus')
})

const longName = 'Maintenance des fauteuils et unités du port'
const chairs = 'BRICOLAGE<@@>Fauteuils<_>1-service-fauteuil-dentaire<@@>vide'

for (const [viewers, completeOrMasked, guest] of [
  ['practices', 'complete', false],
  ['guests', 'masked', true],
] as const)
  test(`shows the ratings and ${completeOrMasked} phone numbers of tradespeople to ${viewers}`, async ({
    page,
    platform,
  }) => {
    const { trades } = platform.world
    trades.people = [
      { name: longName, phones: ['', '0611111111'], votes: 8 },
      { name: longName.slice(1), phones: ['0622222222'], votes: 9 },
      { name: 'Aziz', phones: [], votes: 0 },
      { name: 'Samir', phones: ['0633333333'], votes: 23 },
    ].map((tradesperson, index) => ({ ...trades.people[0]!, ...tradesperson, id: `${index}` }))
    await signIn(page, platform, { kind: 'dentiste', language: 'en', guest, session: { PAGE_TempValue: chairs } })
    await open(page, 'HomeAplication_p3-BricolageService')
    const app = content(page)
    const numbers = ['0611111111', '0622222222', '', '0633333333']
    const names = [`${longName.slice(0, 42)}...`, longName.slice(1), 'Aziz', 'Samir']
    await expect(app.locator('.row_title')).toHaveText(names)
    await expect(app.locator('.tradesperson_phone')).toHaveText(guest ? Array(4).fill('0********') : numbers)
    const ratings = await app
      .getByRole('img', { name: 'of 5' })
      .evaluateAll(ratings =>
        ratings.map(rating => [rating.getAttribute('aria-label'), rating.querySelectorAll('.full').length]),
      )
    expect(ratings).toEqual([
      ['1 of 5', 1],
      ['2 of 5', 2],
      ['0 of 5', 0],
      ['3 of 5', 3],
    ])
    await app.getByRole('button', { name: 'Samir' }).click()
    await expect(app.getByRole('button', { name: 'Call' })).toBeEnabled({ enabled: !guest })
  })

test('makes a tapped tradesperson look pressed until the contact buttons appear', async ({ page, platform }) => {
  await page.clock.install()
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: chairs } })
  await open(page, 'HomeAplication_p3-BricolageService')
  const person = content(page).locator('.row_tap').first()
  await expect(person).toBeVisible()
  await page.clock.pauseAt(Date.now() + 5000)
  await person.tap()
  await expect(person).toHaveClass(/fifth_hover/)
  await page.clock.runFor(400)
  await expect(content(page).getByRole('button', { name: 'Call' })).toBeVisible()
})

test('says that there are no services if the city has no tradespeople', async ({ page, platform }) => {
  platform.world.trades.people = []
  await signIn(page, platform, { kind: 'laboratoire_dentaire', language: 'en' })
  await open(page, 'HomeAplication_p3')
  await expect(content(page).getByText('There are currently no services to display')).toBeVisible()
})

test('shows and requests no trades for staff without the access right', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'laboratoire_dentaire', language: 'en', permissions: 'y@y@y@n@y@y@y' })
  await open(page, 'HomeAplication_p3')
  await expect(content(page).getByRole('button', { name: 'Laboratories' })).toBeVisible()
  await expect(content(page).getByRole('heading')).toHaveCount(0)
  expect(platform.log).not.toContain('Apps_DL__BricolageService=BRICOLAGE_list')
})
