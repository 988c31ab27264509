// From the person who uses the phone to the door of the account that they work in.
import type { Page, Route } from '@playwright/test'
import type { Platform } from '../server/platform'
import type { StoredPersistentName, StoredSessionName } from '../src/core/storage/keys'
import { CompteUser_Login } from '../src/core/wire/accounts'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import { writeResponse } from '../src/core/wire/verb'
import {
  choosePin,
  consent,
  expect,
  expectScreen,
  installedStorage,
  open,
  readStorage,
  restart,
  seedStorage,
  signIn,
  suspendAppUntil,
  test,
} from './app'
import { fakeCameraOptions, showToCamera } from './camera'
import { emulatePhone } from './phone'
import { request } from './request'

test.use(fakeCameraOptions)

/** Opens the accounts of the seeded person, or of somebody who has none yet. */
const begin = async (
  page: Page,
  { world }: Platform,
  {
    user = '1',
    stored = {},
    session = {},
  }: {
    user?: string
    stored?: Partial<Record<StoredPersistentName, string>>
    session?: Partial<Record<StoredSessionName, string>>
  } = {},
) => {
  if (!world.users.some(({ id }) => id === user)) world.users.push({ ...world.users[0]!, id: user, token: `u${user}` })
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

/** What the phone keeps when the home opens. What the home does is another matter. */
const entered = async (page: Page) => {
  await page.waitForURL('/?Home')
  return page.evaluate(() => {
    const read = (key: string) => localStorage.getItem(`mirvaleTOKEN_${key}`)
    return {
      link: read('LS_CompteUser_IDCompteGeneral'),
      tokens: [read('LS_CompteUser_TokenVariableCOPMTEGENERAL'), read('LS_CompteUser_TokenVariableCOPMTEGENERALUSER')],
      summary: read('LS_COPMTEGENERAL_infomini'),
      pictures: [read('LS_CompteGeneral_iconavatar'), read('LS_CompteGeneral_logoheder')],
      pages: [read('LS_PageGo'), read('LS_PageGo_Home')],
      session: sessionStorage.getItem('mirvaleTOKEN_LS_CompteUser_TokenData'),
    }
  })
}
const emptyHome = (page: Page) => page.route('**/?Home', route => route.fulfill({ body: '' }))

const account = (page: Page, name: string) => page.getByRole('button', { name })
const pages = ['Home', '']

test('who can’t be registered, or can’t open an account, learns it and types nothing twice', async ({
  page,
  platform,
}) => {
  const { state } = platform
  const recover = async () => {
    await expect(page.getByText('may not have gone through').last()).toBeVisible()
    state.trouble = undefined
  }
  const failing = (verb: string) => {
    state.trouble = name => (name === verb ? 503 : undefined)
  }
  await emptyHome(page)
  await seedStorage(page, installedStorage('en'))
  await open(page, 'Compte_User')
  const newUser = page.getByRole('button', { name: 'New user' }).last()
  await newUser.click()
  await page.getByLabel('first name').fill('Nobody')
  // A form that somebody closes themselves stays closed.
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(account(page, 'Salma Benali')).toBeVisible()
  await newUser.click()
  await page.getByLabel('first name').fill('Mariam')
  await page.getByLabel('last name').fill('El Fassi')
  const register = async () => {
    await choosePin(page, '007451')
    await page.getByRole('button', { name: 'Registration' }).click()
  }
  await consent(page)
  failing('CompteUser_NewInscription')
  await register()
  await recover()
  // They may stand in the list by now.
  await expect(account(page, 'Salma Benali')).toBeVisible()
  await newUser.click()
  await register()

  await page.getByRole('button', { name: 'Create a new account' }).click()
  await page.getByRole('button', { name: 'Dental laboratory' }).click()
  await page.getByLabel('Commercial name').fill('Laboratoire Anfa')
  failing('CompteUser_NewCOPMTEGENERAL')
  await page.getByRole('button', { name: 'create an account' }).click()
  await recover()
  await page.getByRole('button', { name: 'create an account' }).click()
  expect((await entered(page)).summary).toBe('nullNew<_>Laboratoire Anfa<_>laboratoire_dentaire')
  expect(platform.world.users.at(-1)).toMatchObject({ firstName: 'Mariam', name: 'El Fassi' })
})

test('whoever got no answer about a new account looks at the list first, and finds what they typed', async ({
  page,
  platform,
}) => {
  // They run ten.
  platform.world.signIn.mostAccounts = 11
  await begin(page, platform, { stored: { LS_CompteUser_LogoutcompteGeneral: 'ON' } })
  const create = page.getByRole('button', { name: 'Create a new account' })
  await create.click()
  await page.getByRole('button', { name: 'Dental laboratory' }).click()
  await page.getByLabel('Commercial name').fill('Laboratoire Anfa')
  platform.state.trouble = verb => (verb === 'CompteUser_NewCOPMTEGENERAL' ? 500 : undefined)
  await page.getByRole('button', { name: 'create an account' }).click()
  await expect(page.getByText('may not have gone through').last()).toBeVisible()
  await expect(account(page, 'Cabinet Atlas')).toBeVisible()
  await create.click()
  await expect(page.getByLabel('Commercial name')).toHaveValue('Laboratoire Anfa')
})

test('a new person opens an account, and is in it by themselves the next time', async ({ page, context, platform }) => {
  const { world, log } = platform
  world.users = []
  world.links = []
  await emptyHome(page)
  await page.clock.install()
  await seedStorage(page, installedStorage('en'))
  await open(page, 'Compte_User')
  await page.getByLabel('first name').fill('Mariam')
  await page.getByLabel('last name').fill('Li')
  const tooShort = page.getByText('at least three characters')
  await expect(tooShort).toBeVisible()
  await page.getByLabel('last name').fill('El Fassi')
  await expect(tooShort).toBeHidden()
  await choosePin(page, '007451')
  await consent(page)
  await page.getByRole('button', { name: 'Registration' }).click()

  await page.getByRole('button', { name: 'Create a new account' }).click()
  await page.getByRole('button', { name: 'Supplier' }).click()
  const create = page.getByRole('button', { name: 'create an account' })
  await page.getByLabel('Commercial name').fill('Ab')
  await expect(tooShort).toBeVisible()
  await expect(create).toBeDisabled()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Dental laboratory' }).click()
  await expect(page.getByLabel('Commercial name')).toHaveValue('Ab')
  await page.keyboard.press('Escape')
  await page.getByRole('heading', { name: 'Account type' }).waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Create a new account' }).click()
  await page.getByRole('button', { name: 'Dental laboratory' }).click()
  await page.getByLabel('Commercial name').fill('Labo <_> Fès')
  await expect(page.getByLabel('Commercial name')).toHaveAccessibleDescription(/can’t be changed later/)
  await page.getByLabel('telephone number 1').fill('053500000')
  await expect(page.getByText('Usual number of digits: 10')).toBeVisible()
  await page.getByLabel('telephone number 1').fill('0535000000')
  await page.getByLabel('ward or district').fill('Atlas')
  await create.dblclick()

  const first = await entered(page)
  const created = world.accounts.at(-1)
  expect(first).toEqual({
    link: `${created?.id}<_>admin`,
    tokens: [created?.token, created?.token],
    summary: 'nullNew<_>Labo < _> Fès<_>laboratoire_dentaire',
    pictures: ['vide', 'vide'],
    pages,
    session: world.users[0]?.sessions[0]?.token,
  })
  expect(created).toMatchObject({ kind: 'laboratoire_dentaire', phones: ['0535000000'], city: '1', district: 'Atlas' })
  expect(log.filter(verb => verb === 'CompteUser_NewCOPMTEGENERAL')).toHaveLength(1)

  const restarted = await context.newPage()
  await emptyHome(restarted)
  await restarted.goto('/')
  const { link, pictures } = await entered(restarted)
  expect([link, ...pictures]).toEqual([
    `${created?.id}<_>admin`,
    'photo/typeboutique/laboratoire_dentaire.webp',
    'vide',
  ])
})

test('the tests sign a phone in as its screens do', async ({ page, otherPhone, platform }) => {
  const kept = (phone: Page) => phone.evaluate(() => ({ ...localStorage }))
  // None of them is taken for another.
  Object.assign(platform.world.shell.home, { BRICOLAGE: 'b', RENDEZVOUS: 'r', FORUM: 'f', VENDEUR: 'v', PATIENT: 'p' })
  await page.goto('/')
  await page.getByRole('radio', { name: 'English' }).click()
  await page.getByRole('button', { name: 'Your Account' }).click()
  await page.getByLabel('Please select a country').selectOption('Maroc')
  await page.getByLabel('ward or district').fill('Maârif')
  await consent(page)
  await page.getByRole('button', { name: 'Click to Accept' }).click()
  await account(page, 'Salma Benali').click()
  await account(page, 'Laboratoire du Centre').click()
  await expectScreen(page, 'HomeAplication_plus')
  // From its second start on, the app enters by itself.
  await page.evaluate(() => sessionStorage.clear())
  await page.goto('/')
  await expectScreen(page, 'HomeAplication_plus')
  const real = await kept(page)

  await signIn(otherPhone, platform, { language: 'en' })
  const made = await kept(otherPhone)
  // These are another each time, and the last one keeps a question away.
  for (const key of ['UrlSERVER', 'UrlSERVER_socketio', 'CompteUser_ID_PROFILE_datelogin', 'notifications_permissions'])
    delete made[`mirvaleTOKEN_LS_${key}`]
  delete made._capuid
  expect(real).toMatchObject(made)
})

test('a tap on an account enters it; the list says why others stay closed, and keeps up to date', async ({
  page,
  platform,
}) => {
  const { accounts, links } = platform.world
  accounts[0]!.state = '0'
  accounts[1]!.state = '2'
  Object.assign(links[2]!, { role: 'user', open: false })
  Object.assign(links[3]!, { role: 'user' })
  // They run as many as they may.
  platform.world.signIn.mostAccounts = links.filter(({ user, role }) => user === '1' && role === 'admin').length
  await emptyHome(page)
  await begin(page, platform)
  const list = page.locator('#id_ListeCOPMTEGENERAL')
  await expect(list.getByRole('button')).toHaveCount(7)
  for (const reason of ['awaiting activation', 'closed by the administration', 'suspended by your administrator']) {
    await expect(list).toContainText(reason)
  }
  await expect(page.getByRole('button', { name: 'Create a new account' })).toHaveCount(0)
  accounts[0]!.state = '1'
  await page.clock.fastForward(5000)
  await expect(account(page, 'Cabinet Atlas')).toBeVisible()

  await account(page, 'Laboratoire du Centre').dblclick()
  expect(await entered(page)).toEqual({
    link: '4<_>user',
    tokens: ['c4', 'l404'],
    summary:
      '4<_>Laboratoire du Centre<_>laboratoire_dentaire<_>photo/typeboutique/laboratoire_dentaire.webp<_>vide<_>Dental laboratory',
    pictures: ['photo/typeboutique/laboratoire_dentaire.webp', 'vide'],
    pages,
    session: platform.world.users[0]!.sessions[0]!.token,
  })
})

test('whoever waits for an activation finds it when they take up their phone again', async ({ page, platform }) => {
  const { state, world } = platform
  for (const [closed, stored, opened, refreshes] of [
    [world.accounts[0]!, {}, 'Cabinet Atlas', 10],
    [world.users[0]!, { LS_CompteUser_ID: '', LS_PageGo: 'Compte_User' }, 'Salma Benali', 0],
  ] as const) {
    closed.state = '0'
    await begin(page, platform, { stored })
    const waits = page.getByText('awaiting activation')
    await expect(waits).toBeVisible()
    // For as long as the list is kept up to date by itself.
    for (let at = 0; at < refreshes; at++)
      await Promise.all([page.waitForResponse('**/Apps.php*'), page.clock.runFor(5000)])
    // Somebody tries the boxes below it, and gives up.
    const code = page.getByLabel('Secret Code')
    if (refreshes) await code.pressSequentially('44')
    closed.state = '1'
    await page.clock.pauseAt(Date.now() + 600_000)
    // The phone's network wakes after them, and they see the list meanwhile.
    let asked = 0
    state.trouble = () => {
      asked++
      return 503
    }
    await suspendAppUntil(page, '2031-01-15T08:00:00')
    await expect.poll(() => asked).toBe(5)
    await expect(waits).toBeVisible()
    state.trouble = undefined
    await page.clock.runFor(3000)
    await expect(account(page, opened)).toBeVisible()
    if (refreshes) await expect(code).toHaveValue('44')
  }
})

test('whoever waits keeps the list in sight without a network, and finds it up to date behind what others began', async ({
  page,
  platform,
}) => {
  const { state, world } = platform
  const [waiting] = world.accounts
  const [person] = world.users
  waiting!.state = '0'
  await begin(page, platform)
  const waits = page.getByText('awaiting activation')
  await expect(waits).toBeVisible()
  let asked = 0
  state.trouble = () => {
    asked++
    return 503
  }
  for (const attempts of [5, 10]) {
    await page.clock.runFor(5000)
    await expect.poll(() => asked).toBe(attempts)
  }
  await expect(waits).toBeVisible()
  state.trouble = undefined
  waiting!.state = '1'
  await page.clock.runFor(5000)
  await expect(account(page, 'Cabinet Atlas')).toBeVisible()

  person!.state = '0'
  await seedStorage(page, { LS_CompteUser_ID: '', LS_PageGo: 'Compte_User' })
  await open(page, 'Compte_User')
  await expect(waits).toBeVisible()
  await page.getByRole('button', { name: 'New user' }).last().click()
  await page.getByLabel('first name').fill('Mariam')
  person!.state = '1'
  await page.getByRole('button', { name: 'user list' }).click()
  await expect(account(page, 'Salma Benali')).toBeVisible()
  await page.getByRole('button', { name: 'New user' }).last().click()
  await expect(page.getByLabel('first name')).toHaveValue('Mariam')
})

for (const [what, end] of [
  [
    'cannot be kept up to date',
    ({ state }: Platform, request: Route) => {
      state.trouble = () => 503
      return request.abort()
    },
  ],
  [
    'is answered late, by the account that they were in before,',
    ({ world }: Platform, request: Route) => {
      world.users[0]!.sessions[0]!.link = '401'
      return request.continue()
    },
  ],
] as const)
  test(`a list that ${what} disturbs nobody who opens an account`, async ({ page, platform }) => {
    for (const link of platform.world.links) link.role = 'user'
    await begin(page, platform)
    const open = page.getByRole('button', { name: 'Create a new account' })
    await open.waitFor()
    const refresh = new Promise<Route>(resolve => page.route('**/Apps.php?*', resolve, { times: 1 }))
    await page.clock.fastForward(5000)
    const request = await refresh
    await open.click()
    await page.getByRole('button', { name: 'Dental surgeon' }).click()
    await page.getByLabel('Commercial name').fill('Cabinet')
    await end(platform, request)
    await (await request.request().response())?.finished()
    await page.clock.runFor(1000)
    await expect(page.getByLabel('Commercial name')).toHaveValue('Cabinet')
    await page.getByRole('button', { name: 'create an account' }).click({ trial: true })
  })

test('an account that was closed is left for good, and its person may leave too', async ({ page, platform }) => {
  const { world } = platform
  world.users[0]!.defaultLink = '402'
  world.accounts[1]!.state = '2'
  await begin(page, platform)
  await expect(page.getByRole('alert')).toContainText('Account closed by the administration')
  await page.clock.fastForward(7000)
  await expect(account(page, 'Cabinet Atlas')).toBeVisible()
  world.accounts[1]!.state = '1'
  await page.clock.fastForward(5000)
  await expect(account(page, 'Clinique du Parc')).toBeVisible()

  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Logout' }).click()
  await expect(page.getByRole('button', { name: 'Salma Benali' })).toBeVisible()
})

test('whoever may not sign in is told why and signed out; their PIN lets them in', async ({ page, platform }) => {
  platform.world.users[0]!.pin = '007451'
  await begin(page, platform)
  await expect(page.getByRole('alert')).toContainText(/error number : 1150.*Sign in again with your PIN/)
  await expect(page.getByRole('button')).toHaveCount(0)
  await page.clock.fastForward(7000)
  await page.getByRole('button', { name: 'Salma Benali' }).click()
  await page.getByLabel('Enter your account code').pressSequentially('007451')
  await expect(account(page, 'Cabinet Atlas')).toBeVisible()
})

test('a start without an answer takes nobody out of their account', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', more: { STORS_Panier: '12<_>3' } })
  platform.state.trouble = () => 503
  await restart(page)
  await expectScreen(page, 'PageEvents_ConnectionServer')
  platform.state.trouble = undefined
  await emptyHome(page)
  await restart(page)
  expect((await entered(page)).link).toBe('1<_>admin')
  expect(await readStorage(page, 'STORS_Panier')).toEqual(['12<_>3'])
})

