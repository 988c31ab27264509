// A practice invites patients by phone number, and searches for them. Invited patients enter a patient area of their own.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { successCode } from '../src/core/wire/responseCodes'
import { content, expect, installedStorage, open, seedStorage, signIn, test } from './app'
import { countRequests, createResponse, holdRequests } from './servers'

const home = 'HomeAplication_p11'

/** Opens one of a practice's screens for patients. The screen for invitations starts with its form or its list. */
const openPatients = async (page: Page, platform: Platform, screen = home, panel = 'PAGE_home') => {
  await page.clock.install()
  const session = { PAGE_TempValue: `PATIENT<@@>${panel}` }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  await open(page, screen)
  const app = content(page)
  await expect(app.getByRole('heading').first()).toBeVisible()
  return app
}

const openInvitations = async (page: Page, platform: Platform) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`, 'PAGE_list')
  await page.clock.pauseAt(Date.now() + 5000)
  return app
}

const cardOf = (app: FrameLocator, phone: string) => app.locator('.card').filter({ hasText: phone })

test('lets an invited patient sign in with the secret code that the practice has set', async ({ page, platform }) => {
  const { world } = platform
  const app = await openPatients(page, platform)
  await app.getByRole('button', { name: 'Add patients' }).click()
  const add = app.getByRole('button', { name: 'New addition' }).last()
  const phone = app.getByLabel('phone number')
  const code = app.getByLabel('Secret Code')
  await phone.pressSequentially('06 55 00 11 229')
  await expect(phone).toHaveValue('0655001122')
  await phone.fill('065500112')
  await expect(add).toHaveAttribute('id', 'idgoto_padd')
  await phone.fill('+212 655-00-11-22')
  await expect(phone).toHaveValue('0655001122')
  await expect(add).toHaveAttribute('id', 'idbtnCLICK')
  await code.pressSequentially('73159')
  // The user can look at the list before they send the form.
  await app.getByRole('button', { name: 'list' }).click()
  await app.getByRole('button', { name: 'New addition' }).click()
  await expect(code).toHaveValue('7315')
  // They can also look at it while the form is being sent.
  const releaseRequest = await holdRequests(page, { times: 1 })
  await add.click()
  // A new button appears while they correct the number, but it mustn't send a second invitation.
  await phone.fill('06')
  await phone.fill('0655001122')
  await add.click()
  await app.getByRole('button', { name: 'list' }).click()
  releaseRequest()
  await expect(app.locator('.card').filter({ hasText: '0655001122' })).toContainText('7315')
  expect(countRequests(platform, 'DENTISTEPATIENT_addnew')).toBe(1)

  // The patient signs in on their own phone.
  world.users.push({ ...world.users[0]!, id: '50', firstName: 'Lina', name: 'Saadi', token: 'u50', sessions: [] })
  world.appointments.accounts[0]!.information.site = 'https://example.com/@atlas'
  await page.evaluate(() => sessionStorage.clear())
  await seedStorage(page, {
    ...installedStorage('en'),
    LS_ActivationTelephonne_NumeroPhonne: '0655001122',
    LS_CompteUser_ID: '50',
    LS_CompteUser_TokenVariableGENERAL: world.token,
    LS_CompteUser_TokenVariableUSER: '',
    LS_CompteUser_IDCompteGeneral: '',
    LS_PageGo_Home: 'HomeAplication',
  })
  await open(page, 'Compte_UserLogin')
  await page.getByLabel('Secret Code').pressSequentially('7315')
  await page.getByRole('button', { name: /confirm/i }).click()
  await expect(app.getByText('Dr. Salma Benali')).toBeVisible()
  await expect(app.getByText('Casablanca - Maârif')).toBeVisible()
  await expect(app.getByRole('button', { name: 'Appointments' })).toBeDisabled()
  await page.context().route('https://example.com/**', route => route.fulfill({ body: 'Atlas' }))
  const opened = page.context().waitForEvent('page')
  await app.getByRole('button', { name: 'website' }).click()
  await expect(await opened).toHaveURL('https://example.com/@atlas')

  await signIn(page, platform, {
    kind: 'dentiste',
    language: 'en',
    session: { PAGE_TempValue: 'PATIENT<@@>PAGE_home' },
  })
  await open(page, `${home}-fichepatient_list`)
  await expect(app.locator('.card').first()).toContainText(/Lina Saadi\s*0655001122/)
})

test('restores an unsent invitation after a reload, and after the user has deleted another one', async ({
  page,
  platform,
}) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`)
  const [phone, code] = [app.getByLabel('phone number'), app.getByLabel('Secret Code')]
  await phone.fill('0655001122')
  await code.fill('7315')
  await page.reload()
  await expect(phone).toHaveValue('0655001122')
  await expect(code).toHaveValue('7315')

  await app.getByRole('button', { name: 'List' }).click()
  const cards = app.locator('.card:visible')
  await expect(cards).toHaveCount(3)
  await app.getByRole('button', { name: 'delete' }).first().click()
  await expect(cards).toHaveCount(2)
  await app.getByRole('button', { name: 'New addition' }).first().click()
  await expect(phone).toHaveValue('0655001122')
  await expect(code).toHaveValue('7315')
})

