// The list of a user's accounts: entering an account, creating one, and joining one by a code.
import type { Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { accountCreatedCode, createAccountRequest } from '../src/core/wire/accounts'
import { activation } from '../src/core/wire/enteredAccount'
import { encrypt } from '../src/core/wire/envelope'
import { encodeResponse } from '../src/core/wire/verbEncoding'
import {
  choosePin,
  consent,
  expect,
  expectScreen,
  installedStorage,
  open,
  type PersistentValues,
  readStorage,
  restart,
  type SessionValues,
  seedStorage,
  signIn,
  test,
} from './app'
import { fakeCameraOptions, showToCamera } from './camera'
import { countRequests, createResponse } from './servers'

test.use(fakeCameraOptions)

/** Signs a user in to the phone and opens the list of their accounts. A missing user is created, without accounts. */
const openAccounts = async (
  page: Page,
  { world }: Platform,
  {
    user = '1',
    stored = {},
    session = {},
  }: {
    user?: string
    stored?: PersistentValues
    session?: SessionValues
  } = {},
) => {
  if (!world.users.some(({ id }) => id === user))
    world.users.push({ ...world.users[0]!, id: user, token: `u${user}`, sessions: [] })
  await page.clock.install()
  await seedStorage(
    page,
    {
      ...installedStorage('en'),
      LS_CompteUser_ID: user,
      LS_CompteUser_TokenVariableGENERAL: world.token,
      LS_CompteUser_TokenVariableUSER: '',
      LS_CompteUser_IDCompteGeneral: '',
      LS_PageGo_Home: 'HomeAplication',
      ...stored,
    },
    session,
  )
  await open(page, 'Compte_UserLogin')
}

/** Waits until the app opens the home screen of an account, and returns what it has stored about that account. */
const readEnteredAccount = async (page: Page) => {
  await page.waitForURL('/?Home')
  return page.evaluate(() => {
    const read = (key: string) => localStorage.getItem(`mirvaleTOKEN_${key}`)
    return {
      link: read('LS_CompteUser_IDCompteGeneral'),
      tokens: [read('LS_CompteUser_TokenVariableCOPMTEGENERAL'), read('LS_CompteUser_TokenVariableCOPMTEGENERALUSER')],
      summary: read('LS_COPMTEGENERAL_infomini'),
      pictures: [read('LS_CompteGeneral_iconavatar'), read('LS_CompteGeneral_logoheder')],
      startScreens: [read('LS_PageGo'), read('LS_PageGo_Home')],
      session: sessionStorage.getItem('mirvaleTOKEN_LS_CompteUser_TokenData'),
    }
  })
}

/** Replaces the home screen by an empty page, because these tests end when the app opens it. */
const stubHome = (page: Page) => page.route('**/?Home', route => route.fulfill({ body: '' }))

/** Finds the button of an account in the list of accounts, or of a user in the list of users. */
const entry = (page: Page, name: string) => page.getByRole('button', { name })

test('keeps the typed values if a request to register or create an account gets no response', async ({
  page,
  platform,
}) => {
  const { state } = platform
  const failRequest = (verb: string) => {
    state.trouble = name => (name === verb ? 503 : undefined)
  }
  const endTroubleOnceReported = async () => {
    await expect(page.getByText('may not have gone through').last()).toBeVisible()
    state.trouble = undefined
  }
  await stubHome(page)
  await seedStorage(page, installedStorage('en'))
  await open(page, 'Compte_User')
  const newUser = page.getByRole('button', { name: 'New user' })
  await newUser.click()
  await page.getByLabel('first name').fill('Mariam')
  await page.getByLabel('last name').fill('El Fassi')
  const register = async () => {
    await choosePin(page, '007451')
    await consent(page)
    await page.getByRole('button', { name: 'Registration' }).click()
  }
  failRequest('CompteUser_NewInscription')
  await register()
  await endTroubleOnceReported()
  await newUser.click()
  await register()

  const openForm = async () => {
    await page.getByRole('button', { name: 'Create a new account' }).click()
    await page.getByRole('button', { name: 'Dental laboratory' }).click()
  }
  await openForm()
  await page.getByLabel('Commercial name').fill('Laboratoire Anfa')
  failRequest('CompteUser_NewCOPMTEGENERAL')
  await page.getByRole('button', { name: 'create an account' }).click()
  await endTroubleOnceReported()
  await openForm()
  await page.getByRole('button', { name: 'create an account' }).click()
  expect((await readEnteredAccount(page)).summary).toBe('nullNew<_>Laboratoire Anfa<_>laboratoire_dentaire')
  expect(platform.world.users.at(-1)).toMatchObject({ firstName: 'Mariam', name: 'El Fassi' })
})

test('shows only why a new account can’t be opened yet, and then the account list', async ({ page, platform }) => {
  platform.world.signIn.mostAccounts = 11
  await openAccounts(page, platform, { stored: { LS_CompteUser_LogoutcompteGeneral: 'ON' } })
  await page.getByRole('button', { name: 'Create a new account' }).click()
  await page.getByRole('button', { name: 'Dental laboratory' }).click()
  await page.getByLabel('Commercial name').fill('Laboratoire Anfa')
  const account = { id: '500', state: activation.pending, token: 'new' }
  const response = encodeResponse(createAccountRequest, accountCreatedCode, { account })
  const { token } = platform.world.users[0]!.sessions[0]!
  platform.state.trouble = verb =>
    verb === createAccountRequest.name ? createResponse(platform, response, token) : undefined
  await page.getByRole('button', { name: 'create an account' }).click()
  await expect(page.getByRole('alert')).toContainText('awaiting activation')
  await page.clock.fastForward(7000)
  await expect(entry(page, 'Cabinet Atlas')).toBeVisible()
})

test('opens a newly created account automatically when the app starts again', async ({ page, context, platform }) => {
  const { world } = platform
  world.users = []
  world.links = []
  await stubHome(page)
  await page.clock.install()
  await seedStorage(page, installedStorage('en'))
  await open(page, 'Compte_User')
  await page.getByLabel('first name').fill('Mariam')
  await page.getByLabel('last name').fill('El Fassi')
  await choosePin(page, '007451')
  await consent(page)
  await page.getByRole('button', { name: 'Registration' }).click()

  await page.getByRole('button', { name: 'Create a new account' }).click()
  await page.getByRole('button', { name: 'Dental laboratory' }).click()
  const create = page.getByRole('button', { name: 'create an account' })
  await page.getByLabel('Commercial name').fill('Ab')
  await expect(create).toBeDisabled()
  await page.getByLabel('Commercial name').fill('Labo <_> Fès')
  await page.getByLabel('telephone number 1').fill('0535000000')
  await page.getByLabel('ward or district').fill('Atlas')
  await create.dblclick()

  const first = await readEnteredAccount(page)
  const created = world.accounts.at(-1)
  expect(first).toEqual({
    link: `${created?.id}<_>admin`,
    tokens: [created?.token, created?.token],
    summary: 'nullNew<_>Labo < _> Fès<_>laboratoire_dentaire',
    pictures: ['vide', 'vide'],
    startScreens: ['Home', ''],
    session: world.users[0]?.sessions[0]?.token,
  })
  expect(created).toMatchObject({ kind: 'laboratoire_dentaire', phones: ['0535000000'], city: '1', district: 'Atlas' })
  expect(countRequests(platform, 'CompteUser_NewCOPMTEGENERAL')).toBe(1)

  const restarted = await context.newPage()
  await stubHome(restarted)
  await restarted.goto('/')
  const { link, pictures } = await readEnteredAccount(restarted)
  expect([link, ...pictures]).toEqual([
    `${created?.id}<_>admin`,
    'photo/typeboutique/laboratoire_dentaire.webp',
    'vide',
  ])
})

test('the test helper `signIn` stores the same values as the sign-in screens', async ({
  page,
  otherPhone,
  platform,
}) => {
  const storageOf = (phone: Page) => phone.evaluate(() => ({ ...localStorage }))
  // Distinct values show when one is stored under the name of another.
  Object.assign(platform.world.home, {
    hasTrades: 'b',
    hasAppointments: 'r',
    hasUnions: 'f',
    hasSuppliers: 'v',
    hasPatients: 'p',
  })
  await page.goto('/')
  await page.getByRole('radio', { name: 'English' }).click()
  await page.getByRole('button', { name: 'Your Account' }).click()
  await page.getByLabel('Please select a country').selectOption('Maroc')
  await page.getByLabel('ward or district').fill('Maârif')
  await consent(page)
  await page.getByRole('button', { name: 'Click to Accept' }).click()
  await entry(page, 'Salma Benali').click()
  await entry(page, 'Laboratoire du Centre').click()
  await expectScreen(page, 'HomeAplication_plus')
  // From the second start on, the app enters the account automatically.
  await page.evaluate(() => sessionStorage.clear())
  await page.goto('/')
  await expectScreen(page, 'HomeAplication_plus')
  const storedByScreens = await storageOf(page)

  await signIn(otherPhone, platform, { language: 'en' })
  const storedByHelper = await storageOf(otherPhone)
  // The first three differ in each test. `signIn` adds the last one to prevent the question about notifications.
  for (const key of ['UrlSERVER', 'UrlSERVER_socketio', 'CompteUser_ID_PROFILE_datelogin', 'notifications_permissions'])
    delete storedByHelper[`mirvaleTOKEN_LS_${key}`]
  delete storedByHelper._capuid
  expect(storedByScreens).toMatchObject(storedByHelper)
})

test('shows why some accounts can’t be opened', async ({ page, platform }) => {
  const { accounts, links } = platform.world
  accounts[0]!.state = '0'
  accounts[1]!.state = '2'
  Object.assign(links[2]!, { role: 'user', open: false })
  Object.assign(links[3]!, { role: 'user' })
  // The user has the highest number of accounts allowed, so the app offers no new one.
  platform.world.signIn.mostAccounts = links.filter(({ user, role }) => user === '1' && role === 'admin').length
  await stubHome(page)
  await openAccounts(page, platform)
  const list = page.locator('#id_ListeCOPMTEGENERAL')
  await expect(list.getByRole('button')).toHaveCount(7)
  for (const reason of ['awaiting activation', 'closed by the administration', 'suspended by your administrator']) {
    await expect(list).toContainText(reason)
  }
  await expect(page.getByRole('button', { name: 'Create a new account' })).toHaveCount(0)
  accounts[0]!.state = '1'
  await page.clock.fastForward(5000)
  await expect(entry(page, 'Cabinet Atlas')).toBeVisible()
})

test('opens the tapped account', async ({ page, platform }) => {
  Object.assign(platform.world.links[3]!, { role: 'user' })
  await stubHome(page)
  await openAccounts(page, platform)
  await entry(page, 'Laboratoire du Centre').dblclick()
  expect(await readEnteredAccount(page)).toEqual({
    link: '4<_>user',
    tokens: ['c4', 'l404'],
    summary:
      '4<_>Laboratoire du Centre<_>laboratoire_dentaire<_>photo/typeboutique/laboratoire_dentaire.webp<_>vide<_>Dental laboratory',
    pictures: ['photo/typeboutique/laboratoire_dentaire.webp', 'vide'],
    startScreens: ['Home', ''],
    session: platform.world.users[0]!.sessions[0]!.token,
  })
})

test('opens only the tapped account if the user has tapped the QR invitation right before', async ({
  page,
  platform,
}) => {
  await stubHome(page)
  await openAccounts(page, platform)
  await entry(page, 'Cabinet Atlas').waitFor()
  await page.clock.pauseAt(Date.now() + 2000)
  await page.getByRole('button', { name: 'QR INVITE' }).dispatchEvent('click')
  await page.clock.runFor(200)
  await entry(page, 'Cabinet Atlas').dispatchEvent('click')
  await page.clock.runFor(300)
  await page.clock.resume()
  expect((await readEnteredAccount(page)).link).toBe('1<_>admin')
})

test('lets the user open another account if the tapped one can’t be opened', async ({ page, platform }) => {
  await stubHome(page)
  await openAccounts(page, platform)
  platform.state.trouble = verb => (verb === 'CompteUser_SelectCOPMTEGENERAL' ? 503 : undefined)
  await entry(page, 'Cabinet Atlas').click()
  await expect.poll(() => countRequests(platform, 'CompteUser_Login')).toBe(2)
  platform.state.trouble = undefined
  await entry(page, 'Laboratoire du Centre').click()
  expect((await readEnteredAccount(page)).link).toBe('4<_>admin')
})

test('signs the user out if the servers refuse the tapped account', async ({ page, platform }) => {
  await openAccounts(page, platform)
  platform.state.trouble = verb => {
    if (verb === 'CompteUser_SelectCOPMTEGENERAL') platform.world.accounts[0]!.state = '2'
    return undefined
  }
  await entry(page, 'Cabinet Atlas').click()
  await expect(page.getByRole('alert')).toContainText('User ID does not exist')
  await page.clock.fastForward(7000)
  await entry(page, 'Salma Benali').click({ trial: true })
})

test('refreshes the account list until the user opens the form for a new account', async ({ page, platform }) => {
  for (const link of platform.world.links) link.role = 'user'
  await openAccounts(page, platform)
  const create = page.getByRole('button', { name: 'Create a new account' })
  await create.waitFor()
  await page.clock.runFor(5000)
  await expect.poll(() => countRequests(platform, 'CompteUser_Login')).toBe(2)
  // On a small phone, the user has to scroll down to the button.
  await page.setViewportSize({ width: 360, height: 640 })
  await create.click()
  await expect(page.getByRole('heading', { name: 'Account type' })).toBeInViewport()
  await page.getByRole('button', { name: 'Dental surgeon' }).click()
  await page.getByLabel('Commercial name').fill('Cabinet')
  await page.clock.runFor(10_000)
  await expect(page.getByLabel('Commercial name')).toHaveValue('Cabinet')
  expect(countRequests(platform, 'CompteUser_Login')).toBe(2)
})

test('returns to the account list when the user’s account was closed', async ({ page, platform }) => {
  const { world } = platform
  world.users[0]!.defaultLink = '402'
  world.accounts[1]!.state = '2'
  await openAccounts(page, platform)
  await expect(page.getByRole('alert')).toContainText('Account closed by the administration')
  await page.clock.fastForward(7000)
  await expect(entry(page, 'Cabinet Atlas')).toBeVisible()
  world.accounts[1]!.state = '1'
  await page.clock.fastForward(5000)
  await expect(entry(page, 'Clinique du Parc')).toBeVisible()

  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Logout' }).click()
  await expect(page.getByRole('button', { name: 'Salma Benali' })).toBeVisible()
})

test('asks for the user’s PIN again if the servers don’t recognise the phone', async ({ page, platform }) => {
  platform.world.users[0]!.pin = '007451'
  await openAccounts(page, platform)
  await expect(page.getByRole('alert')).toContainText('error number : 1150')
  await expect(page.getByRole('button')).toHaveCount(0)
  await page.clock.fastForward(7000)
  await page.getByRole('button', { name: 'Salma Benali' }).click()
  await page.getByLabel('Enter your account code').pressSequentially('007451')
  await expect(entry(page, 'Cabinet Atlas')).toBeVisible()
})

test('keeps the user signed in when the servers don’t respond at the start of the app', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', more: { STORS_Panier: '12<_>3' } })
  platform.state.trouble = () => 503
  await restart(page)
  await expectScreen(page, 'PageEvents_ConnectionServer')
  platform.state.trouble = undefined
  await stubHome(page)
  await restart(page)
  expect((await readEnteredAccount(page)).link).toBe('1<_>admin')
  expect(await readStorage(page, 'STORS_Panier')).toEqual(['12<_>3'])
})

