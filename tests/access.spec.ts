// Everybody can read and reach what a screen shows, on the smallest phone and in both themes, and finds home from there.
import { createRequire } from 'node:module'
import type { Frame, Page } from '@playwright/test'
import type { AxeResults } from 'axe-core'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, test } from './app'
import { visit, visits } from './visits'
import { forms, textFields } from './visits/forms'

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
const home = /(_plus|JOBESTAGE_p1|(fournisseur|patientdentiste|SyndicatsDL|directeur_general)_p1)$/

/** Waits for a screen inside the shell that wasn't there before, and gives its name. */
const nextScreen = async (page: Page) => {
  const arrive = () => {
    if ('seen' in window || !document.getElementById('AllPage')?.checkVisibility()) return
    Object.assign(window, { seen: true })
    return window.location.search.slice(1)
  }
  let name: string | undefined
  const look = async () => {
    name = await page.frame('idHomeframe')?.evaluate(arrive)
    return name
  }
  // While one screen replaces the other there is none to ask.
  await expect.poll(() => look().catch(() => {})).toBeTruthy()
  return name ?? ''
}

/** What a screen is called, once it has a name. */
const nameOf = async (page: Page) => {
  let name = ''
  const look = async () => {
    name = (await page.frame('idHomeframe')?.title()) ?? ''
    return name
  }
  await expect.poll(() => look().catch(() => {})).not.toMatch(/^(MirVale)?$/)
  return name
}

/** The back key leads up to the account's first screen, and opens none twice. */
const goHome = async (page: Page) => {
  const seen = [await nextScreen(page)]
  const own = await nameOf(page)
  while (!home.test(seen.at(-1) ?? '')) {
    await page.evaluate(() => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
    const next = await nextScreen(page)
    expect(seen).not.toContain(next)
    seen.push(next)
    if (seen.length === 2) expect(await nameOf(page), 'somebody hears that another screen has opened').not.toBe(own)
  }
}

/** What has the keys; nothing when that is the whole page, or what nobody can see or use. */
const focused = (frame: Frame) =>
  frame.evaluate(() => {
    const held = document.activeElement
    const usable = held?.checkVisibility() && !held.closest(':disabled, [inert], svg')
    return usable && held !== document.body ? held?.outerHTML : undefined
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
    const controls = [...document.querySelectorAll<HTMLElement>('#AllPage :is(a, button, input, select)')]
    const isHidden = (control: HTMLElement) => {
      if (!foot || foot.contains(control) || !control.checkVisibility()) return
      control.focus()
      const { top, bottom } = control.getBoundingClientRect()
      return top > 0 && bottom > foot.getBoundingClientRect().top
    }
    return controls.filter(isHidden).map(({ outerHTML }) => outerHTML)
  })

/** Many people read with letters twice as large. A phone leaves everything else as it is. */
const widthOfLargeLetters = (frame: Frame) =>
  frame.evaluate(() => {
    document.documentElement.style.setProperty('text-size-adjust', '200%')
    return document.documentElement.scrollWidth
  })

for (const screen of Object.keys(visits) as ScreenName[]) {
  test(`${screen} is for everybody`, async ({ page, platform }) => {
    const shown = await visit(page, platform, screen)
    for (const frame of shown) expect(await faults(frame)).toEqual([])
    expect(shown.at(-1)?.url()).toContain(`/?${screen}`)
    await page.setViewportSize({ width: 360, height: 740 })
    for (const frame of shown) expect(await widthOfLargeLetters(frame)).toBe(360)
    const isForm = (await shown.at(-1)?.locator(textFields).count()) !== 0
    expect(!isForm || screen in forms, 'what is typed there is tried').toBe(true)
    if (shown.length > 1) await goHome(page)
  })

  test(`${screen} keeps the focus`, async ({ page, platform }) => {
    const own = (await visit(page, platform, screen)).at(-1) as Frame
    await expect.poll(() => focused(own)).toBeTruthy()
    expect(await hiddenByFoot(own)).toEqual([])
    expect(await tapsThatLoseIt(page, own)).toEqual([])
  })
}
