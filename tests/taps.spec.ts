// Taps work as intended even if the screen changes at the same moment: moved or new buttons ignore taps briefly.
import type { Frame, Locator, Page } from '@playwright/test'
import { terminalCommands } from '../server/terminal'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, expectScreen, open, signIn, test } from './app'
import { emulatePhone } from './phone'
import { countRequests, holdRequests } from './servers'
import { visit } from './visits'
import { screensWithSwitches } from './visits/forms'

/**
 * Sets the speed of animations. Buttons ignore taps during an animation, so a rate of 0.01 gives the test enough time to tap
 * them meanwhile, even on a busy machine.
 */
const setAnimationSpeed = async (page: Page, playbackRate: number) => {
  const phone = await page.context().newCDPSession(page)
  await phone.send('Animation.enable')
  await phone.send('Animation.setPlaybackRate', { playbackRate })
}

test('briefly ignores taps on a button that has just moved under the user’s finger', async ({ page, platform }) => {
  const { appointments } = platform.world
  appointments.bookings = []
  for (const name of ['Amine Sebti', 'Leïla Tazi']) terminalCommands.run(platform, 'appointment', name.split(' '))
  const confirmed = () => appointments.bookings.filter(({ confirmed }) => confirmed).length
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } })
  await open(page, 'HomeAplication_p5-appointmentswaiting')
  const cards = content(page).locator('.card')
  await expect(cards).toHaveCount(2)

  // Keeps tapping in the same place once the next patient's card has moved up.
  const { x, y, width } = (await cards.first().getByRole('button', { name: 'Confirm this' }).boundingBox())!
  const tap = () => page.touchscreen.tap(x + width / 2, y + 20)
  await setAnimationSpeed(page, 0.01)
  await tap()
  await expect(cards).toHaveCount(1)
  await tap()
  await tap()
  expect(confirmed()).toBe(1)

  // Once the animation is over, the button accepts taps.
  await setAnimationSpeed(page, 1)
  await cards.getByRole('button', { name: 'Confirm this' }).click()
  await expect.poll(confirmed).toBe(2)
})

test('accepts a tap on a new button that has appeared while the user was typing', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, 'Gistion_page_G1_AccountProtection')
  await setAnimationSpeed(page, 0.01)
  for (const name of ['Current Password', 'New Password', 'Retype Password']) {
    // Taps the bottom of the fields, where the button will appear.
    await content(page)
      .getByLabel(name, { exact: true })
      .tap({ position: { x: 150, y: 44 } })
    await page.keyboard.type('123456')
    // The phone's keyboard shrinks the window, so the button at the bottom moves up.
    await page.setViewportSize({ width: 390, height: 600 })
  }
  const save = (await content(page).getByRole('button', { name: 'Save' }).boundingBox())!
  await page.touchscreen.tap(save.x + 100, save.y + 20)
  await expect.poll(() => platform.log).toContain('Gistion_G1_AccountProtection_edit')
})

