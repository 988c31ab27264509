// A practice and its patients: how it invites them, finds them, and what they come into.
import type { Page, Request } from '@playwright/test'
import type { Platform } from '../server/platform'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import { content, expect, installedStorage, open, seedStorage, signIn, test } from './app'

const begin = async (page: Page, platform: Platform, part: string, to = 'PAGE_home') => {
  await page.clock.install()
  const session = { PAGE_TempValue: `PATIENT<@@>${to}` }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  await open(page, `HomeAplication_p11${part}`)
  const app = content(page)
  await expect(app.getByRole('heading').first()).toBeVisible()
  return app
}

const sent = ({ log }: Platform, verb: string) => log.filter(name => name.endsWith(`_${verb}`)).length

test('a patient whom the practice invited enters their space', async ({ page, platform }) => {
  const { world } = platform
  const app = await begin(page, platform, '')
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
  // After a look at the list its boxes are empty, and nothing that nobody sees is sent.
  await app.getByRole('button', { name: 'list' }).click()
  await add.click()
  await expect(code).toHaveValue('')
  await expect(add).toHaveAttribute('id', 'idgoto_padd')
  await code.pressSequentially('7315')
  await add.click()
  await expect(app.locator('.card').filter({ hasText: '0655001122' })).toContainText('7315')

  // On the patient's own phone.
  world.users.push({ ...world.users[0]!, id: '50', firstName: 'Lina', name: 'Saadi', token: 'u50', sessions: [] })
  world.appointments.accounts[0]!.information.site = 'https://example.com/atlas'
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
  // The keyboard takes the lower half of the phone, and what goes on stands above it.
  const { width, height } = page.viewportSize()!
  await page.setViewportSize({ width, height: height / 2 })
  await page.getByLabel('Secret Code').pressSequentially('7315')
  const confirm = page.getByRole('button', { name: /confirm/i })
  await expect(confirm).toBeInViewport({ ratio: 1 })
  await page.setViewportSize({ width, height })
  await confirm.click()
  await expect(app.getByText('Dr. Salma Benali')).toBeVisible()
  await expect(app.getByText('Casablanca - Maârif')).toBeVisible()
  // The patient of another practice too tells the two spaces apart by it.
  await expect(page.frameLocator('#idHomeconfig').getByText('Cabinet Atlas')).toBeVisible()
  await expect(app.getByRole('button', { name: 'Appointments' })).toBeDisabled()
  await page.context().route('https://example.com/**', route => route.fulfill({ body: 'Atlas' }))
  const opened = page.context().waitForEvent('page')
  await app.getByRole('button', { name: 'website' }).click()
  await expect((await opened).getByText('Atlas')).toBeVisible()

  await signIn(page, platform, {
    kind: 'dentiste',
    language: 'en',
    session: { PAGE_TempValue: 'PATIENT<@@>PAGE_home' },
  })
  await open(page, 'HomeAplication_p11-fichepatient_list')
  await expect(app.locator('.card').first()).toContainText(/Lina Saadi\s*0655001122/)
})

test('an invitation is deleted; one that exists, or is gone, is no news, and who has joined is found', async ({
  page,
  platform,
}) => {
  const app = await begin(page, platform, '-fichepatient_plus', 'PAGE_list')
  await page.clock.pauseAt(Date.now() + 5000)
  const card = (phone: string) => app.locator('.card').filter({ hasText: phone })
  const [first, second, third] = platform.world.patients.filter(({ user }) => !user)
  // Somebody asks to be taken off the list while another one is being invited.
  const [form, list] = ['New addition', 'List'].map(name => app.getByRole('button', { name }))
  await form!.click()
  await app.getByLabel('phone number').fill('06')
  await app.getByLabel('Secret Code').pressSequentially('1111')
  await expect(form!).toHaveCount(1)
  await list!.click()

  // Two taps at once: the second finds the first under way.
  await app.getByRole('button', { name: 'delete' }).evaluateAll((all: HTMLElement[]) => all.map(one => one.click()))
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(card(third!.phone)).toHaveCount(0)
  await expect(card(second!.phone)).toBeVisible()
  expect(sent(platform, 'dell')).toBe(1)

  const ajx = encrypted_replace_b64(platform.release.Divor_CodInstallID, 'on<@>1174<@>off')
  const refused = { ajx, ajxER: 'vide', ...platform.tokens(platform.findRequester('session')) }
  platform.state.trouble = verb => (verb.endsWith('_dell') ? refused : undefined)
  await card(second!.phone).getByRole('button', { name: 'delete' }).click()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  await page.clock.runFor(500)
  await app.getByRole('dialog', { name: 'This wasn’t done.' }).getByRole('button').click()
  await expect(app.getByLabel('phone number')).toBeVisible()
  platform.state.trouble = undefined
  await list!.click()

  platform.world.patients = platform.world.patients.filter(patient => patient !== second)
  await card(second!.phone).getByRole('button', { name: 'delete' }).click()
  await expect(app.getByRole('img', { name: 'Error' })).toBeVisible()
  await page.clock.runFor(1500)
  await expect(card(second!.phone)).toHaveCount(0)
  await app.getByRole('dialog', { name: 'This wasn’t done.' }).getByRole('button').click()

  await app.getByRole('button', { name: 'New addition' }).click()
  // A colleague has just invited them.
  first!.phone = '0655001122'
  await app.getByLabel('phone number').fill(first!.phone)
  await app.getByLabel('Secret Code').pressSequentially('1111')
  await app.getByRole('button', { name: 'New addition' }).last().click()
  await expect(app.getByRole('img', { name: 'Error' })).toBeVisible()
  await page.clock.runFor(1500)
  await expect(card(first!.phone)).toContainText(first!.code)
  await app.getByRole('dialog', { name: 'already been invited' }).getByRole('button').click()

  const joined = platform.world.patients.find(({ account }) => account)!
  await app.getByRole('button', { name: 'New addition' }).click()
  await app.getByLabel('phone number').fill(joined.phone)
  await app.getByLabel('Secret Code').pressSequentially('1111')
  await app.getByRole('button', { name: 'New addition' }).last().click()
  await expect(app.getByRole('img', { name: 'Error' })).toBeVisible()
  await page.clock.runFor(1500)
  await expect(card(joined.phone)).toContainText(joined.name)
  // Whoever comes back looks for somebody else.
  await app.getByRole('button', { name: 'All Patients' }).click()
  await page.clock.runFor(1000)
  await app.getByRole('button', { name: 'Search by name' }).click()
  await page.clock.runFor(1000)
  await expect(app.getByRole('searchbox')).toHaveValue('')
})

