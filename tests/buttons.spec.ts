// Presses every button of every screen, and compares where it leads with docs/where-buttons-lead.md.
import type { Frame, Page } from '@playwright/test'
import { routes } from '../server/platform'
import type { World } from '../server/world'
import type { ScreenName } from '../src/core/wire/screenNames'
import { closeApp, expect, open, test } from './app'
import { isRenewing, knownSection, renewSection } from './buttonMap'
import { recordOpenedLinks } from './phone'
import { visit, visits } from './visits'
import { fillIn, textFieldSelector } from './visits/forms'

interface AppWindow extends Window {
  noteOpened: (what: string) => void
  buttons: HTMLElement[]
}

/** On this phone moments pass eighty times faster. It gives no photo, and never finds out where it is. */
const hurry = () => {
  const { setTimeout, noteOpened } = window as unknown as AppWindow
  window.setTimeout = ((act: TimerHandler, after = 0, ...values: unknown[]) =>
    setTimeout(act, after / 80, ...values)) as typeof window.setTimeout
  Object.defineProperty(Event.prototype, 'timeStamp', { get: () => 80 * performance.now() })
  HTMLInputElement.prototype.click = () => noteOpened('a photo')
  navigator.geolocation.getCurrentPosition = () => {}
  window.addEventListener('beforeunload', () => Object.assign(window, { isLeft: true }))
}

