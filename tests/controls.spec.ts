// The controls on the page of samples: accessibility, taps, dialogs and pictures.
import { readdirSync } from 'node:fs'
import { createRequire } from 'node:module'
import { expect, type Page, test } from '@playwright/test'
import type { AxeResults } from 'axe-core'
import { createServer, type ViteDevServer } from 'vite'

// Run all tests in one worker, so that they share a server. Each server would have to compile every module again.
test.describe.configure({ mode: 'default' })

let server: ViteDevServer
let samplesUrl = ''

test.beforeAll(async () => {
  // Don't let Vite bundle packages first. It may reload the page when it has finished, and taps would be lost.
  const optimizeDeps = { noDiscovery: true, include: [] }
  server = await createServer({ server: { port: 0 }, optimizeDeps, logLevel: 'error' })
  await server.listen()
  samplesUrl = `${server.resolvedUrls?.local[0]}samples.html`
})
test.afterAll(() => server.close())

test.use({ viewport: { width: 390, height: 844 } })

for (const theme of ['divor', 'black'])
  for (const language of ['fr', 'ar'])
    test(`the controls pass the accessibility checks in the theme "${theme}" and the language "${language}"`, async ({
      page,
    }) => {
      await page.goto(`${samplesUrl}?theme=${theme}&lang=${language}`)
      await page.addScriptTag({ path: createRequire(import.meta.url).resolve('axe-core/axe.min.js') })
      const { violations } = await page.evaluate(() =>
        (window as unknown as { axe: { run: () => Promise<AxeResults> } }).axe.run(),
      )
      expect(violations.map(({ id, nodes }) => [id, nodes.map(node => node.html)])).toEqual([])

      const tooSmall = await page
        .locator('button:not(.row_tap), .row:has(.row_tap), select, textarea, .field input, #AllPage label:has(input)')
        .evaluateAll(controls =>
          controls
            .filter(
              control => control.getBoundingClientRect().height < 44 || control.getBoundingClientRect().width < 44,
            )
            .map(control => control.outerHTML),
        )
      expect(tooSmall).toEqual([])
      expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390)
    })

test('a button ignores further taps until the result of the first tap is displayed', async ({ page }) => {
  await page.clock.install()
  await page.goto(samplesUrl)
  await page.clock.pauseAt(Date.now() + 60_000)
  const iconNames = ['Terminé', 'Refusé', 'Erreur']
  for (const [index, result] of ['on', 'off', 'error'].entries()) {
    const control = page.getByRole('button', { name: `(${result})` })
    await control.click()
    await control.click()
    // The action has re-rendered the screen, which must not reset the button.
    await expect(page.getByText(`Actions: ${index + 1}`)).toBeVisible()
    await expect(control.getByRole('img', { name: 'Chargement…' })).toBeVisible()
    await page.clock.runFor(1200)
    await expect(control.getByRole('img', { name: iconNames[index] })).toBeVisible()
    await page.clock.runFor(500)
    await expect(control.getByRole('img')).toHaveCount(0)
    await expect(page.getByText(`Actions: ${index + 1}`)).toBeVisible()
  }
})

test('keeps typed text when the screen is re-rendered, but clears a wrong code', async ({ page }) => {
  await page.goto(samplesUrl)
  await page.locator('#filled').fill('Rabat')
  await page.locator('#code').pressSequentially('12a34')
  await page.locator('#switch').click()
  await expect(page.locator('#filled')).toHaveValue('Rabat')
  await expect(page.locator('#code')).toHaveValue('1234')
  await page.locator('#code').pressSequentially('56')
  await expect(page.getByText('Code erroné').last()).toBeVisible()
  await expect(page.locator('#code')).toHaveValue('')
})

/** Opens a popup and writes into its text element. Returns its id, and whether that text is in front of the screen. */
const openPopup = (page: Page, kind: string, textId: string) =>
  page.evaluate(
    async ([folder, kind, textId]) => {
      const { openDialog } = await import(`${folder}dialog.ts`)
      const { fonction_AficheMsgPopUP } = await import(`${folder}documentedFunctions.ts`)
      const dialog = fonction_AficheMsgPopUP(kind)
      if (!dialog) return
      openDialog(dialog)
      const text = document.getElementById(textId as string) as HTMLElement
      text.textContent = 'Fermé le 5'
      const { y } = text.getBoundingClientRect()
      return { id: dialog.id, isInFront: text.contains(document.elementFromPoint(195, y + 5)) }
    },
    ['/src/core/ui/', kind, textId],
  )

test('displays popups in front of all other content', async ({ page }) => {
  for (const [kind, textId] of [
    ['tmp1', 'tmp_txt_1'],
    ['tmp3_parent', 'tmp_txt_1'],
  ] as const) {
    await page.goto(samplesUrl)
    expect(await openPopup(page, kind, textId)).toEqual({ id: kind, isInFront: true })
  }
  expect(await openPopup(page, 'unknown', '')).toBeUndefined()
})

test('moves elements without an animation when the user prefers reduced motion', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.goto(samplesUrl)
  const distance = await page
    .getByRole('heading')
    .first()
    .evaluate(heading => {
      const { top } = heading.getBoundingClientRect()
      heading.style.translate = '0 100px'
      return heading.getBoundingClientRect().top - top
    })
  expect(distance).toBe(100)
})

test('converts SVG drawings to the image format of the requested file extension', async ({ page }) => {
  const addresses = readdirSync('src/core/pictures/drawings', { recursive: true, encoding: 'utf8' })
    .filter(file => file.endsWith('.svg'))
    .map(file => file.replace(/(\.(png|webp|gif))\.svg$/, '$1'))
  await page.goto(samplesUrl)
  const broken = await page.evaluate(async addresses => {
    const failedAddresses = await Promise.all(
      addresses.map(async address => {
        const picture = new Image()
        picture.src = address
        const isDisplayed = await picture.decode().then(
          () => true,
          () => false,
        )
        const type = (await fetch(address)).headers.get('Content-Type') ?? ''
        return isDisplayed && type.includes(address.split('.').pop() as string) ? [] : [address]
      }),
    )
    return failedAddresses.flat()
  }, addresses)
  expect(broken).toEqual([])
})
