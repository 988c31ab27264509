// A practice's appointments: the day, patients' requests and comments, the settings, and the public page.
import type { Page } from '@playwright/test'
import { createBrowserLoginCode } from '../server/answers/appointments'
import type { Platform } from '../server/platform'
import { terminalCommands } from '../server/terminal'
import {
  acceptWaitingAppointmentRequest,
  type accountAndLanguage,
  fetchAppointmentAccountRequest,
  listCommentsRequest,
  listWaitingAppointmentsRequest,
  switchFeatureOnOrOffRequest,
} from '../src/core/wire/appointments'
import { encrypt } from '../src/core/wire/envelope'
import { fetchPracticeProfileRequest } from '../src/core/wire/practiceProfile'
import type { Verb } from '../src/core/wire/verb'
import { content, expect, expectScreen, open, type SignInOptions, signIn, test } from './app'
import { fakeCameraOptions, showToCamera } from './camera'
import { request } from './request'
import { countRequests, holdRequests } from './servers'

test.use(fakeCameraOptions)

/** Opens a screen, then pauses the clock. Tests advance the time themselves. */
const openAndPauseClock = async (page: Page, platform: Platform, screen: string, options: SignInOptions) => {
  await page.clock.install()
  await signIn(page, platform, { kind: 'dentiste', language: 'en', ...options })
  await open(page, screen)
  const app = content(page)
  await expect(app.getByRole('heading').first()).toBeVisible()
  await page.clock.pauseAt(Date.now() + 5000)
  return app
}

/** Opens the first screen of the appointments, which leads to their parts. */
const openOverview = (page: Page, platform: Platform, options: SignInOptions = {}) =>
  openAndPauseClock(page, platform, 'HomeAplication_p5', options)

const openPart = (page: Page, platform: Platform, part: string) =>
  openAndPauseClock(page, platform, `HomeAplication_p5-${part}`, { session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } })

