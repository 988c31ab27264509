// A practice invites patients by phone number, and searches for them. Invited patients enter a patient area of their own.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { successCode, writeFailedCode } from '../src/core/wire/responseCodes'
import { content, expect, installedStorage, open, seedStorage, signIn, test } from './app'
import { countRequests, createResponse, failRequests, holdRequests } from './servers'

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
  await phone.fill('+212 655-00-11-22')
  await expect(phone).toHaveValue('0655001122')
  await expect(phone).toHaveAccessibleDescription('')
  await code.pressSequentially('731')
  await expect(add).toHaveAttribute('id', 'idgoto_padd')
  await code.pressSequentially('5')
  // The user can look at the list before they send the form.
  await app.getByRole('button', { name: 'list' }).click()
  await app.getByRole('button', { name: 'New addition' }).click()
  await expect(code).toHaveValue('7315')
  await add.click()
  await expect(app.locator('.card').filter({ hasText: '0655001122' })).toContainText('7315')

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
  // The button stays visible above the phone's keyboard.
  const { width, height } = page.viewportSize()!
  await page.setViewportSize({ width, height: height / 2 })
  await page.getByLabel('Secret Code').pressSequentially('7315')
  const confirm = page.getByRole('button', { name: /confirm/i })
  await expect(confirm).toBeInViewport({ ratio: 1 })
  await page.setViewportSize({ width, height })
  await confirm.click()
  await expect(app.getByText('Dr. Salma Benali')).toBeVisible()
  await expect(app.getByText('Casablanca - Maârif')).toBeVisible()
  // Patients of several practices can tell their patient areas apart by the practice's name.
  await expect(page.frameLocator('#idHomeconfig').getByText('Cabinet Atlas')).toBeVisible()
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

test('restores both the phone number and the secret code of an unsent invitation', async ({ page, platform }) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`)
  const [phone, code] = [app.getByLabel('phone number'), app.getByLabel('Secret Code')]
  await phone.fill('0655001122')
  await code.fill('7315')
  await page.reload()
  await expect(app.getByText('What you typed is still here')).toBeVisible()
  await expect(phone).toHaveValue('0655001122')
  await expect(code).toHaveValue('7315')
})

test('says that a foreign phone number can’t be invited', async ({ page, platform }) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`)
  await app.getByLabel('phone number').fill('+33612345678')
  await expect(app.getByText('It has to be a phone number from this country.')).toBeVisible()
})

test('can invite patients in a country whose phone numbers have no known length', async ({ page, platform }) => {
  const more = { LS_country: 'Maroc,+212' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'PATIENT' }, more })
  await open(page, `${home}-fichepatient_plus`)
  const phone = content(page).getByLabel('phone number')
  await phone.fill('06550011')
  await expect(phone).toHaveAccessibleDescription('')
  await content(page).getByLabel('Secret Code').fill('7315')
  await content(page).locator('#idbtnCLICK').click()
  await expect(cardOf(content(page), '06550011')).toContainText('7315')
})

test('deletes a patient’s invitation, or says that the deletion failed', async ({ page, platform }) => {
  const app = await openInvitations(page, platform)
  const [, second, third] = platform.world.patients.filter(({ user }) => !user)
  // The user has begun another invitation. Until it is complete, its button is hidden, so only the tab has that name.
  const [form, list] = ['New addition', 'List'].map(name => app.getByRole('button', { name }))
  await form!.click()
  await app.getByLabel('phone number').fill('06')
  await app.getByLabel('Secret Code').pressSequentially('1111')
  await expect(form!).toHaveCount(1)
  await list!.click()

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
  await app.getByRole('dialog', { name: 'This wasn’t done.' }).getByRole('button').click()
  await expect(app.getByLabel('phone number')).toBeVisible()
  platform.state.trouble = undefined
  await list!.click()

  // A colleague has already deleted the invitation.
  platform.world.patients = platform.world.patients.filter(patient => patient !== second)
  await cardOf(app, second!.phone).getByRole('button', { name: 'delete' }).click()
  await expect(app.getByRole('img', { name: 'Error' })).toBeVisible()
  await page.clock.runFor(1500)
  await expect(cardOf(app, second!.phone)).toHaveCount(0)
  await app.getByRole('dialog', { name: 'This wasn’t done.' }).getByRole('button').click()
})