test('deletes only one product when the user double-taps in the cart after scrolling', async ({ page, platform }) => {
  await page.clock.install()
  // WebViews before version 114 don't fire `scrollend`.
  await page.addInitScript(() => window.addEventListener('scrollend', event => event.stopImmediatePropagation(), true))
  const cart = Array.from({ length: 8 }, (_, index) => `${101 + index},1,vide`)
  const more = { STORS_Panier: cart.join('<@@>'), STORS_PanierNBR: '8' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', more })
  await open(page, 'HomeAplication_p2_Panier')
  const lines = content(page).getByRole('button', { name: 'Delete :' })
  await expect(lines).toHaveCount(8)
  await lines.nth(4).evaluate(
    line =>
      new Promise(resolve => {
        window.addEventListener('scroll', resolve, { capture: true, once: true })
        line.scrollIntoView({ block: 'center' })
      }),
  )
  await page.clock.runFor(200)
  const { x, y } = (await lines.nth(4).boundingBox())!
  await setAnimationSpeed(page, 0.01)
  for (let tap = 0; tap < 2; tap++) await page.touchscreen.tap(x + 20, y + 20)
  await expect(lines).toHaveCount(7)
})

test('opens the tapped tab instead of the screen that would have followed', async ({ page, platform }) => {
  await page.clock.install()
  const session = { PAGE_TempValue: 'DERIRIRIVERIV<@@>new' }
  await signIn(page, platform, { kind: 'bonne_occasion', language: 'en', session })
  await open(page, 'HomeAplication_Anonnce_bonne_occasion_p1-add')
  const app = content(page)
  const newAdTab = app.getByRole('button', { name: 'create new' })
  const title = app.getByLabel('title')
  const saveAd = async () => {
    await title.fill('Dental chair')
    await app.getByRole('button', { name: 'Next' }).click()
  }
  await saveAd()
  await app.locator('#div_Foto_1').click()
  await page.clock.pauseAt(Date.now() + 60_000)
  await app.getByRole('button', { name: 'Choose a photo' }).click()
  await newAdTab.click()
  await page.clock.runFor(1000)
  await expect(title).toHaveValue('')

  // The user taps the tab while the button shows that the ad was saved.
  await saveAd()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(300)
  await newAdTab.click()
  await page.clock.runFor(1000)
  await expect(title).toHaveValue('')
  expect(platform.world.ads.all.filter(ad => ad.title === 'Dental chair')).toHaveLength(2)
})

test('counts every quick tap on the “+” button', async ({ page, platform }) => {
  await page.setViewportSize({ width: 360, height: 740 })
  const session = { PAGE_TempValue: 'NOTIFICATION<@@>101' }
  // The last tap exceeds the stock, so the quantity stays the same.
  platform.world.store.products.find(({ id }) => id === '101')!.stock = 132
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  await open(page, 'HomeAplication_p2_produit')
  const more = content(page).getByRole('button', { name: 'More' })
  await more.click()
  const { x, y } = (await more.boundingBox())!
  const tap = () => page.touchscreen.tap(x + 22, y + 22)
  for (let taps = 0; taps < 130; taps++) await tap()
  const number = content(page).getByRole('status', { name: '' }).filter({ hasText: '132' })
  await expect(number).toBeVisible()
  await tap()
  await expect(number).toBeVisible()
})

test('scrolls to the phone number field when the user turns it on', async ({ page, platform }) => {
  await page.setViewportSize({ width: 360, height: 640 })
  const session = { PAGE_TempValue: 'JOBESTAGE<@@>new' }
  await signIn(page, platform, { kind: 'chirurgien_dentiste', language: 'en', session })
  await open(page, 'HomeAplication_p7-JobeStageArticle_add')
  const app = content(page)
  const next = app.getByRole('button', { name: 'Next' })
  await app.getByLabel('description').fill('Six weeks in our laboratory')
  await expect(next).toBeEnabled()

  await app.getByRole('switch', { name: 'whatsapp' }).tap()
  const number = app.getByRole('textbox', { name: 'whatsapp' })
  const distanceToBottomBar = async () => {
    const [field, bar] = await Promise.all([number.boundingBox(), app.locator('.foot').boundingBox()])
    return (bar?.y ?? 0) - (field?.y ?? 0) - (field?.height ?? 0)
  }
  await expect.poll(distanceToBottomBar).toBeGreaterThanOrEqual(0)
  await next.tap()
  await expect(number).toBeFocused()
  await expect(number).toHaveAccessibleDescription(/^Enter the number/)
  await number.fill('0612345678')
  await next.tap()
  await expect(app.getByText('2/2')).toBeVisible()
})

test('a double tap doesn’t press a delete button that has just appeared under the finger', async ({
  page,
  platform,
}) => {
  await page.setViewportSize({ width: 320, height: 480 })
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'Gistion_page_G2_Supervisors')
  const app = content(page)
  const colleague = app.getByRole('button', { name: 'Nadia Berrada' })
  await colleague.scrollIntoViewIfNeeded()
  const { x, y } = (await colleague.boundingBox())!
  const remove = app.getByRole('button', { name: 'delete' })
  await setAnimationSpeed(page, 0.01)
  await page.touchscreen.tap(x + 90, y + 40)
  await expect(remove).toBeInViewport({ ratio: 1 })
  const button = (await remove.boundingBox())!
  await page.touchscreen.tap(button.x + 90, button.y + 20)
  await setAnimationSpeed(page, 1)
  await remove.click()
  await expect(app.getByText('Nadia Berrada')).toHaveCount(0)
  expect(countRequests(platform, 'DellUser')).toBe(1)
})

test('doesn’t restart a loading screen when the user taps the screen’s tab again', async ({ page, platform }) => {
  await page.clock.install()
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_p11')
  const app = content(page)
  const tapTab = async () => {
    await app.locator('#idgoto_p2').click()
    await page.clock.runFor(400)
  }
  await expect(app.getByRole('heading')).toBeVisible()
  const releaseRequests = await holdRequests(page)
  await tapTab()
  await expect(app.getByText('Loading…')).toBeVisible()
  await app.locator('body').evaluate(body => body.classList.add('same_page'))
  await tapTab()
  releaseRequests()
  await expect(app.getByRole('button', { name: 'Hygiene and protection' })).toBeVisible()
  await expect(app.locator('body.same_page')).toHaveCount(1)
})

