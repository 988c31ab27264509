// Everybody can read and reach what a screen shows, on the smallest phone and in both themes, and finds home from there.
import { createRequire } from 'node:module'
import type { Frame, Page } from '@playwright/test'
import type { AxeResults } from 'axe-core'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, test } from './app'
import { visit, visits } from './visits'
import { forms, screensWithSwitches, textFieldSelector } from './visits/forms'

test.use({ isMobile: true, viewport: { width: 320, height: 568 }, contextOptions: { reducedMotion: 'reduce' } })

/** Most screens have the same header above them: once is enough. */
const faultless = new Set<string>()

/** What is hard to read or to reach. A screen of one picture and one button needs no heading. */
const faults = async (frame: Frame) => {
  const markup = await frame.evaluate(() => document.body.innerHTML.replace(/lit\$\d+\$/g, ''))
  if (faultless.has(markup)) return []
  await frame.addScriptTag({ path: createRequire(import.meta.url).resolve('axe-core/axe.min.js') })
  const found = await frame.evaluate(async () => {
    const { axe } = window as unknown as { axe: { run: (options: object) => Promise<AxeResults> } }
    const found: unknown[] = []
    for (const theme of ['divor', 'black']) {
      document.documentElement.dataset.theme = theme
      // What goes with the page's scrolling never ends.
      const changing = () =>
        document.getAnimations().some(of => of.playState === 'running' && of.timeline === document.timeline)
      while (changing()) await new Promise(requestAnimationFrame)
      const rules = { 'page-has-heading-one': { enabled: false } }
      // The other theme changes nothing but the colours.
      const runOnly = theme === 'black' ? ['color-contrast'] : undefined
      const { violations } = await axe.run({ iframes: false, rules, runOnly })
      found.push(...violations.map(({ id, nodes }) => [theme, id, ...nodes.map(node => node.html)]))
    }
    const { scrollWidth, clientWidth } = document.documentElement
    return scrollWidth > clientWidth ? [...found, `${scrollWidth} pixels wide`] : found
  })
  if (!found.length) faultless.add(markup)
  return found
}

/** The first screen of an account. */
const home = /(_plus|_p0|JOBESTAGE_p1|(fournisseur|patientdentiste|SyndicatsDL|directeur_general)_p1)$/

/** Waits for a screen inside the shell that wasn't there before, and gives its name. */
const nextScreen = async (page: Page) => {
  const arrive = () => {
    if ('seen' in window || !document.getElementById('AllPage')?.checkVisibility()) return
    Object.assign(window, { seen: true })
    return window.location.search.slice(1)
  }
  let name: string | undefined
  const check = async () => {
    name = await page.frame('idHomeframe')?.evaluate(arrive)
    return name
  }
  // While one screen replaces the other there is none to ask.
  await expect.poll(() => check().catch(() => {})).toBeTruthy()
  return name ?? ''
}

/** What a screen is called, once it has a name. */
const nameOf = async (page: Page) => {
  let name = ''
  const check = async () => {
    name = (await page.frame('idHomeframe')?.title()) ?? ''
    return name
  }
  await expect.poll(() => check().catch(() => {})).not.toMatch(/^(MirVale)?$/)
  return name
}