test('shows the account list if the previous account couldn’t be opened', async ({ page, platform }) => {
  await openAccounts(page, platform, {
    stored: { LS_CompteUser_IDCompteGeneral: '2<_>admin', LS_PageGo: 'Compte_User' },
  })
  await entry(page, 'Cabinet Atlas').click({ trial: true })
})

test.describe('when users can’t create accounts themselves', () => {
  test.beforeEach(({ platform }) => {
    platform.world.signIn.form = false
  })

  test('creates a first account automatically for a user who has none', async ({ page, platform }) => {
    await stubHome(page)
    await openAccounts(page, platform, { user: '50' })
    expect(await readEnteredAccount(page)).toMatchObject({
      link: '1001<_>admin',
      summary: 'nullNew<_>Dentist<_>dentiste',
    })
    expect(platform.world.links.filter(({ user }) => user === '50')).toHaveLength(1)
  })

  test('shows “no information to display” to users without an account of their own', async ({ page, platform }) => {
    platform.world.signIn.firstKind = ''
    await openAccounts(page, platform, { user: '50' })
    const popup = page.getByRole('alertdialog')
    await expect(popup).toHaveText(/no information to display/)
    await page.keyboard.press('Space')
    await expect(popup).toBeHidden()

    for (const link of platform.world.links) link.role = 'user'
    await openAccounts(page, platform)
    await expect(popup).toBeVisible()
    await page.keyboard.press('Space')
    await entry(page, 'Cabinet Atlas').click({ trial: true })
  })
})

