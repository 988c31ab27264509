// People sell, look for work and for each other: they browse ads, answer them, and follow their own to publication.
import type { Page } from '@playwright/test'
import { terminalCommands } from '../server/commands'
import { formatDate } from '../server/items'
import type { Platform } from '../server/platform'
import { content, expect, expectScreen, open, signIn, test } from './app'
import { givePhoto, recordOpenedLinks } from './phone'

const dentist = { kind: 'chirurgien_dentiste' }
const advertiser = { kind: 'bonne_occasion' }
const sale = 'HomeAplication_Anonnce_bonne_occasion_p1'
const ownSale = 'HomeAplication_p4-DerirIriverivArticle_'

const begin = async (page: Page, platform: Platform, screen: string, of: Parameters<typeof signIn>[2] = {}) => {
  await signIn(page, platform, { language: 'en', ...dentist, ...of })
  await open(page, screen)
  return content(page)
}

/** An ad of the person who is signed in, number 1. */
const ownAd = ({ world }: Platform, more: object) => {
  const ad = world.ads.all.find(({ kind }) => kind === 'DERIRIRIVERIV')
  const account = world.accounts.find(({ kind }) => kind === 'chirurgien_dentiste')?.id
  return Object.assign(ad as NonNullable<typeof ad>, { id: '1', title: 'Chair', account, user: '1', ...more })
}

test('somebody looks through all ads, answers one, and goes on where it stood', async ({ page, platform }) => {
  const opened = await recordOpenedLinks(page)
  const { log, world } = platform
  const end = Date.parse('2031-01-15T12:00')
  for (const ad of world.ads.all) Object.assign(ad, { phone: '0522000000', whatsapp: '+212661000000', city: '1', end })
  const app = await begin(page, platform, 'HomeAplication_p4')
  const cards = app.locator('.item_tap')
  await expect(cards.first()).toBeVisible()
  await cards.first().evaluate(card => card.setAttribute('data-drawn', 'once'))
  const newest = world.ads.all
    .filter(({ kind, state }) => kind === 'DERIRIRIVERIV' && state === 'y')
    .sort((one, other) => other.at - one.at)
    .map(({ id }) => `afiche_${id}`)
  await expect(async () => {
    await cards.last().scrollIntoViewIfNeeded()
    expect(await cards.count()).toBe(newest.length)
  }).toPass()
  await expect(cards.first()).toHaveAttribute('data-drawn', 'once')
  // No page skips an ad, or brings one again.
  expect(await cards.evaluateAll(all => all.map(({ id }) => id))).toEqual(newest)
  // Behind the last one comes an empty page. Then none is on its way any more.
  await cards.last().scrollIntoViewIfNeeded()
  const asked = () => log.filter(verb => verb.endsWith('_list')).length
  const pages = Math.ceil(newest.length / 20) + 1
  await expect.poll(asked).toBe(pages)

  const chosen = app.locator(`#${newest[35]}`)
  world.ads.all.find(({ id }) => newest[35] === `afiche_${id}`)!.figure = '0'
  const title = await chosen.locator('.ad_title').innerText()
  const top = () => chosen.evaluate(card => Math.round(card.getBoundingClientRect().top))
  await chosen.scrollIntoViewIfNeeded()
  const stood = await top()
  await chosen.click()
  await expect(app.getByRole('heading', { name: title, level: 2 })).toBeVisible()
  await expect(app.getByText('15/01/2031')).toBeVisible()
  await expect(app.getByText('The price : -')).toBeVisible()
  await app.getByRole('button', { name: 'Call' }).click()
  await expect.poll(() => opened.at(-1)).toBe('tel:0522000000')
  await app.getByRole('button', { name: 'WhatsApp' }).click()
  await expect.poll(() => opened.at(-1)).toContain('wa.me/+212661000000?text=')
  expect(decodeURIComponent(opened.at(-1) ?? '').endsWith(`your ad.\n\n\n ${title}`)).toBe(true)

  await app.getByRole('button', { name: 'Report' }).click()
  await app.getByLabel('Report').selectOption('3')
  await app.getByRole('button', { name: 'Send' }).click()
  await expect(app.getByText('sent successfully')).toBeVisible()
  expect(platform.messages.at(-1)).toContain('for reason 3')

  await app.getByRole('button', { name: 'Back' }).click()
  await expect.poll(top).toBe(stood)
  expect(asked()).toBe(pages)
  // On the way up more ads come above. What somebody reads meanwhile moves as far as they scroll.
  const jumps = await cards.evaluateAll(async () => {
    const found: number[] = []
    const topOf = (card?: Element | null) => card?.getBoundingClientRect().top ?? 0
    while (window.scrollY >= 60) {
      const read = [...document.querySelectorAll('.item_tap')].find(card => topOf(card) > 100)
      const before = topOf(read)
      const id = read?.id ?? ''
      window.scrollBy(0, -60)
      await new Promise(requestAnimationFrame)
      const jump = topOf(document.getElementById(id)) - before - 60
      if (Math.abs(jump) > 5) found.push(jump)
    }
    return found
  })
  expect(jumps).toEqual([])
  await page.keyboard.press('Escape')
  await expectScreen(page, 'HomeAplication_plus')
})