test('whoever is let in hears nothing of lost rights, by whatever id the servers name their account', async ({
  page,
  platform,
}) => {
  const { world, release, state } = platform
  world.links = world.links.filter(({ user, account }) => user !== '1' || account === '1')
  await signIn(page, platform, { kind: 'dentiste', more: { keptFor: '1 77<_>admin', news: '' } })
  const device = await page.evaluate(() => localStorage._capuid)
  const values = { device, user: '1', language: 'fr', loggedOut: 'OFF', guestMode: '1' }
  const reply = request(platform, CompteUser_Login, values)
  const named = writeResponse(CompteUser_Login, reply.code, { ...reply, defaultLink: { account: '77', role: 'admin' } })
  const ajx = encrypted_replace_b64(release.Divor_CodInstallID, named)
  state.trouble = () => ({ ajx, ajxER: 'vide', ...platform.tokens(platform.findRequester(reply.token)) })
  await emptyHome(page)
  await restart(page)
  expect((await entered(page)).link).toBe('77<_>admin')
  expect(await readStorage(page, 'news')).toEqual([''])
})

test('an account that could not be entered does not send the person around in circles', async ({ page, platform }) => {
  await begin(page, platform, { stored: { LS_CompteUser_IDCompteGeneral: '2<_>admin', LS_PageGo: 'Compte_User' } })
  await account(page, 'Cabinet Atlas').click({ trial: true })
})