/** Waits until a change was saved and its button is ready again. */
const expectDone = async (page: Page) => {
  await expect(content(page).getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(1000)
}

/** Makes the appointment service respond to all changes with this code. */
const respondToChanges = ({ state, release }: Platform, code: string) => {
  const ajx = encrypt(release.passphrases.appointment, `on<@>${code}`)
  state.trouble = verb => (/_(active|dell|Edite2?)$/.test(verb) ? { ajx, ajxER: 'vide', infodata: 'vide' } : undefined)
}

/** What staff members may do, with and without access to the appointments. */
const staffWithAccess = 'y@y@y@y@y@y@y@y@y'
const staffWithoutAccess = 'y@y@y@y@y@y@y@n@y'

test('shows only the appointment sections that the user’s access rights include', async ({ page, platform }) => {
  const { appointments } = platform.world
  appointments.comments = []
  const app = await openOverview(page, platform)
  const tiles = app.locator('.tile')
  await expect(tiles).toHaveCount(8)
  await expect(tiles.filter({ hasText: 'waiting' }).locator('.badge')).toHaveText(
    String(appointments.bookings.filter(({ confirmed }) => !confirmed).length),
  )
  await expect(tiles.filter({ hasText: 'Comments' }).locator('.badge')).toHaveCount(0)

  await signIn(page, platform, { kind: 'dentiste', language: 'en', permissions: staffWithAccess })
  await open(page, 'HomeAplication_p5')
  await expect(tiles).toHaveText([/Appointment list/, /waiting/, /Connected devices/, /Qr Login/])

  platform.log.length = 0
  await signIn(page, platform, { kind: 'dentiste', language: 'en', permissions: staffWithoutAccess })
  await open(page, 'HomeAplication_p5')
  await expect(app.getByRole('heading', { name: 'Appointment' })).toBeVisible()
  await expect(tiles).toHaveCount(0)
  expect(platform.log).not.toContain('RENDEZVOUS')
})

for (const { account, button, linked } of [
  { account: 'an existing account', button: /Rabat/, linked: { id: '73', city: '2' } },
  { account: 'a new account', button: 'Create and connect', linked: { id: '1001', city: '1' } },
])
  test(`links a practice to ${account} in the appointment service`, async ({ page, platform }) => {
    const { accounts } = platform.world.appointments
    const app = await openOverview(page, platform, { kind: 'chirurgien_dentiste' })
    const create = app.getByRole('button', { name: 'Create and connect' })
    await expect(app.getByText('Press to select')).toHaveCount(2)
    // A new account is only offered after the user had time to find an existing one.
    await expect(create).toBeHidden()
    await page.clock.runFor(10_000)
    await expect(create).toBeVisible()

    await app.getByRole('button', { name: button }).click()
    await expect(app.getByText('Done')).toBeVisible()
    await page.clock.runFor(2000)
    const kind = 'chirurgien_dentiste'
    const added = accounts.filter(({ owner }) => owner === '2')
    expect(added).toMatchObject([{ ...linked, name: 'Clinique du Parc', kind }])
    // The service uses another id for the practice than the app.
    await app.getByRole('button', { name: 'Appointment list' }).click()
    await page.clock.runFor(400)
    await expect(app.getByText('There are no working hours')).toBeVisible()
  })

test('offers a new appointment account at once if there are none to select, but only to the administrator', async ({
  page,
  platform,
}) => {
  platform.world.appointments.accounts = []
  const kind = 'chirurgien_dentiste'
  const app = await openOverview(page, platform, { kind })
  const create = app.getByRole('button', { name: 'Create and connect' })
  await expect(app.getByText('There is no account with the same name')).toBeVisible()
  await expect(create).toBeVisible()
  await signIn(page, platform, { kind, language: 'en', permissions: staffWithAccess })
  await open(page, 'HomeAplication_p5')
  await expect(app.getByText('You do not currently have an account')).toBeVisible()
  await expect(create).toHaveCount(0)
})

test('the platform refuses to show or change a practice’s appointment data if the user has no right to do so', async ({
  page,
  platform,
}) => {
  const { world } = platform
  const requestCode = (verb: Verb<typeof accountAndLanguage>, account: string) =>
    request(platform, verb, { account, language: 'fr' }, 'session').code
  const confirmCode = (id: string) =>
    request(platform, acceptWaitingAppointmentRequest, { id, user: '' }, 'session').code

  await signIn(page, platform, { kind: 'orthodontiste' })
  expect([
    requestCode(fetchPracticeProfileRequest, '71'),
    requestCode(listCommentsRequest, '71'),
    confirmCode('4'),
  ]).toEqual(['1002', '1002', '1132'])
  const values = { practiceId: '1', language: 'fr', name: 'Cabinet Atlas' }
  expect(request(platform, fetchAppointmentAccountRequest, values, 'session').code).toBe('1002')

  await signIn(page, platform, { kind: 'dentiste', permissions: staffWithAccess })
  const close = request(platform, switchFeatureOnOrOffRequest, { account: '71', value: false, feature: '1' }, 'session')
  expect([requestCode(fetchPracticeProfileRequest, '71'), close.code, confirmCode('4')]).toEqual([
    '1002',
    '1002',
    '1175',
  ])
  expect(world.appointments.accounts[0]?.acceptsAppointments).toBe(true)
  expect(request(platform, fetchPracticeProfileRequest, { account: '71', language: 'fr' }, 'guessed').code).toBe('1002')

  // Saved data may have another id for the practice. The platform uses it for each day's sample appointments.
  Object.assign(world.appointments, { day: '', bookings: [] })
  world.appointments.accounts[0]!.id = '1'
  expect(requestCode(listWaitingAppointmentsRequest, '1')).toBe('1174')
})

// ---- The day ----

/** Noon on a Tuesday. */
const noon = new Date('2025-03-04T12:10:00')

/** Opens the list of today's appointments at noon. */
const openToday = async (page: Page, platform: Platform) => {
  const { appointments } = platform.world
  for (const booking of appointments.bookings) booking.day = '2025-3-4'
  await page.clock.install({ time: noon })
  const session = { PAGE_TempValue: 'RENDEZVOUS<@@>71<@@>dateday' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  await open(page, 'HomeAplication_p5-appointmentlist')
  return content(page)
}

test('lists today’s free and booked appointments', async ({ page, platform }) => {
  platform.world.appointments.bookings[0]!.name = '<b>Yasmine</b>'
  const app = await openToday(page, platform)
  const slot = (time: string) => app.getByRole('listitem').filter({ hasText: time })
  await expect(slot('09:00')).toHaveText(/09:00\s*Contrôle annuel\s*<b>Yasmine<\/b>\s*0661203410\s*confirmed date/)
  await expect(slot('11:00')).toContainText('waiting')
  await expect(slot('10:00')).toHaveText('10:00 Free')
  // The day lists confirmed and waiting appointments together.
  const bookings = platform.world.appointments.bookings.filter(({ account }) => account === '71')
  const times = [...new Set(bookings.map(({ time }) => time))].sort()
  const names = times.map(time => bookings.find(booking => booking.time === time)!.name)
  await expect(app.locator('.slot_patient strong')).toHaveText(names)
  await expect(app.locator('.day_date')).toHaveText('2025-3-4')
})

for (const { reason, change, text } of [
  {
    reason: 'it is a day off',
    change: ({ world: { appointments } }: Platform) => {
      appointments.bookings = []
      appointments.accounts[0]!.information.hours[2] = { morning: undefined, afternoon: undefined }
    },
    text: 'Day off, no appointments',
  },
  {
    reason: 'the practice has no opening hours',
    change: ({ world: { appointments } }: Platform) => {
      appointments.accounts[0]!.information.hours = []
    },
    text: 'There are no working hours',
  },
  {
    reason: 'appointments are suspended',
    change: ({ world: { appointments } }: Platform) => {
      appointments.accounts[0]!.acceptsAppointments = false
    },
    text: /suspended appointments/,
  },
])
  test(`explains that a day has no appointments because ${reason}`, async ({ page, platform }) => {
    change(platform)
    const app = await openToday(page, platform)
    await expect(app.getByText(text)).toBeVisible()
    await expect(app.locator('.badge')).toHaveCount(0)
  })

// ---- Patients' requests and comments ----

test('lets a practice confirm and delete appointment requests', async ({ page, platform }) => {
  const { appointments } = platform.world
  appointments.bookings = []
  for (const name of ['Amine Sebti', 'Leïla Tazi']) terminalCommands.run(platform, 'appointment', name.split(' '))
  const [first, second] = appointments.bookings
  second!.day = '2031-1-16'
  const app = await openPart(page, platform, 'appointmentswaiting')
  const cards = (name = '') => app.locator('.card').filter({ hasText: name })
  await expect(cards(second?.name)).toContainText('January 16 - 09:30')
  const confirmDeletion = app.getByRole('button', { name: 'Confirm the deletion' })

  await cards(second?.name).getByRole('button', { name: 'delete' }).click()
  await page.clock.runFor(2900)
  await expect(confirmDeletion).toBeFocused()
  await page.clock.runFor(200)
  await expect(confirmDeletion).toBeHidden()

  respondToChanges(platform, '1132')
  await cards(first?.name).getByRole('button', { name: 'Confirm this appointment' }).click()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(cards()).toHaveCount(2)

  platform.state.trouble = undefined
  await cards(first?.name).getByRole('button', { name: 'Confirm this appointment' }).click()
  await expectDone(page)
  await expect(cards()).toHaveCount(1)
  expect(appointments.bookings.map(({ confirmed }) => confirmed)).toEqual([true, false])

  await cards(second?.name).getByRole('button', { name: 'delete' }).click()
  await confirmDeletion.click()
  await expectDone(page)
  await expect(app.getByText('There are no appointments awaiting approval')).toBeVisible()
  expect(appointments.bookings).toHaveLength(1)
})

test('confirms two appointment requests side by side, but each only once', async ({ page, platform }) => {
  const app = await openPart(page, platform, 'appointmentswaiting')
  const releaseRequests = await holdRequests(page)
  const buttons = app.getByRole('button', { name: 'Confirm this appointment' })
  for (const button of [buttons.first(), buttons.last()]) await button.click()
  // For three seconds, a button that confirms the deletion replaces the one that has just been tapped.
  await app.getByRole('button', { name: 'delete' }).last().click()
  await page.clock.runFor(3000)
  await buttons.last().click()
  releaseRequests()
  await expect(app.getByRole('img', { name: 'Done' })).toHaveCount(2)
  expect(countRequests(platform, 'LIST_appointmentswaiting_active')).toBe(2)
})

test('lets the user open another screen immediately after confirming an appointment request', async ({
  page,
  platform,
}) => {
  const app = await openPart(page, platform, 'appointmentswaiting')
  await app.getByRole('button', { name: 'Confirm this appointment' }).first().click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await app.getByRole('button', { name: 'Store' }).click()
  await page.clock.runFor(1000)
  await expectScreen(page, 'HomeAplication_p2')
})

test('approves and deletes patients’ comments, one at a time', async ({ page, platform }) => {
  const { appointments } = platform.world
  appointments.comments = []
  for (const text of ['Merci', '<b>Merci</b>']) terminalCommands.run(platform, 'comment', [text])
  const app = await openPart(page, platform, 'comments')
  const badge = app.locator('#countTotal_comments')
  await expect(badge).toHaveText('2')
  await expect(app.getByText('<b>Merci</b>')).toBeVisible()
  await app
    .getByRole('button', { name: 'Accept' })
    .evaluateAll((buttons: HTMLElement[]) => buttons.map(button => button.click()))
  await expectDone(page)
  await expect(badge).toHaveText('1')

  for (const remaining of [1, 0]) {
    await app.getByRole('button', { name: 'delete' }).first().click()
    await expectDone(page)
    await expect(app.getByRole('button', { name: 'delete' })).toHaveCount(remaining)
  }
  await expect(app.getByText('There are no appointments awaiting approval')).toBeVisible()
})

test('reloads the whole app when the appointment service can’t process a change', async ({ page, platform }) => {
  const app = await openPart(page, platform, 'comments')
  respondToChanges(platform, '1163')
  await page.evaluate(() => document.body.classList.add('before-reload'))
  await app.getByRole('button', { name: 'Accept' }).first().click()
  await expect(page.locator('body.before-reload')).toHaveCount(0)
  await expect(app.getByRole('button', { name: 'Accept' }).first()).toBeVisible()
  expect(countRequests(platform, 'LIST_comments_active')).toBe(5)
})

test('returns to the home screen when the appointment service refuses all requests', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en', permissions: staffWithAccess })
  await open(page, 'HomeAplication_plus')
  const ajx = encrypt(platform.release.passphrases.appointment, 'on<@>1132')
  platform.state.trouble = verb => (verb === 'RENDEZVOUS' ? { ajx, ajxER: 'vide' } : undefined)
  await content(page).getByRole('button', { name: 'Appointment' }).click()
  await expect.poll(() => countRequests(platform, 'RENDEZVOUS')).toBe(10)
  await expectScreen(page, 'HomeAplication_plus')
})

// ---- Settings and the public page ----

test('saves each change of the appointment settings immediately', async ({ page, platform }) => {
  const [account] = platform.world.appointments.accounts
  const app = await openPart(page, platform, 'settings')
  const profile = app.getByRole('switch', { name: 'Profile' })
  // Two switches are tapped at the same time. The second tap is ignored while the first change is being saved.
  await app.getByRole('switch').evaluateAll((switches: HTMLElement[]) => switches.map(control => control.click()))
  await expectDone(page)
  await expect(profile).not.toBeChecked()
  expect([account?.acceptsAppointments, account?.isProfilePublished]).toEqual([true, false])

  account!.minutes = '50'
  await page.reload()
  await expect(app.locator('.counter')).toHaveText(['4', '128', '946', '2315', '312'])
  const length = app.getByLabel('Appointment every')
  const selectedLength = length.locator('option:checked')
  await expect(selectedLength).toHaveText('50 minutes')
  await length.selectOption('20 minutes')
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  // The screen is about to reload, which would interrupt another change.
  await profile.click()
  await page.clock.runFor(1000)
  await expect(selectedLength).toHaveText('20 minutes')
  expect(account).toMatchObject({ isProfilePublished: false, minutes: '20' })

  // For the same reason, the length can't change while a slow server switches a feature.
  const releaseRequest = await holdRequests(page, { times: 1 })
  await profile.click()
  await length.selectOption('25 minutes')
  await expect(selectedLength).toHaveText('20 minutes')
  releaseRequest()
  await expectDone(page)
  await expect(profile).toBeChecked()
  expect(account).toMatchObject({ isProfilePublished: true, minutes: '20' })

  respondToChanges(platform, '1132')
  for (const change of [() => profile.click(), () => length.selectOption('30 minutes')]) {
    await change()
    await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
    await page.clock.runFor(500)
    await expect(app.getByRole('img', { name: 'Refused' })).toHaveCount(0)
  }
  await expect(selectedLength).toHaveText('20 minutes')
})

/** Saves the open section of the profile, which leads back to the list of sections. */
const saveSection = async (page: Page) => {
  await content(page).getByRole('button', { name: 'Save' }).click()
  await expectDone(page)
  await expect(content(page).getByRole('button', { name: 'Follow us on' })).toBeVisible()
}

test('saves a section of a practice’s profile without changing the other sections', async ({ page, platform }) => {
  const [account] = platform.world.appointments.accounts
  const profile = account!.information
  Object.assign(profile, { year: '', phone: '0522', care: ['Implants', 'Soins'], option: 'x' })
  profile.hours[0] = { morning: { from: '09:15', to: '12:00' }, afternoon: undefined }
  const profileBefore = structuredClone(profile)
  const app = await openPart(page, platform, 'information')
  const openSection = (name: string) => app.getByRole('button', { name }).click()

  await openSection('Presentation')
  await app.getByLabel('Presentation').fill('Say "hello" <_>')
  await app.getByRole('button', { name: 'Cancel' }).click()
  await openSection('Presentation')
  await saveSection(page)
  expect(profile).toEqual({ ...profileBefore, presentation: 'Say ’hello’ < _>' })

  await openSection('Contact information')
  await app.getByLabel('E-mail').fill('atlas@example')
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByLabel('E-mail')).toBeFocused()
  await expect(app.getByLabel('E-mail')).toHaveAccessibleDescription('Please enter your E-Mail')
  expect(profile.mail).toBe(profileBefore.mail)
  await app.getByLabel('E-mail').fill('')
  await app.getByLabel('the phone').fill('')
  await app.getByLabel('whatsapp').focus()
  await page.keyboard.press('Control+A')
  await page.keyboard.insertText('+212 (0) 6 12 34 56 78')
  await saveSection(page)
  expect(profile).toMatchObject({ mail: '', phone: '', whatsapp: '0612345678', address: profileBefore.address })

  await openSection('Spoken languages')
  await app.getByLabel('English').check()
  await app.getByLabel('Français').uncheck()
  await saveSection(page)
  expect(profile.languages).toEqual(['ar', 'en', 'amz'])

  await openSection('Follow us on')
  const networks = { twitter: 'Twitter', facebook: 'Facebook', instagram: 'Instagram', indeed: 'Indeed' }
  for (const network of Object.values(networks)) await app.getByLabel(network).fill(network)
  await saveSection(page)
  expect(profile).toMatchObject(networks)

  await openSection('Care and actions')
  await app.getByLabel('Care and actions 26').fill('a@b')
  await app.getByLabel('Care and actions 1', { exact: true }).fill('')
  await saveSection(page)
  expect(profile.care).toEqual(['Soins', 'a’b'])

  await openSection('Opening hours')
  const sunday = app.locator('.card').last()
  await expect(sunday).toContainText('Sunday')
  const [morning, afternoon] = ['Morning', 'Afternoon'].map(name => sunday.getByRole('group', { name }))
  await expect(morning!.getByLabel('From')).toHaveValue('09:15')
  const closed = afternoon!.getByLabel('no work')
  await closed.uncheck()
  await afternoon!.getByLabel('To').selectOption('17:00')
  // A half-day that is closed by mistake keeps its hours.
  await closed.check()
  await closed.uncheck()
  await saveSection(page)
  expect(profile.hours).toEqual([
    { morning: { from: '09:15', to: '12:00' }, afternoon: { from: '14:00', to: '17:00' } },
    ...profileBefore.hours.slice(1),
  ])
  expect(profile.option).toBe('x')
})

