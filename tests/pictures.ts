// Takes screenshots of every screen, six for each: in the light theme, the dark theme and Arabic, on a small phone with long
// names, on a large phone without data, and while the screen's own requests fail. `npm run pictures -- -g HomeAplication_p2`
// takes only some of them. They are saved in `.local/pictures/`, with an overview of all screens in `all.png`.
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

/** The fields of the sample data that contain texts written by users. */
const userTexts = /^(name|firstName|title|district|label|brand|reason|author|fr|ar|en)$/

/** Makes all texts written by users as long as they can be expected to be. */
const lengthenTexts = (value: object) => {
  for (const [key, part] of Object.entries(value)) {
    if (typeof part === 'object' && part) lengthenTexts(part)
    else if (typeof part === 'string' && part && userTexts.test(key))
      Object.assign(value, { [key]: `${part} ${part} Benabdellah` })
  }
}

/** Empties the lists of all areas, such as those of ads and orders. Users and their accounts stay. */
const clearData = ({
  notifications,
  advertisements,
  catalogues,
  laboratories,
  suppliers,
  appointments,
  store,
  ads,
  trades,
  unions,
  patients,
}: World) => {
  const areas: object[] = [catalogues, laboratories, suppliers, appointments, store, ads, trades, unions]
  for (const list of areas.flatMap(area => Object.values(area))) if (Array.isArray(list)) list.length = 0
  for (const list of [notifications, advertisements, patients]) list.length = 0
}

/** Lets all requests fail except those of the shell. */
const failScreenRequests = ({ state, log }: Platform) => {
  const shellRequests = /^(Gistion_Config|CompteUser_|NOTIFICATION|ADS|checkConnection)/
  state.trouble = verb => (shellRequests.test(verb) || !log.length ? undefined : 503)
}

const smallPhone = { width: 320, height: 568 }
const usualPhone = { width: 390, height: 844 }
const largePhone = { width: 412, height: 915 }

const variants: (Appearance & { viewport?: typeof usualPhone; prepare?: (platform: Platform) => void })[] = [
  {},
  { theme: 'black' },
  { language: 'ar' },
  { viewport: smallPhone, prepare: ({ world }) => lengthenTexts(world) },
  { viewport: largePhone, language: 'en', prepare: ({ world }) => clearData(world) },
  { prepare: failScreenRequests },
]

/** Saves pictures as one image, arranged in rows of cells of the given size. */
const saveSheet = (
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
      pictures.map((input, index) => ({
        input,
        left: gap + (index % columns) * (width + gap),
        top: gap + Math.floor(index / columns) * (height + gap),
      })),
    )
    .png()
    .toFile(file)

for (const screen of Object.keys(visits) as ScreenName[])
  test(screen, async ({ platform, browser, baseURL }) => {
    mkdirSync(folder, { recursive: true })
    const pictures: Buffer[] = []
    for (const { viewport = usualPhone, prepare, ...appearance } of variants) {
      platform.reset(sampleWorld())
      prepare?.(platform)
      const phone = await browser.newPage({ viewport, baseURL, reducedMotion: 'reduce' })
      const opened = visit(phone, platform, screen, appearance)
      // Some screens can't be opened with changed data or failing requests. The picture then shows where the user ends up.
      await (prepare ? Promise.race([opened.catch(() => {}), phone.waitForTimeout(4000)]) : opened)
      // Failed requests are repeated before the app shows an error or another screen.
      if (platform.state.trouble) await phone.waitForTimeout(2000)
      pictures.push(await phone.screenshot())
      await phone.close()
    }
    await saveSheet(pictures, join(folder, `${screen}.png`), largePhone)
  })

test.afterAll(async () => {
  const files = readdirSync(folder).filter(file => file.endsWith('.png') && file !== 'all.png')
  const thumbnail = { width: 195, height: 422 }
  // The first picture on each sheet shows the screen in the light theme.
  const thumbnails = files.map(file =>
    sharp(join(folder, file))
      .extract({ left: 12, top: 12, ...usualPhone })
      .resize(thumbnail)
      .toBuffer(),
  )
  await saveSheet(await Promise.all(thumbnails), join(folder, 'all.png'), { ...thumbnail, columns: 12 })
})
