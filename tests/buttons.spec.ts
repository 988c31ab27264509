// Presses every button of every screen, and compares where it leads with docs/where-buttons-lead.md.
import type { Frame, Page } from '@playwright/test'
import { routes } from '../server/handlers'
import type { World } from '../server/world'
import type { ScreenName } from '../src/core/wire/screenNames'
import { closeApp, expect, open, test } from './app'
import { isUpdating, readSection, writeSection } from './buttonMap'
import { recordOpenedLinks } from './phone'
import { visit, visits } from './visits'
import { fillIn, textFieldSelector } from './visits/forms'

interface AppWindow extends Window {
  noteOpened: (what: string) => void
  buttons: HTMLElement[]
}

/** Makes the app's timers run 80 times faster. Selecting a photo is only recorded, and the phone never finds its position. */
const speedUpApp = () => {
  const { setTimeout, noteOpened } = window as unknown as AppWindow
  window.setTimeout = ((callback: TimerHandler, delay = 0, ...values: unknown[]) =>
    setTimeout(callback, delay / 80, ...values)) as typeof window.setTimeout
  Object.defineProperty(Event.prototype, 'timeStamp', { get: () => 80 * performance.now() })
  HTMLInputElement.prototype.click = () => noteOpened('a photo')
  navigator.geolocation.getCurrentPosition = () => {}
  window.addEventListener('beforeunload', () => Object.assign(window, { isAppClosing: true }))
}

