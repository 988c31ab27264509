// The app keeps what the user has typed until it is saved, even if the user leaves the screen or requests fail.
import type { Frame, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, expectScreen, findNetwork, loseNetwork, open, signIn, test } from './app'
import { failRequests } from './servers'
import { visits } from './visits'
import { textFieldSelector as fields, fillIn, forms } from './visits/forms'

/** Returns the frame of the screen, which is either inside the shell or the whole window. */
const app = (page: Page) => page.frame('idHomeframe') ?? page.mainFrame()

/** Returns the id and value of each text field, or an empty list while the screen is loading. */
const fieldValues = (frame: Frame) =>
  frame
    .$$eval(fields, inputs => inputs.map(input => `${input.id}: ${(input as HTMLInputElement).value}`))
    .catch(() => [])

for (const [name, form] of Object.entries(forms))
  test(`restores the text typed on ${name} after any interruption`, async ({ page, platform }) => {
    const screen = name as ScreenName
    const openForm = async () => {
      form.before?.(platform.world)
      await visits[screen]?.(page, platform, screen)
    }
    await openForm()
    await form.open?.(app(page))
    await expect(app(page).locator(fields).locator('visible=true').first()).toBeVisible()
    const before = await fieldValues(app(page))
    const filled = await fillIn(app(page))
    const typed = await fieldValues(app(page))
    expect(typed).not.toEqual(before)
    // All values differ, so the test would notice a value in the wrong field.
    const values = await Promise.all(filled.map(field => field.inputValue()))
    expect([...new Set(values)]).toEqual(values)
    const expectRestored = async (after: string) => {
      await expect.poll(() => fieldValues(app(page)), `after ${after}`).toEqual(typed)
      await expect(app(page).locator('#unsent')).toBeVisible()
    }

    await loseNetwork(page)
    await expectScreen(page, 'PageEvents_ConnectionInternet')
    await findNetwork(page)
    await expectRestored('a lost network')

    let failures = 0
    platform.state.trouble = verb => (verb === 'checkConnection' || ++failures > 5 ? undefined : 503)
    await Promise.all([app(page).waitForNavigation(), app(page).evaluate(() => window.location.reload())])
    await expectRestored('five failures')
    platform.state.trouble = undefined

    if (page.frame('idHomeconfig')) {
      await page.frameLocator('#idHomeconfig').locator('#btn_gotoGuide').click()
      await expectScreen(page, 'Gistion_page_Guide')
      await openForm()
      await expectRestored('a visit to the guide')

      for (const link of platform.world.links) link.token += '2'
      platform.notifyListeners()
      await expect(content(page).getByText('Votre accès au compte a été modifié')).toBeVisible()
      await openForm()
      await expectRestored('changed rights')
    }

    await app(page).locator('#unsent button').click()
    await expect(app(page).locator('#unsent')).toHaveCount(0)
  })

const adForm = 'HomeAplication_Anonnce_bonne_occasion_p1-add'

test('restores unsaved text only for the same user in the same account', async ({ page, platform }) => {
  const { links, users } = platform.world
  const colleague = users.at(-1)?.id ?? ''
  links.push(...links.filter(({ user }) => user === '1').map(link => ({ ...link, id: `c${link.id}`, user: colleague })))
  const title = content(page).getByLabel('title')
  const openForm = async (user: string, expectedTitle: string, kind = 'chirurgien_dentiste') => {
    const session = { PAGE_TempValue: 'DERIRIRIVERIV<@@>new' }
    await signIn(page, platform, { kind, language: 'en', user, session })
    await open(page, 'HomeAplication_p4-DerirIriverivArticle_add')
    await expect(title).toHaveValue(expectedTitle)
    // Checks again when everything has loaded. Sometimes the browser doesn't report that, so this doesn't wait forever.
    await page.waitForLoadState('networkidle', { timeout: 5000 }).catch(() => {})
    await expect(title).toHaveValue(expectedTitle)
  }
  await openForm('1', '')
  await title.fill('Chair and lamp')
  await openForm(colleague, '')
  await openForm('1', '', 'dentiste')
  await openForm('1', 'Chair and lamp')
  // Saving the ad also deletes the stored text.
  await content(page).getByRole('button', { name: 'Next' }).click()
  await expect(content(page).getByText('2/2')).toBeVisible()
  await openForm('1', '')
})

/** Returns a function that lets the app restore input. */
const delayRestoring = async (page: Page) => {
  let restoreInput = () => {}
  const mayRestore = new Promise<void>(resolve => {
    restoreInput = resolve
  })
  // The app loads the script that restores input only when it is needed.
  await page.route('**/*.js', async route => {
    const response = await route.fetch()
    if ((await response.text()).includes('Ce que vous aviez saisi est encore')) await mayRestore
    await route.fulfill({ response })
  })
  return restoreInput
}