test('an ad goes from two steps and a photo to its publication, where others find it', async ({ page, platform }) => {
  platform.world.shell.home.DERIRIRIVERIV_OP.AutoTimeDell = '60'
  const app = await begin(page, platform, 'HomeAplication_p4')
  await app.getByRole('button', { name: 'Create an ad' }).click()
  const next = app.getByRole('button', { name: 'Next' })
  const title = app.getByLabel('title')
  for (const tooShort of ['', 'Cha']) {
    await title.fill(tooShort)
    await next.click()
    await expect(title).toBeFocused()
    await expect(title).toHaveAccessibleDescription('Type at least four characters.')
  }
  await title.fill('Chair <_> like new')
  await expect(title).toHaveAccessibleDescription('')
  const price = app.getByLabel('Price')
  await price.fill('1250000')
  await next.click()
  await expect(price).toBeFocused()
  await expect(price).toHaveAccessibleDescription('6 digits at most.')
  await price.fill('125000')
  await expect(price).toHaveAccessibleDescription('')
  await price.clear()
  await price.pressSequentially('12.5')
  const unreachable = app.getByText('nobody can answer')
  await expect(unreachable).toBeVisible()
  await app.getByRole('switch', { name: 'whatsapp' }).check()
  await app.getByRole('textbox', { name: 'whatsapp' }).fill('0612345678')
  await expect(unreachable).toBeHidden()
  await app.getByLabel('City').selectOption('All cities')
  await next.dblclick()

  await expect(app.getByText('2/2')).toBeVisible()
  await app.getByRole('button', { name: 'additional photos 3' }).click()
  await app.getByRole('button', { name: 'Choose a photo' }).click()
  await expectScreen(page, `${ownSale}addFotoUPP`)
  // The network is slow, and whoever doesn't want to wait turns back.
  await page.route('**/up_Mirvale*', () => {})
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(page.getByRole('progressbar')).toBeVisible()
  await page.getByRole('button', { name: 'Back' }).click()
  await page.unroute('**/up_Mirvale*')
  await app.getByRole('button', { name: 'additional photos 3' }).click()
  await app.getByRole('button', { name: 'Choose a photo' }).click()
  await expectScreen(page, `${ownSale}addFotoUPP`)
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  // The first photo is the main one, wherever it was put.
  await expect(app.locator('#div_Foto_1 img')).toBeVisible()
  await expect(app.locator('#listfoto img')).toHaveCount(0)
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByRole('heading', { name: 'under review' })).toBeVisible()
  await expect(app.getByRole('button', { name: 'Chair' })).toContainText('13 DH')

  const written = platform.world.ads.all.filter(({ title }) => title.startsWith('Chair'))
  expect(written).toMatchObject([{ title: 'Chair _ like new', phone: '', whatsapp: '+212612345678', city: 'ALL' }])
  terminalCommands.run(platform, 'publish', [])
  const other = await begin(page, platform, sale, advertiser)
  await other.getByRole('button', { name: 'Chair _ like new' }).click()
  await expect(other.getByRole('heading', { name: 'Chair _ like new', exact: true })).toBeVisible()
  await expect(other.getByRole('button', { name: 'Call' })).toBeHidden()
})

