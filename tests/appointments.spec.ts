// A practice runs its day, and what patients see of it.
import type { Page } from '@playwright/test'
import { terminalCommands } from '../server/commands'
import type { Platform } from '../server/platform'
import {
  type accountAndLanguage,
  LIST_appointmentswaiting,
  LIST_appointmentswaiting_active,
  LIST_comments,
  LIST_information,
  LIST_settings_Edite,
  RENDEZVOUS,
} from '../src/core/wire/appointments'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import type { Verb } from '../src/core/wire/verb'
import { content, expect, expectScreen, open, signIn, suspendAppUntil, test } from './app'
import { fakeCameraOptions, showToCamera } from './camera'
import { request } from './request'

test.use(fakeCameraOptions)

/** Opens the appointments, or a part of them, on a clock that stands still until a test lets it run. */
const begin = async (page: Page, platform: Platform, part?: string, of: Parameters<typeof signIn>[2] = {}) => {
  await page.clock.install()
  await signIn(page, platform, {
    kind: 'dentiste',
    language: 'en',
    ...of,
    session: part ? { PAGE_TempValue: 'RENDEZVOUS<@@>71' } : {},
  })
  await open(page, part ? `HomeAplication_p5-${part}` : 'HomeAplication_p5')
  const app = content(page)
  await expect(app.getByRole('heading').first()).toBeVisible()
  await page.clock.pauseAt(Date.now() + 5000)
  return app
}