test('deletes a patient’s invitation', async ({ page, platform }) => {
  const app = await openInvitations(page, platform)
  const [first, second, third] = platform.world.patients.filter(({ user }) => !user)
  // When all delete buttons are tapped at once, only the first tap counts.
  await app
    .getByRole('button', { name: 'delete' })
    .evaluateAll((buttons: HTMLElement[]) => buttons.map(button => button.click()))
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(cardOf(app, third!.phone)).toHaveCount(0)
  await expect(cardOf(app, second!.phone)).toBeVisible()
  expect(countRequests(platform, '_dell')).toBe(1)

  // The servers refuse to delete the next invitation.
  const refusal = createResponse(platform, `on<@>${successCode}<@>off`)
  platform.state.trouble = verb => (verb.endsWith('_dell') ? refusal : undefined)
  await cardOf(app, second!.phone).getByRole('button', { name: 'delete' }).click()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(app.getByLabel('phone number')).toBeVisible()
  platform.state.trouble = undefined
  await app.getByRole('button', { name: 'List' }).click()
  await expect(cardOf(app, second!.phone)).toBeVisible()

  // A colleague has already deleted the invitation.
  platform.world.patients = platform.world.patients.filter(patient => patient !== second)
  await cardOf(app, second!.phone).getByRole('button', { name: 'delete' }).click()
  await expect(app.getByRole('img', { name: 'Error' })).toBeVisible()
  await page.clock.runFor(1500)
  await expect(cardOf(app, second!.phone)).toHaveCount(0)

  // The first response is lost, so the app tries again.
  platform.log.length = 0
  platform.state.trouble = verb =>
    verb.endsWith('_dell') && countRequests(platform, '_dell') === 1 ? 'lost' : undefined
  await cardOf(app, first!.phone).getByRole('button', { name: 'delete' }).click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
})

test('shows the list when a patient is already invited, and the form when the invitation is refused', async ({
  page,
  platform,
}) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`)
  const [invited] = platform.world.patients.filter(({ user }) => !user)
  invited!.phone = '0655001122'
  const invite = async () => {
    await app.getByLabel('phone number').fill('0655001122')
    // The code is optional.
    await app.locator('#idbtnCLICK').click()
  }
  const refusal = createResponse(platform, `on<@>${successCode}<@>off`)
  platform.state.trouble = verb => (verb.endsWith('_addnew') ? refusal : undefined)
  await invite()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  await expect(app.getByRole('img', { name: 'Refused' })).toHaveCount(0)
  await expect(app.getByLabel('phone number')).toBeVisible()

  platform.state.trouble = undefined
  await invite()
  await expect(app.getByRole('img', { name: 'Error' })).toBeVisible()
  await expect(cardOf(app, invited!.phone)).toContainText(invited!.code)
})

test('keeps all loaded patients when the user returns to the list', async ({ page, platform }) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_list`)
  const cards = app.locator('.card')
  await expect(cards.first()).toContainText('Hamza Idrissi')
  // Three pages with patients, and an empty one that ends the list.
  const pages = 4
  await expect(async () => {
    await cards.last().scrollIntoViewIfNeeded()
    expect(countRequests(platform, '_listPatient')).toBe(pages)
  }).toPass()
  await expect(cards).toHaveCount(40)
  await app.getByRole('button', { name: 'Search by name' }).click()
  await expect(app.getByRole('heading', { name: 'Search for a patient' })).toBeVisible()
  await app.getByRole('button', { name: 'All Patients' }).click()
  await expect(cards.first()).toBeVisible()
  expect(countRequests(platform, '_listPatient')).toBe(pages)
})

test('ignores a late response to an earlier search for patients', async ({ page, platform }) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_recherche`)
  const name = app.getByRole('searchbox', { name: 'Patient Name' })
  const cards = app.locator('.card')
  await name.pressSequentially('na')
  expect(countRequests(platform, '_listRecherche')).toBe(0)

  const releaseFirstSearch = await holdRequests(page, { times: 1 })
  const firstSearch = page.waitForRequest('**/Apps.php*')
  await name.pressSequentially('d')
  await name.pressSequentially('ia el')
  await expect(cards).toHaveCount(1)
  await expect(cards).toContainText(/Nadia El Fassi.*1048/s)
  releaseFirstSearch()
  await (await (await firstSearch).response())?.finished()
  await expect(cards).toHaveCount(1)

  await name.fill('nobody')
  await expect(app.getByText('There is no item to display')).toBeVisible()
  await name.fill('no')
  await expect(app.getByText('There is no item to display')).toBeHidden()
})

test('opens the patients’ home screen, not the invitations, when the user comes from another section', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } })
  await open(page, `${home}-fichepatient_plus`)
  await expect(content(page).getByRole('button', { name: 'Billing' })).toBeDisabled()
  expect(countRequests(platform, '_listNotinstalle')).toBe(0)
})