test('opens the patient area of a practice after the patient has entered the secret code', async ({
  page,
  platform,
}) => {
  const invitation = platform.world.patients.find(({ user }) => !user)
  await stubHome(page)
  await openAccounts(page, platform, { user: '50' })
  const code = page.getByLabel('Secret Code')
  const confirm = page.getByRole('button', { name: 'Confirm' })
  await code.pressSequentially('000')
  await expect(confirm).toBeHidden()
  await code.pressSequentially('0')
  await confirm.click()
  await expect(page.getByRole('alert')).toContainText('is wrong')
  await page.clock.fastForward(1000)

  await code.pressSequentially(invitation!.code)
  await confirm.click()
  expect((await readEnteredAccount(page)).summary).toBe('nullNew<_>Patient<_>patientdentiste')
  expect(invitation?.user).toBe('50')
})

test('lets a user join an account by QR code', async ({ page, platform }) => {
  const { world, release } = platform
  const showInvitation = (text: string) => showToCamera(encrypt(release.passphrases.qr, text))
  await openAccounts(page, platform, { user: '50' })
  showToCamera('https://example.com')
  await page.getByRole('button', { name: 'QR INVITE' }).click()
  const result = page.locator('.qr_scanner img')
  await expect(result).toHaveAttribute('src', /imgscan_inconu/)
  showInvitation('unknown')
  await page.clock.fastForward(1500)
  await expect(result).toHaveAttribute('src', /imgscan_last/)
  showInvitation(world.signIn.staffInvitations[0]!.code)
  await page.clock.fastForward(1500)
  await expect(entry(page, 'Cabinet Atlas')).toContainText('secondary account')
  expect(world.links.at(-1)).toMatchObject({
    user: '50',
    account: '1',
    role: 'user',
    permissions: expect.stringMatching(/^n,[n0,@-]+$/),
  })
})

