// Presses every button of every screen, and compares where it leads with docs/where-buttons-lead.md.
import type { Page } from '@playwright/test'
import { routes } from '../server/platform'
import { sampleWorld } from '../server/world'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, test } from './app'
import { knownSection, renewSection } from './buttonMap'
import { recordOpenedLinks } from './phone'
import { visit, visits } from './visits'
import { fillIn, forms } from './visits/forms'

/** Moments pass eighty times faster on this phone, and it finds its place as soon as somebody asks for it. */
const hurry = () => {
  const { setTimeout, noteOpened } = window as unknown as Window & { noteOpened: (what: string) => void }
  window.setTimeout = ((act: TimerHandler, after = 0, ...values: unknown[]) =>
    setTimeout(act, after < 2000 ? after / 80 : after, ...values)) as typeof window.setTimeout
  Object.defineProperty(Event.prototype, 'timeStamp', { get: () => 80 * performance.now() })
  const coords = { latitude: 33.5731, longitude: -7.5898 } as GeolocationCoordinates
  navigator.geolocation.getCurrentPosition = found => {
    if ('isTapped' in window) found({ coords } as GeolocationPosition)
  }
  // The only field that the app taps by itself.
  HTMLInputElement.prototype.click = () => noteOpened('a photo')
  window.addEventListener('click', () => Object.assign(window, { isTapped: true }), true)
  window.addEventListener('beforeunload', () => Object.assign(window, { isLeft: true }))
}

/** What a person sees, and the buttons that they can press. */
const read = async (bars: string) => {
  // Whatever a tap sets off has begun by then.
  await new Promise(requestAnimationFrame)
  await new Promise(passed => setTimeout(passed, 1999))
  // People think for a moment before they tap what has just appeared.
  for (const moment of document.getAnimations().filter(({ id }) => id)) moment.finish()
  const isShown = (one: Element) => one.checkVisibility()
  const isBusy = [...document.querySelectorAll('#Bodychargepage, .ring, [aria-busy=true]')].some(isShown)
  const isThere = document.readyState === 'complete' && isShown(document.getElementById('AllPage') ?? document.body)
  const shell = window.parent.document
  const header = shell.querySelector<HTMLIFrameElement>('#idHomeconfig')?.contentDocument ?? shell
  const documents = [...new Set([header, document, shell])]
  const buttons = documents.flatMap(({ defaultView, body }) =>
    [...body.querySelectorAll('button')].flatMap((one, at) => {
      if (!isShown(one) || one.matches(`[aria-current], ${bars}`)) return []
      // biome-ignore lint/performance/useDomNodeTextContent: only what is written on its first line
      const [name = ''] = (one.ariaLabel ?? one.innerText).trim().split(/,?\n/)
      // Rows of a list differ only in the numbers of their ids.
      const kind = `${one.className} ${one.closest('[id]')?.id.replace(/\d.*/, '')}`
      return [{ frame: defaultView?.name, at, name, kind, id: `${name.replace(/\d+/g, '')} ${kind}` }]
    }),
  )
  const parts = documents.flatMap(({ body }) => [...body.querySelectorAll('#AllPage, dialog')])
  return {
    stands: isThere && !isBusy && !('isLeft' in window),
    screen: window.location.search.slice(1) || window.location.pathname,
    title: document.title,
    buttons,
    look: parts.map(one => one.outerHTML.replace(/<!--.*?-->| (lang|style|tabindex|aria-busy)=".*?"/g, '')).join(),
  }
}
type View = Awaited<ReturnType<typeof read>>

const writes = new Set([...routes.values()].filter(({ verb }) => verb.writes).map(({ verb }) => verb.name))

/** On somebody's first day the servers have nothing to list. */
let isFirstDay = false
for (const route of routes.values()) {
  const { handler, verb } = route
  route.handler = (...asked) => {
    const answer = Object.entries(handler(...asked))
    return Object.fromEntries(answer.filter(([, part]) => !isFirstDay || verb.writes || !Array.isArray(part)))
  }
}

type Stores = Record<string, string>[]

/** Shows a screen anew in the shell that still stands; false when there is none, or something lies over it. */
const reopen = ([stores, address]: readonly [Stores, string]) => {
  const content = document.querySelector<HTMLIFrameElement>('#idHomeframe')?.contentWindow
  if (!content || document.querySelector('dialog')) return false
  for (const [at, store] of [localStorage, sessionStorage].entries()) {
    store.clear()
    Object.assign(store, stores[at])
  }
  content.location.replace(address)
  return true
}

