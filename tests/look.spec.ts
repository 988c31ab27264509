// The controls, on the page of samples: everyone can read them, hit them and use them.
import { readdirSync } from 'node:fs'
import { createRequire } from 'node:module'
import { expect, type Page, test } from '@playwright/test'
import type { AxeResults } from 'axe-core'
import { createServer, type ViteDevServer } from 'vite'

// One server for all: each of them would prepare every module anew.
test.describe.configure({ mode: 'default' })

let server: ViteDevServer
let samples = ''

test.beforeAll(async () => {
  // It serves packages as they are. To bundle them first can end in a reload, and in lost taps.
  const optimizeDeps = { noDiscovery: true, include: [] }
  server = await createServer({ server: { port: 0 }, optimizeDeps, logLevel: 'error' })
  await server.listen()
  samples = `${server.resolvedUrls?.local[0]}samples.html`
})
test.afterAll(() => server.close())

test.use({ viewport: { width: 390, height: 844 } })

for (const theme of ['divor', 'black'])
  for (const language of ['fr', 'ar'])
    test(`nothing is hard to read or to reach in "${theme}", ${language}`, async ({ page }) => {
      await page.goto(`${samples}?theme=${theme}&lang=${language}`)
      await page.addScriptTag({ path: createRequire(import.meta.url).resolve('axe-core/axe.min.js') })
      const { violations } = await page.evaluate(() =>
        (window as unknown as { axe: { run: () => Promise<AxeResults> } }).axe.run(),
      )
      expect(violations.map(({ id, nodes }) => [id, nodes.map(node => node.html)])).toEqual([])

      const small = await page
        .locator('button:not(.row_tap), .row:has(.row_tap), select, textarea, .field input, #AllPage label:has(input)')
        .evaluateAll(controls =>
          controls
            .filter(
              control => control.getBoundingClientRect().height < 44 || control.getBoundingClientRect().width < 44,
            )
            .map(control => control.outerHTML),
        )
      expect(small).toEqual([])
      expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390)
    })

test('a button shows how its action goes and takes one tap at a time', async ({ page }) => {
  await page.clock.install()
  await page.goto(samples)
  await page.clock.pauseAt(Date.now() + 60_000)
  const outcomes = ['Terminé', 'Refusé', 'Erreur']
  for (const [at, outcome] of ['on', 'off', 'erorr'].entries()) {
    const control = page.getByRole('button', { name: `(${outcome})` })
    await control.click()
    await control.click()
    // The action has drawn the screen anew, and the state is still there.
    await expect(page.getByText(`Actions: ${at + 1}`)).toBeVisible()
    await expect(control.getByRole('img', { name: 'Chargement…' })).toBeVisible()
    await page.clock.runFor(1200)
    await expect(control.getByRole('img', { name: outcomes[at] })).toBeVisible()
    await page.clock.runFor(500)
    await expect(control.getByRole('img')).toHaveCount(0)
    await expect(page.getByText(`Actions: ${at + 1}`)).toBeVisible()
  }
})

test('what was typed outlives a new drawing; a wrong code does not', async ({ page }) => {
  await page.goto(samples)
  await page.locator('#filled').fill('Rabat')
  await page.locator('#code').pressSequentially('12a34')
  await page.locator('#switch').click()
  await expect(page.locator('#filled')).toHaveValue('Rabat')
  await expect(page.locator('#code')).toHaveValue('1234')
  await page.locator('#code').pressSequentially('56')
  await expect(page.getByText('Code erroné').last()).toBeVisible()
  await expect(page.locator('#code')).toHaveValue('')
})

const popup = (page: Page, kind: string, slot: string) =>
  page.evaluate(
    async ([folder, kind, slot]) => {
      const { openDialog } = await import(`${folder}dialog.ts`)
      const { fonction_AficheMsgPopUP } = await import(`${folder}popup.ts`)
      const { advertisementDialog } = await import(`${folder}advertisement.ts`)
      const shown = kind?.startsWith('txte') ? advertisementDialog('txte') : fonction_AficheMsgPopUP(kind)
      if (!shown) return
      openDialog(shown)
      const text = document.getElementById(slot as string) as HTMLElement
      text.textContent = 'Fermé le 5'
      return { id: shown.id, onTop: text.contains(document.elementFromPoint(195, text.getBoundingClientRect().y + 5)) }
    },
    ['/src/core/ui/', kind, slot],
  )

test('a popup covers the screen and takes its text by the given id', async ({ page }) => {
  for (const [kind, slot] of [
    ['tmp1', 'tmp_txt_1'],
    ['tmp3_parent', 'tmp_txt_1'],
    ['txtepub_parent_txte', 'txtepub_txt_1'],
  ] as const) {
    await page.goto(samples)
    expect(await popup(page, kind, slot)).toEqual({ id: kind, onTop: true })
  }
  expect(await popup(page, 'toString', '')).toBeUndefined()
})

test('for whoever prefers less motion, all is at once where it belongs', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.goto(samples)
  const moved = await page
    .getByRole('heading')
    .first()
    .evaluate(heading => {
      const { top } = heading.getBoundingClientRect()
      heading.style.translate = '0 100px'
      return heading.getBoundingClientRect().top - top
    })
  expect(moved).toBe(100)
})

test('every drawing becomes a picture at its address', async ({ page }) => {
  const addresses = readdirSync('src/core/pictures/drawings', { recursive: true, encoding: 'utf8' })
    .filter(file => file.endsWith('.svg'))
    .map(file => file.replace(/(\.(png|webp|gif))\.svg$/, '$1'))
  await page.goto(samples)
  const broken = await page.evaluate(async addresses => {
    const tried = await Promise.all(
      addresses.map(async address => {
        const picture = new Image()
        picture.src = address
        const drawn = await picture.decode().then(
          () => true,
          () => false,
        )
        const type = (await fetch(address)).headers.get('Content-Type') ?? ''
        return drawn && type.includes(address.split('.').pop() as string) ? [] : [address]
      }),
    )
    return tried.flat()
  }, addresses)
  expect(broken).toEqual([])
})
