// Hands correct in the middle of a word, tap beside what they mean, and type on keyboards that put words together.
import { toLatinDigits } from '../src/core/formats/digits'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, open, signIn, test } from './app'
import { visits } from './visits'
import { forms, textFieldSelector } from './visits/forms'

for (const [name, form] of Object.entries(forms))
  test(`${name} takes what is typed in the middle of a word where it is typed`, async ({ page, platform }) => {
    const screen = name as ScreenName
    form.before?.(platform.world)
    await visits[screen]?.(page, platform, screen)
    const app = page.frame('idHomeframe') ?? page.mainFrame()
    await form.open?.(app)
    await expect(app.locator(textFieldSelector).locator('visible=true').first()).toBeVisible()
    const keyboard = await page.context().newCDPSession(page)
    let price = 99
    for (const field of await app.locator(`${textFieldSelector}:not([type=time])`).all()) {
      if (!(await field.isVisible()) || !(await field.isEnabled())) continue
      const isNumber = await field.evaluate(one => /tel|numeric|decimal/.test((one as HTMLInputElement).inputMode))
      // A discount has to be lower than the price before it.
      const [word, sign, letter] = isNumber ? [`${--price}`, '٠', '١'] : ['Pe', "'", 'x']
      await field.fill(word)
      await field.press('ArrowLeft')
      await page.keyboard.insertText(sign)
      await keyboard.send('Input.imeSetComposition', { text: letter, selectionStart: 1, selectionEnd: 1 })
      await page.keyboard.insertText(letter)
      const shown = toLatinDigits(await field.inputValue()).replace('’', "'")
      expect(shown).toBe(toLatinDigits(word[0] + sign + letter + word[1]))
    }
  })

test('a PIN goes on in the marked box, wherever its boxes are tapped', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, 'Gistion_page_G1_AccountProtection')
  const pin = content(page).locator('#CurrentPassword')
  await pin.tap()
  await page.keyboard.type('123')
  await pin.tap({ position: { x: 20, y: 20 } })
  await page.keyboard.type('456')
  await expect(pin).toHaveValue('123456')
})

test('a pull that the phone takes for a gesture of its own leaves nothing behind', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_p4')
  await expect(content(page).locator('[id^=afiche_]').first()).toBeVisible()
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchCancel', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', { x: 200, y: 300 })
  for (const y of [330, 360, 420]) await touch('touchMove', { x: 200, y })
  const mark = content(page).locator('.pull_mark')
  await expect(mark).toHaveCount(1)
  await touch('touchCancel')
  await expect(mark).toHaveCount(0)
})

test('a double tap brings a photo closer, and not back at once', async ({ page, platform }) => {
  const session = { PAGE_TempValue: 'NOTIFICATION<@@>101' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  await open(page, 'HomeAplication_p2_produit')
  const app = content(page)
  await app
    .getByRole('button', { name: /^Enlarge/ })
    .nth(1)
    .tap()
  const photo = app.getByRole('dialog').getByRole('button', { name: 'Enlarge' })
  await expect(photo.getByRole('img')).toHaveAttribute('src', /-2\.svg$/)
  await photo.dblclick()
  await expect(photo).toHaveAttribute('aria-pressed', 'true')
})

test('one setting shows that it waits while another one is saved', async ({ page, platform }) => {
  const session = { PAGE_TempValue: 'RENDEZVOUS<@@>71' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  await open(page, 'HomeAplication_p5-settings')
  const app = content(page)
  const [booking, length] = [app.getByRole('switch').first(), app.getByRole('combobox')]
  await expect(length).toHaveCSS('pointer-events', 'auto')
  let answer = () => {}
  const released = new Promise<void>(resolve => {
    answer = resolve
  })
  await page.route('**/Apps.php?*', route => released.then(() => route.continue()))
  await booking.tap()
  await expect(length).toHaveCSS('pointer-events', 'none')
  answer()
  await expect(length).toHaveCSS('pointer-events', 'auto')
  await page.route('**/Apps.php?*', () => {})
  await length.selectOption('45')
  await expect(booking).toHaveCSS('pointer-events', 'none')
})

test('the keyboard’s own key for searching makes room for what was found', async ({ page, platform }) => {
  const session = { PAGE_TempValue: 'PATIENT<@@>06700011' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  await open(page, 'HomeAplication_p11-fichepatient_recherche')
  const name = content(page).getByRole('searchbox')
  await name.tap()
  await page.keyboard.press('Enter')
  await expect(name).not.toBeFocused()
})
