// Whoever reads Arabic sees its letters whole, and the same ones from the first moment on.
import type { Frame, Locator } from '@playwright/test'
import sharp from 'sharp'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, installedStorage, open, seedStorage, signIn, test } from './app'
import { visit } from './visits'

// A phone's pixels are that small.
test.use({ deviceScaleFactor: 3 })

test('words wait for their typeface', async ({ page, platform }) => {
  await page.addInitScript(() => {
    const check = () => {
      const screen = document.getElementById('AllPage')
      if (!screen?.checkVisibility() || !/[ء-ي]/.test(screen.textContent)) return requestAnimationFrame(check)
      document.documentElement.dataset.dressed = `${document.fonts.check('1rem "Readex Pro"', 'ع')}`
    }
    requestAnimationFrame(check)
  })
  // It comes later than anything else.
  await page.route('**/*arabic*.woff2', async route => {
    await new Promise(come => setTimeout(come, 1000))
    await route.continue()
  })
  await signIn(page, platform, { language: 'ar' })
  await open(page, 'HomeAplication')
  for (const frame of ['#idHomeconfig', '#idHomeframe'])
    await expect(page.frameLocator(frame).locator('[data-dressed]')).toHaveAttribute('data-dressed', 'true')
})

test('words don’t wait for a typeface that never comes', async ({ page }) => {
  await page.route('**/*arabic*.woff2', () => {})
  await seedStorage(page, { ...installedStorage('ar'), LS_PageGoINSTALL: 'Install_Mail' })
  await page.goto('/?Install_Mail', { waitUntil: 'commit' })
  await expect(page.getByRole('heading')).toBeVisible()
})

/** Writes letters that reach far up and down, and hides all else. */
const writeAlone = (place: HTMLElement | SVGElement) => {
  const word = 'أعرج غيّ'
  if (place instanceof HTMLSelectElement) place.add(new Option(word, word, true, true))
  else if (!(place instanceof HTMLInputElement)) place.textContent = word
  else if (place.placeholder) Object.assign(place, { value: '', placeholder: word })
  else Object.assign(place, { type: 'text', value: word })
  place.id = 'alone'
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(`
    * { visibility: hidden; transition: none !important }
    :root, body, #alone { border-color: #fff; background: #fff; color: #000 }
    #alone { visibility: visible }
    #alone.whole, .whole::placeholder { overflow: visible; line-height: 4 }`)
  document.adoptedStyleSheets = [sheet]
}

const heightOfLetters = async (place: Locator) =>
  (
    await sharp(await place.screenshot())
      .trim()
      .toBuffer({ resolveWithObject: true })
  ).info.height

for (const [screen, ...selectors] of [
  ['Gistion_page_G1_PersonalInfo', '.field input', '.field select'],
  ['HomeAplication_p11-fichepatient_recherche', '[type=search]'],
  ['HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', '#idinput_prixvent'],
  ['HomeAplication_p2_class', '.shell_name small', '.shell_name strong', '.product_tile strong'],
  ['HomeAplication_Anonnce_bonne_occasion_p1', '.ad_title'],
  ['HomeAplication_p7', '.text_card span'],
  ['HomeAplication_p6-Syndicats_list', '.union_name strong'],
] as [ScreenName, ...string[]][])
  test(`no letter is cut on ${screen}`, async ({ page, platform }) => {
    const [header, shown] = (await visit(page, platform, screen, { language: 'ar' })) as [Frame, Frame]
    for (const selector of selectors) {
      const frame = selector.startsWith('.shell') ? header : shown
      await frame.locator(selector).first().evaluate(writeAlone)
      const place = frame.locator('#alone')
      const seen = await heightOfLetters(place)
      await place.evaluate(place => place.classList.add('whole'))
      // The edge of a letter may be one pixel fainter.
      expect((await heightOfLetters(place)) - seen, selector).toBeLessThan(2)
      await place.evaluate(place => place.removeAttribute('id'))
    }
  })

test('a word’s letters stay joined in Firefox and Safari, where a style for the first one would part them', async ({
  page,
  platform,
}) => {
  const frame = (await visit(page, platform, 'HomeAplication_p7', { language: 'ar' })).at(-1) as Frame
  const style = (title: Element) => getComputedStyle(title, '::first-letter').textTransform
  expect(await frame.getByRole('heading').first().evaluate(style)).toBe('none')
})