test('a job ad is a text in its colours, and photos are a choice', async ({ page, platform }) => {
  const home = 'HomeAplication_Anonnce__DERIRIRIVERIV_JOBESTAGE_p1'
  platform.world.shell.home.JOBESTAGE_OP.AutoTimeDell = '60'
  const more = { LS_ActivationTelephonne_NumeroPhonne: '0612345678' }
  const app = await begin(page, platform, home, { ...advertiser, more })
  await app.getByRole('button', { name: 'job advertisements' }).click()
  await app.getByRole('navigation').getByRole('button', { name: 'Create an ad' }).click()
  await app.getByLabel('title').selectOption('Training')
  await expect(app.getByLabel('title')).toHaveAccessibleDescription(/can’t be changed later/)
  await app.getByRole('radio', { name: '5' }).check()
  await app.getByLabel('description').fill('Six weeks in our laboratory')
  await expect(app.getByText('People will call you on 0612345678')).toBeVisible()
  await app.getByRole('button', { name: 'Next' }).click()

  await expect(app.locator('#iddiscription .anonnce_style_5')).toHaveText('Six weeks in our laboratory')
  await expect(app.locator('#iddiscription')).toContainText('Casablanca')
  await app.getByRole('button', { name: 'other default images' }).click()
  await expect(app.getByRole('button', { name: 'image by default' })).toBeVisible()
  await app.getByRole('button', { name: 'Save' }).click()
  await app.getByRole('button', { name: 'Training' }).click()
  await expect(app.locator('.anonnce_style_5')).toBeVisible()
  await app.getByRole('button', { name: 'Delete' }).click()
  await expect(app.getByRole('heading', { name: 'under review' })).toBeVisible()
  expect(platform.world.ads.all.filter(({ title }) => title === 'Training')).toEqual([])
})

test('an owner changes a draft, and its numbers survive', async ({ page, platform }) => {
  const ad = ownAd(platform, { state: 'e', phone: '05 22 00 00 01', whatsapp: '+212661000001', city: 'ALL' })
  const app = await begin(page, platform, `${ownSale}myarticle_e`)
  const draft = app.getByRole('button', { name: 'Chair' })
  // Only everybody's ads stand two to a row.
  await expect.poll(async () => (await draft.boundingBox())?.width).toBeGreaterThan(300)
  await draft.click()
  await app.getByRole('button', { name: 'Modify the text content' }).click()
  await expect(app.getByRole('textbox', { name: 'whatsapp' })).toHaveValue('0661000001')
  await expect(app.getByLabel('City').getByRole('option').first()).toHaveText('All cities')
  await expect(app.getByRole('button', { name: 'Save' })).toBeDisabled()
  await app.getByLabel('title').fill('Chair and lamp')
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByRole('heading', { name: 'Chair and lamp' })).toBeVisible()
  expect(ad).toMatchObject({ phone: '05 22 00 00 01', whatsapp: '+212661000001', city: 'ALL' })

  await app.getByRole('button', { name: 'Modify the text content' }).click()
  await app.getByRole('textbox', { name: 'whatsapp' }).fill('0677000001')
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByText('+212677000001')).toBeVisible()
})

test('a published ad is kept on, taken back and deleted', async ({ page, platform }) => {
  const ending = Date.now() + 86_400_000
  const ad = ownAd(platform, { state: 'y', end: ending })
  const app = await begin(page, platform, `${ownSale}myarticle_y`)
  await app.getByRole('button', { name: 'Chair' }).click()
  await app.getByRole('button', { name: 'Add 30 days' }).click()
  await expect(app.locator('#txt_dateDell')).toHaveText(formatDate(ending + 30 * 86_400_000))
  await app.getByRole('button', { name: 'Modify the advertisement' }).click()
  await expect(app.getByText('Nobody else sees this until you publish it.')).toBeInViewport()
  await expect(app.getByRole('button', { name: 'Publish this ad' })).toBeInViewport()
  await app.getByRole('button', { name: 'Publish this ad' }).click()
  await expect(app.getByRole('heading', { name: 'under review' })).toBeVisible()
  // Whoever finds a slip now would otherwise see no way but to delete it.
  await app.getByRole('button', { name: 'Chair' }).click()
  await expect(app.getByText('You can change it once the review is over.')).toBeInViewport()

  terminalCommands.run(platform, 'refuse', ['1'])
  expect(platform.world.shell.notifications.at(-1)).toMatchObject({
    title: 'Chair',
    text: { fr: expect.stringMatching(/^Refusé/) },
  })
  await app.getByRole('button', { name: 'draft' }).click()
  await expect(app.getByRole('heading', { name: 'incomplete' })).toBeVisible()
  await app.getByRole('button', { name: 'Chair' }).click()
  await expect(app.getByRole('alert')).toContainText('Refused')
  await app.getByRole('button', { name: 'Delete' }).click()
  await expect.poll(() => platform.world.ads.all.includes(ad)).toBe(false)
  await expect(app.getByRole('button', { name: 'Create an ad' })).toBeVisible()
})

