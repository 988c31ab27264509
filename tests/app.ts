// Fixtures and helpers for browser tests. Each test plays the built app against a fresh copy of the local platform:
//
//   test('opens an ad from the list', async ({ page, platform }) => {
//     // Change the platform's sample data, then sign in. Without a user: `seedStorage(page, installedStorage())`.
//     platform.world.ads.all[0]!.title = 'Dental chair'
//     await signIn(page, platform, { kind: 'dentiste', language: 'en' })
//     // Use the app as a person would. `content` is the frame in which the shell displays its screens.
//     await open(page, 'HomeAplication_p4')
//     await content(page).getByRole('button', { name: 'Dental chair' }).click()
//     // Check what the user sees.
//     await expectScreen(page, 'HomeAplication_p4-DerirIriverivArticle_afiche')
//   })
//
// - To test delays, call `page.clock.install()` before the first page opens, then `page.clock.runFor(5000)`.
// - `platform.log` lists the verbs of all requests, and `platform.messages` the codes sent by SMS or e-mail.
// - To make requests fail, set `platform.state.trouble = verb => 503`. With 'lost' in place of 503, the platform does what
//   the request says, but the response is lost.
import { test as base, expect, type Frame, type FrameLocator, type Page } from '@playwright/test'
import { preview } from 'vite'
import { fullName, guestId, type User } from '../server/people'
import type { Platform } from '../server/platform'
import { createLocalPlatform } from '../server/plugin'
import { hasAnyRight } from '../server/requesters'
import { sampleWorld } from '../server/world'
import { type contactDetailsKey, keyNameInStorage } from '../src/core/storage/keys'
import type { persistentKeys } from '../src/core/storage/persistentKeys'
import type { sessionKeys } from '../src/core/storage/sessionKeys'
import { signInRequest } from '../src/core/wire/accounts'
import { fetchHomeConfigurationRequest } from '../src/core/wire/configuration'
import { encrypt } from '../src/core/wire/envelope'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import type { ScreenName } from '../src/core/wire/screenNames'
import { request } from './request'

export { expect }

/** The address and the settings of the app that this worker serves. */
let address = ''
let release: ReleaseSettings

/** What the platform would print in the terminal, such as why it refused a request. */
const platformOutput = new Set<string>()

/**
 * Removes what Chrome 95, Firefox 105 or Safari 16.4 lack, so that a test fails if the app needs it. Features that the app
 * can do without stay, such as `requestIdleCallback`, and so does `URL.parse`, which Playwright needs.
 */
const removeNewFeatures = () => {
  const ariaProperties = Object.keys(Element.prototype).filter(name => /^(aria|role$)/.test(name))
  const missing: [owner: object, ...names: string[]][] = [
    [window, 'structuredClone', 'navigation', 'scheduler', 'CompressionStream', 'DecompressionStream', 'Iterator'],
    [Element.prototype, ...ariaProperties],
    [HTMLElement.prototype, 'inert', 'popover', 'showPopover', 'hidePopover', 'togglePopover'],
    [HTMLInputElement.prototype, 'showPicker'],
    [HTMLSelectElement.prototype, 'showPicker'],
    [HTMLDialogElement.prototype, 'requestClose'],
    [CanvasRenderingContext2D.prototype, 'roundRect', 'reset', 'letterSpacing'],
    [AbortSignal, 'any', 'timeout'],
    [AbortSignal.prototype, 'reason', 'throwIfAborted'],
    [Blob.prototype, 'bytes'],
    [Response.prototype, 'bytes'],
    [Response, 'json'],
    [URL, 'canParse'],
    [Array, 'fromAsync'],
    [Array.prototype, 'findLast', 'findLastIndex', 'toReversed', 'toSorted', 'toSpliced', 'with'],
    [Object, 'groupBy'],
    [Map, 'groupBy'],
    [Set.prototype, 'difference', 'intersection', 'union', 'isSubsetOf'],
    [Promise, 'try', 'withResolvers'],
    [Intl, 'Segmenter', 'supportedValuesOf'],
  ]
  for (const [owner, ...names] of missing) for (const name of names) Reflect.deleteProperty(owner, name)
}

