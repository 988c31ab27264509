// How long a screen takes until its texts stand there, beside an empty document in the same browser, and how much script
// it loads. The aim is twice the time of the empty document, and 65 kB.
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Frame } from '@playwright/test'
import type { Account, User } from '../server/people'
import type { Platform } from '../server/platform'
import { sampleWorld } from '../server/world'
import { b64_replace_decrypted } from '../src/core/wire/envelope'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, open, signIn, test } from './app'
import { visit, visits } from './visits'

const runs = 50

const median = (values: number[]) => [...values].sort((a, b) => a - b)[values.length >> 1] ?? 0

/** Notes when a document is painted: an empty one as it stands, a screen with its texts. */
const watch = () => {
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

const timeOf = async (frame: Frame, address: string) => {
  await frame.goto(address)
  const painted = await frame.waitForFunction(() => (window as { painted?: number }).painted)
  return (await painted.jsonValue()) as number
}

const scriptOf = (frame: Frame) =>
  frame.evaluate(() =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name }) => name.endsWith('.js'))
      .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
  )

const measure = async (frame: Frame, name: string) => {
  const empty: number[] = []
  const screen: number[] = []
  // By turns, so that whatever else the machine does slows both alike.
  for (let run = 0; run < runs; run++) {
    empty.push(await timeOf(frame, '/empty.html'))
    screen.push(await timeOf(frame, `/?${name}`))
  }
  return {
    screen: name,
    'empty document, ms': Math.round(median(empty)),
    'texts, ms': Math.round(median(screen)),
    times: Math.round((median(screen) / median(empty)) * 10) / 10,
    'script, kB': Math.round((await scriptOf(frame)) / 1000),
  }
}

test('how fast a screen stands there', async ({ page, platform }) => {
  test.setTimeout(120_000)
  writeFileSync(join(process.env.DIST ?? '', 'empty.html'), '<!doctype html>')
  await page.addInitScript(watch)
  await signIn(page, platform)
  const results = [await measure(page.mainFrame(), 'PageEvents_backbutton')]
  await open(page, 'HomeAplication')
  const content = await (await page.waitForSelector('#idHomeframe')).contentFrame()
  results.push(await measure(content as Frame, 'HomeAplication_laboratoire_dentaire_p1'))
  console.table(results)
  expect(results.every(({ 'script, kB': script }) => script > 0)).toBe(true)
})

test('what the largest screens load', async ({ browser, platform, baseURL }) => {
  test.setTimeout(1_800_000)
  const sizes = new Map<string, number>()
  for (const screen of Object.keys(visits) as ScreenName[]) {
    platform.reset(sampleWorld())
    const phone = await browser.newPage({ baseURL })
    await visit(phone, platform, screen)
    await phone.waitForLoadState('networkidle')
    // The shell and its header are screens as well.
    for (const frame of phone.frames()) {
      const name = frame.url().split('/?')[1]
      if (name) sizes.set(name, Math.max(sizes.get(name) ?? 0, await scriptOf(frame)))
    }
    await phone.close()
  }
  const largest = [...sizes].sort(([, one], [, other]) => other - one).slice(0, 10)
  console.table(largest.map(([screen, bytes]) => ({ screen, 'script, kB': Math.round(bytes / 100) / 10 })))
  expect(largest.at(-1)?.[1]).toBeGreaterThan(0)
})

/** How the longest list there is comes and scrolls: everybody on the platform, in one reply. */
test('ten thousand people', async ({ page, platform }) => {
  test.setTimeout(120_000)
  const { users } = platform.world
  const [person] = users.slice(-1) as [User]
  for (let id = 10_001; users.length <= 10_000; id++) users.push({ ...person, id: `${id}` })
  await page.addInitScript(() => {
    const check = () => {
      if (!document.querySelector('.director_list')) return requestAnimationFrame(check)
      setTimeout(() => Object.assign(window, { listed: performance.now() }))
    }
    requestAnimationFrame(check)
  })
  await signIn(page, platform, { kind: 'directeur_general' })
  await open(page, 'HomeAplication')
  const content = (await (await page.waitForSelector('#idHomeframe')).contentFrame()) as Frame
  const listed: number[] = []
  for (let run = 0; run < 10; run++) {
    await content.goto('/?HomeAplication_directeur_general_p2')
    listed.push(
      (await (await content.waitForFunction(() => (window as { listed?: number }).listed)).jsonValue()) as number,
    )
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
    people: await content.locator('.director_list .entry').count(),
    'until they stand there, ms': Math.round(median(listed)),
    'a frame of scrolling, ms': Math.round(median(frames)),
    'the slowest of twenty, ms': Math.round(frames[190] ?? 0),
  })
  expect(await content.locator('.director_list .entry').count()).toBe(10_000)
})

/** Makes a list as long as stated out of what stands there. */
const repeat = <Row extends { id: string }>(rows: Row[], length: number) => {
  const some = [...rows]
  rows.length = 0
  for (let at = 0; at < length; at++) rows.push({ ...(some[at % some.length] as Row), id: `${9000 + at}` })
}

interface Growing {
  who: Parameters<typeof signIn>[2]
  /** What stands there when the person can begin. */
  row: string
  small: number
  grown: number
  fill: (world: Platform['world'], length: number) => void
}