test.describe('where people do not open accounts by a form', () => {
  test.beforeEach(({ platform }) => {
    platform.world.signIn.form = false
  })

  test('a new person gets one by themselves, of a kind that the home knows', async ({ page, platform }) => {
    await emptyHome(page)
    await begin(page, platform, { user: '50' })
    expect(await entered(page)).toMatchObject({ link: '1001<_>admin', summary: 'nullNew<_>Dentist<_>dentiste' })
    expect(platform.world.links.filter(({ user }) => user === '50')).toHaveLength(1)
  })

  test('there may be nothing to offer, but nothing covers a list to choose from', async ({ page, platform }) => {
    platform.world.signIn.firstKind = ''
    await begin(page, platform, { user: '50' })
    const popup = page.getByRole('alertdialog')
    await expect(popup).toHaveText(/no information to display/)
    await page.keyboard.press('Space')
    await expect(popup).toBeHidden()

    for (const link of platform.world.links) link.role = 'user'
    await begin(page, platform)
    await account(page, 'Cabinet Atlas').click({ trial: true })
    await expect(popup).toBeHidden()
  })
})

test('a patient enters the space of their clinic by its code', async ({ page, platform }) => {
  const invitation = platform.world.patients.find(({ user }) => !user)
  await emptyHome(page)
  await begin(page, platform, { user: '50' })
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
  expect(await entered(page)).toMatchObject({ summary: expect.stringContaining('Cabinet Atlas<_>patientdentiste') })
  expect(invitation?.user).toBe('50')
})

