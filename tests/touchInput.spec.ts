// Touch and typing: corrections within a word, keyboards that compose words, double taps and pull gestures.
import { toLatinDigits } from '../src/core/formats/strings'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, open, signIn, test } from './app'
import { visits } from './visits'
import { forms, textFieldSelector } from './visits/forms'

for (const [name, form] of Object.entries(forms))
  test(`the fields of ${name} keep the cursor in place when the user types within a word`, async ({
    page,
    platform,
  }) => {
    const screen = name as ScreenName
    form.before?.(platform.world)
    await visits[screen]?.(page, platform, screen)
    const app = page.frame('idHomeframe') ?? page.mainFrame()
    await form.open?.(app)
    await expect(app.locator(textFieldSelector).locator('visible=true').first()).toBeVisible()
    const keyboard = await page.context().newCDPSession(page)
    let price = 99
    // In a code, the next digit always goes into the next empty box.
    for (const field of await app.locator(`${textFieldSelector}:not([type=time], .code_boxes *)`).all()) {
      if (!(await field.isVisible()) || !(await field.isEnabled())) continue
      const isNumber = await field.evaluate(input => /tel|numeric|decimal/.test((input as HTMLInputElement).inputMode))
      // Use lower and lower numbers, because a discount must be below the price in the field before it.
      const [text, inserted, composed] = isNumber ? [`${--price}`, '٠', '١'] : ['Pe', "'", 'x']
      await field.fill(text)
      await field.press('ArrowLeft')
      await page.keyboard.insertText(inserted)
      // Phone keyboards compose a word before they insert it.
      await keyboard.send('Input.imeSetComposition', { text: composed, selectionStart: 1, selectionEnd: 1 })
      await page.keyboard.insertText(composed)
      const value = toLatinDigits(await field.inputValue()).replace('’', "'")
      expect(value).toBe(toLatinDigits(text[0] + inserted + composed + text[1]))
    }
  })

test('puts the next digit of a PIN in the next empty box, wherever the user taps', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, 'Gistion_page_G1_AccountProtection')
  const pin = content(page).locator('#CurrentPassword')
  await pin.tap()
  await page.keyboard.type('123')
  await pin.tap({ position: { x: 20, y: 20 } })
  await page.keyboard.type('456')
  await expect(pin).toHaveValue('123456')
})

test('hides the refresh indicator when the phone interrupts a pull to refresh', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_p4')
  await expect(content(page).locator('[id^=afiche_]').first()).toBeVisible()
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchCancel', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', { x: 200, y: 300 })
  for (const y of [330, 360, 420]) await touch('touchMove', { x: 200, y })
  const indicator = content(page).locator('.pull_mark')
  await expect(indicator).toHaveCount(1)
  await touch('touchCancel')
  await expect(indicator).toHaveCount(0)
})

test('shows the photo whose thumbnail the user has tapped, and opens it at full size', async ({ page, platform }) => {
  const session = { PAGE_TempValue: 'NOTIFICATION<@@>101' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  await open(page, 'HomeAplication_p2_produit')
  const app = content(page)
  await app.getByRole('button', { name: '2 of' }).tap()
  await app.getByRole('button', { name: 'Enlarge' }).tap()
  await expect(app.getByRole('dialog').getByRole('img')).toHaveAttribute('src', /-2\.svg$/)
})

test('closes the keyboard when the user presses the search key', async ({ page, platform }) => {
  const session = { PAGE_TempValue: 'PATIENT<@@>PAGE_home' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  await open(page, 'HomeAplication_p11-fichepatient_recherche')
  const nameField = content(page).getByRole('searchbox')
  await nameField.tap()
  await page.keyboard.press('Enter')
  await expect(nameField).not.toBeFocused()
})