test('shows the existing invitation or patient when the same phone number is invited again', async ({
  page,
  platform,
}) => {
  const app = await openInvitations(page, platform)
  const [invited] = platform.world.patients.filter(({ user }) => !user)
  await app.getByRole('button', { name: 'New addition' }).click()
  // A colleague has invited the same phone number meanwhile.
  invited!.phone = '0655001122'
  await app.getByLabel('phone number').fill(invited!.phone)
  await app.getByLabel('Secret Code').pressSequentially('1111')
  await app.getByRole('button', { name: 'New addition' }).last().click()
  await expect(app.getByRole('img', { name: 'Error' })).toBeVisible()
  await page.clock.runFor(1500)
  await expect(cardOf(app, invited!.phone)).toContainText(invited!.code)
  await app.getByRole('dialog', { name: 'already been invited' }).getByRole('button').click()

  const joined = platform.world.patients.find(({ account }) => account)!
  await app.getByRole('button', { name: 'New addition' }).click()
  await app.getByLabel('phone number').fill(joined.phone)
  await app.getByLabel('Secret Code').pressSequentially('1111')
  await app.getByRole('button', { name: 'New addition' }).last().click()
  await expect(app.getByRole('img', { name: 'Error' })).toBeVisible()
  await page.clock.runFor(1500)
  await expect(cardOf(app, joined.phone)).toContainText(joined.name)
  // The search field is empty when the user comes back to it.
  await app.getByRole('button', { name: 'All Patients' }).click()
  await page.clock.runFor(1000)
  await app.getByRole('button', { name: 'Search by name' }).click()
  await page.clock.runFor(1000)
  await expect(app.getByRole('searchbox')).toHaveValue('')
})

test('invites a patient with the displayed code, whatever the user does before the first attempt fails', async ({
  page,
  platform,
}) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`)
  const code = app.getByLabel('Secret Code')
  await app.getByLabel('phone number').fill('0655001122')
  await code.pressSequentially('7315')
  const failure = createResponse(platform, `on<@>${writeFailedCode}`)
  platform.state.trouble = verb => {
    const isFirstAttempt = verb.endsWith('_addnew') && countRequests(platform, '_addnew') === 1
    return isFirstAttempt ? failure : undefined
  }
  const sendRequests = await holdRequests(page)
  await app.getByRole('button', { name: 'New addition' }).last().click()
  await code.selectText()
  await code.press('Backspace')
  await expect(code).toHaveValue('7315')
  await app.getByRole('button', { name: 'List' }).click()
  // Meanwhile, the user can't type another patient's number, which would be lost when the list opens.
  await app.getByRole('button', { name: 'New addition' }).first().click()
  await app.getByLabel('phone number').selectText()
  await app.getByLabel('phone number').press('Backspace')
  await expect(app.getByLabel('phone number')).toHaveValue('0655001122')
  sendRequests()
  await expect(cardOf(app, '0655001122')).toContainText('7315')
})

for (const { failure, response, message } of [
  { failure: 'is refused', response: `on<@>${successCode}<@>off`, message: 'This wasn’t done.' },
  { failure: 'can’t be saved', response: `on<@>${writeFailedCode}`, message: 'nothing was changed' },
])
  test(`returns to the form if an invitation ${failure} while the user looks at the list`, async ({
    page,
    platform,
  }) => {
    const app = await openPatients(page, platform, `${home}-fichepatient_plus`)
    await app.getByLabel('phone number').fill('0655001122')
    await app.getByLabel('Secret Code').pressSequentially('7315')
    const failedResponse = createResponse(platform, response)
    platform.state.trouble = verb => (verb.endsWith('_addnew') ? failedResponse : undefined)
    const sendRequests = await holdRequests(page)
    await app.getByRole('button', { name: 'New addition' }).last().click()
    await app.getByRole('button', { name: 'List' }).click()
    sendRequests()
    await app.getByRole('dialog', { name: message }).getByRole('button').click()
    await expect(app.getByText('What you typed is still here, but not saved yet.')).toBeVisible()
    await expect(app.getByLabel('phone number')).toHaveValue('0655001122')
  })

test('stays in the form if an invitation can’t be deleted while the user invites another patient', async ({
  page,
  platform,
}) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`, 'PAGE_list')
  const failure = createResponse(platform, `on<@>${writeFailedCode}`)
  platform.state.trouble = verb => (verb.endsWith('_dell') ? failure : undefined)
  const sendRequests = await holdRequests(page)
  await app.getByRole('button', { name: 'delete' }).first().click()
  await app.getByRole('button', { name: 'New addition' }).click()
  await app.getByLabel('phone number').fill('0655001122')
  sendRequests()
  await app.getByRole('dialog', { name: 'nothing was changed' }).getByRole('button').click()
  await expect(app.getByLabel('phone number')).toHaveValue('0655001122')
})