test('an invitation whose answer got lost is in the list, and no error', async ({ page, platform }) => {
  const app = await begin(page, platform, '-fichepatient_plus')
  await app.getByLabel('phone number').fill('0655001122')
  await app.getByLabel('Secret Code').pressSequentially('7315')
  const ajx = encrypted_replace_b64(platform.release.Divor_CodInstallID, 'on<@>1191')
  const known = { ajx, ajxER: 'vide', ...platform.tokens(platform.findRequester('session')) }
  platform.state.trouble = verb =>
    verb.endsWith('_addnew') ? (sent(platform, 'addnew') === 1 ? 'lost' : known) : undefined
  await app.getByRole('button', { name: 'New addition' }).last().click()
  await expect(app.locator('.card').filter({ hasText: '0655001122' })).toContainText('7315')
  // It was sent: the list stays in sight, and the form begins anew.
  await expect.poll(() => page.evaluate(() => sessionStorage.getItem('mirvaleTOKEN_unsent'))).toBe('{}')
  await expect(app.locator('.card').filter({ hasText: '0655001122' })).toBeVisible()
})

test('all patients come page by page, and are still there when the person comes back', async ({ page, platform }) => {
  const app = await begin(page, platform, '-fichepatient_list')
  const cards = app.locator('.card')
  await expect(cards.first()).toContainText('Hamza Idrissi')
  await expect(async () => {
    await cards.last().scrollIntoViewIfNeeded()
    await expect(cards).toHaveCount(40, { timeout: 500 })
  }).toPass()
  const requests = sent(platform, 'listPatient')
  await app.getByRole('button', { name: 'Search by name' }).click()
  await expect(app.getByRole('heading', { name: 'Search for a patient' })).toBeVisible()
  await app.getByRole('button', { name: 'All Patients' }).click()
  await expect(cards.first()).toBeVisible()
  expect(sent(platform, 'listPatient')).toBe(requests)
})

test('only the answer to the latest search shows', async ({ page, platform }) => {
  const app = await begin(page, platform, '-fichepatient_recherche')
  const name = app.getByRole('searchbox', { name: 'Patient Name' })
  const cards = app.locator('.card')
  await name.pressSequentially('na')
  expect(sent(platform, 'listRecherche')).toBe(0)

  let releaseRequest = () => {}
  const released = new Promise<void>(resolve => {
    releaseRequest = resolve
  })
  let slow: Request | undefined
  await page.route('**/Apps.php*', async route => {
    if (!slow) {
      slow = route.request()
      await released
    }
    await route.continue()
  })
  await name.pressSequentially('d')
  await name.pressSequentially('ia el')
  await expect(cards).toHaveCount(1)
  await expect(cards).toContainText(/Nadia El Fassi.*4861/s)
  releaseRequest()
  await (await slow?.response())?.finished()
  await expect(cards).toHaveCount(1)

  await name.fill('nobody')
  await expect(app.getByText('There is no item to display')).toBeVisible()
  await name.fill('no')
  await expect(app.getByText('There is no item to display')).toBeHidden()
})

test('the patients’ screens open only from their home', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } })
  await open(page, 'HomeAplication_p11-fichepatient_plus')
  await expect(content(page).getByRole('button', { name: 'Billing' })).toBeDisabled()
  expect(sent(platform, 'listNotinstalle')).toBe(0)
})