/** Throws an error when a screen displays the text of a missing value or of an object, however briefly. */
const reportBrokenText = () => {
  // The browser's own error page contains such words.
  if (window.location.protocol === 'chrome-error:') return
  const observer = new MutationObserver(() => {
    const text = document.body?.textContent ?? ''
    const position = text.search(/false|undefined|NaN|\[object/)
    if (position < 0) return
    observer.disconnect()
    const excerpt = text.slice(Math.max(0, position - 80), position + 20).trim()
    reportError(new Error(`The screen displays a value that is no text: “${excerpt}”`))
  })
  observer.observe(document, { subtree: true, childList: true, characterData: true })
}

/** Gives a test its page, and fails the test if a screen throws an error. */
const provideCheckedPage = async (page: Page, use: (page: Page) => Promise<void>) => {
  const errors: Error[] = []
  page.on('pageerror', error => errors.push(error))
  // Also for further windows that the test opens.
  await page.context().addInitScript(removeNewFeatures)
  await page.addInitScript(reportBrokenText)
  await use(page)
  // Requests that are still open when the test ends are no errors.
  if (!page.isClosed()) await page.unrouteAll({ behavior: 'ignoreErrors' })
  expect(errors, 'uncaught errors').toEqual([])
}

export const test = base.extend<{ platform: Platform; otherPhone: Page }, { server: Platform }>({
  server: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright requires an object pattern, even without dependencies
    async ({}, use) => {
      const { plugin, platform } = createLocalPlatform(undefined, text => platformOutput.add(text))
      const server = await preview({
        configFile: false,
        appType: 'mpa',
        plugins: [plugin],
        build: { outDir: process.env.DIST },
        preview: { port: 0 },
      })
      address = server.resolvedUrls?.local[0] ?? ''
      release = platform.release
      await use(platform)
      await server.close()
    },
    { scope: 'worker' },
  ],
  baseURL: async ({ server: _ }, use) => use(address),
  platform: [
    async ({ server }, use, info) => {
      server.reset(sampleWorld())
      platformOutput.clear()
      await use(server)
      if (info.errors.length === 0 || platformOutput.size === 0) return
      await info.attach('output of the platform', { body: [...platformOutput].join('\n') })
    },
    { auto: true },
  ],
  page: async ({ page }, use) => provideCheckedPage(page, use),
  /** The phone of a second user. */
  otherPhone: async ({ browser, baseURL }, use) => {
    const phone = await browser.newPage({ baseURL })
    await provideCheckedPage(phone, use)
    await phone.close()
  },
})

/** Opens a screen by its name. Some screens open the shell, which then displays them in its frame: see `content`. */
export const open = (page: Page | Frame, screen: string) => page.goto(`/?${screen}`)

/** Returns the frame in which the shell displays the current screen. */
export const content = (page: Page) => page.frameLocator('#idHomeframe')

/** Pulls a screen down with one finger, which refreshes its list. */
export const pullDown = (app: Frame | FrameLocator) =>
  app.locator('body').evaluate(target => {
    window.scrollTo(0, 0)
    const [start, end] = [100, 300].map(clientY => new Touch({ identifier: 1, target, clientX: 100, clientY }))
    const send = (type: string, ...touches: Touch[]) =>
      target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true }))
    send('touchstart', start!)
    send('touchmove', end!)
    send('touchend')
  })

/** Returns the names of the screens that the user sees: one in the whole window, or the shell with those in its frames. */
const visibleScreens = (page: Page) => {
  const nameIfVisible = () => {
    const isVisible = document.getElementById('AllPage')?.checkVisibility()
    return isVisible ? window.location.search.slice(1) : 'loading'
  }
  // A frame can't be evaluated while it opens another screen.
  return Promise.all(page.frames().map(frame => frame.evaluate(nameIfVisible).catch(() => 'loading')))
}

/** Waits until the user sees the screen. Its URL isn't enough: that changes before anything can be tapped. */
export const expectScreen = (page: Page, screen: ScreenName) =>
  expect.poll(() => visibleScreens(page)).toContain(screen)

/**
 * Disconnects the phone from the network. Most screens then open the no-connection screen: to stay on the current one,
 * only set `navigator.onLine` to false. The app's own files still load, because they are installed on the phone.
 */
export const loseNetwork = async (page: Page) => {
  await page.addInitScript(() => {
    if (sessionStorage.getItem('offline')) Object.defineProperty(navigator, 'onLine', { value: false })
  })
  await page.evaluate(() => {
    sessionStorage.setItem('offline', 'y')
    window.dispatchEvent(new Event('offline'))
  })
}

/** Connects the phone again after `loseNetwork`. */
export const findNetwork = (page: Page) =>
  page.evaluate(() => {
    sessionStorage.removeItem('offline')
    window.dispatchEvent(new Event('online'))
  })

/** Closes the app by opening a picture. Retries, because the app may be opening another screen at that moment. */
export const closeApp = (page: Page | Frame) => expect(() => page.goto('/img/icon.svg')).toPass()

/** Closes the app and starts it again, which clears the session storage. */
export const restart = async (page: Page) => {
  await closeApp(page)
  await page.evaluate(() => sessionStorage.clear())
  await page.goto('/')
}