/** The back key leads up to the account's first screen, and opens none twice. */
const goHome = async (page: Page) => {
  const seen = [await nextScreen(page)]
  let name: string | undefined
  while (!home.test(seen.at(-1) ?? '')) {
    name ??= await nameOf(page)
    await page.evaluate(() => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
    const next = await nextScreen(page)
    expect(seen).not.toContain(next)
    seen.push(next)
    if (seen.length === 2) expect(await nameOf(page), 'somebody hears that another screen has opened').not.toBe(name)
  }
}

/** What has the keys; nothing when that is the whole page, or what nobody can see or use. */
const focused = (frame: Frame) =>
  frame.evaluate(() => {
    const active = document.activeElement
    const usable = active?.checkVisibility() && !active.closest(':disabled, [inert], svg')
    return usable && active !== document.body ? active?.outerHTML : undefined
  })

/** Taps the first controls of a screen, one after the other, and gives those that take the focus with them. */
const tapsThatLoseIt = async (page: Page, frame: Frame) => {
  // None of them leads away.
  await page.route('**/*', route =>
    route.request().isNavigationRequest() ? route.fulfill({ status: 204 }) : route.continue(),
  )
  const lost: string[] = []
  for (let tap = 0; tap < 8; tap++) {
    const name = await frame.evaluate(async () => {
      const controls = document.querySelectorAll<HTMLElement>('#AllPage > :not(#top_menuheader_id) button:enabled')
      const next = [...controls].find(control => control.checkVisibility() && !control.dataset.tapped)
      if (!next) return
      next.dataset.tapped = 'y'
      next.focus()
      next.click()
      await new Promise(requestAnimationFrame)
      for (const dialog of document.querySelectorAll('dialog')) dialog.close()
      await new Promise(requestAnimationFrame)
      return next.outerHTML
    })
    if (!name) break
    if (!(await focused(frame))) lost.push(name)
  }
  return lost
}

/** What the keys reach though it lies below the foot of the screen: whoever goes on by them would tap it unseen. */
const hiddenByFoot = (frame: Frame) =>
  frame.evaluate(() => {
    const foot = document.querySelector('.foot')
    const controls = [
      ...document.querySelectorAll<HTMLElement>('#AllPage :is(a, button, input, select):not(:disabled)'),
    ]
    const isHidden = (control: HTMLElement) => {
      if (!foot || foot.contains(control) || !control.checkVisibility()) return
      control.focus()
      const { top, bottom } = control.getBoundingClientRect()
      return top > 0 && bottom > foot.getBoundingClientRect().top
    }
    return controls.filter(isHidden).map(({ outerHTML }) => outerHTML)
  })

/** Many people read with larger letters. A phone leaves everything else as it is. */
const setLetters = (frame: Frame, percent: number) =>
  frame.evaluate(async size => {
    document.documentElement.style.setProperty('text-size-adjust', size)
    // They grow with the next picture of the page.
    for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame)
  }, `${percent}%`)

/** What finds no room: a page that is too wide, what is cut inside it, and words that end on another line. */
const narrow = (frame: Frame) =>
  frame.evaluate(() => {
    const found: unknown[] = []
    const range = document.createRange()
    const texts = document.createTreeWalker(document.getElementById('AllPage') as Node, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode as Text
      if (!text.parentElement?.checkVisibility() || text.parentElement.closest('.unseen')) continue
      // Addresses and numbers may break anywhere, and what is longer than the screen has to.
      for (const { 0: word, index } of text.data.matchAll(/(?<![\S])[\p{L}\p{M}’]+(?![\d@/_]|\.\S)/gu)) {
        range.setStart(text, index)
        range.setEnd(text, index + word.length)
        const lines = [...range.getClientRects()]
        const length = lines.reduce((sum, { width }) => sum + width, 0)
        const breaks = lines.some(({ top }) => top > (lines[0]?.bottom ?? 0) - 4)
        if (breaks && length < window.innerWidth - 40) found.push(word)
      }
    }
    // A field scrolls, and the rest of a text that is shortened stands elsewhere.
    const isCut = (part: Element) => {
      const { overflow, textOverflow, webkitLineClamp, lineHeight } = getComputedStyle(part)
      // Any other height cuts the letters of some script in the last line.
      if (webkitLineClamp !== 'none') return lineHeight !== 'normal'
      if (textOverflow === 'ellipsis' || part.matches('input, .unseen')) return false
      const tooLarge = part.scrollWidth > part.clientWidth + 1 || part.scrollHeight > part.clientHeight + 2
      return /hidden|clip/.test(overflow) && tooLarge
    }
    const cut = [...document.querySelectorAll('#AllPage *')].filter(isCut)
    found.push(...cut.map(({ outerHTML }) => `cut: ${outerHTML}`))
    const { scrollWidth, clientWidth } = document.documentElement
    return scrollWidth > clientWidth ? [...found, `${scrollWidth} pixels wide`] : found
  })