test('shows the form again if an invitation never reached the servers', async ({ page, platform }) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`)
  const phone = app.getByLabel('phone number')
  await phone.fill('0655001122')
  await app.getByLabel('Secret Code').pressSequentially('7315')
  void failRequests(platform, '_addnew', 503)
  await app.getByRole('button', { name: 'New addition' }).last().click()
  await expect(app.getByText('may not have gone through')).toBeVisible()
  await expect(app.locator('.card').first()).toBeVisible()
  await page.evaluate(() => sessionStorage.setItem('mirvaleTOKEN_PAGE_TempValue', 'PATIENT<@@>PAGE_home'))
  await open(page, `${home}-fichepatient_plus`)
  await expect(app.getByText('What you typed is still here')).toBeVisible()
  await expect(phone).toHaveValue('0655001122')
})

test('never fills in the code of an earlier patient once the user types another number', async ({ page, platform }) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`)
  const [phone, code] = [app.getByLabel('phone number'), app.getByLabel('Secret Code')]
  await phone.fill('0655001122')
  await code.fill('7315')
  const loadList = await holdRequests(page)
  await page.reload()
  await phone.fill('0655003344')
  loadList()
  await app.getByRole('button', { name: 'List' }).click()
  await expect(app.locator('.card').first()).toBeVisible()
  await app.getByRole('button', { name: 'New addition' }).first().click()
  await expect(phone).toHaveValue('0655003344')
  await expect(code).toHaveValue('')
})

test('clears the restored number of a patient even if the user has opened the list in the meantime', async ({
  page,
  platform,
}) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`)
  const phone = app.getByLabel('phone number')
  await phone.fill('0655001122')
  await page.reload()
  await expect(phone).toHaveValue('0655001122')
  await app.getByRole('button', { name: 'List' }).click()
  await app.getByRole('button', { name: 'Clear' }).click()
  await expect(app.locator('#unsent')).toBeHidden()
  await app.getByRole('button', { name: 'New addition' }).first().click()
  await expect(phone).toHaveValue('')
})

test('reports no error if an invitation was sent but its response was lost', async ({ page, platform }) => {
  const app = await openPatients(page, platform, `${home}-fichepatient_plus`)
  await app.getByLabel('phone number').fill('0655001122')
  await app.getByLabel('Secret Code').pressSequentially('7315')
  // The app doesn't repeat the request, but opens the list, where the user can check the invitation.
  void failRequests(platform, '_addnew', 'lost')
  const isSentAfterInvitation = ({ pathname }: URL) =>
    pathname.endsWith('/Apps.php') && countRequests(platform, '_addnew') > 0
  const loadList = await holdRequests(page, { url: isSentAfterInvitation })
  await app.getByRole('button', { name: 'New addition' }).last().click()
  await expect(app.getByText('may not have gone through')).toBeVisible()
  // The form isn't displayed, not even until the list has loaded.
  await expect(app.getByLabel('phone number')).toBeHidden()
  loadList()
  await expect(app.locator('.card').filter({ hasText: '0655001122' })).toContainText('7315')
  // The invitation is no longer unsaved input, so the list stays open.
  await expect.poll(() => page.evaluate(() => sessionStorage.getItem('mirvaleTOKEN_unsent'))).toBe('{}')
  await expect(app.locator('.card').filter({ hasText: '0655001122' })).toBeVisible()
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