test('an administrator publishes and deletes what a colleague has written', async ({ page, platform }) => {
  const ad = ownAd(platform, { state: 'e', user: '204' })
  const app = await begin(page, platform, `${ownSale}myarticle_e`)
  await app.getByRole('button', { name: 'Chair' }).click()
  await app.getByRole('button', { name: 'Publish this ad' }).click()
  await expect(app.getByRole('heading', { name: 'under review' })).toBeVisible()
  expect(ad.state).toBe('n')
  await app.getByRole('button', { name: 'Chair' }).click()
  await app.getByRole('button', { name: 'Delete' }).click()
  await expect.poll(() => platform.world.ads.all).not.toContain(ad)
})

test('a draft that a colleague has published isn’t sent again, and a word says so', async ({ page, platform }) => {
  const ad = ownAd(platform, { state: 'e' })
  const app = await begin(page, platform, `${ownSale}myarticle_e`)
  await app.getByRole('button', { name: 'Chair' }).click()
  const publish = app.getByRole('button', { name: 'Publish this ad' })
  await expect(publish).toBeVisible()
  ad.state = 'y'
  await publish.click()
  await expect(app.getByRole('dialog', { name: 'This wasn’t done' })).toBeVisible()
  await expect(app.getByText('Modify the advertisement')).toBeVisible()
})

test('whoever got no answer about a new ad is led to their drafts', async ({ page, platform }) => {
  const app = await begin(page, platform, `${ownSale}add`, { session: { PAGE_TempValue: 'DERIRIRIVERIV<@>new' } })
  await app.getByLabel('Title').fill('Dental chair')
  await app.getByRole('switch', { name: 'whatsapp' }).click()
  const number = app.getByRole('textbox', { name: 'whatsapp' })
  await number.fill('0661234567')
  platform.state.trouble = verb => (verb.endsWith('_Article_add') ? 'lost' : undefined)
  await app.getByRole('button', { name: 'Next' }).click()
  await expect(app.getByText('may not have gone through')).toBeVisible()
  await expect(app.getByRole('button', { name: 'Dental chair' })).toHaveCount(1)
  // It may be the one that is there: nobody is told that it wasn't saved.
  await app.locator('#btn_NewPost').click()
  await expect(app.locator('#unsent')).toContainText(/still here\.\s*Clear/)
  await expect(number).toHaveValue('0661234567')
  // What is put back leaves these lines in sight.
  const scrolled = async (page: Element) => {
    for (let frame = 0; frame < 5; frame++) await new Promise(requestAnimationFrame)
    return page.scrollTop
  }
  expect(await app.locator('html').evaluate(scrolled)).toBe(0)
})

test('an ad is deleted although the answer gets lost, and never told as failed', async ({ page, platform }) => {
  const { ads } = platform.world
  ads.all.push({ ...ownAd(platform, { state: 'y' }), id: '2', title: 'Lamp' })
  const asked = () => platform.log.filter(verb => verb.endsWith('_myarticle_Dell')).length
  const app = await begin(page, platform, `${ownSale}myarticle_y`)
  const remove = async (title: string) => {
    await app.getByRole('button', { name: title }).click()
    await app.getByRole('button', { name: 'Delete' }).click()
  }
  platform.state.trouble = verb => (verb.endsWith('_myarticle_Dell') && asked() === 1 ? 'lost' : undefined)
  await remove('Chair')
  await expect(app.getByRole('button', { name: 'Lamp' })).toBeVisible()
  await expect(app.getByRole('button', { name: 'Chair' })).toHaveCount(0)
  await expect(app.getByText('may not have gone through')).toHaveCount(0)
  expect(ads.all.map(({ id }) => id)).not.toContain('1')

  platform.state.trouble = verb => (verb.endsWith('_myarticle_Dell') ? 'lost' : undefined)
  await remove('Lamp')
  await expect(app.getByText('may not have gone through')).toBeVisible()
  await expect(app.getByText('That didn’t work')).toHaveCount(0)
  await expect(app.getByRole('button', { name: 'Lamp' })).toHaveCount(0)
  expect(ads.all.map(({ id }) => id)).not.toContain('2')
})