test('keeps both what the user types and their earlier input if they type before the app has restored it', async ({
  page,
  platform,
}) => {
  const [title, description] = [content(page).getByLabel('Titre'), content(page).getByLabel('Description')]
  await visits[adForm]?.(page, platform, adForm)
  await title.fill('Fauteuil')
  await description.fill('Comme neuf')
  const restoreInput = await delayRestoring(page)
  await page.reload()
  await title.fill('Lampe')
  restoreInput()
  for (const visit of ['this visit', 'the next visit']) {
    await expect(description, visit).toHaveValue('Comme neuf')
    await expect(title, visit).toHaveValue('Lampe')
    await page.reload()
  }
})

for (const [screen, label] of [
  ['Gistion_page_G1_PersonalInfo', 'Mois'],
  [adForm, 'Ville'],
  ['HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-List', 'Privilèges'],
] as const)
  test(`restores an option on ${screen} after a reload even if the user has typed nothing`, async ({
    page,
    platform,
  }) => {
    platform.world.menus.privileges = [{ id: '9', laboratory: '4', account: '2', value: '' }]
    await visits[screen]?.(page, platform, screen)
    const list = content(page).getByRole('combobox', { name: label }).first()
    const valueBefore = await list.inputValue()
    const selected = await list.locator('option:enabled').last().getAttribute('value')
    expect(selected).not.toBe(valueBefore)
    await list.selectOption(selected)
    await page.reload()
    await expect(content(page).locator('#unsent')).toBeVisible()
    await expect(list).toHaveValue(`${selected}`)
  })

type Ad = Platform['world']['ads']['all'][number]

test('keeps a separate unsaved text for each ad', async ({ page, platform }) => {
  const account = platform.world.accounts.find(({ kind }) => kind === 'chirurgien_dentiste')?.id
  const ads = platform.world.ads.all.filter(({ kind }) => kind === 'DERIRIRIVERIV').slice(0, 2)
  for (const ad of ads) Object.assign(ad, { account, state: 'e' })
  const title = content(page).getByLabel('title')
  const openForm = async ({ id }: Ad) => {
    const session = { PAGE_TempValue: `DERIRIRIVERIV<@@>${id}` }
    await signIn(page, platform, { kind: 'chirurgien_dentiste', language: 'en', session })
    await open(page, 'HomeAplication_p4-DerirIriverivArticle_myarticle_EditTxt')
  }
  const [chair, lamp] = ads as [Ad, Ad]
  for (const [ad, newTitle] of [
    [chair, 'Chair like new'],
    [lamp, 'Lamp for surgery'],
  ] as const) {
    await openForm(ad)
    await expect(title).toHaveValue(ad.title)
    await title.fill(newTitle)
  }
  await openForm(chair)
  await expect(title).toHaveValue('Chair like new')
})

test('tells the user if a colleague has changed the value that the user is editing', async ({ page, platform }) => {
  const screen = 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit'
  const price = content(page).getByLabel('Prix', { exact: true })
  const line = content(page).locator('#unsent')
  const product = platform.world.menus.products.find(({ id }) => id === '2-1')!
  await visits[screen]?.(page, platform, screen)
  await price.fill('950')
  product.price = '1000'
  // The notice is visible even if the user had scrolled down before.
  await page.setViewportSize({ width: 390, height: 480 })
  const form = content(page).locator('html')
  await form.evaluate(form => {
    form.scrollTo(0, form.scrollHeight)
    return new Promise(resolve => document.addEventListener('scroll', resolve, { once: true }))
  })
  await page.reload()
  await expect(line).toContainText('1000')
  await expect(line).toBeInViewport()
  await expect(price).toHaveValue('950')

  // If the typed price was already sent when a colleague saves another one, the colleague's price is displayed.
  const isSent = () => platform.log.some(verb => verb.endsWith('aficheproduits_edit'))
  let isReloaded = false
  await page.route('**/Apps.php?*', async route => {
    const response = await route.fetch()
    // Until the reload, the screen gets no more responses. Otherwise, it would know that the price was saved.
    if (isReloaded || !isSent()) await route.fulfill({ response }).catch(() => {})
  })
  await content(page).getByRole('button', { name: 'Enregistrer' }).click()
  await expect.poll(() => product.price).toBe('950')
  product.price = '1100'
  page.once('framenavigated', () => {
    isReloaded = true
  })
  await page.reload()
  await expect(line).toContainText('950')
  await expect(price).toHaveValue('1100')
})

test('a new product price clears the discount, which stays empty after a reload', async ({ page, platform }) => {
  const screen = 'HomeAplication_fournisseur_p1-myarticle_EditTxt'
  const [price, discount] = [content(page).getByLabel('Prix (DH)'), content(page).getByLabel('Réduction (DH)')]
  for (const product of platform.world.suppliers.products) product.discount = '10'
  await visits[screen]?.(page, platform, screen)
  await discount.fill('20')
  await price.fill('300')
  await expect(discount).toHaveValue('')
  await expect(page.locator('#spoken')).toContainText('réduction (DH) : 0')
  await page.reload()
  await expect(price).toHaveValue('300')
  await expect(discount).toHaveValue('')
  await discount.fill('10')
  await page.reload()
  await expect(price).toHaveValue('300')
  await expect(discount).toHaveValue('10')
})

