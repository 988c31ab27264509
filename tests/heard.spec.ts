// Who hears a screen instead of seeing it learns what a tap has done, and hears each text in its own language.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, open, signIn, test } from './app'
import { visit } from './visits'

/** What somebody hears from the next screen on: what they are led to, and what is said meanwhile. */
const listen = async (page: Page) => {
  const heard: string[] = []
  await page.exposeFunction('hear', (text: string) => heard.push(text.replace(/\s+/g, ' ').trim()))
  await page.addInitScript(() => {
    const { hear } = window as unknown as { hear: (text: string | null) => void }
    document.addEventListener('focusin', ({ target }) => hear((target as Element).textContent))
    new MutationObserver(changes => {
      for (const { target, addedNodes } of changes)
        if ((target as Element).matches?.('#spoken')) for (const { textContent } of addedNodes) hear(textContent)
    }).observe(document, { subtree: true, childList: true })
  })
  return heard
}

interface News {
  kind?: string
  screen: ScreenName
  session?: Record<string, string>
  before?: (platform: Platform) => void
  act: (app: FrameLocator) => Promise<void>
  hears: RegExp[]
}

const press = async (app: FrameLocator, ...names: (string | RegExp)[]) => {
  for (const name of names) await app.getByRole('button', { name }).first().press('Enter')
}

const news: Record<string, News> = {
  'an order without an answer': {
    screen: 'HomeAplication_p2_produit',
    session: { PAGE_TempValue: 'NOTIFICATION<@@>104' },
    before: ({ state }) => {
      state.trouble = verb => (verb.endsWith('_commandProduit') ? 'lost' : undefined)
    },
    act: app => press(app, 'Send the request', 'pay cash', 'Confirm'),
    hears: [/^Something you did may not/],
  },
  'a new PIN': {
    screen: 'Gistion_page_G1_AccountProtection',
    before: ({ world }) => {
      world.users[0]!.pin = '007451'
    },
    act: async app => {
      const pins = { 'Current Password': '007451', 'New Password': '001234', 'Retype Password': '001234' }
      for (const [name, pin] of Object.entries(pins)) await app.getByLabel(name).pressSequentially(pin)
      await press(app, 'Save modifications')
    },
    hears: [/^Change successful/],
  },
  'a report': {
    screen: 'HomeAplication_p4',
    act: app => press(app, /DH/, 'Report', 'Send'),
    hears: [/^Your comment/],
  },
  'a discount that a new price ends': {
    kind: 'laboratoire_dentaire',
    screen: 'HomeAplication_laboratoire_dentaire_p1',
    act: async app => {
      await press(app, /^Couronne/)
      await app.getByLabel('Price', { exact: true }).fill('40')
    },
    hears: [/^Discount.* : 0$/],
  },
  'a code to scan': {
    screen: 'Gistion_page_G2_Supervisors',
    act: app => press(app, /^Add/),
    hears: [/^On the other phone/],
  },
  'a right that isn’t saved yet': {
    screen: 'Gistion_page_G2_Supervisors',
    act: async app => {
      await press(app, 'Nadia Berrada', /^Permissions : Nadia/)
      await app.getByRole('switch', { name: 'Vendors' }).press('Space')
    },
    hears: [/^Click to save/],
  },
  'two things at once': {
    screen: 'Gistion_page_G1_PersonalInfo',
    before: ({ state }) => {
      state.trouble = verb => (verb.endsWith('PersonalInfo_edit') ? 503 : undefined)
    },
    act: async app => {
      await app.getByLabel('ward or district').fill('Anfa')
      await press(app, 'Save modifications')
    },
    hears: [/^Something you did may not/, /^What you typed is still here/],
  },
}

for (const [what, { kind = 'dentiste', screen, session, before, act, hears }] of Object.entries(news))
  test(`what has to be known is heard: ${what}`, async ({ page, platform }) => {
    before?.(platform)
    await signIn(page, platform, { kind, language: 'en', session })
    const heard = await listen(page)
    await open(page, screen)
    await act(content(page))
    const news = () => hears.filter(text => heard.some(said => said.match(text)))
    await expect.poll(news).toEqual(hears)
  })

test('a hint is read with its field, and not said where somebody has just tapped something else', async ({ page }) => {
  const heard = await listen(page)
  await page.goto('/')
  await page.getByRole('button', { name: 'Votre compte' }).press('Enter')
  await page.getByLabel('Choisissez un pays').selectOption('Maroc')
  const city = page.getByLabel('Ville')
  await expect(city).toHaveAccessibleDescription(/définitif/)
  await city.focus()
  await expect.poll(() => heard.some(text => text.includes('Casablanca'))).toBe(true)
  expect(heard.filter(text => text.includes('définitif'))).toEqual([])
})

test('a question that takes the place of its button is read', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste' })
  await open(page, 'HomeAplication_p2_Favorite')
  const app = content(page)
  await app
    .getByRole('button', { name: /^Supprimer/ })
    .first()
    .press('Enter')
  await expect(app.getByText('Voulez-vous vraiment supprimer')).toBeFocused()
})