const handedOver = { PAGE_TempValue: 'DERIRIRIVERIV<@@>1' }
const four = ['main', 'second', 'third', 'fourth'].map(name => `/upload/${name}_RESIZE.jpg`)

test('a photo waits until all others are known, and then for no server', async ({ page, platform }) => {
  ownAd(platform, { state: 'e', photos: [...four, ...Array(6).fill('')] })
  let isSlow = true
  await page.route('**/Apps.php?*', async route => {
    while (isSlow) await new Promise(done => setTimeout(done, 50))
    await route.continue()
  })
  const app = await begin(page, platform, `${ownSale}addFoto`, { session: handedOver })
  const save = app.getByRole('button', { name: 'Save' })
  await expect(app.getByText('Loading')).toBeVisible()
  await expect(save).toBeDisabled()
  isSlow = false
  await expect(save).toBeEnabled()

  isSlow = true
  await begin(page, platform, `${ownSale}myarticle_EditFoto`, { session: handedOver })
  await expect(app.getByRole('heading', { name: 'Modify the image' })).toBeVisible()
  await expect(app.getByRole('button', { name: 'additional photos' })).toHaveCount(0)
  isSlow = false
  await app.getByRole('button', { name: 'additional photos 3' }).click()
  isSlow = true
  await app.getByRole('button', { name: 'Choose a photo' }).click()
  await expectScreen(page, `${ownSale}addFotoUPP`)
  isSlow = false
})

/** What upload servers may do with the name of a photo, and whether the one in its place is called so, too. */
const names: [string, (page: Page, platform: Platform, ad: { photos: string[] }) => unknown, boolean][] = [
  ['with a name of its own', () => {}, false],
  [
    'though its address says another time in every reply',
    (_, { state }, ad) => {
      let time = 17035
      state.trouble = () => {
        ad.photos = ad.photos.map(address => address && `${address.split('?')[0]}?${time++}`)
        return undefined
      }
    },
    false,
  ],
  [
    'though the ad itself names its photos in full size',
    (_, { state }, ad) => {
      state.trouble = verb => {
        if (!verb.endsWith('_myarticle_afiche')) return undefined
        const { photos } = ad
        ad.photos = photos.map(address => address.replace('_RESIZE', ''))
        // Only for this answer.
        queueMicrotask(() => Object.assign(ad, { photos }))
        return undefined
      }
    },
    false,
  ],
  [
    'under the same name',
    page => page.route('**/up_Mirvale*', route => route.fulfill({ body: 'on@_@third_RESIZE.jpg' })),
    true,
  ],
]

for (const [how, prepare, stays] of names)
  test(`a new photo replaces the one that it was taken for, ${how}`, async ({ page, platform }) => {
    const ad = ownAd(platform, { state: 'e', photos: [...four, ...Array(6).fill('')] })
    await prepare(page, platform, ad)
    const app = await begin(page, platform, `${ownSale}myarticle_afiche`, { session: handedOver })
    await app.getByRole('button', { name: 'Modify the image' }).click()
    await app.getByRole('button', { name: 'additional photos 3' }).click()
    await app.getByRole('button', { name: 'Choose a photo' }).click()
    await expectScreen(page, `${ownSale}addFotoUPP`)
    const upload = page.waitForRequest('**/up_Mirvale*')
    await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
    // The upload server takes the former one away.
    expect((await upload).url()).toMatch(/\?n=1&fotoLast=third$/)
    await expectScreen(page, `${ownSale}myarticle_EditFoto`)
    expect(platform.log.filter(verb => verb.endsWith('_Article_addFoto_up'))).toHaveLength(1)
    const [main, second, third, fourth, fifth] = ad.photos.map(address => address.split('?')[0])
    expect([main, second, fourth, fifth]).toEqual([four[0], four[1], four[3], ''])
    expect(third === four[2]).toBe(stays)
  })