test('restores an unsaved price together with its discount after a reload', async ({ page, platform }) => {
  const screen = 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit'
  const product = platform.world.menus.products.find(({ id }) => id === '2-1')!
  const [price, discount] = [content(page).getByLabel('Prix', { exact: true }), content(page).getByLabel('Réduction')]
  const line = content(page).locator('#unsent')
  Object.assign(product, { price: '1500', discount: '300' })
  await visits[screen]?.(page, platform, screen)
  // A price below the discount clears the discount, which doesn’t return once the user has left the price field.
  await price.fill('200')
  await discount.focus()
  await price.fill('1600')
  await expect(discount).toHaveValue('')
  await page.reload()
  await expect(line).toBeVisible()
  await expect(discount).toHaveValue('')
  await discount.fill('50')
  await price.fill('400,5')
  await discount.fill('50')
  await page.reload()
  await expect(price).toHaveValue('401')
  await expect(discount).toHaveValue('50')
  await expect(line).toHaveText(/encore là, mais pas enregistré\.\s*Effacer/)
  await content(page).getByRole('button', { name: 'Enregistrer' }).click()
  await expect.poll(() => [product.price, product.discount]).toEqual(['401', '50'])
})

test('says after a reload that typed text isn’t saved, but only if the servers can’t have saved it', async ({
  page,
  platform,
}) => {
  const screen = 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List'
  const percentage = content(page).getByLabel('Réduction en %')
  const save = content(page).getByRole('button', { name: 'Modifier le pourcentage' })
  const line = content(page).locator('#unsent')
  await visits[screen]?.(page, platform, screen)
  const offer = platform.world.menus.specialOffers[0]!
  await percentage.fill('7,5')
  // The servers save this value, but their response gets lost.
  const received = failRequests(platform, '_edit', 'lost')
  await save.click()
  await received
  await page.reload()
  const noAnswer = content(page).getByText('n’a peut-être pas abouti')
  await expect(noAnswer).toBeVisible()
  await expect(percentage).toHaveValue('7.5')
  await expect(line).toHaveCount(0)
  platform.state.trouble = undefined
  await percentage.fill('8')
  await save.click()
  await expect(noAnswer).toHaveCount(0)
  expect(offer.value).toBe('8')

  await percentage.fill('20')
  offer.value = '30'
  await page.reload()
  await expect(line).toContainText(
    /pas enregistré\. Réduction en %\s: Clinique du Parc\s: .30. a été enregistré entre-temps\. Si vous enregistrez/,
  )
  await expect(percentage).toHaveValue('20')

  // The servers refuse to save, because the user has lost the right to do so for a moment.
  const links = platform.world.links.filter(({ account }) => account === '4')
  for (const link of links) Object.assign(link, { role: 'staff', permissions: 'vide' })
  await save.click()
  const refusal = content(page).getByRole('dialog', { name: 'Vous n’avez pas toutes les autorisations' })
  await refusal.waitFor()
  for (const link of links) Object.assign(link, { role: 'admin', permissions: 'admin' })
  await refusal.getByRole('button', { name: 'Fermer' }).click()
  await expect(line).toContainText('pas enregistré')
  await expect(noAnswer).toHaveCount(0)
})

test('keeps the options selected in a form when the user changes the language', async ({ page, platform }) => {
  const session = { PAGE_TempValue: 'JOBESTAGE<@@>new' }
  const openForm = async (more: { LSL_CG_lang: string; LS_Listcity: string }) => {
    await signIn(page, platform, { kind: 'chirurgien_dentiste', session, more })
    await open(page, 'HomeAplication_p7-JobeStageArticle_add')
  }
  const [title, city] = [content(page).getByLabel('Titre'), content(page).getByLabel('Ville')]
  await openForm({ LSL_CG_lang: 'en', LS_Listcity: '1,Casablanca@__@2,Rabat' })
  await content(page).getByLabel('Description').fill('Summer internship')
  await content(page).getByLabel('Title').selectOption('Training')
  await content(page).getByLabel('City').selectOption('Rabat')
  await openForm({ LSL_CG_lang: 'fr', LS_Listcity: '1,Casablanca' })
  await expect(content(page).getByLabel('Description')).toHaveValue('Summer internship')
  await expect(title.locator(':checked')).toHaveText('Entrainement')
  await expect(city.locator(':checked')).toHaveText('Casablanca')
})

test('restores unsaved input at the end of a long list when the user scrolls there', async ({ page, platform }) => {
  const { accounts, menus } = platform.world
  const dentist = accounts.find(({ kind }) => kind === 'chirurgien_dentiste')!
  for (let id = 9000; id < 9015; id++) {
    accounts.push({ ...dentist, id: `${id}` })
    menus.specialOffers.push({ id: `${id}`, laboratory: '4', account: `${id}`, value: '10' })
  }
  await signIn(page, platform)
  const percentages = content(page).locator('.card input')
  const openAndScrollDown = async () => {
    await open(page, 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List')
    await percentages.nth(9).scrollIntoViewIfNeeded()
  }
  await openAndScrollDown()
  await percentages.nth(14).fill('25')
  await openAndScrollDown()
  await expect(percentages.nth(14)).toHaveValue('25')
})
