// What every test of a screen starts with: the built app, served with a platform of the test's own.
//
//   test('…', async ({ page, platform }) => {
//     await signIn(page, platform, { kind: 'dentiste', language: 'ar' })   // or: seedStorage(page, installedStorage())
//     platform.world.accounts[0]!.name = '…'                               // the servers' side of the story
//     await open(page, 'HomeAplication_p1')
//     await content(page).getByRole('button', { name: '…' }).click()       // screens inside the shell
//     await expectScreen(page, 'HomeAplication_p2_Panier')                 // or wait for a text of the next screen
//   })
//
// Fixed waits pass on the test's own clock: `page.clock.install()` before the first page, then `page.clock.runFor(5000)`.
// `platform.log` holds the verbs that arrived, `platform.messages` the codes that were sent out, and
// `platform.state.trouble = verb => 503` lets requests go wrong.
import { test as base, expect, type Frame, type FrameLocator, type Page } from '@playwright/test'
import { preview } from 'vite'
import { fullName, type User } from '../server/people'
import type { Platform } from '../server/platform'
import { localPlatform } from '../server/plugin'
import { hasAnyRight } from '../server/rights'
import { sampleWorld } from '../server/world'
import type { StoredPersistentName, StoredSessionName } from '../src/core/storage/keys'
import { CompteUser_Login, configurationParts } from '../src/core/wire/accounts'
import { Gistion_Config_home } from '../src/core/wire/configuration'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import type { ScreenName } from '../src/core/wire/screenNames'
import { request } from './request'

export { expect }

/** Where this worker serves the app, and what its release brings. */
let address = ''
let release: ReleaseSettings
/** What the platform would say in the terminal, like why it refused a request. */
const told = new Set<string>()

/** Breaks a screen that shows, however briefly, a condition in place of words, or what isn't there. */
const readAlong = () => {
  const reader = new MutationObserver(() => {
    const text = document.body?.textContent ?? ''
    const at = text.search(/false|undefined|NaN|\[object/)
    if (at < 0) return
    reader.disconnect()
    reportError(new Error(`Nobody wrote this: “${text.slice(Math.max(0, at - 80), at + 20).trim()}”`))
  })
  reader.observe(document, { subtree: true, childList: true, characterData: true })
}

/** Lends a phone to a test, which fails when a screen on it breaks. */
const lend = async (phone: Page, use: (phone: Page) => Promise<void>) => {
  const errors: Error[] = []
  phone.on('pageerror', error => errors.push(error))
  await phone.addInitScript(readAlong)
  await use(phone)
  // What is still being answered when a test ends is no fault.
  if (!phone.isClosed()) await phone.unrouteAll({ behavior: 'ignoreErrors' })
  expect(errors, 'errors that no screen caught').toEqual([])
}

export const test = base.extend<{ platform: Platform; otherPhone: Page }, { server: Platform }>({
  server: [
    // biome-ignore lint/correctness/noEmptyPattern: the runner reads the names of what a fixture needs
    async ({}, use) => {
      const { plugin, platform } = localPlatform(undefined, text => told.add(text))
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
      told.clear()
      await use(server)
      if (info.errors.length && told.size) await info.attach('what the platform said', { body: [...told].join('\n') })
    },
    { auto: true },
  ],
  page: async ({ page }, use) => lend(page, use),
  /** Where a second person takes part. */
  otherPhone: async ({ browser, baseURL }, use) => {
    const phone = await browser.newPage({ baseURL })
    await lend(phone, use)
    await phone.close()
  },
})

/** Opens a screen by its name. One that lives in the shell opens inside it: see `content`. */
export const open = (page: Page | Frame, screen: string) => page.goto(`/?${screen}`)

/** What the shell shows below its header. */
export const content = (page: Page) => page.frameLocator('#idHomeframe')

/** Draws a screen down from its top with a finger. */
export const pullDown = (app: Frame | FrameLocator) =>
  app.locator('body').evaluate(target => {
    window.scrollTo(0, 0)
    const touches = [100, 300].map(clientY => new Touch({ identifier: 1, target, clientX: 100, clientY }))
    const send = (type: string, ...touches: Touch[]) =>
      target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true }))
    send('touchstart', touches[0]!)
    send('touchmove', touches[1]!)
    send('touchend')
  })

/** The screens that a person sees: the one of the whole window, and those inside the shell. */
const standing = (page: Page) =>
  Promise.all(
    page.frames().map(frame =>
      frame
        .evaluate(() => {
          const shown = document.getElementById('AllPage')?.checkVisibility()
          return shown ? window.location.search.slice(1) : 'on its way'
        })
        // It has just been left.
        .catch(() => 'on its way'),
    ),
  )

