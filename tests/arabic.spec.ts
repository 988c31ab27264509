// Arabic text: its font, letters that must not be cut off, and the order of numbers and Latin words.
import type { Frame, Locator } from '@playwright/test'
import sharp from 'sharp'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, installedStorage, open, seedStorage, signIn, test } from './app'
import { visit } from './visits'

// Phones have about three device pixels per CSS pixel.
test.use({ deviceScaleFactor: 3 })

test('shows Arabic text only after its font has loaded', async ({ page, platform }) => {
  await page.addInitScript(() => {
    const check = () => {
      const screen = document.getElementById('AllPage')
      if (!screen?.checkVisibility() || !/[ء-ي]/.test(screen.textContent)) return requestAnimationFrame(check)
      document.documentElement.dataset.hasFont = `${document.fonts.check('1rem "Readex Pro"', 'ع')}`
    }
    requestAnimationFrame(check)
  })
  // The font loads later than everything else.
  await page.route('**/*arabic*.woff2', async route => {
    await new Promise(done => setTimeout(done, 1000))
    await route.continue()
  })
  await signIn(page, platform, { language: 'ar' })
  await open(page, 'HomeAplication')
  for (const frame of ['#idHomeconfig', '#idHomeframe'])
    await expect(page.frameLocator(frame).locator('[data-has-font]')).toHaveAttribute('data-has-font', 'true')
})

test('shows Arabic text in a fallback font if the Arabic font doesn’t load', async ({ page }) => {
  await page.route('**/*arabic*.woff2', () => {})
  await seedStorage(page, { ...installedStorage('ar'), LS_PageGoINSTALL: 'Install_Mail' })
  await page.goto('/?Install_Mail', { waitUntil: 'commit' })
  await expect(page.getByRole('heading')).toBeVisible()
})

/** Replaces the text of an element by letters that reach far up and down, and hides everything else. */
const showOnlyTallLetters = (element: HTMLElement | SVGElement) => {
  const word = 'أعرج غيّ'
  if (element instanceof HTMLSelectElement) element.add(new Option(word, word, true, true))
  else if (!(element instanceof HTMLInputElement)) element.textContent = word
  else if (element.placeholder) Object.assign(element, { value: '', placeholder: word })
  else Object.assign(element, { type: 'text', value: word })
  element.id = 'alone'
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(`
    * { visibility: hidden; transition: none !important }
    :root, body, #alone { border-color: #fff; background: #fff; color: #000 }
    #alone { visibility: visible }
    #alone.whole, .whole::placeholder { overflow: visible; line-height: 2.5 }`)
  document.adoptedStyleSheets = [sheet]
}

/** Returns the height of an element's visible letters, in device pixels. */
const visibleHeight = async (element: Locator) =>
  (
    await sharp(await element.screenshot())
      .trim()
      .toBuffer({ resolveWithObject: true })
  ).info.height

/** Elements with little room above and below their text. */
const tightElements: Partial<Record<ScreenName, string[]>> = {
  Gistion_page_G1_PersonalInfo: ['.field input', '.field select'],
  'HomeAplication_p11-fichepatient_recherche': ['[type=search]'],
  'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit': ['#idinput_prixvent'],
  HomeAplication_p2_class: ['.shell_name small', '.shell_name strong', '.product_tile strong'],
  HomeAplication_Anonnce_bonne_occasion_p1: ['.ad_title'],
  HomeAplication_p7: ['.text_card span'],
}

for (const [screen, selectors] of Object.entries(tightElements) as [ScreenName, string[]][])
  test(`doesn’t cut off Arabic letters on ${screen}`, async ({ page, platform }) => {
    const [header, screenFrame] = (await visit(page, platform, screen, { language: 'ar' })) as [Frame, Frame]
    for (const selector of selectors) {
      const frame = selector.startsWith('.shell') ? header : screenFrame
      await frame.locator(selector).first().evaluate(showOnlyTallLetters)
      const element = frame.locator('#alone')
      // Measure the letters, then measure them again in an element with enough room.
      const height = await visibleHeight(element)
      await element.evaluate(element => element.classList.add('whole'))
      // The two screenshots may differ by a pixel at the edge of a letter.
      expect((await visibleHeight(element)) - height, selector).toBeLessThan(2)
      await element.evaluate(element => element.removeAttribute('id'))
    }
  })

// Firefox and Safari would separate a styled first letter from the rest of its word.
test('doesn’t style the first letter of Arabic headings', async ({ page, platform }) => {
  const frame = (await visit(page, platform, 'HomeAplication_p7', { language: 'ar' })).at(-1) as Frame
  const firstLetterTransform = (heading: Element) => getComputedStyle(heading, '::first-letter').textTransform
  expect(await frame.getByRole('heading').first().evaluate(firstLetterTransform)).toBe('none')
})

test('ends a shortened Arabic text with an ellipsis', async ({ page, platform }) => {
  const frame = (await visit(page, platform, 'HomeAplication_p2_class', { language: 'ar' })).at(-1) as Frame
  await frame.locator('.product_tile strong').first().evaluate(showOnlyTallLetters)
  const element = frame.locator('#alone')
  const start = await element.evaluate(element => {
    element.textContent = 'كرسي أسنان '.repeat(30)
    return Number.parseFloat(getComputedStyle(element).paddingLeft)
  })
  // The ellipsis is at the left end, where a screenshot has to contain dark pixels.
  const { x, y, height } = (await element.boundingBox())!
  const clip = { x: x + start - 9, y, width: 8, height }
  const { channels } = await sharp(await page.screenshot({ clip })).stats()
  expect(channels[0]?.min).toBeLessThan(200)
})

/** Returns the left edge of each word in a text. */
const leftEdges = (text: HTMLElement | SVGElement, words: string[]) =>
  words.map(word => {
    const nodes = document.createTreeWalker(text, NodeFilter.SHOW_TEXT)
    const range = document.createRange()
    while (nodes.nextNode()) {
      const index = nodes.currentNode.textContent?.indexOf(word) ?? -1
      if (index < 0) continue
      range.setStart(nodes.currentNode, index)
      range.setEnd(nodes.currentNode, index + word.length)
      return range.getBoundingClientRect().left
    }
    throw new Error(`The text doesn’t contain “${word}”.`)
  })

test('displays numbers and Latin words within Arabic texts in the correct order', async ({ page, platform }) => {
  for (const [screen, selector, ...wordsFromLeft] of [
    ['HomeAplication_patientdentiste_p1', '#name_info_Patientdentiste', 'بنعلي', 'سلمى', 'Dr.'],
    ['HomeAplication_p10', '.row_text:has-text("بقيمة")', '150', 'DH', 'بقيمة'],
    ['HomeAplication_p7', '.text_card span:has-text("اتصل")', '12:30', '08:30', '06', '61', '23', '45', '78', 'اتصل'],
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
    platform.world.ads.all.forEach((ad, index) => {
      ad.title = 'كرسي 15 000 DH'
      ad.description =
        index % 2
          ? 'اتصل 06 61 23 45 78: من 08:30-12:30'
          : 'هاتف: +212 537-660044 8h-18h<br>حساب MA64 0117 8000<br>مرجع REF-20241234<br>بريد 0661234578@a.ma<br>جوال +213 0555123456<br>بثمن 1500 DH 0522334455<br>أجل 31-08-27'
    })
    const frame = (await visit(page, platform, screen, { language: 'ar' })).at(-1) as Frame
    const edges = await frame.locator(selector!).first().evaluate(leftEdges, wordsFromLeft)
    expect(edges, screen).toEqual([...edges].sort((left, right) => left - right))
  }
})
