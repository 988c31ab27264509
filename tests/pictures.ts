// Draws every screen as a person sees it: light, dark and in Arabic, side by side, and all of them small on one sheet.
// `npm run pictures -- -g HomeAplication_p2` draws some of them. The pictures stand in `.local/pictures/`.
import { mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import type { ScreenName } from '../src/core/wire/screenNames'
import { test } from './app'
import { visit, visits } from './visits'
import type { Look } from './visits/visit'

test.use({ contextOptions: { reducedMotion: 'reduce' } })

const folder = '.local/pictures'
const looks: Look[] = [{}, { theme: 'black' }, { language: 'ar' }]

/** Pictures in rows, each in a cell of its own. */
const sheet = (
  pictures: (string | Buffer)[],
  file: string,
  { width = 390, height = 844, columns = 3, gap = 12 } = {},
) =>
  sharp({
    create: {
      width: Math.min(columns, pictures.length) * (width + gap) + gap,
      height: Math.ceil(pictures.length / columns) * (height + gap) + gap,
      channels: 3,
      background: '#888',
    },
  })
    .composite(
      pictures.map((input, at) => ({
        input,
        left: gap + (at % columns) * (width + gap),
        top: gap + Math.floor(at / columns) * (height + gap),
      })),
    )
    .png()
    .toFile(file)

for (const screen of Object.keys(visits) as ScreenName[])
  test(screen, async ({ page, platform, browser, baseURL }) => {
    mkdirSync(folder, { recursive: true })
    const pictures: Buffer[] = []
    for (const look of looks) {
      const context = await browser.newContext({ viewport: page.viewportSize(), baseURL, reducedMotion: 'reduce' })
      const phone = await context.newPage()
      await visit(phone, platform, screen, look)
      pictures.push(await phone.screenshot())
      await context.close()
    }
    const { width, height } = page.viewportSize() ?? { width: 390, height: 844 }
    await sheet(pictures, join(folder, `${screen}.png`), { width, height })
  })

test.afterAll(async () => {
  const files = readdirSync(folder).filter(file => file.endsWith('.png') && file !== 'all.png')
  const size = { width: 195, height: 422 }
  const small = files.map(file =>
    sharp(join(folder, file)).extract({ left: 12, top: 12, width: 390, height: 844 }).resize(size).toBuffer(),
  )
  await sheet(await Promise.all(small), join(folder, 'all.png'), { ...size, columns: 12 })
})
