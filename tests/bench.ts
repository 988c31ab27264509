// Measures how fast screens appear, compared with an empty document in the same browser, and how much script they load.
// Goals: at most twice the time of the empty document, and at most 65 kB of script.
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Frame } from '@playwright/test'
import type { Account, User } from '../server/people'
import type { Platform } from '../server/platform'
import { sampleWorld } from '../server/world'
import { decrypt } from '../src/core/wire/envelope'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, open, type SignInOptions, signIn, test } from './app'
import { visit, visits } from './visits'

const runs = 50

const median = (values: number[]) => [...values].sort((a, b) => a - b)[values.length >> 1] ?? 0

/** Stores when the document was painted. A screen counts as painted when its texts are displayed. */
const recordPaintTime = () => {
  const check = () => {
    const screen = document.getElementById('AllPage')
    if (screen ? screen.hidden || !screen.textContent.trim() : document.readyState === 'loading') {
      return requestAnimationFrame(check)
    }
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => Object.assign(window, { painted: performance.now() })
    port2.postMessage('')
  }
  requestAnimationFrame(check)
}

/** Opens a page, and returns the milliseconds until it was painted. */
const measurePaintTime = async (frame: Frame, address: string) => {
  await frame.goto(address)
  const painted = await frame.waitForFunction(() => (window as { painted?: number }).painted)
  return (await painted.jsonValue()) as number
}

/** Returns the size of all scripts that a page has loaded, in bytes. */
const scriptSize = (frame: Frame) =>
  frame.evaluate(() =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name }) => name.endsWith('.js'))
      .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
  )

const measureScreen = async (frame: Frame, name: string) => {
  const emptyTimes: number[] = []
  const screenTimes: number[] = []
  // Alternate, so that other work of the machine slows both down equally.
  for (let run = 0; run < runs; run++) {
    emptyTimes.push(await measurePaintTime(frame, '/empty.html'))
    screenTimes.push(await measurePaintTime(frame, `/?${name}`))
  }
  return {
    screen: name,
    'empty document, ms': Math.round(median(emptyTimes)),
    'texts, ms': Math.round(median(screenTimes)),
    times: Math.round((median(screenTimes) / median(emptyTimes)) * 10) / 10,
    'script, kB': Math.round((await scriptSize(frame)) / 1000),
  }
}

test('measures how fast screens appear', async ({ page, platform }) => {
  test.setTimeout(120_000)
  writeFileSync(join(process.env.DIST ?? '', 'empty.html'), '<!doctype html>')
  await page.addInitScript(recordPaintTime)
  await signIn(page, platform)
  const results = [await measureScreen(page.mainFrame(), 'PageEvents_backbutton')]
  await open(page, 'HomeAplication')
  const content = await (await page.waitForSelector('#idHomeframe')).contentFrame()
  results.push(await measureScreen(content as Frame, 'HomeAplication_laboratoire_dentaire_p1'))
  console.table(results)
  expect(results.every(({ 'script, kB': script }) => script > 0)).toBe(true)
})

test('lists the screens that load the most script', async ({ browser, platform, baseURL }) => {
  test.setTimeout(1_800_000)
  const sizes = new Map<string, number>()
  for (const screen of Object.keys(visits) as ScreenName[]) {
    platform.reset(sampleWorld())
    const phone = await browser.newPage({ baseURL })
    await visit(phone, platform, screen)
    await phone.waitForLoadState('networkidle')
    // The shell and its header are screens, too.
    for (const frame of phone.frames()) {
      const name = frame.url().split('/?')[1]
      if (name) sizes.set(name, Math.max(sizes.get(name) ?? 0, await scriptSize(frame)))
    }
    await phone.close()
  }
  const largest = [...sizes].sort(([, sizeA], [, sizeB]) => sizeB - sizeA).slice(0, 10)
  console.table(largest.map(([screen, bytes]) => ({ screen, 'script, kB': Math.round(bytes / 100) / 10 })))
  expect(largest.at(-1)?.[1]).toBeGreaterThan(0)
})