test('the back key opens the quick access menu, and no other screen, after the app has rejected a QR code', async ({
  page,
  platform,
}) => {
  showToCamera('https://example.com')
  await openAccounts(page, platform, { user: '50' })
  const invitation = page.getByRole('button', { name: 'QR INVITE' })
  await expect(invitation).toBeVisible()
  await page.clock.pauseAt(Date.now() + 60_000)
  await invitation.click()
  const rejectedCode = page.locator('.qr_scanner img[src*=inconu]')
  await expect(async () => {
    await page.clock.runFor(100)
    await expect(rejectedCode).toBeVisible({ timeout: 100 })
  }).toPass()
  const opened: string[] = []
  page.on('request', request => request.isNavigationRequest() && opened.push(new URL(request.url()).search))
  await page.clock.runFor(1200)
  await page.keyboard.press('Escape')
  await page.clock.runFor(500)
  await expect(page.getByRole('heading', { name: 'quick access menu' })).toBeVisible()
  expect(opened).toEqual(['?PageEvents_backbutton'])
})

test('asks for the user’s location before opening an account if the servers require it', async ({
  page,
  context,
  platform,
}) => {
  const { world } = platform
  world.signIn.position = true
  world.users[0]!.defaultLink = '401'
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 33.5731, longitude: -7.5898 })
  await openAccounts(page, platform)
  await page.getByRole('button', { name: 'Select Location' }).click()
  await expectScreen(page, 'HomeAplication')
  expect(world.users[0]!.position).toBe('33.5731,-7.5898')
})