/** Waits until a person sees the screen. Its address is there earlier, when nothing can be tapped or reloaded yet. */
export const expectScreen = (page: Page, screen: ScreenName) => expect.poll(() => standing(page)).toContain(screen)

/** The phone loses its network. What belongs to the app goes on loading, as from the phone itself. */
export const loseNetwork = async (page: Page) => {
  await page.addInitScript(() => {
    if (sessionStorage.getItem('offline')) Object.defineProperty(navigator, 'onLine', { value: false })
  })
  await page.evaluate(() => {
    sessionStorage.setItem('offline', 'y')
    window.dispatchEvent(new Event('offline'))
  })
}

export const findNetwork = (page: Page) =>
  page.evaluate(() => {
    sessionStorage.removeItem('offline')
    window.dispatchEvent(new Event('online'))
  })

/** Ends the app, which may be on its way to another screen. */
export const closeApp = (page: Page | Frame) => expect(() => page.goto('/img/icon.svg')).toPass()

/** Ends the app and starts it anew, as phones do at any moment. Only what lasts is still there. */
export const restart = async (page: Page) => {
  await closeApp(page)
  await page.evaluate(() => sessionStorage.clear())
  await page.goto('/')
}

/** The phone is put away with the app still open, and its timers stand still until somebody takes it up again. */
export const suspendAppUntil = async (page: Page, time: string) => {
  const turn = (isHidden: boolean) =>
    Promise.all(
      page.frames().map(frame =>
        frame.evaluate(isHidden => {
          Object.defineProperty(document, 'hidden', { configurable: true, value: isHidden })
          document.dispatchEvent(new Event('visibilitychange'))
        }, isHidden),
      ),
    )
  await turn(true)
  await page.clock.setSystemTime(new Date(time))
  await turn(false)
}

/** Accepts the two pages that everybody has to. */
export const consent = async (page: Page) => {
  await page.getByRole('checkbox', { name: 'Privacy Policy' }).check()
  await page.getByRole('checkbox', { name: 'General Terms' }).check()
}

/** Types a new PIN as often as it is asked for. */
export const choosePin = async (page: Page, pin: string) => {
  await page.getByLabel('password').pressSequentially(pin)
  await page.getByLabel('Retype Password').pressSequentially(pin)
}

// ---- What the phone keeps ----

type Stored = Partial<Record<StoredPersistentName, string>>
type Passing = Partial<Record<StoredSessionName, string>>

/** Writes the phone's stores, before any screen of the app runs. */
export const seedStorage = async (page: Page, persistent: Stored, session: Passing = {}) => {
  // Signing in has already closed the app.
  if (!page.url().endsWith('/img/icon.svg')) await page.goto('/img/icon.svg')
  await page.evaluate(
    ([lasting, passing]) => {
      for (const [key, value] of Object.entries(lasting)) localStorage.setItem(`mirvaleTOKEN_${key}`, value)
      for (const [key, value] of Object.entries(passing)) sessionStorage.setItem(`mirvaleTOKEN_${key}`, value)
    },
    [persistent as Record<string, string>, session as Record<string, string>] as const,
  )
}

/** Reads them, whatever screen is open. */
export const readStorage = (page: Page, ...keys: string[]) =>
  page.evaluate(keys => keys.map(key => localStorage.getItem(`mirvaleTOKEN_${key}`)), keys)

const storedList = (list: string) => encrypted_replace_b64(release.passphrases.storage, list)