test('returns to a loading screen if the user taps its button while another screen is opening', async ({
  page,
  platform,
}) => {
  await page.clock.install()
  await signIn(page, platform, { kind: 'fournisseur', language: 'en' })
  await holdRequests(page)
  await open(page, 'HomeAplication')
  await expect(content(page).getByText('Loading…')).toBeVisible()
  // The browser keeps the loading screen open until it has loaded the next page.
  await holdRequests(page, { url: '**/?Gistion_page_Guide' })
  const tapInHeader = async (id: string, screen: ScreenName) => {
    const pageRequested = page.waitForRequest(`**/?${screen}`)
    await page.frameLocator('#idHomeconfig').locator(id).click()
    await page.clock.runFor(400)
    await pageRequested
  }
  await tapInHeader('#btn_gotoGuide', 'Gistion_page_Guide')
  await tapInHeader('#btn_gotoHomeframe', 'HomeAplication_fournisseur_p1')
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

test('ignores taps on a tab button that has just moved under the user’s finger', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1')
  await setAnimationSpeed(page, 0.01)
  await content(page).getByRole('button', { name: 'Gallery' }).tap()
  const nextTab = content(page).getByRole('button', { name: 'Worktime' })
  await expect(content(page).getByRole('heading', { name: 'Gallery' })).toBeVisible()
  expect(await nextTab.evaluate(tab => getComputedStyle(tab).pointerEvents)).toBe('none')
})

test('shows a product and the list of products without a fade-in', async ({ page, platform }) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_p2')
  const app = content(page)
  await app.getByRole('button', { name: 'Hygiene and protection' }).click()
  const product = app.getByRole('button', { name: 'Surgical masks' })
  // Waits until the product accepts taps: it may have moved under the finger, too.
  await product.tap({ trial: true })
  await setAnimationSpeed(page, 0.01)
  const picture = app.getByRole('button', { name: /^Enlarge/ }).first()
  const opacityOf = (locator: Locator) => locator.evaluate(element => getComputedStyle(element).opacity)
  await product.tap()
  expect(await opacityOf(picture)).toBe('1')
  await pressBack()
  // Waits for the list: the product's own page has several buttons of that name.
  await expect(product).toHaveCount(1)
  expect(await opacityOf(product)).toBe('1')
})

test('accepts quick taps on switches unless the list has just moved under the user’s finger', async ({
  page,
  platform,
}) => {
  await page.setViewportSize({ width: 360, height: 844 })
  const app = (await visit(page, platform, 'HomeAplication_laboratoire_dentaire_p-Supervisors')).at(-1) as Frame
  // Large letters leave no room for all tabs in one row.
  await app.evaluate(() => {
    document.documentElement.style.fontSize = '130%'
  })
  const [first, second] = [app.getByRole('switch').first(), app.getByRole('switch').nth(1)]
  const selectedRights = app.locator('#input_supervisorspermissions_New')
  const tapBoth = async () => {
    const places = [await first.boundingBox(), await second.boundingBox()]
    for (const place of places) await page.touchscreen.tap(place!.x + 24, place!.y + 14)
  }
  const before = await selectedRights.inputValue()
  for (const right of [first, second]) await right.tap()
  await tapBoth()
  await expect(selectedRights).toHaveValue(before)

  // On this tab, the first right reveals others in the place of the second.
  await app.getByRole('button', { name: 'Laboratoires' }).tap()
  await first.tap()
  await second.tap({ trial: true })
  await setAnimationSpeed(page, 0.01)
  await tapBoth()
  await expect(selectedRights).toHaveValue(before)
})

test('ignores taps on the “Save” button until its opening animation has ended', async ({ page, platform }) => {
  const app = (await visit(page, platform, 'HomeAplication_p-Supervisors', { language: 'en' })).at(-1) as Frame
  const save = app.getByRole('button', { name: 'Save Changes' })
  for (const index of [0, 1]) {
    await setAnimationSpeed(page, 0.01)
    await app.getByRole('switch').nth(index).tap()
    expect(await save.evaluate(button => getComputedStyle(button).pointerEvents)).toBe('none')
    await setAnimationSpeed(page, 1)
    await save.click({ trial: true })
  }
})

test('a double tap on a photo slot selects that slot, even if the main photo scrolls under the finger', async ({
  page,
  platform,
}) => {
  await page.setViewportSize({ width: 360, height: 720 })
  const app = (await visit(page, platform, 'HomeAplication_Anonnce_bonne_occasion_p1-addFoto')).at(-1) as Frame
  // Scrolls until only the edge of the main photo's place is visible. Then waits until the app has noticed the end of the
  // scrolling, because buttons that move while the user scrolls aren't blocked.
  await app.locator('#div_Foto_1').evaluate(
    main =>
      new Promise(resolve => {
        window.addEventListener('scrollend', () => setTimeout(resolve, 200), { capture: true, once: true })
        window.scrollBy(0, main.getBoundingClientRect().bottom - 15)
      }),
  )
  const { x, y } = (await app.locator('#div_Foto_3').boundingBox())!
  await setAnimationSpeed(page, 0.01)
  for (let tap = 0; tap < 2; tap++) await page.touchscreen.tap(x + 48, y + 12)
  await expect(app.locator('#listfoto_selcte')).toBeVisible()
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
