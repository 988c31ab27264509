// The buttons "Call" and "WhatsApp" use the right one of several phone numbers.
import type { World } from '../server/world'
import { toScreenName } from '../src/core/wire/knownScreens'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, expectScreen, test } from './app'
import { recordOpenedLinks } from './phone'
import { visit } from './visits'

/** Gives every account two numbers, and makes all phone numbers of the sample data different. */
const makeNumbersUnique = (world: World) => {
  for (const { phones } of world.accounts) phones[1] ??= '0600000000'
  let last = 100_000
  const renumber = (_: string, value: unknown) =>
    typeof value === 'string' && /^(0|\+212)\d{9}$/.test(value) ? `${value.slice(0, -6)}${last++}` : value
  Object.assign(world, JSON.parse(JSON.stringify(world), renumber))
}

const callLink = (number?: string) => `tel:${number}`
const messageLink = (number?: string) => `https://wa.me/${number?.replace(/^0/, '+212')}`
const numbersOf = ({ accounts }: World, id: string) => accounts.find(account => account.id === id)?.phones ?? []
const adOf = ({ ads }: World, id: string) => ads.all.find(ad => ad.id === id)

interface ContactTest {
  screen: ScreenName
  /** The names of buttons to tap. A screen's name waits for that screen, because the next button is on both screens. */
  steps: string[]
  expectedLinks: (world: World) => string[]
}

const contactTests: Record<string, ContactTest> = {
  'a tradesperson without a first number': {
    screen: 'HomeAplication_p3-BricolageService',
    steps: ['Driss Haddad', 'Call'],
    expectedLinks: ({ trades }) => [callLink(trades.people[2]?.phones[1])],
  },
  'the author of a job ad': {
    screen: 'HomeAplication_p7-JobeStageArticle_afiche',
    steps: ['Call', 'WhatsApp'],
    expectedLinks: world => [callLink(adOf(world, '603')?.phone), messageLink(adOf(world, '603')?.whatsapp)],
  },
  'a seller who only takes messages': {
    screen: 'HomeAplication_Anonnce_bonne_occasion_p1-afiche',
    steps: ['WhatsApp'],
    expectedLinks: world => [messageLink(adOf(world, '502')?.whatsapp)],
  },
  'a laboratory': {
    screen: 'HomeAplication_p1',
    steps: ['Request a price', 'Telephone', 'Gallery', 'HomeAplication_p1_gallery', 'Telephone'],
    expectedLinks: world => {
      const [phone, whatsapp] = numbersOf(world, '201')
      return [messageLink(whatsapp), callLink(phone), callLink(phone)]
    },
  },
  'the store': {
    screen: 'HomeAplication_p2_produit',
    steps: ['WhatsApp'],
    expectedLinks: ({ home }) => [messageLink(home.storeConfig.whatsappNumber)],
  },
  'an adviser of the store': {
    screen: 'HomeAplication_p2',
    steps: ['Equipment', 'Curing lamp', 'WhatsApp'],
    expectedLinks: () => [messageLink('0661000011')],
  },
  'a supplier': {
    screen: 'HomeAplication_p8',
    steps: ['Dental Fournitures', 'contact phone', 'WhatsApp', 'Porte-empreintes perforés', 'Send a request'],
    expectedLinks: world => {
      const [phone, whatsapp] = numbersOf(world, '5')
      return [callLink(phone), messageLink(whatsapp), messageLink(whatsapp)]
    },
  },
}

for (const [contact, { screen, steps, expectedLinks }] of Object.entries(contactTests))
  test(`calls and messages ${contact} at the correct phone number`, async ({ page, platform }) => {
    const { world } = platform
    const opened = await recordOpenedLinks(page)
    makeNumbersUnique(world)
    // Show the button "Request a price" in place of the prices.
    world.catalogues.priceVisibilities['201 chirurgien_dentiste'] = '2'
    await visit(page, platform, screen, { language: 'en' })
    for (const step of steps) {
      const nextScreen = toScreenName(step)
      if (nextScreen) await expectScreen(page, nextScreen)
      else await content(page).getByRole('button', { name: step }).first().click()
    }
    await expect.poll(() => opened.map(address => address.split('?')[0])).toEqual(expectedLinks(world))
  })