/** Accepts the privacy policy and the general terms. */
export const consent = async (page: Page) => {
  await page.getByRole('checkbox', { name: 'Privacy Policy' }).check()
  await page.getByRole('checkbox', { name: 'General Terms' }).check()
}

/** Types a new PIN, then repeats it. */
export const choosePin = async (page: Page, pin: string) => {
  await page.getByLabel('password').pressSequentially(pin)
  await page.getByLabel('Retype Password').pressSequentially(pin)
}

// ---- The app's storage ----

/** Unlike `T[keyof T]`, this includes keys that not all types in a union have. */
type ValueOf<T> = T extends unknown ? T[keyof T] : never
type StoredName<Declaration> = Declaration extends readonly [infer Name, unknown] ? Name : Declaration
/** By their stored names, because tests access the stores directly. */
type StoredValues<Groups> = Partial<Record<StoredName<ValueOf<ValueOf<Groups>>> & string, string>>
export type PersistentValues = StoredValues<typeof persistentKeys>
export type SessionValues = StoredValues<typeof sessionKeys> & {
  [Key in ReturnType<typeof contactDetailsKey>]?: string
}

/** Writes values to the app's storage before a screen opens. */
export const seedStorage = async (page: Page, persistent: PersistentValues, session: SessionValues = {}) => {
  // Storage needs a page of the same address. A picture is one on which the app doesn't run.
  if (!page.url().endsWith('/img/icon.svg')) await page.goto('/img/icon.svg')
  await page.evaluate(
    ([persistent, session]) => {
      for (const [key, value] of Object.entries(persistent)) localStorage.setItem(`mirvaleTOKEN_${key}`, value)
      for (const [key, value] of Object.entries(session)) sessionStorage.setItem(`mirvaleTOKEN_${key}`, value)
    },
    [persistent as Record<string, string>, session as Record<string, string>] as const,
  )
}

/** Reads persistent values by their stored names. */
export const readStorage = (page: Page, ...keys: string[]) =>
  page.evaluate(keys => keys.map(key => localStorage.getItem(`mirvaleTOKEN_${key}`)), keys)

/** Returns a list of servers, encrypted as the app stores it. */
const encryptedServers = (servers: string) => encrypt(release.passphrases.storage, servers)

/** Returns what a phone stores after the installation. The app then starts with the list of the phone's users. */
export const installedStorage = (language = 'fr'): PersistentValues => ({
  LS_UrlSERVER: encryptedServers('/'),
  LS_UrlSERVER_socketio: encryptedServers(new URL(address).host),
  LSL_CG_lang: language,
  LS_ListLANGE: 'fr,Français@_@ar,العربية@_@en,English',
  LS_install_StarFin: 'Fin',
  LS_PageGo: 'Compte_User',
  LS_CodInstallID: release.Divor_CodInstallID,
  LS_CodInstallVersion: '1.0.0',
  LS_PrivacyID: '1',
  LS_country: 'Maroc,+212,10,0612345678',
  LS_city: '1',
  LS_citytxt: 'Casablanca',
  LS_region: 'Maârif',
  LS_Listcity: '1,Casablanca@__@2,Rabat@__@3,Marrakech@__@4,Fès@__@5,Tanger@__@6,Agadir@__@7,Oujda',
  LS_HideAccount: 'y',
  LS_InfoCodeActivation: 'n<@@>n<@@>n<@@>n<@@>n<@@>10<@@>n',
  LS_GUEST_MODE: '1',
  CURRENCY_OP: 'DH-MAD',
  LS_notifications_permissions: 'y',
  LS_notifications_onoff: 'on',
  Temp___LS_CompteUser_TokenVariableGENERAL: 'g1',
  LS_ActivationTelephonne_NumeroPhonne: 'vide',
  LS_ActivationTelephonne_StatePhonne: 'OFF',
  LS_ActivationMail_Mail: 'vide',
  LS_ActivationMail_StateMail: 'OFF',
})

export interface SignInOptions {
  /** The user's id. By default Salma Benali, who has an account of every kind. */
  user?: string
  /** The kind of the account that the user enters. */
  kind?: string
  /** What a staff member may do, as the servers send it. By default, the user is the account's administrator. */
  permissions?: string
  /** Signs in as a guest, who can look around but not change anything. */
  guest?: boolean
  language?: 'fr' | 'ar' | 'en'
  theme?: 'black' | 'divor'
  /** More values for the persistent storage. */
  more?: PersistentValues
  /** Values for the session storage, such as the item that the first screen displays. */
  session?: SessionValues
}

/** Finds the account of a user by its kind, and the link that gives the user access. All guests share one account. */
const findAccountOf = ({ world }: Platform, userId: string, kind: string, guest: boolean) => {
  const links = world.links.filter(link => link.user === userId)
  const accounts = world.accounts.filter(({ id }) => links.some(link => link.account === id))
  const account = guest ? accounts[0] : accounts.find(account => account.kind === kind)
  const link = links.find(link => link.account === account?.id)
  if (!account || !link) throw new Error(`User ${userId} has no account of the kind ${kind}.`)
  return { account, link }
}