/** Stores when the first row of a list was displayed. */
const recordListTime = (row: string) => {
  const check = () => {
    if (!document.querySelector(row)) return requestAnimationFrame(check)
    setTimeout(() => Object.assign(window, { listed: performance.now() }))
  }
  requestAnimationFrame(check)
}

const waitForListTime = async (frame: Frame) => {
  const listed = await frame.waitForFunction(() => (window as { listed?: number }).listed)
  return (await listed.jsonValue()) as number
}

/** The director's list of all users is the longest list. It comes in one response. */
test('measures how fast a list of 10,000 users appears and scrolls', async ({ page, platform }) => {
  test.setTimeout(120_000)
  const { users } = platform.world
  const [user] = users.slice(-1) as [User]
  for (let id = 10_001; users.length <= 10_000; id++) users.push({ ...user, id: `${id}` })
  await page.addInitScript(recordListTime, '.director_list')
  await signIn(page, platform, { kind: 'directeur_general' })
  await open(page, 'HomeAplication')
  const content = (await (await page.waitForSelector('#idHomeframe')).contentFrame()) as Frame
  const listTimes: number[] = []
  for (let run = 0; run < 10; run++) {
    await content.goto('/?HomeAplication_directeur_general_p2')
    listTimes.push(await waitForListTime(content))
  }
  const frames = await content.evaluate(async () => {
    const times: number[] = []
    for (let last = performance.now(); times.length < 200; ) {
      window.scrollBy(0, times.length < 100 ? 300 : 5000)
      await new Promise(requestAnimationFrame)
      times.push(performance.now() - last)
      last = performance.now()
    }
    return times.sort((a, b) => a - b)
  })
  console.table({
    'until displayed, ms': Math.round(median(listTimes)),
    'median frame while scrolling, ms': Math.round(median(frames)),
    '95th percentile, ms': Math.round(frames[190] ?? 0),
  })
  await expect(content.locator('.director_list .entry')).toHaveCount(10_000)
})

/** Fills a list up to this length with copies of its rows. */
const fillWithCopies = <Row extends { id: string }>(rows: Row[], length: number) => {
  const originals = [...rows]
  rows.length = 0
  for (let index = 0; index < length; index++) {
    rows.push({ ...(originals[index % originals.length] as Row), id: `${9000 + index}` })
  }
}

/** The length of the short lists. */
const fewRows = 10

interface GrowingList {
  options: SignInOptions
  /** Selects a row. The list counts as displayed when the first row exists. */
  row: string
  manyRows: number
  fill: (world: Platform['world'], length: number) => void
}

const practice = { kind: 'dentiste' }

