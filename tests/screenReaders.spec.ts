// Screen readers and keyboards: announcements, labels and the order of the focus.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, open, signIn, test } from './app'
import { visit } from './visits'

/** Records what a screen reader reads from the next screen on: focused elements and announcements. */
const recordSpeech = async (page: Page) => {
  const spoken: string[] = []
  await page.exposeFunction('hear', (text: string) => spoken.push(text.replace(/\s+/g, ' ').trim()))
  await page.addInitScript(() => {
    const { hear } = window as unknown as { hear: (text: string | null) => void }
    document.addEventListener('focusin', ({ target }) => hear((target as Element).textContent))
    new MutationObserver(changes => {
      for (const { target, addedNodes } of changes)
        if ((target as Element).matches?.('#spoken')) for (const { textContent } of addedNodes) hear(textContent)
    }).observe(document, { subtree: true, childList: true })
  })
  return spoken
}

interface Announcement {
  /** The kind of the user's account. */
  kind?: string
  screen: ScreenName
  session?: Record<string, string>
  before?: (platform: Platform) => void
  act: (app: FrameLocator) => Promise<void>
  texts: RegExp[]
}

const press = async (app: FrameLocator, ...names: (string | RegExp)[]) => {
  for (const name of names) await app.getByRole('button', { name }).first().press('Enter')
}

const announcements: Record<string, Announcement> = {
  'that an order got no response': {
    screen: 'HomeAplication_p2_produit',
    session: { PAGE_TempValue: 'NOTIFICATION<@@>104' },
    before: ({ state }) => {
      state.trouble = verb => (verb.endsWith('_commandProduit') ? 'lost' : undefined)
    },
    act: app => press(app, 'Send the request', 'pay cash', 'Confirm'),
    texts: [/^Something you did may not/],
  },
  'that the PIN was changed': {
    screen: 'Gistion_page_G1_AccountProtection',
    before: ({ world }) => {
      world.users[0]!.pin = '007451'
    },
    act: async app => {
      const pins = { 'Current Password': '007451', 'New Password': '001234', 'Retype Password': '001234' }
      for (const [name, pin] of Object.entries(pins)) await app.getByLabel(name).pressSequentially(pin)
      await press(app, 'Save modifications')
    },
    texts: [/^Change successful/],
  },
  'that a report was sent': {
    screen: 'HomeAplication_p4',
    act: app => press(app, /DH/, 'Report', 'Send'),
    texts: [/^Your comment/],
  },
  'that a new price removes the discount': {
    kind: 'laboratoire_dentaire',
    screen: 'HomeAplication_laboratoire_dentaire_p1',
    act: async app => {
      await press(app, /^Couronne/)
      await app.getByLabel('Price', { exact: true }).fill('9')
    },
    texts: [/^Discount : 0$/],
  },
  'that a changed access right isn’t saved yet': {
    screen: 'Gistion_page_G2_Supervisors',
    act: async app => {
      await press(app, 'Nadia Berrada', /^Permissions : Nadia/)
      await app.getByRole('switch', { name: 'Vendors' }).press('Space')
    },
    texts: [/^Click to save/],
  },
}

for (const [message, { kind = 'dentiste', screen, session, before, act, texts }] of Object.entries(announcements))
  test(`screen readers announce ${message}`, async ({ page, platform }) => {
    before?.(platform)
    await signIn(page, platform, { kind, language: 'en', session })
    const spoken = await recordSpeech(page)
    await open(page, screen)
    await act(content(page))
    const announced = () => texts.filter(text => spoken.some(line => line.match(text)))
    await expect.poll(announced).toEqual(texts)
  })

test('keeps the focus near a delete button that a confirmation question replaces', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste' })
  await open(page, 'HomeAplication_p2_Favorite')
  const app = content(page)
  await app
    .getByRole('button', { name: /^Supprimer/ })
    .first()
    .press('Enter')
  const card = app.locator('.card', { hasText: 'Voulez-vous vraiment supprimer' })
  await expect(card.locator(':focus')).toContainText('DH')
})

test('moves the focus from the last permission switch to the save button when Tab is pressed', async ({
  page,
  platform,
}) => {
  await visit(page, platform, 'HomeAplication_p-Supervisors', { language: 'en' })
  const rights = content(page).getByRole('switch')
  await rights.first().press('Space')
  await rights.last().press('Tab')
  await expect(content(page).getByRole('button', { name: 'Save Changes' })).toBeFocused()
})

test('keeps the language while a keyboard user moves through the languages', async ({ page, platform }) => {
  await visit(page, platform, 'Install__ApiInfoBaze')
  const french = page.getByRole('radio', { name: 'Français' })
  await french.press('ArrowRight')
  await expect(page.getByRole('radio', { name: 'العربية' })).toBeFocused()
  await expect(french).toBeChecked()
  await page.keyboard.press('Space')
  await expect(page.getByRole('heading', { name: 'اللغة والبلد' })).toBeVisible()
})

test('moves the focus to the screen’s heading after a product was added to the favourites', async ({
  page,
  platform,
}) => {
  // The next button adds the product to the cart, so it must not get the focus.
  const frame = (await visit(page, platform, 'HomeAplication_p2_produit', { language: 'en' })).at(-1)!
  await frame.getByRole('button', { name: 'Add to your favorites' }).press('Enter')
  await expect(frame.getByRole('heading', { level: 1 })).toBeFocused()
})

test('screen readers also read single characters on buttons, such as the size “M” or the quantity “2”', async ({
  page,
  platform,
}) => {
  await visit(page, platform, 'HomeAplication_p2_Panier', { language: 'en' })
  const browser = await page.context().newCDPSession(page)
  const { frameTree } = await browser.send('Page.getFrameTree')
  const frameId = frameTree.childFrames?.find(({ frame }) => frame.url.endsWith('Panier'))?.frame.id
  // Use the browser's accessibility tree: `getByRole` also finds texts that the tree leaves out.
  const buttonNames = async () => {
    const { nodes } = await browser.send('Accessibility.getFullAXTree', { frameId })
    return nodes.filter(({ role }) => role?.value === 'button').map(({ name }) => name?.value)
  }
  await expect
    .poll(buttonNames)
    .toEqual(expect.arrayContaining(['Waiting cart 3', expect.stringMatching(/M 2 × 79 DH/)]))
})