/** What a person sees, and the buttons that they can press. */
const read = async ({ withBars, fields }: { withBars: boolean; fields: string }) => {
  // By then a tap has set off whatever it does.
  await new Promise(requestAnimationFrame)
  await new Promise(passed => setTimeout(passed, 1999))
  const isShown = (one: Element) => one.checkVisibility()
  const isThere = document.readyState === 'complete' && isShown(document.getElementById('AllPage') ?? document.body)
  const isBusy = [...document.querySelectorAll('#Bodychargepage, .ring, [aria-busy=true]')].some(isShown)
  // The shell, its header and the screen; or the screen alone.
  const documents = [window.parent, ...Array.from(window.parent)].map(one => one.document)
  const ignored = `:disabled, [aria-current]${withBars ? '' : ', .shell_menu *, #top_menuheader_id *'}`
  const buttons = documents
    .flatMap(one => [...one.querySelectorAll('button')])
    .filter(one => isShown(one) && !one.matches(ignored))
  Object.assign(window, { buttons })
  const parts = documents.flatMap(one => [...one.querySelectorAll('#AllPage, dialog')])
  return {
    isStill: isThere && !isBusy && !('isLeft' in window),
    screen: window.location.search.slice(1) || window.location.pathname,
    title: document.title,
    // Looking for them from outside takes a tenth of a second in each new document.
    hasFields: document.querySelector(fields) !== null,
    // Some attributes change by themselves.
    markup: parts
      .map(one => one.outerHTML.replace(/<!--.*?-->| (lang|style|tabindex|aria-busy)=".*?"| +(?=[ "])/g, ''))
      .join(),
    buttons: buttons.map((one, at) => {
      // biome-ignore lint/performance/useDomNodeTextContent: only what is written on its first line
      const [name = ''] = (one.ariaLabel ?? one.innerText).trim().split(/,?\n/)
      const place = one.closest('[id]')?.id.replace(/\d.*/, '')
      return { at, name, id: `${name.replace(/\d+/g, '')} ${place}`, row: `${one.className} ${place}` }
    }),
  }
}
type View = Awaited<ReturnType<typeof read>>

const press = (at: number) => (window as unknown as AppWindow).buttons[at]?.click()

const restore = (stores: Record<string, string>[]) => {
  for (const [at, store] of [localStorage, sessionStorage].entries()) {
    store.clear()
    Object.assign(store, stores[at])
  }
  // Lists are asked for anew.
  sessionStorage.removeItem('mirvaleTOKEN_PAGEAUTOLODING_list')
}

const emptyLists = ({ ads, menus, patients, store, suppliers }: World) => {
  const { orders, favourites } = store
  for (const list of [ads.all, menus.specialOffers, patients, orders, favourites, suppliers.products]) list.length = 0
}

const writes = new Set([...routes.values()].filter(({ verb }) => verb.writes).map(({ verb }) => verb.name))
const app = (page: Page) => page.frame('idHomeframe') ?? page.mainFrame()
const indented = (lines: string[]) => lines.map(line => `  ${line}`)

for (const screen of Object.keys(visits) as ScreenName[])
  test(`the buttons of ${screen} lead where they did`, async ({ page, platform }, { config }) => {
    const outside = await recordOpenedLinks(page)
    await page.addInitScript(hurry)
    const pending = new Set<object>()
    page.on('request', request => !/socket|site/.test(request.url()) && pending.add(request))
    page.on('requestfinished', request => pending.delete(request))
    page.on('requestfailed', request => pending.delete(request))

    /** Waits until nothing changes any more. */
    const settle = async () => {
      // Most screens have the same bars on top.
      const withBars = /_p[12]$/.test(screen)
      for (let before: View | undefined, same = 0; ; ) {
        // While one screen replaces the other there is none to ask.
        const now = await app(page)
          .evaluate(read, { withBars, fields: textFieldSelector })
          .catch(() => undefined)
        same = now && !pending.size && now.markup === before?.markup ? same + 1 : 0
        // What goes on turning for so long never ends.
        if (now && same && (now.isStill || same > 200)) return now
        before = now
      }
    }
    const settleAndFillIn = async () => {
      const view = await settle()
      const isForm = view.screen === screen && view.hasFields && (await fillIn(app(page))).length
      return isForm ? settle() : view
    }

    await visit(page, platform, screen, { language: 'en' })
    const { title } = await settle()
    const world = structuredClone(platform.world)
    const stores = await page.evaluate(() => [{ ...localStorage }, { ...sessionStorage }])
    /** Opens the screen as if nothing had been pressed yet: in the shell's frame, or with the whole app. */
    const begin = async (frame: Frame) => {
      await closeApp(frame)
      await page.evaluate(restore, stores)
      platform.reset(structuredClone(world))
      await open(frame, screen)
      return settleAndFillIn()
    }
    let untouched = ''
    /** Comes to the screen, and presses these buttons. */
    const arrive = async (buttons: number[]) => {
      let view = await begin(app(page))
      // What looks different may come from the shell, which is still open: the whole app begins anew.
      if (view.markup !== untouched) view = await begin(page.mainFrame())
      untouched = view.markup
      for (const at of buttons) {
        await app(page).evaluate(press, at)
        view = await settleAndFillIn()
      }
      return view
    }

    const known = new Set<string>()
    /** Presses each button that came with the last one, and tells where it leads. */
    const explore = async (view: View, before: number[] = []): Promise<string[]> => {
      const lines: string[] = []
      if (view.screen !== screen) return lines
      const led = new Map<string, string>()
      const enough = new Set<string>()
      for (const { at, name, row } of view.buttons.filter(({ id }) => !known.has(id) && known.add(id))) {
        if (enough.has(row)) continue
        const here = await arrive(before)
        const heard = platform.log.length
        outside.length = 0
        await app(page).evaluate(press, at)
        const there = await settleAndFillIn()
        const changes = there.markup !== here.markup || platform.log.slice(heard).some(verb => writes.has(verb))
        const ways = [...outside, there.screen].filter(way => way !== screen).map(way => way.replace(/\?.*/, ''))
        const lead = ways.join(', ') || (changes ? 'changes here' : '')
        // Of a list, two rows that lead to the same are enough.
        if (led.get(row) === lead) enough.add(row)
        else if (lead) lines.push(`- ${name} → ${lead}`, ...indented(await explore(there, [...before, at])))
        led.set(row, lead)
      }
      return lines
    }

    const lines = await explore(await settleAndFillIn())
    emptyLists(world)
    const more = await explore(await arrive([]))
    if (more.length) lines.push('- when there is nothing yet:', ...indented(more))

    const section = lines.length ? [title, '', ...lines].join('\n').replace(/(http:..)?localhost:\d+/g, '') : ''
    if (isRenewing(config)) renewSection(screen, section)
    else expect(section, '“npx playwright test buttons -u” writes what has changed').toBe(knownSection(screen))
  })