test('whoever opens an account after a wrong code keeps the form', async ({ page, platform }) => {
  await emptyHome(page)
  await begin(page, platform, { user: '50' })
  await page.getByLabel('Secret Code').pressSequentially('0000')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expect(page.getByRole('alert')).toContainText('is wrong')
  await page.getByRole('button', { name: 'Create a new account' }).click()
  const kind = page.getByRole('button', { name: 'Dental laboratory' })
  await kind.waitFor()
  await page.clock.runFor(5000)
  await expect(kind).toBeVisible()
})

test('whoever has accounts enters the space of a practice too, and is left alone while typing its code', async ({
  page,
  platform,
}) => {
  const invitation = platform.world.patients.find(({ user }) => !user)!
  await emptyHome(page)
  await begin(page, platform)
  await account(page, 'Cabinet Atlas').waitFor()
  const refresh = new Promise<Route>(resolve => page.route('**/Apps.php?*', resolve, { times: 1 }))
  await page.clock.fastForward(5000)
  const request = await refresh
  await page.getByLabel('Secret Code').pressSequentially(invitation.code.slice(0, 1))
  // What is still on its way would lead them into the account that they were in before.
  platform.world.users[0]!.sessions[0]!.link = '401'
  await request.continue()
  await (await request.request().response())?.finished()
  await page.clock.runFor(1000)
  await page.getByLabel('Secret Code').pressSequentially(invitation.code.slice(1))
  await page.getByRole('button', { name: 'Confirm' }).click()
  expect(await entered(page)).toMatchObject({ summary: expect.stringContaining('Cabinet Atlas<_>patientdentiste') })
  expect(invitation.user).toBe('1')
})

