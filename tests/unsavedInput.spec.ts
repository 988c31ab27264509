// The app keeps what the user has typed until it is saved, even if the user leaves the screen or requests fail.
import type { Frame, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, expectScreen, findNetwork, loseNetwork, open, signIn, test } from './app'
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
      await expectScreen(page, screen)
      await form.open?.(app(page))
      await expect.poll(() => fieldValues(app(page)), `after ${after}`).toEqual(typed)
    }

    await loseNetwork(page)
    await expectScreen(page, 'PageEvents_ConnectionInternet')
    await findNetwork(page)
    await expectRestored('a lost network')

    // Some of the screens outside the shell send no request when they open.
    if (!page.frame('idHomeframe')) return
    let requests = 0
    platform.state.trouble = verb => (verb === 'checkConnection' || ++requests > 5 ? undefined : 503)
    await Promise.all([app(page).waitForNavigation(), app(page).evaluate(() => window.location.reload())])
    // The next request is that of the reopened screen.
    await expect.poll(() => requests).toBeGreaterThan(5)
    await expectRestored('five failures')
    platform.state.trouble = undefined

    for (const link of platform.world.links) link.token += '2'
    platform.notifyListeners()
    await expect(page.getByText('Vérification de votre accès au compte')).toBeVisible()
    await openForm()
    await expectRestored('changed rights')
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

for (const [screen, label] of [
  ['Gistion_page_G1_PersonalInfo', 'Mois'],
  [adForm, 'Ville'],
] as const)
  test(`restores an option on ${screen} after a reload even if the user has typed nothing`, async ({
    page,
    platform,
  }) => {
    await visits[screen]?.(page, platform, screen)
    const list = content(page).getByRole('combobox', { name: label }).first()
    const valueBefore = await list.inputValue()
    const selected = await list.locator('option:enabled').last().getAttribute('value')
    expect(selected).not.toBe(valueBefore)
    await list.selectOption(selected)
    await page.reload()
    await expect(list).toHaveValue(`${selected}`)
  })

test('restores the text of a screen without an item after the user has looked at an ad', async ({ page, platform }) => {
  const openingTime = content(page).locator('input[type="time"]').first()
  const openForm = async (params: string) => {
    await signIn(page, platform, { session: { PAGE_TempValue: params } })
    await open(page, 'HomeAplication_laboratoire_dentaire_p1-WorktimeEdit')
  }
  await openForm('')
  await openingTime.fill('06:45')
  await openForm('DERIRIRIVERIV<@@>7')
  await expect(openingTime).toHaveValue('06:45')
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

test('a new product price resets the discount, also after a reload', async ({ page, platform }) => {
  const screen = 'HomeAplication_fournisseur_p1-myarticle_EditTxt'
  const [price, discount] = [content(page).getByLabel('Prix (DH)'), content(page).getByLabel('Réduction (DH)')]
  for (const product of platform.world.suppliers.products) product.discount = '10'
  await visits[screen]?.(page, platform, screen)
  await discount.fill('20')
  await price.fill('300')
  await expect(discount).toHaveValue('0')
  await page.reload()
  await expect(price).toHaveValue('300')
  await expect(discount).toHaveValue('0')
  await discount.fill('10')
  await page.reload()
  await expect(price).toHaveValue('300')
  await expect(discount).toHaveValue('10')
})

test('after a reload, a product’s form has the text that the user has typed, and the new state of its switch', async ({
  page,
  platform,
}) => {
  const screen = 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit'
  await visits[screen]?.(page, platform, screen)
  const description = content(page).locator('textarea')
  await description.fill('Cinq jours')
  await content(page).getByRole('switch').click()
  await expect(content(page).getByRole('switch')).not.toBeChecked()
  await page.reload()
  await expect(description).toHaveValue('Cinq jours')
  await expect(content(page).getByRole('switch')).not.toBeChecked()
})

test('restores the other fields of a form that no longer has the selected city', async ({ page, platform }) => {
  const session = { PAGE_TempValue: 'JOBESTAGE<@@>new' }
  const openForm = async (cities: string) => {
    await signIn(page, platform, { kind: 'chirurgien_dentiste', session, more: { LS_Listcity: cities } })
    await open(page, 'HomeAplication_p7-JobeStageArticle_add')
  }
  const city = content(page).getByLabel('Ville')
  await openForm('1,Casablanca@__@2,Rabat')
  await content(page).getByLabel('Titre').selectOption('Entrainement')
  await content(page).getByLabel('Description').fill('Stage d’été')
  await city.selectOption('Rabat')
  await openForm('1,Casablanca')
  await expect(content(page).getByLabel('Description')).toHaveValue('Stage d’été')
  await expect(content(page).getByLabel('Titre').locator(':checked')).toHaveText('Entrainement')
  await expect(city.locator(':checked')).toHaveText('Casablanca')
})

test('restores unsaved input at the end of a long list, which appears after its beginning', async ({
  page,
  platform,
}) => {
  const { accounts, catalogues } = platform.world
  const dentist = accounts.find(({ kind }) => kind === 'chirurgien_dentiste')!
  for (let id = 9000; id < 9050; id++) {
    accounts.push({ ...dentist, id: `${id}` })
    catalogues.specialOffers.push({ id: `${id}`, laboratory: '4', account: `${id}`, value: '10' })
  }
  await signIn(page, platform)
  const percentage = content(page).locator('.card input').nth(49)
  await open(page, 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List')
  await percentage.fill('25')
  await open(page, 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List')
  await expect(percentage).toHaveValue('25')
})
