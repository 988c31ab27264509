// Whoever is called or written to is reached by the number that is theirs, and meant for that.
import type { World } from '../server/world'
import type { ScreenName } from '../src/core/wire/screenNames'
import { screenOf } from '../src/core/wire/screenOf'
import { content, expect, expectScreen, test } from './app'
import { recordOpenedLinks } from './phone'
import { visit } from './visits'

/** Everybody has all numbers that they can have, and no two are the same. */
const tellApart = (world: World) => {
  for (const { phones } of world.accounts) phones[1] ??= '0600000000'
  let last = 100_000
  const renumber = (_: string, value: unknown) =>
    typeof value === 'string' && /^(0|\+212)\d{9}$/.test(value) ? `${value.slice(0, -6)}${last++}` : value
  Object.assign(world, JSON.parse(JSON.stringify(world), renumber))
}

const call = (number?: string) => `tel:${number}`
const write = (number?: string) => `https://wa.me/${number?.replace(/^0/, '+212')}`
const numbersOf = ({ accounts }: World, id: string) => accounts.find(account => account.id === id)?.phones ?? []
const adOf = ({ ads }: World, id: string) => ads.all.find(ad => ad.id === id)

interface Way {
  screen: ScreenName
  /** The buttons to tap, and the screens to wait for where the last one has such a button, too. */
  steps: string[]
  opens: (world: World) => string[]
}

const ways: Record<string, Way> = {
  'a tradesman whose first number is missing': {
    screen: 'HomeAplication_p3-BricolageService',
    steps: ['Noureddine Sabri', 'Call'],
    opens: ({ trades }) => [call(trades.people[2]?.phones[1])],
  },
  'whoever offers a job': {
    screen: 'HomeAplication_p7-JobeStageArticle_afiche',
    steps: ['Call', 'WhatsApp'],
    opens: world => [call(adOf(world, '603')?.phone), write(adOf(world, '603')?.whatsapp)],
  },
  'whoever sells something, and takes messages only': {
    screen: 'HomeAplication_Anonnce_bonne_occasion_p1-afiche',
    steps: ['WhatsApp'],
    opens: world => [write(adOf(world, '502')?.whatsapp)],
  },
  'a laboratory': {
    screen: 'HomeAplication_p1',
    steps: ['Request a price', 'Telephone', 'Gallery', 'HomeAplication_p1_gallery', 'Telephone'],
    opens: world => {
      const [phone, whatsapp] = numbersOf(world, '201')
      return [write(whatsapp), call(phone), call(phone)]
    },
  },
  'the store': {
    screen: 'HomeAplication_p2_produit',
    steps: ['WhatsApp'],
    opens: ({ shell }) => [write(shell.home.STORS_OP.whatsapp_Tele)],
  },
  'an adviser of the store': {
    screen: 'HomeAplication_p2',
    steps: ['Equipment', 'Curing lamp', 'WhatsApp'],
    opens: () => [write('0661000011')],
  },
  'a shop': {
    screen: 'HomeAplication_p8',
    steps: ['Dental Fournitures', 'contact phone', 'WhatsApp', 'Porte-empreintes perforés', 'Send a request'],
    opens: world => {
      const [phone, whatsapp] = numbersOf(world, '5')
      return [call(phone), write(whatsapp), write(whatsapp)]
    },
  },
}

for (const [who, { screen, steps, opens }] of Object.entries(ways))
  test(`${who} is reached by the right number`, async ({ page, platform }) => {
    const { world } = platform
    const opened = await recordOpenedLinks(page)
    tellApart(world)
    world.menus.modes['201 chirurgien_dentiste'] = '2'
    await visit(page, platform, screen, { language: 'en' })
    for (const step of steps) {
      const next = screenOf(step)
      if (next) await expectScreen(page, next)
      else await content(page).getByRole('button', { name: step }).first().click()
    }
    await expect.poll(() => opened.map(address => address.split('?')[0])).toEqual(opens(world))
  })