test('a person joins an account by the invitation that they scan, though the phone’s own reader sees nothing', async ({
  page,
  platform,
}) => {
  const { world, release } = platform
  await emulatePhone(page)
  const hold = (text: string) => showToCamera(encrypted_replace_b64(release.passphrases.qr, text))
  await begin(page, platform, { user: '50' })
  showToCamera('https://example.com')
  await page.getByRole('button', { name: 'QR INVITE' }).click()
  const frame = page.locator('.qr_scanner img')
  await expect(frame).toHaveAttribute('src', /imgscan_inconu/)
  hold('unknown')
  await page.clock.fastForward(1500)
  await expect(frame).toHaveAttribute('src', /imgscan_last/)
  hold(world.signIn.staffInvitations[0]!.code)
  await page.clock.fastForward(1500)
  await expect(account(page, 'Cabinet Atlas')).toContainText('secondary account')
  expect(world.links.at(-1)).toMatchObject({
    user: '50',
    account: '1',
    role: 'user',
    permissions: expect.stringMatching(/^n,[n0,@-]+$/),
  })
})

test('the back key leads on from a refused invitation, just before the scanner starts again', async ({
  page,
  platform,
}) => {
  showToCamera('https://example.com')
  await begin(page, platform, { user: '50' })
  const invitation = page.getByRole('button', { name: 'QR INVITE' })
  await expect(invitation).toBeVisible()
  await page.clock.pauseAt(Date.now() + 60_000)
  await invitation.click()
  const refused = page.locator('.qr_scanner img[src*=inconu]')
  await expect(async () => {
    await page.clock.runFor(100)
    await expect(refused).toBeVisible({ timeout: 100 })
  }).toPass()
  const opened: string[] = []
  page.on('request', request => request.isNavigationRequest() && opened.push(new URL(request.url()).search))
  await page.clock.runFor(1200)
  await page.keyboard.press('Escape')
  await page.clock.runFor(500)
  await expect(page.getByRole('heading', { name: 'quick access menu' })).toBeVisible()
  expect(opened).toEqual(['?PageEvents_backbutton'])
})