/** Runs in the app. Reads what the user sees, and lists the buttons that they can press. */
const readView = async ({ withBars, fields }: { withBars: boolean; fields: string }) => {
  // Wait until the last tap has had its effect.
  await new Promise(requestAnimationFrame)
  await new Promise(done => setTimeout(done, 1999))
  const isVisible = (element: Element) => element.checkVisibility()
  const isLoaded = document.readyState === 'complete' && isVisible(document.getElementById('AllPage') ?? document.body)
  const isBusy = [...document.querySelectorAll('#Bodychargepage, .ring, [aria-busy=true]')].some(isVisible)
  // The shell and its frames, or the only document.
  const documents = [window.parent, ...Array.from(window.parent)].map(({ document }) => document)
  const ignored = `:disabled, [aria-current]${withBars ? '' : ', .shell_menu *, #top_menuheader_id *'}`
  const buttons = documents
    .flatMap(document => [...document.querySelectorAll('button')])
    .filter(button => isVisible(button) && !button.matches(ignored))
  Object.assign(window, { buttons })
  const parts = documents.flatMap(document => [...document.querySelectorAll('#AllPage, dialog')])
  return {
    isIdle: isLoaded && !isBusy && !('isAppClosing' in window),
    screen: window.location.search.slice(1) || window.location.pathname,
    title: document.title,
    // Playwright would need half a second to look for fields on screens with many hidden ones.
    hasFields: [...document.querySelectorAll(fields)].some(isVisible),
    // Leave out attributes that change without a tap.
    markup: parts
      .map(part => part.outerHTML.replace(/<!--.*?-->| (lang|style|tabindex|aria-busy)=".*?"| +(?=[ "])/g, ''))
      .join(),
    buttons: buttons.map((button, index) => {
      // biome-ignore lint/performance/useDomNodeTextContent: only what is written on its first line
      const [name = ''] = (button.getAttribute('aria-label') ?? button.innerText).trim().split(/,?\n/)
      const place = button.closest('[id]')?.id.replace(/\d.*/, '')
      // Buttons with the same key are the same one. Those of the same kind are rows of one list.
      return { index, name, key: `${name.replace(/\d+/g, '')} ${place}`, kind: `${button.className} ${place}` }
    }),
  }
}
type View = Awaited<ReturnType<typeof readView>>

const press = (index: number) => (window as unknown as AppWindow).buttons[index]?.click()

const restoreStorage = (stores: Record<string, string>[]) => {
  for (const [index, store] of [localStorage, sessionStorage].entries()) {
    store.clear()
    Object.assign(store, stores[index])
  }
  // Lists have to be requested again.
  sessionStorage.removeItem('mirvaleTOKEN_PAGEAUTOLODING_list')
}

const emptyLists = ({ ads, catalogues, patients, store, suppliers }: World) => {
  const { orders, favourites } = store
  for (const list of [ads.all, catalogues.specialOffers, patients, orders, favourites, suppliers.products])
    list.length = 0
}

/** The verbs that change something on the servers. */
const writingVerbs = new Set([...routes.values()].filter(({ verb }) => verb.writes).map(({ verb }) => verb.name))
const appFrame = (page: Page) => page.frame('idHomeframe') ?? page.mainFrame()
const indented = (lines: string[]) => lines.map(line => `  ${line}`)

for (const screen of Object.keys(visits) as ScreenName[])
  test(`each button of ${screen} leads to the documented screen or change`, async ({ page, platform }, { config }) => {
    const openedLinks = await recordOpenedLinks(page)
    await page.addInitScript(speedUpApp)
    const pendingRequests = new Set<object>()
    page.on('request', request => !/socket|site/.test(request.url()) && pendingRequests.add(request))
    page.on('requestfinished', request => pendingRequests.delete(request))
    page.on('requestfailed', request => pendingRequests.delete(request))

    /** Waits until the app no longer changes by itself, and returns what the user sees. */
    const waitUntilIdle = async () => {
      // Most screens have the same bars at the top, so press those buttons only on a few.
      const withBars = /_p[12]$/.test(screen)
      for (let previous: View | undefined, unchanged = 0; ; ) {
        // The frame can't be evaluated while it opens another screen.
        const view = await appFrame(page)
          .evaluate(readView, { withBars, fields: textFieldSelector })
          .catch(() => undefined)
        const isUnchanged = view && !pendingRequests.size && view.markup === previous?.markup
        unchanged = isUnchanged ? unchanged + 1 : 0
        // Some screens never stop showing that they are busy, such as one that waits for a position.
        if (view && unchanged && (view.isIdle || unchanged > 200)) return view
        previous = view
      }
    }
    const waitAndFillInForm = async () => {
      const view = await waitUntilIdle()
      const isForm = view.screen === screen && view.hasFields && (await fillIn(appFrame(page))).length
      return isForm ? waitUntilIdle() : view
    }

    await visit(page, platform, screen, { language: 'en' })
    const { title } = await waitUntilIdle()
    const world = structuredClone(platform.world)
    const stores = await page.evaluate(() => [{ ...localStorage }, { ...sessionStorage }])
    /** Opens the screen as if no button had been pressed: in the shell's frame, or together with the shell. */
    const openAfresh = async (frame: Frame) => {
      await closeApp(frame)
      await page.evaluate(restoreStorage, stores)
      platform.reset(structuredClone(world))
      await open(frame, screen)
      return waitAndFillInForm()
    }
    let initialMarkup = ''
    /** Opens the screen and presses these buttons. */
    const openAndPress = async (buttons: number[]) => {
      let view = await openAfresh(appFrame(page))
      // The last button may have changed the shell, which is still open. Then open the shell again, too.
      if (view.markup !== initialMarkup) view = await openAfresh(page.mainFrame())
      initialMarkup = view.markup
      for (const index of buttons) {
        await appFrame(page).evaluate(press, index)
        view = await waitAndFillInForm()
      }
      return view
    }

    const pressedKeys = new Set<string>()
    /**
     * Presses each new button of a view, and describes where it leads. `previousButtons` are those that led to the view.
     * Buttons that appear after a press are described in the same way, indented below it.
     */
    const describeButtons = async (view: View, previousButtons: number[] = []): Promise<string[]> => {
      const lines: string[] = []
      if (view.screen !== screen) return lines
      const lastResults = new Map<string, string>()
      const finishedKinds = new Set<string>()
      const newButtons = view.buttons.filter(({ key }) => !pressedKeys.has(key) && pressedKeys.add(key))
      for (const { index, name, kind } of newButtons) {
        if (finishedKinds.has(kind)) continue
        const before = await openAndPress(previousButtons)
        const loggedBefore = platform.log.length
        openedLinks.length = 0
        await appFrame(page).evaluate(press, index)
        const after = await waitAndFillInForm()
        const hasWritten = platform.log.slice(loggedBefore).some(verb => writingVerbs.has(verb))
        const hasChanged = hasWritten || after.markup !== before.markup
        const destinations = [...openedLinks, after.screen]
          .filter(destination => destination !== screen)
          .map(destination => destination.replace(/\?.*/, ''))
        const result = destinations.join(', ') || (hasChanged ? 'changes here' : '')
        // When two rows of a list have the same result, the others will, too.
        if (lastResults.get(kind) === result) finishedKinds.add(kind)
        else if (result) {
          const nextLines = await describeButtons(after, [...previousButtons, index])
          lines.push(`- ${name} → ${result}`, ...indented(nextLines))
        }
        lastResults.set(kind, result)
      }
      return lines
    }

    const lines = await describeButtons(await waitAndFillInForm())
    emptyLists(world)
    const linesOfEmptyScreen = await describeButtons(await openAndPress([]))
    if (linesOfEmptyScreen.length) lines.push('- when there is nothing yet:', ...indented(linesOfEmptyScreen))

    const section = lines.length ? [title, '', ...lines].join('\n').replace(/(http:..)?localhost:\d+/g, '') : ''
    if (isUpdating(config)) writeSection(screen, section)
    else expect(section, '“npx playwright test buttons -u” updates the file').toBe(readSection(screen))
  })
