// Several taps in quick succession.
import type { Frame, Locator } from '@playwright/test'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, expectScreen, test } from './app'
import { visit } from './visits'
import { screensWithSwitches } from './visits/forms'

test('opens the tapped tab instead of the photo library that was about to open', async ({ page, platform }) => {
  await page.clock.install()
  const app = (await visit(page, platform, 'HomeAplication_Anonnce_bonne_occasion_p1-addFoto', { language: 'en' })).at(
    -1,
  ) as Frame
  await app.locator('#div_Foto_1').click()
  await page.clock.pauseAt(Date.now() + 60_000)
  await app.getByRole('button', { name: 'Choose a photo' }).click()
  await page.clock.runFor(200)
  await app.getByRole('button', { name: 'create new' }).click()
  await page.clock.runFor(1000)
  await expectScreen(page, 'HomeAplication_Anonnce_bonne_occasion_p1-add')
})

test('opens only the screen of the last tapped button when two buttons are tapped in quick succession', async ({
  page,
  platform,
}) => {
  const app = content(page)
  const cases: [ScreenName, firstTap: Locator, secondTap: Locator, expected: ScreenName][] = [
    [
      'HomeAplication_fournisseur_p1',
      app.getByRole('button', { name: 'Products' }),
      app.getByRole('button', { name: 'Offers' }),
      'HomeAplication_fournisseur_p1-myarticle_offre',
    ],
    ['HomeAplication_p2', app.locator('#afiche_history'), app.locator('#afiche_Panier'), 'HomeAplication_p2_Panier'],
    [
      'Gistion_page_G2_Supervisors',
      app.getByRole('button', { name: 'Transfer' }),
      app.getByRole('button', { name: 'list' }),
      'Gistion_page_G2_Supervisors',
    ],
  ]
  await page.clock.install()
  for (const [screen, firstTap, secondTap, expected] of cases) {
    await visit(page, platform, screen, { language: 'en' })
    // Stop the clock, because on a busy machine, the second tap could otherwise come after the first one has opened its screen.
    await page.clock.pauseAt(Date.now() + 60_000)
    await firstTap.tap()
    await page.clock.runFor(200)
    await secondTap.tap()
    // By now, the first tap would have opened its screen.
    await page.clock.runFor(300)
    await page.waitForTimeout(600)
    await page.clock.resume()
    await expectScreen(page, expected)
  }
})

test('returns to the list of staff if the staff member being edited was removed', async ({ page, platform }) => {
  const app = content(page)
  await visit(page, platform, 'HomeAplication_p-Supervisors', { language: 'en' })
  await app.getByRole('switch', { name: /^job/ }).tap()
  platform.world.links = platform.world.links.filter(({ role }) => role === 'admin')
  const response = page.waitForResponse('**/Apps.php?*')
  await app.getByRole('button', { name: 'Save' }).tap()
  await response
  // Tapping a tab in the meantime must not keep the form open.
  await app.locator('#id_home').tap()
  await expectScreen(page, 'Gistion_page_G2_Supervisors')
})

for (const [screen, { before, open, name }] of Object.entries(screensWithSwitches))
  test(`a switch on ${screen} still works after another switch was used`, async ({ page, platform }) => {
    before?.(platform.world)
    const app = (await visit(page, platform, screen as ScreenName, { language: 'en' })).at(-1) as Frame
    await open?.(app)
    const switches = app.getByRole('switch', { name })
    const [first, last] = [switches.first(), switches.last()]
    for (const control of [first, last, first, last]) {
      const checked = !(await control.isChecked())
      await control.click()
      await expect(control).toBeChecked({ checked })
    }
  })