const practice = { kind: 'dentiste' }

const growing: Partial<Record<ScreenName, Growing>> = {
  HomeAplication_laboratoire_dentaire_p1: {
    who: {},
    row: '.menu_class .row',
    small: 10,
    grown: 300,
    fill: ({ menus }, length) => repeat(menus.products, length),
  },
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-Add': {
    who: {},
    row: '.dentist',
    small: 10,
    grown: 3000,
    fill: ({ accounts }, length) => {
      const dentist = accounts.find(({ kind }) => kind === 'chirurgien_dentiste') as Account
      for (let at = 0; at < length; at++) accounts.push({ ...dentist, id: `${9000 + at}` })
    },
  },
  // The choice among the laboratories of a city.
  HomeAplication_p1: {
    who: { kind: 'chirurgien_dentiste', session: { PAGE_AUTOLODING: '201@Laboratoire Atlas' } },
    row: '.catalogue_class',
    small: 10,
    grown: 3000,
    fill: ({ accounts, menus }, length) => {
      const laboratory = accounts.find(({ id }) => id === '201') as Account
      const [product] = menus.products
      const group = menus.classes.find(({ id }) => id === product?.class)
      for (let at = 0; at < length; at++) {
        const id = `${9000 + at}`
        accounts.push({ ...laboratory, id })
        menus.classes.push({ ...group!, id, laboratory: id })
        menus.products.push({ ...product!, id, class: id })
      }
    },
  },
  'HomeAplication_fournisseur_p1-myarticle_yne': {
    who: { kind: 'fournisseur' },
    row: '.product_grid .product_tile',
    small: 10,
    grown: 1000,
    fill: ({ suppliers }, length) => {
      suppliers.products = suppliers.products.filter(({ account, state }) => account === '5' && state === 'y')
      repeat(suppliers.products, length)
    },
  },
  HomeAplication_p2_HistoryListCommand: {
    who: practice,
    row: '.order',
    small: 10,
    grown: 2000,
    fill: ({ store }, length) => {
      store.orders = store.orders.filter(({ account }) => account === '1')
      repeat(store.orders, length)
    },
  },
  'HomeAplication_p5-appointmentswaiting': {
    who: { ...practice, session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } },
    row: '.part_entry',
    small: 10,
    grown: 200,
    fill: ({ appointments }, length) => {
      appointments.bookings = appointments.bookings.filter(({ confirmed }) => !confirmed)
      repeat(appointments.bookings, length)
    },
  },
  'HomeAplication_p5-appointmentlist': {
    who: { ...practice, session: { PAGE_TempValue: 'RENDEZVOUS<@@>71<@@>dateday' } },
    row: '.day_slot',
    small: 10,
    grown: 200,
    fill: ({ appointments }, length) => {
      repeat(appointments.bookings, length)
      const minutes = (at: number) =>
        `${8 + Math.floor(at / 30)}:${String((at % 30) * 2).padStart(2, '0')}`.padStart(5, '0')
      for (const [at, booking] of appointments.bookings.entries()) {
        Object.assign(booking, { account: '71', confirmed: true, day: appointments.day, time: minutes(at) })
      }
    },
  },
}

/** On a processor slowed six times. The aim is 1.3 times at most, and half a second. */
test('a list of years beside a new one', async ({ page, platform }) => {
  test.setTimeout(600_000)
  const processor = await page.context().newCDPSession(page)
  const slow = (rate: number) => processor.send('Emulation.setCPUThrottlingRate', { rate })
  const { receive, release, world } = platform
  const results = []
  for (const [screen, { who, row, small, grown, fill }] of Object.entries(growing)) {
    await page.addInitScript(row => {
      const check = () => {
        if (!document.querySelector(row)) return requestAnimationFrame(check)
        setTimeout(() => Object.assign(window, { listed: performance.now() }))
      }
      requestAnimationFrame(check)
    }, row)
    await signIn(page, platform, who)
    await open(page, screen)
    const content = (await (await page.waitForSelector('#idHomeframe')).contentFrame()) as Frame

    let length = small
    // The platform only stands in for the servers, and takes its time over long lists: it thinks about each request once.
    const thought = new Map<string, ReturnType<typeof receive>>()
    platform.receive = (query, host) => {
      const request = `${length} ${b64_replace_decrypted(release.passphrases.envelope, query)}`
      const reply = thought.get(request) ?? receive(query, host)
      thought.set(request, reply)
      return reply
    }
    const times: Record<number, number[]> = { [small]: [], [grown]: [] }
    await slow(6)
    for (let run = 0; run < 8; run++) {
      for (length of [small, grown]) {
        if (run === 0) fill(world, length)
        await content.goto(`/?${screen}`)
        const listed = await content.waitForFunction(() => (window as { listed?: number }).listed)
        // The first time it was thought about.
        if (run > 0) times[length]?.push((await listed.jsonValue()) as number)
      }
    }
    await slow(1)
    platform.receive = receive
    const [few, many] = [median(times[small] ?? []), median(times[grown] ?? [])]
    results.push({
      screen,
      rows: grown,
      'few, ms': Math.round(few),
      'many, ms': Math.round(many),
      times: Math.round((many / few) * 100) / 100,
    })
  }
  console.table(results)
  expect(results).toHaveLength(Object.keys(growing).length)
})