/** What stays at the bottom hides what passes below it, leaves most of the screen to the page, and lies on nothing at its end. */
const footStandsClear = async (page: Page, frame: Frame) => {
  const foot = frame.locator('.foot')
  if (!(await foot.count())) return
  for (const [width, height, letters] of [
    [390, 844, 100],
    [360, 740, 100],
    [360, 640, 100],
    [360, 640, 130],
  ] as const) {
    await page.setViewportSize({ width, height })
    await frame.evaluate(() => window.scrollTo(0, 0))
    await setLetters(frame, letters)
    const at = `at ${width} × ${height}, with letters of ${letters} %`
    // One that is too high to stay lies over nothing.
    if (await foot.evaluate(foot => getComputedStyle(foot).bottom === '0px')) {
      // A picture of the element itself would scroll the page.
      const clip = (await foot.boundingBox()) ?? undefined
      const seen = await page.screenshot({ clip })
      const rest = await frame.addStyleTag({ content: '#AllPage > :not(.foot) { visibility: hidden }' })
      expect(seen.equals(await page.screenshot({ clip })), `nothing shines through ${at}`).toBe(true)
      await rest.evaluate(style => (style as Element).remove())
    }
    const faults = await foot.evaluate(async foot => {
      const top = () => foot.getBoundingClientRect().top
      const begins = top()
      // A long list grows while it comes into sight.
      for (let end = 0; end < document.body.scrollHeight; ) {
        end = document.body.scrollHeight
        window.scrollTo(0, end)
        for (let frames = 0; frames < 3; frames++) await new Promise(requestAnimationFrame)
      }
      // The parts of a long list have some empty room around them.
      const below = [...document.querySelectorAll('#AllPage > :not(.foot)')].filter(
        element => element.getBoundingClientRect().bottom > top() + 10,
      )
      return [...below.map(({ outerHTML }) => outerHTML), ...(begins < window.innerHeight / 2 ? ['too high'] : [])]
    })
    expect(faults, `what lies below it ${at}`).toEqual([])
  }
}

for (const screen of Object.keys(visits) as ScreenName[]) {
  test(`${screen} is for everybody`, async ({ page, platform }) => {
    const shown = await visit(page, platform, screen)
    for (const frame of shown) expect(await faults(frame)).toEqual([])
    expect(shown.at(-1)?.url()).toContain(`/?${screen}`)
    await page.setViewportSize({ width: 360, height: 740 })
    for (const letters of [130, 200])
      for (const frame of shown) {
        await setLetters(frame, letters)
        expect(await narrow(frame), `letters of ${letters} %`).toEqual([])
      }
    await footStandsClear(page, shown.at(-1) as Frame)
    const isForm = (await shown.at(-1)?.locator(textFieldSelector).count()) !== 0
    expect(!isForm || screen in forms, 'what is typed there is tried').toBe(true)
    const isSwitched = (await shown.at(-1)?.getByRole('switch').count()) !== 0
    expect(!isSwitched || screen in screensWithSwitches, 'what is switched there is tried').toBe(true)
    if (shown.length > 1) await goHome(page)
    const { before, open } = forms[screen] ?? {}
    if (!open) return
    before?.(platform.world)
    const form = (await visit(page, platform, screen)).at(-1) as Frame
    await open(form)
    await footStandsClear(page, form)
  })

  test(`${screen} keeps the focus`, async ({ page, platform }) => {
    const frame = (await visit(page, platform, screen)).at(-1) as Frame
    await expect.poll(() => focused(frame)).toBeTruthy()
    expect(await hiddenByFoot(frame)).toEqual([])
    expect(await tapsThatLoseIt(page, frame)).toEqual([])
  })
}