test('a phone that reads codes by itself loads no reader', async ({ page, platform }) => {
  const { world, release } = platform
  const code = encrypted_replace_b64(release.passphrases.qr, world.signIn.staffInvitations[0]!.code)
  await page.addInitScript(rawValue => {
    const BarcodeDetector = class {
      static getSupportedFormats = async () => ['qr_code']
      detect = async () => [{ rawValue }]
    }
    Object.assign(window, { BarcodeDetector })
  }, code)
  const loaded: string[] = []
  page.on('request', request => loaded.push(request.url()))
  showToCamera('')
  await begin(page, platform, { user: '50' })
  await page.getByRole('button', { name: 'QR INVITE' }).click()
  await expect(account(page, 'Cabinet Atlas')).toContainText('secondary account')
  expect(loaded.filter(address => address.includes('decode'))).toEqual([])
})

test('the servers may want to know where a person is before their account opens, and nobody is kept there', async ({
  page,
  context,
  platform,
}) => {
  const { world } = platform
  world.signIn.position = true
  world.users[0]!.defaultLink = '401'
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 33.5731, longitude: -7.5898 })
  await begin(page, platform)
  await page.getByRole('button', { name: 'Select Location' }).click()
  await expectScreen(page, 'HomeAplication')
  expect(world.users[0]!.position).toBe('33.5731,-7.5898')

  await open(page, 'Compte_AutoLoginGPS')
  await page.getByRole('button', { name: 'Logout' }).click()
  await expectScreen(page, 'Compte_User')
})