test('a shortened text shows that it goes on', async ({ page, platform }) => {
  for (const [screen, selector] of [
    ['HomeAplication_p2_class', '.product_tile strong'],
    ['HomeAplication_p6-Syndicats_list', '.union_name strong'],
  ] as const) {
    const frame = (await visit(page, platform, screen, { language: 'ar' })).at(-1) as Frame
    await frame.locator(selector).first().evaluate(writeAlone)
    const place = frame.locator('#alone')
    const start = await place.evaluate(place => {
      place.textContent = 'كرسي أسنان '.repeat(30)
      return Number.parseFloat(getComputedStyle(place).paddingLeft)
    })
    // Its dots hang out on the left.
    const { x, y, height } = (await place.boundingBox())!
    const clip = { x: x + start - 9, y, width: 8, height }
    const { channels } = await sharp(await page.screenshot({ clip })).stats()
    expect(channels[0]?.min, selector).toBeLessThan(200)
  }
})

/** Where each word begins on the left. */
const places = (text: HTMLElement | SVGElement, words: string[]) =>
  words.map(word => {
    const nodes = document.createTreeWalker(text, NodeFilter.SHOW_TEXT)
    const range = document.createRange()
    while (nodes.nextNode()) {
      const at = nodes.currentNode.textContent?.indexOf(word) ?? -1
      if (at < 0) continue
      range.setStart(nodes.currentNode, at)
      range.setEnd(nodes.currentNode, at + word.length)
      return range.getBoundingClientRect().left
    }
    throw new Error(`“${word}” isn’t there.`)
  })

test('Latin letters and digits stand where Arabic readers expect them', async ({ page, platform }) => {
  for (const [screen, selector, ...fromTheLeft] of [
    ['HomeAplication_patientdentiste_p1', '#name_info_Patientdentiste', 'بنعلي', 'سلمى', 'Dr.'],
    ['HomeAplication_p10', '.row_text:has-text("بقيمة")', '150', 'DH', 'بقيمة'],
    ['HomeAplication_p7', '.text_card span:has-text("اتصل")', '12', '9', '06', '61', '23', '45', '78', 'اتصل'],
    ['HomeAplication_p7', '.text_card span:has-text("هاتف")', '8h', '+212', '537', '660044', 'هاتف'],
    ['HomeAplication_p7', '.text_card span:has-text("حساب")', 'MA', '0117', '8000', 'حساب'],
    ['HomeAplication_p7', '.text_card span:has-text("مرجع")', 'REF', '20241234', 'مرجع'],
    ['HomeAplication_p7', '.text_card span:has-text("بريد")', '0661234578', '@a.ma', 'بريد'],
    ['HomeAplication_p7', '.text_card span:has-text("جوال")', '+213', '0555123456', 'جوال'],
    ['HomeAplication_p7', '.text_card span:has-text("بثمن")', '0522334455', 'DH', '1500', 'بثمن'],
    ['HomeAplication_p7', '.text_card span:has-text("أجل")', '31', '08', '27', 'أجل'],
    ['HomeAplication_p5-appointmentswaiting', '.row_text:has-text("ألم")', '05', '22', 'ألم'],
    ['HomeAplication_p7', '.ad_title', 'DH', '15', '000', 'كرسي'],
    ['HomeAplication_p2_produit', '.product_title h2', 'قطعة', '1', '000', 'قفازات'],
    ['HomeAplication_p2_Panier', '.row_title', 'قطعة', '1', '000', 'قفازات'],
    ['HomeAplication_p2_HistoryListCommand', '.order_words strong', 'قطعة', '1', '000', 'قفازات'],
  ] as [ScreenName, ...string[]][]) {
    Object.assign(platform.world.users[0]!, { firstName: 'سلمى', name: 'بنعلي' })
    for (const booking of platform.world.appointments.bookings) booking.reason = 'ألم 05 22 33 44 55'
    for (const product of platform.world.store.products) product.names.ar = 'قفازات 1 000 قطعة'
    platform.world.ads.all.forEach((ad, at) => {
      ad.title = 'كرسي 15 000 DH'
      ad.description =
        at % 2
          ? 'اتصل 06 61 23 45 78: من 9-12'
          : 'هاتف: +212 537-660044 8h-18h<br>حساب MA64 0117 8000<br>مرجع REF-20241234<br>بريد 0661234578@a.ma<br>جوال +213 0555123456<br>بثمن 1500 DH 0522334455<br>أجل 31-08-27'
    })
    const frame = (await visit(page, platform, screen, { language: 'ar' })).at(-1) as Frame
    const found = await frame.locator(selector!).first().evaluate(places, fromTheLeft)
    expect(found, screen).toEqual([...found].sort((one, other) => one - other))
  }
})