for (const { failure, code } of [
  { failure: 'is refused', code: '1132' },
  { failure: 'fails', code: '1163' },
])
  test(`keeps the text typed in a practice’s profile if the request to save ${failure}`, async ({ page, platform }) => {
    await signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } })
    await open(page, 'HomeAplication_p5-information')
    const app = content(page)
    await app.getByRole('button', { name: 'Presentation' }).click()
    await app.getByLabel('Presentation').fill('Bienvenue')
    respondToChanges(platform, code)
    await app.getByRole('button', { name: 'Save' }).click()
    await app.getByRole('button', { name: 'Presentation' }).click()
    await expect(app.getByLabel('Presentation')).toHaveValue('Bienvenue')
  })

test('opens the public page of a practice', async ({ page, platform }) => {
  platform.world.appointments.accounts[0]!.information.presentation = '<b>Bienvenue</b>'
  const app = await openPart(page, platform, 'websitelink')
  const opened = page.context().waitForEvent('page')
  await app.getByRole('button', { name: '/rendezvous/71' }).click()
  await page.clock.runFor(400)
  const site = await opened
  await expect(site.getByText('<b>Bienvenue</b>')).toBeVisible()
})

test('signs a web browser in after the phone has scanned its QR code', async ({ page, platform }) => {
  showToCamera(createBrowserLoginCode(platform.world, '127.0.0.1'))
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_p5')
  await content(page).getByRole('button', { name: 'Qr Login' }).click()
  await expect(content(page).getByText('Salma Benali')).toHaveCount(2)
  await expect(content(page).getByRole('heading', { name: 'Connected devices' })).toBeVisible()
})