const done = async (page: Page) => {
  await expect(content(page).getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(1000)
}

/** Answers the changes of a screen with a code of the test's own. */
const answerChanges = ({ state, release }: Platform, code: string) => {
  const ajx = encrypted_replace_b64(release.passphrases.appointment, `on<@>${code}`)
  state.trouble = verb => (/_(active|dell|Edite2?)$/.test(verb) ? { ajx, ajxER: 'vide', infodata: 'vide' } : undefined)
}

const staffOf = (appointments: 'y' | 'n') => `y@y@y@y@y@y@y@${appointments}@y`

test('each person finds the parts that are theirs, with what waits there', async ({ page, platform }) => {
  const { appointments } = platform.world
  appointments.comments = []
  const app = await begin(page, platform)
  const tiles = app.locator('.tile')
  await expect(tiles).toHaveCount(8)
  await expect(tiles.filter({ hasText: 'waiting' }).locator('.badge')).toHaveText(
    String(appointments.bookings.filter(({ confirmed }) => !confirmed).length),
  )
  await expect(tiles.filter({ hasText: 'Comments' }).locator('.badge')).toHaveCount(0)

  await signIn(page, platform, { kind: 'dentiste', language: 'en', permissions: staffOf('y') })
  await open(page, 'HomeAplication_p5')
  await expect(tiles).toHaveText([/Appointment list/, /waiting/, /Connected devices/, /Qr Login/])

  platform.log.length = 0
  await signIn(page, platform, { kind: 'dentiste', language: 'en', permissions: staffOf('n') })
  await open(page, 'HomeAplication_p5')
  await expect(app.getByText('You do not have all the permissions.')).toBeVisible()
  expect(platform.log).not.toContain('RENDEZVOUS')
})

test('a practice that was unlinked overnight links itself anew, and its choice stays as it is', async ({
  page,
  platform,
}) => {
  const app = await begin(page, platform)
  await expect(app.locator('.tile')).toHaveCount(8)
  platform.world.appointments.accounts = []
  await suspendAppUntil(page, '2031-01-15T08:00:00')
  await expect(app.getByRole('button', { name: 'Create and connect' })).toBeVisible()
  const asked = () => platform.log.filter(verb => verb === 'RENDEZVOUS').length
  const before = asked()
  await suspendAppUntil(page, '2031-01-16T08:00:00')
  await page.clock.runFor(1000)
  expect(asked()).toBe(before)
})

for (const { how, choose, linked } of [
  { how: 'one that it knows', choose: /Rabat/, linked: { id: '73', city: '2' } },
  { how: 'a new one', choose: 'Create and connect', linked: { id: '1001', city: '1' } },
])
  test(`a practice links itself to its account there: ${how}`, async ({ page, platform }) => {
    const { accounts } = platform.world.appointments
    const app = await begin(page, platform, undefined, { kind: 'chirurgien_dentiste' })
    const create = app.getByRole('button', { name: 'Create and connect' })
    await expect(app.getByText('Press to select')).toHaveCount(2)
    await expect(app.getByText('can’t be changed later')).toBeVisible()
    await expect(create).toBeHidden()
    await page.clock.runFor(10_000)
    await expect(create).toBeVisible()

    await app.getByRole('button', { name: choose }).click()
    await expect(app.getByText('Done')).toBeVisible()
    await page.clock.runFor(2000)
    const kind = 'chirurgien_dentiste'
    const added = accounts.filter(({ owner }) => owner === '2')
    expect(added).toMatchObject([{ ...linked, name: 'Clinique du Parc', kind }])
    // The service knows the practice by another id than the app.
    await app.getByRole('button', { name: 'Appointment list' }).click()
    await page.clock.runFor(400)
    await expect(app.getByText('There are no working hours')).toBeVisible()
  })

test('nobody is asked to choose an account where none stands', async ({ page, platform }) => {
  platform.world.appointments.accounts = []
  const kind = 'chirurgien_dentiste'
  const app = await begin(page, platform, undefined, { kind })
  await expect(app.getByRole('button', { name: 'Create and connect' })).toBeVisible()
  await expect(app.getByText('You must choose')).toHaveCount(0)
  await signIn(page, platform, { kind, language: 'en', permissions: staffOf('y') })
  await open(page, 'HomeAplication_p5')
  await expect(app.getByText('You do not currently have an account')).toBeVisible()
  await expect(app.getByText('You must choose')).toHaveCount(0)
})

test('the service answers a practice about itself alone, and staff not about what is the administrator’s', async ({
  page,
  platform,
}) => {
  const { world } = platform
  const code = (verb: Verb<typeof accountAndLanguage>, account: string) =>
    request(platform, verb, { account, language: 'fr' }, 'session').code
  const confirm = (id: string) => request(platform, LIST_appointmentswaiting_active, { id, user: '' }, 'session').code

  await signIn(page, platform, { kind: 'orthodontiste' })
  expect([code(LIST_information, '71'), code(LIST_comments, '71'), confirm('4')]).toEqual(['1002', '1002', '1132'])
  const values = { account: '1', language: 'fr', name: 'Cabinet Atlas' }
  expect(request(platform, RENDEZVOUS, values, 'session').code).toBe('1002')

  await signIn(page, platform, { kind: 'dentiste', permissions: staffOf('y') })
  const close = request(platform, LIST_settings_Edite, { account: '71', value: false, feature: '1' }, 'session')
  expect([code(LIST_information, '71'), close.code, confirm('4')]).toEqual(['1002', '1002', '1175'])
  expect(world.appointments.accounts[0]?.appointments).toBe(true)
  expect(request(platform, LIST_information, { account: '71', language: 'fr' }, 'guessed').code).toBe('1002')

  // A kept world may know the practice by another id, and its patients come every day anew.
  Object.assign(world.appointments, { day: '', bookings: [] })
  world.appointments.accounts[0]!.id = '1'
  expect(code(LIST_appointmentswaiting, '1')).toBe('1174')
})

// ---- The day ----

/** A Tuesday. */
const noon = new Date('2025-03-04T12:10:00')

const openDay = async (page: Page, platform: Platform) => {
  const { appointments } = platform.world
  for (const booking of appointments.bookings) booking.day = '2025-3-4'
  await page.clock.install({ time: noon })
  const session = { PAGE_TempValue: 'RENDEZVOUS<@@>71<@@>dateday' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  await open(page, 'HomeAplication_p5-appointmentlist')
  return content(page)
}

test('the day shows who comes when, with the present hour in sight', async ({ page, platform }) => {
  platform.world.appointments.bookings[0]!.name = '<b>Yasmine</b>'
  const app = await openDay(page, platform)
  const slot = (time: string) => app.getByRole('listitem').filter({ hasText: time })
  await expect(slot('09:00')).toHaveText(/09:00\s*Contrôle annuel\s*<b>Yasmine<\/b>\s*0661203410\s*confirmed date/)
  await expect(slot('11:00')).toContainText('waiting')
  await expect(slot('10:00')).toHaveText('10:00 Free')
  // Confirmed and waiting ones stand in two lists, and in one day.
  const bookings = platform.world.appointments.bookings.filter(({ account }) => account === '71')
  const times = [...new Set(bookings.map(({ time }) => time))].sort()
  const names = times.map(time => bookings.find(one => one.time === time)!.name)
  await expect(app.locator('.slot_patient strong')).toHaveText(names)
  await expect(app.locator('.day_date')).toHaveText('Tuesday 2025-3-4')
  await expect(app.getByText('12:10')).toBeInViewport()
  await expect(slot('14:00')).toBeInViewport()

  // Somebody books while the reception looks on.
  bookings[0]!.time = '10:00'
  await page.clock.runFor('03:10')
  await expect(slot('10:00')).toContainText(bookings[0]!.name)
  // Whoever comes back to the app doesn't wait for that, though their network wakes a little later.
  bookings[0]!.time = '09:30'
  let late = 5
  platform.state.trouble = verb => (verb === 'LIST_appointmentlist' && late-- > 0 ? 503 : undefined)
  await app.locator('body').dispatchEvent('visibilitychange')
  await expect(slot('09:30')).toContainText(bookings[0]!.name)

  // However short the appointments are.
  platform.world.appointments.accounts[0]!.minutes = '10'
  await page.clock.fastForward('02:06:50')
  await page.reload()
  const now = app.locator('[aria-current=time]')
  await expect(now).toHaveText('14:20')
  await expect(now).toBeInViewport()

  // The last patient may still be there when no other comes.
  await page.clock.fastForward('03:35:00')
  await page.reload()
  await expect(now).toHaveText('17:55')
  await expect(now).toBeInViewport()

  await page.clock.fastForward('15:00:00')
  await expect(app.getByText('2025-3-5')).toBeVisible()
  await expect(slot('09:00')).toHaveText('09:00 Free')
})

for (const { who, trouble, restarts } of [
  { who: 'whoever leaves the day open' },
  { who: 'also somebody whose network wakes up late', trouble: 503 },
  { who: 'also somebody whose phone opens it anew', restarts: true },
])
  test(`${who} finds the next one in the morning, at its present hour`, async ({ page, platform }) => {
    const { accounts, bookings } = platform.world.appointments
    accounts[0]!.minutes = '10'
    const app = await openDay(page, platform)
    bookings.push({ ...bookings[0]!, id: '99', day: '2025-3-5', time: '10:10', name: 'Zineb Ouazzani' })
    await expect(async () => {
      await app.locator('html').evaluate(day => day.scrollTo(0, day.scrollHeight))
      await expect(app.getByText('17:50')).toBeInViewport({ timeout: 100 })
    }).toPass()

    platform.state.trouble = () => trouble
    if (restarts) {
      await page.clock.setSystemTime(new Date('2025-03-05T08:05:00'))
      await page.reload()
    } else await suspendAppUntil(page, '2025-03-05T08:05:00')
    if (trouble) {
      await page.clock.runFor('01:00')
      await expect(app.locator('.slot_patient')).toHaveCount(0)
      platform.state.trouble = undefined
      await page.clock.runFor('01:00')
    }
    await expect(app.locator('.day_date')).toHaveText('Wednesday 2025-3-5')
    await expect(app.locator('.slot_patient strong')).toHaveText(['Zineb Ouazzani'])
    const now = app.locator('[aria-current=time]')
    await expect(now).toHaveText(/08:0\d/)
    await expect(now).toBeInViewport()
  })

for (const { what, change, shown, leads: [way, there] = [] } of [
  {
    what: 'a day off',
    change: ({ world: { appointments } }: Platform) => {
      appointments.bookings = []
      appointments.accounts[0]!.information.hours[2] = { morning: undefined, afternoon: undefined }
    },
    shown: 'Day off, no appointments',
  },
  {
    what: 'no hours at all',
    change: ({ world: { appointments } }: Platform) => {
      appointments.accounts[0]!.information.hours = []
    },
    shown: 'There are no working hours',
    leads: ['Opening hours', 'Sunday'],
  },
  {
    what: 'no appointments for now',
    change: ({ world: { appointments } }: Platform) => {
      appointments.accounts[0]!.appointments = false
    },
    shown: /suspended appointments/,
    leads: ['Settings', 'Appointment every'],
  },
])
  test(`${what}: the day says so`, async ({ page, platform }) => {
    change(platform)
    const app = await openDay(page, platform)
    await expect(app.getByText(shown)).toBeVisible()
    await expect(app.locator('.badge')).toHaveCount(0)
    if (!way || !there) return
    await app.getByRole('button', { name: way }).click()
    await expect(app.getByText(there)).toBeVisible()
  })

// ---- What patients ask and say ----

test('a request is confirmed, another deleted after a second thought', async ({ page, platform }) => {
  const { appointments } = platform.world
  appointments.bookings = []
  for (const name of ['Amine Sebti', 'Leïla Tazi']) terminalCommands.run(platform, 'appointment', name.split(' '))
  const [first, second] = appointments.bookings
  second!.day = '2031-1-16'
  const app = await begin(page, platform, 'appointmentswaiting')
  const card = (name = '') => app.locator('.card').filter({ hasText: name })
  await expect(card(second?.name)).toContainText('January 16 - 09:30')
  const sure = app.getByRole('button', { name: 'Confirm the deletion' })

  await card(second?.name).getByRole('button', { name: 'delete' }).click()
  await sure.focus()
  await page.clock.runFor(3000)
  await expect(sure).toBeHidden()
  await page.keyboard.press('Enter')

  answerChanges(platform, '1132')
  await card(first?.name).getByRole('button', { name: 'Confirm this appointment' }).click()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  await page.clock.runFor(500)
  // What was refused looks like what was done, once it is gone.
  await expect(app.getByText('This wasn’t done.')).toBeVisible()
  await app.getByRole('button', { name: 'Close' }).click()
  await expect(card()).toHaveCount(2)

  platform.state.trouble = undefined
  await card(first?.name).getByRole('button', { name: 'Confirm this appointment' }).click()
  await done(page)
  await expect(card()).toHaveCount(1)
  expect(appointments.bookings.map(({ confirmed }) => confirmed)).toEqual([true, false])

  await card(second?.name).getByRole('button', { name: 'delete' }).click()
  await sure.click()
  await done(page)
  await expect(app.getByText('There are no appointments awaiting approval')).toBeVisible()
  expect(appointments.bookings).toHaveLength(1)
})

test('whoever confirms a request and goes on at once isn’t held back', async ({ page, platform }) => {
  const app = await begin(page, platform, 'appointmentswaiting')
  await app.getByRole('button', { name: 'Confirm this appointment' }).first().click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await app.getByRole('button', { name: 'Store' }).click()
  await page.clock.runFor(1000)
  await expectScreen(page, 'HomeAplication_p2')
})

test('nobody confirms a request that has taken the place of theirs', async ({ page, platform }) => {
  const { appointments } = platform.world
  appointments.bookings = []
  for (const name of ['Amine', 'Leïla', 'Omar']) terminalCommands.run(platform, 'appointment', [name])
  const app = await begin(page, platform, 'appointmentswaiting')
  await app.getByRole('button', { name: 'Confirm this appointment : Leïla' }).focus()
  // A colleague is quicker with the first.
  appointments.bookings[0]!.confirmed = true
  await suspendAppUntil(page, '2031-01-15T08:00:00')
  await expect(app.locator('.card')).toHaveCount(2)
  // What has moved takes no tap for a moment.
  await expect.poll(() => app.locator('body').evaluate(() => document.getAnimations().length)).toBe(0)
  await page.keyboard.press('Enter')
  await page.clock.runFor(1000)
  expect(appointments.bookings.map(({ confirmed }) => confirmed)).toEqual([true, false, false])
})

test('a list that comes while a request is being confirmed leaves its button there', async ({ page, platform }) => {
  const { appointments } = platform.world
  appointments.bookings = []
  terminalCommands.run(platform, 'appointment', ['Amine'])
  const app = await begin(page, platform, 'appointmentswaiting')
  const waiting: (() => Promise<void>)[] = []
  await page.route('**/Apps.php*', async route => {
    if (!route.request().frame().url().endsWith('appointmentswaiting')) return route.continue()
    const response = await route.fetch()
    waiting.push(() => route.fulfill({ response }))
  })
  // A colleague was quicker.
  appointments.bookings[0]!.confirmed = true
  await suspendAppUntil(page, '2031-01-15T08:00:00')
  await app.getByRole('button', { name: 'Confirm this appointment' }).click()
  await expect.poll(() => waiting.length).toBe(2)
  for (const arrive of waiting) await arrive()
  await done(page)
})

test('comments are approved and deleted, one at a time', async ({ page, platform }) => {
  const { appointments } = platform.world
  appointments.comments = []
  for (const text of ['Merci', '<b>Merci</b>']) terminalCommands.run(platform, 'comment', [text])
  const app = await begin(page, platform, 'comments')
  const badge = app.locator('#countTotal_comments')
  await expect(badge).toHaveText('2')
  await expect(app.getByText('<b>Merci</b>')).toBeVisible()
  platform.log.length = 0
  await app.getByRole('button', { name: 'Accept' }).first().click()
  const other = app.getByRole('button', { name: 'Accept' }).last()
  await expect(other).toHaveCSS('opacity', '0.5')
  await other.press('Enter')
  await done(page)
  await expect(badge).toHaveText('1')
  expect(platform.log.filter(verb => verb === 'LIST_comments_active')).toHaveLength(1)

  for (const left of [1, 0]) {
    await app.getByRole('button', { name: 'delete' }).first().click()
    await done(page)
    await expect(app.getByRole('button', { name: 'delete' })).toHaveCount(left)
  }
  await expect(app.getByText('There are no results to display')).toBeVisible()
})

test('a change that the service doesn’t understand starts the screen again in the shell', async ({
  page,
  platform,
}) => {
  const app = await begin(page, platform, 'comments')
  answerChanges(platform, '1163')
  await page.evaluate(() => document.body.classList.add('same'))
  await app.getByRole('button', { name: 'Accept' }).first().click()
  await expect(page.locator('body.same')).toHaveCount(0)
  await expect(app.getByRole('button', { name: 'Accept' }).first()).toBeVisible()
  expect(platform.log.filter(verb => verb === 'LIST_comments_active')).toHaveLength(5)
})

test('whom the service does not answer comes to the home, not back to it for ever', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en', permissions: staffOf('y') })
  await open(page, 'HomeAplication_plus')
  const ajx = encrypted_replace_b64(platform.release.passphrases.appointment, 'on<@>1132')
  platform.state.trouble = verb => (verb === 'RENDEZVOUS' ? { ajx, ajxER: 'vide' } : undefined)
  await content(page).getByRole('button', { name: 'Appointment' }).click()
  await expect.poll(() => platform.log.filter(verb => verb === 'RENDEZVOUS').length).toBe(10)
  await expect(content(page).getByText('Salma Benali')).toBeVisible()
})

// ---- Settings and the public page ----

test('settings are saved as they are changed', async ({ page, platform }) => {
  const [account] = platform.world.appointments.accounts
  const app = await begin(page, platform, 'settings')
  const profile = app.getByRole('switch', { name: 'Profile' })
  // Two taps at once: the second finds the first under way.
  await app.getByRole('switch').evaluateAll((all: HTMLElement[]) => all.map(one => one.click()))
  await done(page)
  await expect(profile).not.toBeChecked()
  expect([account?.appointments, account?.profile]).toEqual([true, false])

  account!.minutes = '50'
  await page.reload()
  await expect(app.locator('.counter')).toHaveText(['4', '128', '946', '2315', '312'])
  const length = app.getByLabel('Appointment every')
  await expect(length).toHaveValue('50')
  await length.selectOption('20 minutes')
  await done(page)
  await expect(length).toHaveValue('20')
  expect(account?.minutes).toBe('20')

  answerChanges(platform, '1132')
  for (const change of [() => profile.click(), () => length.selectOption('30 minutes')]) {
    await change()
    await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
    await page.clock.runFor(500)
    await app.getByRole('dialog', { name: 'This wasn’t done' }).getByRole('button').click()
  }
  await expect(length).toHaveValue('20')
})

const save = async (page: Page) => {
  await content(page).getByRole('button', { name: 'Save' }).click()
  await done(page)
  await expect(content(page).getByRole('button', { name: 'Follow us on' })).toBeVisible()
}

test('what one section of the profile saves leaves everything else as it was', async ({ page, platform }) => {
  const [account] = platform.world.appointments.accounts
  const profile = account!.information
  Object.assign(profile, { year: '', phone: '0522', care: ['Implants', 'Soins'], option: 'x' })
  profile.hours[0] = { morning: { from: '09:15', to: '12:00' }, afternoon: undefined }
  const before = structuredClone(profile)
  const app = await begin(page, platform, 'information')
  const section = (name: string) => app.getByRole('button', { name }).click()

  await section('Presentation')
  await app.getByLabel('Presentation').fill('Say "hello" <_>')
  await save(page)
  expect(profile).toEqual({ ...before, presentation: 'Say ’hello’ < _>' })

  await section('Contact information')
  for (const mail of ['atlas', 'cabinet atlas@example.com']) {
    await app.getByLabel('E-mail').fill(mail)
    await app.getByRole('button', { name: 'Save' }).click()
    await expect(app.getByText('Check this e-mail address.')).toBeVisible()
  }
  expect(profile.mail).toBe(before.mail)
  await app.getByLabel('E-mail').fill('')
  await app.getByLabel('the phone').fill('')
  await app.getByLabel('whatsapp').focus()
  await page.keyboard.press('Control+A')
  await page.keyboard.insertText('+212 (0) 6 12 34 56 78')
  await save(page)
  expect(profile).toMatchObject({ mail: '', phone: '', whatsapp: '0612345678', address: before.address })

  await section('Spoken languages')
  await app.getByLabel('English').check()
  await app.getByLabel('Français').uncheck()
  await save(page)
  expect(profile.languages).toEqual(['ar', 'en', 'amz'])

  await section('Follow us on')
  const networks = { twitter: 'Twitter', facebook: 'Facebook', instagram: 'Instagram', indeed: 'Indeed' }
  for (const network of Object.values(networks)) await app.getByLabel(network).fill(network)
  await save(page)
  expect(profile).toMatchObject(networks)

  await section('Care and actions')
  await app.getByLabel('Care and actions 26').fill('a@b')
  await app.getByLabel('Care and actions 1', { exact: true }).fill('')
  await save(page)
  expect(profile.care).toEqual(['Soins', 'a’b'])

  await section('Opening hours')
  const sunday = app.locator('.card').last()
  await expect(sunday).toContainText('Sunday')
  await expect(sunday.getByRole('group', { name: 'Morning' }).getByLabel('From')).toHaveValue('09:15')
  await sunday.getByRole('group', { name: 'Afternoon' }).getByLabel('no work').uncheck()
  await sunday.getByRole('group', { name: 'Afternoon' }).getByLabel('To').selectOption('17:00')
  await save(page)
  expect(profile.hours).toEqual([
    { morning: { from: '09:15', to: '12:00' }, afternoon: { from: '14:00', to: '17:00' } },
    ...before.hours.slice(1),
  ])
  expect([profile.option, profile.year]).toEqual(['x', ''])
})

for (const { what, code } of [
  { what: 'refused', code: '1132' },
  { what: 'in vain', code: '1163' },
])
  test(`a section whose save was ${what} is open again, with what was typed`, async ({ page, platform }) => {
    await signIn(page, platform, {
      kind: 'dentiste',
      language: 'en',
      session: { PAGE_TempValue: 'RENDEZVOUS<@@>71<@@>dateday' },
    })
    platform.world.appointments.accounts[0]!.information.hours = []
    await open(page, 'HomeAplication_p5-appointmentlist')
    const app = content(page)
    await app.getByRole('button', { name: 'Opening hours' }).click()
    const monday = app.locator('.card').first().getByRole('group', { name: 'Morning' })
    await monday.getByLabel('From').selectOption('10:00')
    await page.keyboard.press('Escape')
    await app.getByRole('button', { name: 'Opening hours' }).click()
    await expect(monday.getByLabel('From')).toHaveValue('10:00')
    const unsaved = app.getByText('What you typed here isn’t saved yet.')
    await expect(unsaved).toBeVisible()
    await app.getByRole('button', { name: 'Cancel' }).click()

    await app.getByRole('button', { name: 'Presentation' }).click()
    await expect(unsaved).toHaveCount(0)
    await app.getByLabel('Presentation').fill('Bienvenue')
    answerChanges(platform, code)
    await app.getByRole('button', { name: 'Save' }).click()
    await expect(app.getByText('What you typed is still here')).toBeVisible()
    await expect(app.getByLabel('Presentation')).toHaveValue('Bienvenue')
    if (code !== '1132') return

    await app.getByRole('button', { name: 'Cancel' }).click()
    await app.getByRole('button', { name: 'Spoken languages' }).click()
    await expect(app.getByLabel('English')).toBeVisible()
    await expect(app.getByText('What you typed is still here')).toHaveCount(0)
  })

test('the public page opens outside the app, and shows what patients typed as text', async ({ page, platform }) => {
  const { accounts, comments } = platform.world.appointments
  accounts[0]!.information.presentation = '<b>Bienvenue</b>'
  comments[0]!.words = 'Pas encore lu'
  const app = await begin(page, platform, 'websitelink')
  const opened = page.context().waitForEvent('page')
  await app.getByRole('button', { name: '/rendezvous/71' }).click()
  await page.clock.runFor(400)
  const site = await opened
  await expect(site.getByText('<b>Bienvenue</b>')).toBeVisible()
  await expect(site.getByText('Pas encore lu')).toBeHidden()
  accounts[0]!.profile = false
  await site.reload()
  await expect(site.getByText('Bienvenue')).toBeHidden()
})

test('a browser is let in by the code that it shows, and then stands among the others', async ({ page, platform }) => {
  const browser = await page.context().newPage()
  await browser.goto('/rendezvous/login')
  showToCamera(new URL(browser.url()).searchParams.get('code') ?? '')
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_p5')
  await content(page).getByRole('button', { name: 'Qr Login' }).click()
  await expect(content(page).getByText('Salma Benali')).toHaveCount(2)
  await expect(content(page).getByRole('heading', { name: 'Connected devices' })).toBeVisible()
  await expect(browser.getByText(/connecté|logged in/)).toBeVisible()
})

test('whoever comes back from allowing the camera goes on scanning', async ({ page, platform }) => {
  showToCamera('')
  await page.clock.install()
  await page.addInitScript(() => {
    if (!sessionStorage.allowed) navigator.mediaDevices.getUserMedia = () => Promise.reject(new Error('refused'))
  })
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } })
  await open(page, 'HomeAplication_p5-qrlogin')
  await expect(page.getByRole('alert')).toContainText('Allow the app to use it, then come back here.')
  await page.evaluate(() => {
    sessionStorage.allowed = 'y'
  })
  await suspendAppUntil(page, '2031-01-15T08:00:00')
  await expect(page.locator('video')).toBeVisible()
  await expect(page.getByRole('alert')).toBeHidden()
})
