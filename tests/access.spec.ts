// Everybody can read and reach what a screen shows, on the smallest phone and in both themes.
import { createRequire } from 'node:module'
import type { Frame, Page } from '@playwright/test'
import type { AxeResults } from 'axe-core'
import type { Platform } from '../server/platform'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, installed, keep, loseNetwork, open, signIn, test } from './app'

test.use({ viewport: { width: 320, height: 568 }, contextOptions: { reducedMotion: 'reduce' } })

/** Opens the screen, and gives the documents that a person sees then. */
type Visit = (page: Page, platform: Platform, screen: ScreenName) => Promise<Frame[]>

const alone =
  (stored: Parameters<typeof keep>[1] = {}, before = async (_: Page) => {}): Visit =>
  async (page, _, screen) => {
    await keep(page, { ...installed(), LS_PageGoINSTALL: screen, ...stored })
    await before(page)
    await open(page, screen)
    return [page.mainFrame()]
  }

/** In the shell, below its header. */
const inside =
  (of: Parameters<typeof signIn>[2] = {}): Visit =>
  async (page, platform, screen) => {
    await signIn(page, platform, of)
    await open(page, screen)
    const frames = () => ['idHomeconfig', 'idHomeframe'].map(name => page.frame(name) as Frame)
    await expect
      .poll(() => frames().map(frame => frame?.url().split('/?')[1]))
      .toEqual(['HomeAplication_config', screen])
    return frames()
  }

const contacts = { LS_ActivationTelephonne_NumeroPhonne: '0612345678', LS_ActivationMail_Mail: 'salma@exemple.com' }
const person = {
  LS_CompteUser_ID: '1',
  LS_CompteUser_ID_PROFILE_perinomname: 'Salma Benali',
  LS_CompteUser_TokenVariableGENERAL: 'g1',
}
const staff = { kind: 'dentiste', permissions: 'y,y,y,y@y@y@y@y@y@y@y@y' }

const visits: Partial<Record<ScreenName, Visit>> = {
  Install__ApiInfoBaze: alone(),
  Install_Telephonne: alone(),
  Install_Telephonne_CodeVerification: alone(contacts),
  Install_Mail: alone(),
  Install_Mail_CodeVerification: alone(contacts),
  Install_QR: alone(),
  Install_GPS: alone(),
  PageEvents_ConnectionInternet: alone({}, loseNetwork),
  PageEvents_ConnectionServer: alone(),
  PageEvents_MiseAjour: alone(),
  PageEvents_BlackListIMIE: alone(),
  PageEvents_StopInstall: alone(),
  PageEvents_DeviceNotSupported: alone(),
  PageEvents_webViewChecker: alone(),
  PageEvents_permissions: alone(),
  PageEvents_notifications: alone(),
  PageEvents_backbutton: alone(person),
  Compte_User: alone(),
  Compte_UserLogin: alone(person),
  Compte_UserLogin_QR: alone(),
  Compte_AutoLoginGPS: alone(),
  HomeAplication_plus: inside(staff),
  HomeAplication_p0: inside(),
  HomeAplication_p10: inside(staff),
  HomeAplication_pagepub: inside({ session: { PAGE_TempValue: 'PAGEPUB<@@>1' } }),
  HomeAplication_laboratoire_dentaire_p1: inside(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit': inside({
    session: { PAGE_TempValue: '2<@>CERAMO-CERAMIQUE' },
  }),
  'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit': inside({
    session: { PAGE_TempValue: 'CERAMO-CERAMIQUE<@>21<@>Facette<@>900<@>50<@>y<@>' },
  }),
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-List': inside(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-Add': inside(),
  'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List': inside(),
  HomeAplication_laboratoire_dentaire_p1_AbonnementColisBOITE: inside(),
}

/** What is hard to read or to reach. A screen of one picture and one button needs no heading. */
const faults = async (frame: Frame) => {
  await frame.addScriptTag({ path: createRequire(import.meta.url).resolve('axe-core') })
  return frame.evaluate(async () => {
    const { axe } = window as unknown as { axe: { run: (options: object) => Promise<AxeResults> } }
    const found: unknown[] = []
    for (const theme of ['divor', 'black']) {
      document.documentElement.dataset.theme = theme
      const changing = () => document.getAnimations().some(({ playState }) => playState === 'running')
      while (changing()) await new Promise(requestAnimationFrame)
      const { violations } = await axe.run({ iframes: false, rules: { 'page-has-heading-one': { enabled: false } } })
      found.push(...violations.map(({ id, nodes }) => [theme, id, ...nodes.map(node => node.html)]))
    }
    const { scrollWidth } = document.documentElement
    return scrollWidth > window.innerWidth ? [...found, `${scrollWidth} pixels wide`] : found
  })
}

for (const [screen, visit] of Object.entries(visits))
  test(`${screen} is for everybody`, async ({ page, platform }) => {
    platform.state.trouble = verb => (verb === 'checkConnection' ? 503 : undefined)
    const shown = await visit(page, platform, screen as ScreenName)
    for (const frame of shown) {
      await expect(frame.locator('#AllPage')).toBeVisible()
      await expect(frame.locator('#Bodychargepage:visible, .ring:visible')).toHaveCount(0)
      expect(await faults(frame)).toEqual([])
    }
    expect(shown.at(-1)?.url()).toContain(`/?${screen}`)
  })