/** Many screens have the same on top: the header is pressed on some, and tabs where a section begins. */
const barsKnownFromElsewhere = (screen: string) => {
  const header = /^Gistion$|_plus$|_directeur_general_p\d$/.test(screen) ? '' : '.shell_menu *,'
  const tabs = /_p\d+$/.test(screen) ? '' : '#top_menuheader_id *,'
  return `${header} ${tabs} :disabled`
}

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

    const settle = async () => {
      for (let before: View | undefined; ; ) {
        // While one screen replaces the other there is none to ask.
        const now = await app(page)
          .evaluate(read, barsKnownFromElsewhere(screen))
          .catch(() => undefined)
        if (now?.stands && !pending.size && now.look === before?.look) return now
        before = now
      }
    }

    type Step = () => unknown
    const form = forms[screen]
    const fill = async () => {
      await form?.open?.(app(page))
      await fillIn(app(page))
      for (const box of await app(page).locator('[type=checkbox]:not([role])').all()) await box.check()
    }
    const beginAnew = async () => {
      isFirstDay = true
      await app(page).evaluate(() => {
        sessionStorage.removeItem('mirvaleTOKEN_PAGEAUTOLODING_list')
        window.location.reload()
      })
    }

    const hasWritten = (since = 0) => platform.log.slice(since).some(verb => writes.has(verb))
    let stores: Stores | undefined
    /** Comes to the screen as if nothing had been pressed there, and takes the steps. A new visit would take longer. */
    const arrive = async (steps: Step[]) => {
      isFirstDay = false
      if (!stores || hasWritten() || !(await page.evaluate(reopen, [stores, `/?${screen}`] as const))) {
        platform.reset(sampleWorld())
        if (steps[0] === fill) form?.before?.(platform.world)
        await page.goto('/img/icon.svg')
        await page.evaluate(() => [localStorage, sessionStorage].map(store => store.clear()))
        await visit(page, platform, screen, { language: 'en' })
      }
      let view = await settle()
      if (page.frame('idHomeframe')) stores ??= await page.evaluate(() => [{ ...localStorage }, { ...sessionStorage }])
      for (const step of steps) {
        await step()
        view = await settle()
      }
      return view
    }

    /** Each button is pressed once. Those that led nowhere else are pressed again when the form is filled in. */
    const pressed = new Set<string>()
    const stayed = new Set<string>()
    const told = new Set<string>()
    /** Presses what the last step has brought, and tells where that leads. */
    const explore = async (...steps: Step[]): Promise<string[]> => {
      const lines: string[] = []
      let here: View | undefined = await arrive(steps)
      const buttons = here.screen === screen ? here.buttons.filter(({ id }) => !pressed.has(id)) : []
      for (const { id } of buttons) pressed.add(id)
      const led: Record<string, string> = {}
      for (const { frame, at, name, kind, id } of buttons) {
        // Two rows of a list that lead to the same are enough.
        if (led[kind] === 'the same') continue
        here ??= await arrive(steps)
        const heard = platform.log.length
        outside.length = 0
        const press = () => {
          const place = page.frames().find(one => one.name() === frame)
          return place!.locator('button').nth(at).press('Enter')
        }
        await press()
        const there = await settle()
        const stays = there.screen === screen
        const changes = there.look !== here.look || hasWritten(heard)
        const lead = [...outside, stays ? !outside.length && changes && 'changes here' : there.screen]
          .filter(Boolean)
          .join(', ')
        if (changes) here = undefined
        if (stays) stayed.add(id)
        led[kind] = led[kind] === lead ? 'the same' : lead
        if (!lead || led[kind] === 'the same' || told.has(id + lead)) continue
        told.add(id + lead)
        lines.push(`- ${name} → ${lead}`.replace(/\?.*|(http:..)?localhost:\d+/g, ''))
        if (!stays || there.buttons.every(({ id }) => pressed.has(id))) continue
        lines.push(...indented(await explore(...steps, press)))
        here = undefined
      }
      return lines
    }

    const { title } = await arrive([])
    const lines = await explore()
    const exploreIf = async (condition: string, step: Step) => {
      const more = await explore(step)
      if (more.length) lines.push(`- ${condition}:`, ...indented(more))
    }
    await exploreIf('when there is nothing yet', beginAnew)
    if (form) {
      for (const id of stayed) pressed.delete(id)
      stores = undefined
      await exploreIf('filled in', fill)
    }
    isFirstDay = false

    const section = lines.length ? [title, '', ...lines].join('\n') : ''
    if (/all|changed/.test(config.updateSnapshots)) renewSection(screen, section)
    else expect(section, '“npx playwright test buttons -u” writes what has changed').toBe(knownSection(screen))
  })