/** Requests the settings of the account's home screen, as the app stores them. */
const requestHomeSettings = (platform: Platform, session: string): PersistentValues => {
  const { code: _, home, ...practice } = request(platform, fetchHomeConfigurationRequest, {}, session)
  const firstSetting = (config: string) => config.split('<_>')[0]
  const values = {
    ...home,
    ...practice,
    hasHostLaboratory: firstSetting(home.laboratoryConfig),
    hasStore: firstSetting(home.storeConfig),
    hasSecondHand: firstSetting(home.secondHandConfig),
    hasJobs: firstSetting(home.jobsConfig),
  }
  return Object.fromEntries(Object.entries(values).map(([key, value]) => [keyNameInStorage(key), value]))
}

/** Signs a user in to one of their accounts, without playing the sign-in screens. The app then starts in the shell. */
export const signIn = async (page: Page, platform: Platform, options: SignInOptions = {}) => {
  const { kind = 'laboratoire_dentaire', permissions = 'admin', guest = false, language = 'fr', theme } = options
  const { world, log } = platform
  const userId = options.user ?? (guest ? guestId : '1')
  const { account, link } = findAccountOf(platform, userId, kind, guest)
  const user = world.users.find(({ id }) => id === userId) as User

  // Close the app first. Otherwise it would react to the changes of the account.
  await page.goto('/img/icon.svg')
  const device = await page.evaluate(() => (localStorage._capuid ??= crypto.randomUUID()))
  world.deviceUsers.devicesWithPin[userId] = [device]
  Object.assign(link, { permissions, role: permissions === 'admin' ? 'admin' : 'user' })
  user.defaultLink = link.id
  user.sessions = [{ token: options.user ? `session${userId}` : 'session', device, link: link.id, notifiedUpTo: 0 }]

  // Send the same requests as the sign-in screens, but keep them out of the log that tests read.
  const loggedBefore = log.length
  const values = { device, user: userId, language, hasLeftAccount: false, guestMode: guest ? '2' : '1' }
  const reply = request(platform, signInRequest, values)
  const homeSettings = requestHomeSettings(platform, reply.token)
  log.length = loggedBefore

  const { icon = '', logo = '' } = reply.accounts.find(row => row.account === account.id) ?? {}
  const accountAndRole = `${account.id}<_>${link.role}`
  await seedStorage(
    page,
    {
      ...installedStorage(language),
      ...(guest && { LS_GUEST_MODE: '2' }),
      ...Object.fromEntries(
        Object.entries(reply.configuration).map(([part, value]) => [keyNameInStorage(part), value]),
      ),
      ...homeSettings,
      HOSTLAB_MENU_SupervisorsPermissions: hasAnyRight({ account, link }, 'spoplabo_ny') ? 'y' : '',
      STORS_MENU_SupervisorsPermissions: hasAnyRight({ account, link }, 'spopvazuzozoduv_ny') ? 'y' : '',
      ...(theme && { LSL_CG_stylesheet: theme }),
      LS_PageGo: 'Home',
      LS_PageGo_Home: 'HomeAplication',
      LS_CompteUser_ID: userId,
      LS_CompteUser_ID_PROFILE_imgavatar: user.avatar || 'img/webp/avatar_80-81.webp',
      LS_CompteUser_ID_PROFILE_perinomname: fullName(user),
      LS_CompteUser_ID_PROFILE_datelogin: '05/03/2024  9:07:02',
      LS_CompteUser_TokenVariableGENERAL: world.token,
      LS_CompteUser_TokenVariableUSER: user.token,
      LS_CompteUser_TokenVariableCOPMTEGENERAL: account.token,
      LS_CompteUser_TokenVariableCOPMTEGENERALUSER: link.token,
      LS_CompteUser_IDCompteGeneral: accountAndRole,
      keptFor: `${userId} ${accountAndRole}`,
      LS_COPMTEGENERAL_infomini: reply.summary,
      LS_CompteGeneral_iconavatar: icon || 'vide',
      LS_CompteGeneral_logoheder: logo || 'vide',
      LS_CompteUser_LogoutcompteGeneral: 'OFF',
      LS_CopmteGeneral_ADDAdminUser_state: reply.canHaveStaff ? 'y' : 'n',
      LS_UrlSERVER_Upload: reply.upload.address,
      ...options.more,
    },
    { LS_CompteUser_TokenData: reply.token, keptFor: `${userId} ${accountAndRole}`, ...options.session },
  )
}