const growingLists: Partial<Record<ScreenName, GrowingList>> = {
  HomeAplication_laboratoire_dentaire_p1: {
    options: {},
    row: '.editable_class .row',
    manyRows: 300,
    fill: ({ catalogues }, length) => fillWithCopies(catalogues.products, length),
  },
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-Add': {
    options: {},
    row: '.dentist',
    manyRows: 1000,
    fill: ({ accounts }, length) => {
      const dentist = accounts.find(({ kind }) => kind === 'chirurgien_dentiste') as Account
      for (let index = 0; index < length; index++) accounts.push({ ...dentist, id: `${9000 + index}` })
    },
  },
  // The list from which the user selects one of the city's laboratories.
  HomeAplication_p1: {
    options: { kind: 'chirurgien_dentiste', session: { PAGE_AUTOLODING: '201@Laboratoire Atlas' } },
    row: '.catalogue_class',
    manyRows: 1000,
    fill: ({ accounts, catalogues }, length) => {
      const laboratory = accounts.find(({ id }) => id === '201') as Account
      const [product] = catalogues.products
      const group = catalogues.classes.find(({ id }) => id === product?.class)
      for (let index = 0; index < length; index++) {
        const id = `${9000 + index}`
        accounts.push({ ...laboratory, id })
        catalogues.classes.push({ ...group!, id, laboratory: id })
        catalogues.products.push({ ...product!, id, class: id })
      }
    },
  },
  'HomeAplication_fournisseur_p1-myarticle_yne': {
    options: { kind: 'fournisseur' },
    row: '.product_grid .product_tile',
    manyRows: 1000,
    fill: ({ suppliers }, length) => {
      suppliers.products = suppliers.products.filter(({ account, state }) => account === '5' && state === 'y')
      fillWithCopies(suppliers.products, length)
    },
  },
  HomeAplication_p2_HistoryListCommand: {
    options: practice,
    row: '.order',
    manyRows: 1000,
    fill: ({ store }, length) => {
      store.orders = store.orders.filter(({ account }) => account === '1')
      fillWithCopies(store.orders, length)
    },
  },
  'HomeAplication_p5-appointmentswaiting': {
    options: { ...practice, session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } },
    row: '.part_entry',
    manyRows: 200,
    fill: ({ appointments }, length) => {
      appointments.bookings = appointments.bookings.filter(({ confirmed }) => !confirmed)
      fillWithCopies(appointments.bookings, length)
    },
  },
  'HomeAplication_p5-appointmentlist': {
    options: { ...practice, session: { PAGE_TempValue: 'RENDEZVOUS<@@>71<@@>dateday' } },
    row: '.day_slot',
    manyRows: 200,
    fill: ({ appointments }, length) => {
      fillWithCopies(appointments.bookings, length)
      const timeOf = (index: number) =>
        `${8 + Math.floor(index / 30)}:${String((index % 30) * 2).padStart(2, '0')}`.padStart(5, '0')
      for (const [index, booking] of appointments.bookings.entries()) {
        Object.assign(booking, { account: '71', confirmed: true, day: appointments.day, time: timeOf(index) })
      }
    },
  },
}

/** Simulates a phone with a processor that is six times slower. Goal: a list of 1,000 rows appears within a second. */
test('compares how fast long and short lists appear', async ({ page, platform }) => {
  test.setTimeout(600_000)
  const processor = await page.context().newCDPSession(page)
  const slow = (rate: number) => processor.send('Emulation.setCPUThrottlingRate', { rate })
  const { receive, release, world } = platform
  const results = []
  for (const [screen, { options, row, manyRows, fill }] of Object.entries(growingLists)) {
    await page.addInitScript(recordListTime, row)
    await signIn(page, platform, options)
    await open(page, screen)
    const content = (await (await page.waitForSelector('#idHomeframe')).contentFrame()) as Frame

    let length = fewRows
    // Measure only the app: the platform, which is slow with long lists, repeats its first response to each request.
    const replies = new Map<string, ReturnType<typeof receive>>()
    platform.receive = (query, host) => {
      const request = `${length} ${decrypt(release.passphrases.envelope, query)}`
      const reply = replies.get(request) ?? receive(query, host)
      replies.set(request, reply)
      return reply
    }
    const times: Record<number, number[]> = { [fewRows]: [], [manyRows]: [] }
    await slow(6)
    for (let run = 0; run < 8; run++) {
      for (length of [fewRows, manyRows]) {
        if (run === 0) fill(world, length)
        await content.goto(`/?${screen}`)
        const listTime = await waitForListTime(content)
        // Skip the first run, in which the platform creates the responses.
        if (run > 0) times[length]?.push(listTime)
      }
    }
    await slow(1)
    platform.receive = receive
    const few = median(times[fewRows] ?? [])
    const many = median(times[manyRows] ?? [])
    results.push({
      screen,
      rows: manyRows,
      'few, ms': Math.round(few),
      'many, ms': Math.round(many),
      times: Math.round((many / few) * 100) / 100,
    })
  }
  console.table(results)
  expect(results).toHaveLength(Object.keys(growingLists).length)
})