const having = (handedOver: string) => ({ PAGE_TempValue: handedOver })
const staff = 'n@n@n@n@n@n'

/** Who finds something else than everybody's ads, and how often the platform is asked for them. */
const others: [string, string, Parameters<typeof signIn>[2], (platform: Platform) => void, RegExp, number][] = [
  ['a guest', 'HomeAplication_p4', { guest: true }, () => {}, /^(?!.*Create an ad).*Buy and Sell.*DH/s, 1],
  ['staff without the right', 'HomeAplication_p4', { permissions: staff }, () => {}, /^(?!.*DH).*Create an ad/s, 0],
  ['a blocked person', 'HomeAplication_p4', {}, ({ world }) => world.ads.blocked.push('DERIRIRIVERIV 1'), /blocked/, 1],
  [
    'an advertiser whose section rests',
    sale,
    { ...advertiser, more: { DERIRIRIVERIV_MENU: 'n' } },
    () => {},
    /suspended/,
    0,
  ],
  [
    'whoever comes with another thing handed over',
    `${ownSale}afiche`,
    { session: having('VENDEUR<@@>1') },
    () => {},
    /DH/,
    1,
  ],
  [
    'whoever comes for an ad that is gone',
    `${ownSale}afiche`,
    { session: having('DERIRIRIVERIV<@@>0') },
    () => {},
    /DH/,
    1,
  ],
  [
    'whoever saw another list before',
    'HomeAplication_p4',
    {
      session: {
        PAGEAUTOLODING_name: 'HomeAplication_p7',
        PAGEAUTOLODING_list: '7<_>Foreign',
        PAGEAUTOLODING_at: `${Date.now()}`,
      },
    },
    () => {},
    /^(?!.*Foreign).*DH/s,
    1,
  ],
]

test('whoever taps an ad that was just deleted learns why they see the list', async ({ page, platform }) => {
  const app = await begin(page, platform, sale, advertiser)
  const chair = app.getByRole('button', { name: 'Fauteuil dentaire' })
  await chair.waitFor()
  platform.world.ads.all = platform.world.ads.all.filter(({ title }) => !title.startsWith('Fauteuil dentaire'))
  await chair.click()
  await expect(app.getByText('no longer available')).toBeVisible()
  await app.getByRole('button', { name: 'Close' }).click()
  await expect(app.getByRole('button', { name: 'Autoclave' }).first()).toBeVisible()
  await expect(chair).toHaveCount(0)
})

test('an author learns that an ad of theirs was sent on, or is gone', async ({ page, platform }) => {
  const ad = ownAd(platform, { state: 'e' })
  const item = { PAGE_TempValue: 'DERIRIRIVERIV<@@>1' }
  const app = await begin(page, platform, `${ownSale}addFoto`, { session: item })
  const photo = app.getByRole('button', { name: 'additional photos 3' })
  await photo.waitFor()
  ad.state = 'y'
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByRole('dialog', { name: 'This wasn’t done' })).toBeVisible()
  await app.getByRole('button', { name: 'Close' }).click()
  platform.world.ads.all = platform.world.ads.all.filter(other => other !== ad)
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByText('no longer available')).toBeVisible()
  await app.getByRole('button', { name: 'Close' }).click()

  await photo.click()
  await app.getByRole('button', { name: 'Choose a photo' }).click()
  await expectScreen(page, `${ownSale}addFotoUPP`)
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(app.getByText('no longer available')).toBeVisible()

  // An old notification still leads to it.
  await begin(page, platform, `${ownSale}myarticle_afiche`, { session: item })
  await expect(app.getByText('no longer available')).toBeVisible()
})

for (const [who, screen, of, before, seen, requests] of others)
  test(`${who} sees what is right for them`, async ({ page, platform }) => {
    before(platform)
    const app = await begin(page, platform, screen, of)
    await expect(app.locator('#AllPage')).toHaveText(seen)
    expect(platform.log.filter(verb => verb.endsWith('DERIRIRIVERIV_list'))).toHaveLength(requests)
  })