test('a deletion is told, though its screen leaves at once', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste' })
  await open(page, 'HomeAplication_p4-DerirIriverivArticle_myarticle_n')
  const app = content(page)
  await app.getByRole('button', { name: /DH/ }).first().click()
  await app.getByRole('button', { name: 'Supprimer cette annonce' }).click()
  const told = page.getByText('Terminé')
  await expect(told).toBeVisible()
  await expect(told, 'nobody comes across it later').toBeHidden()
})

for (const [language, text, lang] of [
  ['fr', 'كرسي أسنان', 'ar'],
  ['ar', 'Four à céramique', 'fr'],
] as const)
  test(`on a screen in "${language}", other texts are in "${lang}"`, async ({ page, platform }) => {
    await signIn(page, platform, { kind: 'dentiste', language })
    await open(page, 'HomeAplication_p4')
    await expect(content(page).getByText(text)).toHaveAttribute('lang', lang)
  })

test('whoever goes through the languages by the keys only looks, until they decide', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste' })
  await open(page, 'Gistion_page_G3')
  const app = content(page)
  const languages = app.getByLabel('Langue')
  await languages.press('ArrowDown')
  await languages.press('ArrowDown')
  await expect(languages.locator('option:checked')).toHaveText('English')
  await languages.press('Enter')
  await expect(app.getByLabel('language')).toHaveValue('en')
  await expect(page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Settings' })).toBeVisible()
})

test('a city that somebody chose by the keys is saved with their ad', async ({ page, platform }) => {
  await visit(page, platform, 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_EditTxt', { language: 'en' })
  const [city, save] = [content(page).getByLabel('City'), content(page).getByRole('button', { name: 'Save' })]
  await city.press('ArrowDown')
  await expect(city.locator('option:checked')).toHaveText('All cities')
  await expect(save).toBeDisabled()
  await city.press('Tab')
  await save.click()
  await expect.poll(() => platform.world.ads.all.find(({ id }) => id === '1')?.city).toBe('ALL')
})

test('a changed right is saved behind the last one', async ({ page, platform }) => {
  await visit(page, platform, 'HomeAplication_p-Supervisors', { language: 'en' })
  const rights = content(page).getByRole('switch')
  await rights.first().press('Space')
  await rights.last().press('Tab')
  await expect(content(page).getByRole('button', { name: 'Save Changes' })).toBeFocused()
})

test('fields that a choice brings are the next ones for the keys', async ({ page, platform }) => {
  await visit(page, platform, 'Install__ApiInfoBaze', { language: 'en' })
  await page.getByRole('button', { name: 'Your Account' }).press('Enter')
  const country = page.getByLabel('Please select a country')
  await country.press('ArrowDown')
  await expect(page.getByLabel('City')).toBeHidden()
  await country.press('Tab')
  await expect(page.getByLabel('City')).toBeFocused()
})

test('whoever types a choice to find it decides when they have found it', async ({ page, platform }) => {
  const frame = (await visit(page, platform, 'HomeAplication_p5-settings', { language: 'en' })).at(-1)!
  const length = frame.getByRole('combobox')
  await length.press('4')
  await expect(length.locator('option:checked')).toHaveText('40 minutes')
  await length.press('End')
  expect(platform.log.filter(verb => verb.endsWith('LIST_settings_Edite2'))).toEqual([])
  await length.press('Enter')
  await expect.poll(() => platform.world.appointments.accounts.map(({ minutes }) => minutes)).toContain('60')
})

test('whoever is led to their first mistake hears of the others when they come to them', async ({ page, platform }) => {
  await page.clock.install()
  await signIn(page, platform, {
    kind: 'dentiste',
    language: 'en',
    session: { PAGE_TempValue: 'DERIRIRIVERIV<@@>new' },
  })
  await open(page, 'HomeAplication_p4-DerirIriverivArticle_add')
  const app = content(page)
  await app.getByRole('switch', { name: 'phone' }).press('Space')
  await press(app, 'Next')
  await expect(app.getByLabel('Title')).toBeFocused()
  await page.clock.runFor(2000)
  await expect(app.getByText('Enter the number')).toBeVisible()
  await expect(page.locator('#spoken')).not.toContainText('Enter the number')
})

test('behind the heart that a product got comes no cart that nobody meant', async ({ page, platform }) => {
  const frame = (await visit(page, platform, 'HomeAplication_p2_produit', { language: 'en' })).at(-1)!
  await frame.getByRole('button', { name: 'Add to your favorites' }).press('Enter')
  await expect(frame.getByRole('heading', { level: 1 })).toBeFocused()
})

test('a size of one letter and a quantity of one digit are heard', async ({ page, platform }) => {
  await visit(page, platform, 'HomeAplication_p2_Panier', { language: 'en' })
  const browser = await page.context().newCDPSession(page)
  const { frameTree } = await browser.send('Page.getFrameTree')
  const frameId = frameTree.childFrames?.find(({ frame }) => frame.url.endsWith('Panier'))?.frame.id
  // The browser's own tree leaves out what `getByRole` still finds.
  const buttons = async () => {
    const { nodes } = await browser.send('Accessibility.getFullAXTree', { frameId })
    return nodes.filter(({ role }) => role?.value === 'button').map(({ name }) => name?.value)
  }
  await expect.poll(buttons).toEqual(expect.arrayContaining(['Waiting cart 3', expect.stringMatching(/M 2 × 79 DH/)]))
})
