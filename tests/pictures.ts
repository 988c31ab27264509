// Draws every screen as people see it, six pictures side by side: light, dark, in Arabic; on a small phone where all names
// are long, on a large one where there is nothing to show yet, and while the servers answer nothing that it asks.
// `npm run pictures -- -g HomeAplication_p2` draws some of them. The pictures stand in `.local/pictures/`, and all screens
// small on one sheet.
import { mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import type { Platform } from '../server/platform'
import { sampleWorld, type World } from '../server/world'
import type { ScreenName } from '../src/core/wire/screenNames'
import { test } from './app'
import { visit, visits } from './visits'
import type { Appearance } from './visits/visit'

test.use({ contextOptions: { reducedMotion: 'reduce' } })

const folder = '.local/pictures'

/** What people write themselves, once as long as they can be expected to. */
const long = /^(name|firstName|title|district|label|brand|reason|author|fr|ar|en)$/
const lengthen = (value: object) => {
  for (const [key, part] of Object.entries(value)) {
    if (typeof part === 'object' && part) lengthen(part)
    else if (typeof part === 'string' && part && long.test(key))
      Object.assign(value, { [key]: `${part} ${part} Benabdellah` })
  }
}

/** Leaves the people and their accounts, and nothing that they have made. */
const clear = (world: World) => {
  const made = [world.shell, world.menus, world.laboratories, world.suppliers, world.appointments, world.store]
  for (const part of [...made, world.ads, world.trades, world.unions] as object[])
    for (const list of Object.values(part)) if (Array.isArray(list)) list.length = 0
  world.patients.length = 0
}

/** The shell goes on, and the screen gets no answer. */
const refuse = ({ state, log }: Platform) => {
  const needed = /^(Gistion_Config|CompteUser_|NOTIFICATION|ADS|checkConnection)/
  state.trouble = verb => (needed.test(verb) || !log.length ? undefined : 503)
}

const small = { width: 320, height: 568 }
const usual = { width: 390, height: 844 }
const large = { width: 412, height: 915 }

const appearances: (Appearance & { size?: typeof usual; before?: (platform: Platform) => void })[] = [
  {},
  { theme: 'black' },
  { language: 'ar' },
  { size: small, before: ({ world }) => lengthen(world) },
  { size: large, language: 'en', before: ({ world }) => clear(world) },
  { before: refuse },
]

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
  test(screen, async ({ platform, browser, baseURL }) => {
    mkdirSync(folder, { recursive: true })
    const pictures: Buffer[] = []
    for (const { size: viewport = usual, before, ...appearance } of appearances) {
      platform.reset(sampleWorld())
      before?.(platform)
      const phone = await browser.newPage({ viewport, baseURL, reducedMotion: 'reduce' })
      const arrived = visit(phone, platform, screen, appearance)
      // Not every screen can be reached then; the picture tells where one ends.
      await (before ? Promise.race([arrived.catch(() => {}), phone.waitForTimeout(4000)]) : arrived)
      // Where a person ends up who got no answer.
      if (platform.state.trouble) await phone.waitForTimeout(2000)
      pictures.push(await phone.screenshot())
      await phone.close()
    }
    await sheet(pictures, join(folder, `${screen}.png`), large)
  })

test.afterAll(async () => {
  const files = readdirSync(folder).filter(file => file.endsWith('.png') && file !== 'all.png')
  const size = { width: 195, height: 422 }
  const small = files.map(file =>
    sharp(join(folder, file))
      .extract({ left: 12, top: 12, ...usual })
      .resize(size)
      .toBuffer(),
  )
  await sheet(await Promise.all(small), join(folder, 'all.png'), { ...size, columns: 12 })
})
