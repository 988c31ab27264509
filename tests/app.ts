// Every test worker serves the built app with a platform of its own. Build first: `npx vite build`, or
// `DIST=/tmp/mine npx vite build --outDir /tmp/mine` to keep out of each other's way.
import { existsSync, readFileSync, statSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join, normalize } from 'node:path'
import { test as base, type Page } from '@playwright/test'
import '../server/accounts'
import '../server/deviceUsers'
import '../server/update'
import { createPlatform, type Platform } from '../server/platform'
import { seedWorld, type User } from '../server/world'
import type { PersistentKey, SessionKey } from '../src/core/keys'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import type { Release } from '../src/core/wire/release'

export { expect } from '@playwright/test'

const release = JSON.parse(readFileSync('release.json', 'utf8')) as Release
const dist = process.env.DIST ?? 'dist'

const types: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.woff2': 'font/woff2',
}

interface Phone {
  /** The platform of this worker, with a fresh world for each test. */
  platform: Platform & { messages: string[] }
}

interface Worker {
  server: { address: string; platform: Platform & { messages: string[] } }
}

export const test = base.extend<Phone, Worker>({
  server: [
    // biome-ignore lint/correctness/noEmptyPattern: the runner reads the names of what a fixture needs
    async ({}, use) => {
      const messages: string[] = []
      const platform = Object.assign(
        createPlatform(seedWorld(), release, text => messages.push(text)),
        { messages },
      )
      const server = createServer({ maxHeaderSize: 65_536 }, (request, response) => {
        const { pathname, search } = new URL(request.url ?? '/', 'http://phone')
        if (pathname === '/Apps.php') {
          const reply = platform.receive(search.slice(1), request.headers.host ?? '')
          if (typeof reply === 'number') response.statusCode = reply
          response.setHeader('Content-Type', 'application/json')
          return response.end(typeof reply === 'number' ? '' : JSON.stringify(reply))
        }
        const file = join(dist, normalize(decodeURIComponent(pathname === '/' ? '/index.html' : pathname)))
        if (!existsSync(file) || !statSync(file).isFile()) {
          response.statusCode = 404
          return response.end()
        }
        response.setHeader('Content-Type', types[extname(file)] ?? 'application/octet-stream')
        response.end(readFileSync(file))
      })
      await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
      await use({ address: `http://localhost:${(server.address() as AddressInfo).port}`, platform })
      server.close()
    },
    { scope: 'worker' },
  ],
  baseURL: async ({ server }, use) => use(server.address),
  platform: [
    async ({ server }, use) => {
      Object.assign(server.platform.world, seedWorld())
      server.platform.log.length = 0
      server.platform.messages.length = 0
      server.platform.state.trouble = undefined
      await use(server.platform)
    },
    { auto: true },
  ],
})

type Stored = Partial<Record<PersistentKey, string>>
type Passing = Partial<Record<SessionKey, string>>

/** Writes the phone's stores, before any screen of the app runs. */
export const keep = async (page: Page, persistent: Stored, session: Passing = {}) => {
  await page.goto('/img/icon.svg')
  await page.evaluate(
    ([lasting, passing]) => {
      for (const [key, value] of Object.entries(lasting)) localStorage.setItem(`mirvaleTOKEN_${key}`, value)
      for (const [key, value] of Object.entries(passing)) sessionStorage.setItem(`mirvaleTOKEN_${key}`, value)
    },
    [persistent, session] as const,
  )
}

const lists = (address: string): Stored => ({
  LS_UrlSERVER: encrypted_replace_b64(release.passphrases.storage, '/'),
  LS_UrlSERVER_socketio: encrypted_replace_b64(release.passphrases.storage, address.replace('http://', '')),
})

/** A finished installation: the next screen is the one of the device users. */
export const installed = (language = 'fr'): Stored => ({
  ...lists('http://localhost'),
  LSL_CG_lang: language,
  LS_install_StarFin: 'Fin',
  LS_PageGo: 'Compte_User',
  LS_CodInstallID: release.Divor_CodInstallID,
  LS_CodInstallVersion: '1.0.0',
  LS_PrivacyID: '1',
  LS_country: 'Maroc,+212,10,0612345678',
  LS_city: '1',
  LS_citytxt: 'Casablanca',
  LS_region: 'Maârif',
  LS_Listcity: '1,Casablanca@__@2,Rabat',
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
  /** The kind of the account that the person works in. */
  kind?: string
  /** What a staff member may do; the administrator of the account unless stated. */
  permissions?: string
  language?: 'fr' | 'ar' | 'en'
  theme?: 'black' | 'divor'
  more?: Stored
  session?: Passing
}

/** Signs the phone in to a seeded account, as the sign-in screens leave it. */
export const signIn = async (page: Page, platform: Platform, of: SignIn = {}) => {
  const { kind = 'laboratoire_dentaire', permissions = 'admin', language = 'fr', theme = 'divor' } = of
  const { world } = platform
  const user = world.users.find(({ devices }) => devices.includes('*')) as User
  const account = world.accounts.find(item => item.kind === kind)
  const link = world.links.find(item => item.account === account?.id && item.user === user.id)
  if (!account || !link) throw new Error(`The world has no account of the kind ${kind}.`)
  Object.assign(link, { permissions, role: permissions === 'admin' ? 'admin' : 'user' })
  user.defaultLink = link.id
  user.sessions.push('session')
  const flags = 'y'
  await keep(
    page,
    {
      ...installed(language),
      LSL_CG_stylesheet: theme,
      LS_PageGo: 'Home',
      LS_PageGo_Home: 'HomeAplication',
      LS_CompteUser_ID: user.id,
      LS_CompteUser_ID_PROFILE_imgavatar: 'vide',
      LS_CompteUser_ID_PROFILE_perinomname: `${user.firstName} ${user.name}`,
      LS_CompteUser_ID_PROFILE_datelogin: '05/03/2024  9:07:02',
      LS_CompteUser_TokenVariableGENERAL: world.token,
      LS_CompteUser_TokenVariableUSER: user.token,
      LS_CompteUser_TokenVariableCOPMTEGENERAL: account.token,
      LS_CompteUser_TokenVariableCOPMTEGENERALUSER: link.token,
      LS_CompteUser_IDCompteGeneral: `${account.id}<_>${link.role}`,
      LS_COPMTEGENERAL_infomini: [account.id, account.name, account.kind, 'vide', 'vide'].join('<_>'),
      LS_UrlSERVER_Upload: 'vide,/upload,vide,vide',
      SupervisorsPermissions_OP: permissions,
      HOSTLAB_MENU: 'n',
      HOSTLAB_MENU_SupervisorsPermissions: flags,
      STORS_MENU: flags,
      STORS_MENU_SupervisorsPermissions: flags,
      PLUS_MENU: flags,
      BRICOLAGE_MENU: flags,
      DERIRIRIVERIV_MENU: flags,
      RENDEZVOUS_MENU: flags,
      FORUM_MENU: flags,
      JOBESTAGE_MENU: flags,
      VENDEUR_MENU: flags,
      PATIENT_MENU: flags,
      ...of.more,
    },
    { LS_CompteUser_TokenData: 'session', ...of.session },
  )
}

/** Opens a screen by its name. */
export const open = (page: Page, screen: string) => page.goto(`/?${screen}`)