/** A finished installation: the next screen is the one of the device users. */
export const installedStorage = (language = 'fr'): Stored => ({
  LS_UrlSERVER: storedList('/'),
  LS_UrlSERVER_socketio: storedList(new URL(address).host),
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
  citiesOf: 'Maroc',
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

interface SignIn {
  /** Somebody else than Salma Benali, by their id. */
  user?: string
  /** The kind of the account that the person works in. */
  kind?: string
  /** What a staff member may do; the person runs the account unless stated. */
  permissions?: string
  /** Somebody who only looks around. */
  guest?: boolean
  language?: 'fr' | 'ar' | 'en'
  theme?: 'black' | 'divor'
  /** Whatever else the phone keeps. */
  more?: Stored
  session?: Passing
}

/** What the home of the account is made of. */
const homeOf = (platform: Platform, session: string): Stored => {
  const { home, ...patients } = request(platform, Gistion_Config_home, {}, session)
  const options = ['HOSTLAB', 'STORS', 'DERIRIRIVERIV', 'JOBESTAGE'] as const
  const switches = ['PLUS', 'BRICOLAGE', 'RENDEZVOUS', 'FORUM', 'VENDEUR', 'PATIENT'] as const
  return {
    ...Object.fromEntries(options.map(name => [`${name}_OP`, home[`${name}_OP`]])),
    ...Object.fromEntries(options.map(name => [`${name}_MENU`, home[`${name}_OP`].split('<_>')[0]])),
    ...Object.fromEntries(switches.map(name => [`${name}_MENU`, home[name]])),
    POINTSFIDELIO_OP: home.POINTSFIDELIO_OP,
    GOOGLEAPISMAPS: home.GOOGLEAPISMAPS,
    LSL_GISTION__CompteUserinfoprincipe: home.CompteUserinfoprincipe,
    SupervisorsPermissions_OP: home.SupervisorsPermissions,
    LS_bg_Patientdentiste: patients.ajaxbgPatientdentiste,
    LS_logo_Patientdentiste: patients.ajaxlogoPatientdentiste,
    LS_info_Patientdentiste: patients.ajaxinfoPatientdentiste,
  }
}

/** Signs the phone in to a seeded account, as the sign-in screens leave it: the next screen is the shell. */
export const signIn = async (page: Page, platform: Platform, of: SignIn = {}) => {
  const { kind = 'laboratoire_dentaire', permissions = 'admin', guest = false, language = 'fr', theme } = of
  const { world, log } = platform
  const person = of.user ?? (guest ? world.startup.guest.user : '1')
  const user = world.users.find(({ id }) => id === person) as User
  const places = world.links.filter(item => item.user === person)
  const account = world.accounts.find(
    ({ id, kind: its }) => (guest || its === kind) && places.some(item => item.account === id),
  )
  const link = places.find(item => item.account === account?.id)
  if (!account || !link) throw new Error(`Person ${person} has no account of the kind ${kind}.`)
  // An app that is still open would hear that its account has changed.
  await page.goto('/img/icon.svg')
  const device = await page.evaluate(() => (localStorage._capuid ??= crypto.randomUUID()))
  world.deviceUsers.proved[person] = [device]
  Object.assign(link, { permissions, role: permissions === 'admin' ? 'admin' : 'user' })
  user.defaultLink = link.id
  user.sessions = [{ token: of.user ? `session${person}` : 'session', device, link: link.id, heard: 0 }]

  const before = log.length
  const values = { device, user: user.id, language, loggedOut: 'OFF', guestMode: guest ? '2' : '1' }
  const reply = request(platform, CompteUser_Login, values)
  const home = homeOf(platform, reply.token)
  log.length = before
  const configuration = reply.dataconfigration_listinfocomptegeneral
  const { icon = 'vide', logo = 'vide' } = reply.accounts.find(row => row.account === account.id)?.summary ?? {}
  await seedStorage(
    page,
    {
      ...installedStorage(language),
      ...(guest && { LS_GUEST_MODE: '2' }),
      ...Object.fromEntries(configurationParts.map(part => [`LSL_GISTION__${part}`, configuration?.[part]])),
      ...home,
      HOSTLAB_MENU_SupervisorsPermissions: hasAnyRight({ account, link }, 'spoplabo_ny') ? 'y' : '',
      STORS_MENU_SupervisorsPermissions: hasAnyRight({ account, link }, 'spopvazuzozoduv_ny') ? 'y' : '',
      ...(theme && { LSL_CG_stylesheet: theme }),
      LS_PageGo: 'Home',
      LS_PageGo_Home: 'HomeAplication',
      LS_CompteUser_ID: user.id,
      LS_CompteUser_ID_PROFILE_imgavatar: user.avatar || 'img/webp/avatar_80-81.webp',
      LS_CompteUser_ID_PROFILE_perinomname: fullName(user),
      LS_CompteUser_ID_PROFILE_datelogin: '05/03/2024  9:07:02',
      LS_CompteUser_TokenVariableGENERAL: world.token,
      LS_CompteUser_TokenVariableUSER: user.token,
      LS_CompteUser_TokenVariableCOPMTEGENERAL: account.token,
      LS_CompteUser_TokenVariableCOPMTEGENERALUSER: link.token,
      LS_CompteUser_IDCompteGeneral: `${account.id}<_>${link.role}`,
      keptFor: `${user.id} ${account.id}<_>${link.role}`,
      LS_COPMTEGENERAL_infomini: reply.summary,
      LS_CompteGeneral_iconavatar: icon,
      LS_CompteGeneral_logoheder: logo,
      LS_CompteUser_LogoIncompteGeneral: 'OFF',
      LS_CompteUser_LogoutcompteGeneral: 'OFF',
      LS_CopmteGeneral_ADDAdminUser_state: reply.ADDAdminUser,
      LS_UrlSERVER_Upload: reply.upload.address,
      ...of.more,
    },
    { LS_CompteUser_TokenData: reply.token, keptFor: `${user.id} ${account.id}<_>${link.role}`, ...of.session },
  )
}
