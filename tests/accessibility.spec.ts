// Accessibility of every screen, on the smallest phone: contrast, names, large text, focus, and the way back home.
import { createRequire } from 'node:module'
import type { Frame, Page } from '@playwright/test'
import type { AxeResults } from 'axe-core'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, test } from './app'
import { visit, visits } from './visits'
import { forms, screensWithSwitches, textFieldSelector } from './visits/forms'

test.use({ isMobile: true, viewport: { width: 320, height: 568 }, contextOptions: { reducedMotion: 'reduce' } })

/** Markup without violations. Most screens have the same header, which needs to be checked only once. */
const checkedMarkup = new Set<string>()

/** Finds accessibility violations in both themes, and a page that is wider than the screen. */
const findViolations = async (frame: Frame) => {
  const markup = await frame.evaluate(() => document.body.innerHTML.replace(/lit\$\d+\$/g, ''))
  if (checkedMarkup.has(markup)) return []
  await frame.addScriptTag({ path: createRequire(import.meta.url).resolve('axe-core/axe.min.js') })
  const violations = await frame.evaluate(async () => {
    const { axe } = window as unknown as { axe: { run: (options: object) => Promise<AxeResults> } }
    const found: unknown[] = []
    for (const theme of ['divor', 'black']) {
      document.documentElement.dataset.theme = theme
      // Animations that follow the scroll position never finish, and neither do spinners, so wait only for the others.
      const isAnimating = () =>
        document
          .getAnimations()
          .some(
            ({ playState, timeline, effect }) =>
              playState === 'running' && timeline === document.timeline && effect?.getComputedTiming().iterations === 1,
          )
      while (isAnimating()) await new Promise(requestAnimationFrame)
      // A screen with only a picture and a button needs no heading.
      const rules = { 'page-has-heading-one': { enabled: false } }
      // The second theme only changes colours.
      const runOnly = theme === 'black' ? ['color-contrast'] : undefined
      const { violations } = await axe.run({ iframes: false, rules, runOnly })
      found.push(...violations.map(({ id, nodes }) => [theme, id, ...nodes.map(node => node.html)]))
    }
    const { scrollWidth, clientWidth } = document.documentElement
    return scrollWidth > clientWidth ? [...found, `${scrollWidth} pixels wide`] : found
  })
  if (!violations.length) checkedMarkup.add(markup)
  return violations
}

// ---- The way back home ----

/** Matches the first screen of each kind of account. */
const homeScreen = /(_plus|_p0|JOBESTAGE_p1|(fournisseur|patientdentiste|SyndicatsDL|directeur_general)_p1)$/

/** Waits until the shell displays a screen that this function hasn't returned yet, and returns its name. */
const waitForNewScreen = async (page: Page) => {
  const nameIfNew = () => {
    if ('isSeen' in window || !document.getElementById('AllPage')?.checkVisibility()) return
    Object.assign(window, { isSeen: true })
    return window.location.search.slice(1)
  }
  let name: string | undefined
  const check = async () => {
    name = await page.frame('idHomeframe')?.evaluate(nameIfNew)
    return name
  }
  // The frame can't be evaluated while it opens another screen.
  await expect.poll(() => check().catch(() => {})).toBeTruthy()
  return name ?? ''
}

/** Waits until the shell's current screen has a title of its own. */
const expectTitle = (page: Page) => {
  const title = () =>
    page
      .frame('idHomeframe')
      ?.title()
      .catch(() => '')
  return expect.poll(title, 'title of the screen').not.toMatch(/^(MirVale)?$/)
}

/** Presses the back key until the home screen opens. No screen may open twice on the way. */
const expectWayHome = async (page: Page) => {
  const opened = [await waitForNewScreen(page)]
  while (!homeScreen.test(opened.at(-1) ?? '')) {
    // Screen readers announce the title.
    await expectTitle(page)
    await page.evaluate(() => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
    const nextScreen = await waitForNewScreen(page)
    expect(opened).not.toContain(nextScreen)
    opened.push(nextScreen)
  }
}

// ---- Focus ----

/**
 * Returns the markup of the focused element. Returns nothing if no element has the focus, or if the element can't be seen or
 * used.
 */
const focusedElement = (frame: Frame) =>
  frame.evaluate(() => {
    const active = document.activeElement
    const isUsable = active?.checkVisibility() && !active.closest(':disabled, [inert], svg')
    return isUsable && active !== document.body ? active?.outerHTML : undefined
  })

/** Taps the first eight buttons of a screen one after the other, and returns those after which nothing has the focus. */
const findButtonsThatLoseFocus = async (page: Page, frame: Frame) => {
  // Stay on the screen, whatever the buttons open.
  await page.route('**/*', route =>
    route.request().isNavigationRequest() ? route.fulfill({ status: 204 }) : route.continue(),
  )
  const found: string[] = []
  for (let tap = 0; tap < 8; tap++) {
    const tappedButton = await frame.evaluate(async () => {
      const buttons = document.querySelectorAll<HTMLElement>('#AllPage > :not(#top_menuheader_id) button:enabled')
      const button = [...buttons].find(button => button.checkVisibility() && !button.dataset.tapped)
      if (!button) return
      button.dataset.tapped = 'y'
      button.focus()
      button.click()
      await new Promise(requestAnimationFrame)
      for (const dialog of document.querySelectorAll('dialog')) dialog.close()
      await new Promise(requestAnimationFrame)
      return button.outerHTML
    })
    if (!tappedButton) break
    if (!(await focusedElement(frame))) found.push(tappedButton)
  }
  return found
}

/** Finds controls that stay hidden behind the bottom bar when they get the focus. */
const findControlsBehindBottomBar = (frame: Frame) =>
  frame.evaluate(() => {
    const bar = document.querySelector('.foot')
    const controls = [
      ...document.querySelectorAll<HTMLElement>('#AllPage :is(a, button, input, select):not(:disabled)'),
    ]
    const isHidden = (control: HTMLElement) => {
      if (!bar || bar.contains(control) || !control.checkVisibility()) return
      control.focus()
      const { top, bottom } = control.getBoundingClientRect()
      return top > 0 && bottom > bar.getBoundingClientRect().top
    }
    return controls.filter(isHidden).map(({ outerHTML }) => outerHTML)
  })

// ---- Large text ----

/** Sets the size of all text, like the setting of an Android phone. */
const setTextSize = (frame: Frame, percent: number) =>
  frame.evaluate(async size => {
    document.documentElement.style.setProperty('text-size-adjust', size)
    // The browser applies the new size in the next frame.
    for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame)
  }, `${percent}%`)

/** Finds words that are broken across lines, elements whose content is cut off, and a page that is too wide. */
const findOverflow = (frame: Frame) =>
  frame.evaluate(() => {
    const found: unknown[] = []
    const range = document.createRange()
    const texts = document.createTreeWalker(document.getElementById('AllPage') as Node, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode as Text
      if (!text.parentElement?.checkVisibility() || text.parentElement.closest('.unseen')) continue
      // Addresses and numbers may break anywhere. So may words that are longer than the screen.
      for (const { 0: word, index } of text.data.matchAll(/(?<![\S])[\p{L}\p{M}’]+(?![\d@/_]|\.\S)/gu)) {
        range.setStart(text, index)
        range.setEnd(text, index + word.length)
        const lines = [...range.getClientRects()]
        const length = lines.reduce((sum, { width }) => sum + width, 0)
        const isBroken = lines.some(({ top }) => top > (lines[0]?.bottom ?? 0) - 4)
        if (isBroken && length < window.innerWidth - 40) found.push(word)
      }
    }
    const isCutOff = (element: Element) => {
      const { overflow, textOverflow, webkitLineClamp, lineHeight } = getComputedStyle(element)
      // Shortened texts are displayed in full elsewhere, but a fixed line height would cut letters of their last line.
      if (webkitLineClamp !== 'none') return lineHeight !== 'normal'
      // Input fields scroll.
      if (textOverflow === 'ellipsis' || element.matches('input, .unseen')) return false
      const isTooLarge =
        element.scrollWidth > element.clientWidth + 1 || element.scrollHeight > element.clientHeight + 2
      return /hidden|clip/.test(overflow) && isTooLarge
    }
    const cutOff = [...document.querySelectorAll('#AllPage *')].filter(isCutOff)
    found.push(...cutOff.map(({ outerHTML }) => `cut off: ${outerHTML}`))
    const { scrollWidth, clientWidth } = document.documentElement
    return scrollWidth > clientWidth ? [...found, `${scrollWidth} pixels wide`] : found
  })

test('the header is high enough for large text', async ({ page, platform }) => {
  await visit(page, platform, 'HomeAplication_plus')
  for (const frame of page.frames()) await setTextSize(frame, 200)
  await expect(page.frameLocator('#idHomeconfig').locator('.shell_name')).toBeInViewport({ ratio: 1 })
})

// ---- The bar at the bottom of some screens ----

/** Checks that the page can't be seen through the bar, by comparing it with and without the page behind it. */
const expectOpaqueBottomBar = async (page: Page, frame: Frame, layout: string) => {
  // A screenshot of the element itself would scroll the page.
  const clip = (await frame.locator('.foot').boundingBox()) ?? undefined
  const withPage = await page.screenshot({ clip })
  const hidingStyle = await frame.addStyleTag({ content: '#AllPage > :not(.foot) { visibility: hidden }' })
  expect(withPage.equals(await page.screenshot({ clip })), `the bottom bar is opaque ${layout}`).toBe(true)
  await hidingStyle.evaluate(style => (style as Element).remove())
}

/** Finds elements that the bar still covers at the end of the page, and a bar that takes more than half of the screen. */
const findBottomBarFaults = (frame: Frame) =>
  frame.locator('.foot').evaluate(async bar => {
    const barTop = () => bar.getBoundingClientRect().top
    const initialTop = barTop()
    // Long lists grow while they are scrolled, so scroll until the page stops growing.
    for (let end = 0; end < document.body.scrollHeight; ) {
      end = document.body.scrollHeight
      window.scrollTo(0, end)
      for (let frames = 0; frames < 3; frames++) await new Promise(requestAnimationFrame)
    }
    // The browser scrolls by whole pixels.
    const covered = [...document.querySelectorAll('#AllPage > :not(.foot)')].filter(
      element => element.getBoundingClientRect().bottom > barTop() + 1,
    )
    const isTooHigh = initialTop < window.innerHeight / 2
    return [...covered.map(({ outerHTML }) => outerHTML), ...(isTooHigh ? ['too high'] : [])]
  })

/** Checks the bar that stays at the bottom of a screen, if the screen has one, on several phones. */
const checkBottomBar = async (page: Page, frame: Frame) => {
  const bar = frame.locator('.foot')
  if (!(await bar.count())) return
  for (const { width, height, textSize } of [
    { width: 390, height: 844, textSize: 100 },
    { width: 360, height: 740, textSize: 100 },
    { width: 360, height: 640, textSize: 100 },
    { width: 360, height: 640, textSize: 130 },
  ]) {
    await page.setViewportSize({ width, height })
    await frame.evaluate(() => window.scrollTo(0, 0))
    await setTextSize(frame, textSize)
    const layout = `at ${width} × ${height}, text size ${textSize} %`
    await expectOpaqueBottomBar(page, frame, layout)
    expect(await findBottomBarFaults(frame), `faults of the bottom bar ${layout}`).toEqual([])
  }
}

for (const screen of Object.keys(visits) as ScreenName[]) {
  test(`${screen} passes the accessibility checks and leads back to the home screen`, async ({ page, platform }) => {
    const frames = await visit(page, platform, screen)
    for (const frame of frames) expect(await findViolations(frame)).toEqual([])
    const screenFrame = frames.at(-1) as Frame
    expect(screenFrame.url()).toContain(`/?${screen}`)

    await page.setViewportSize({ width: 360, height: 740 })
    for (const textSize of [130, 200]) {
      for (const frame of frames) {
        await setTextSize(frame, textSize)
        expect(await findOverflow(frame), `text size ${textSize} %`).toEqual([])
      }
    }
    await checkBottomBar(page, screenFrame)

    // Other tests type into all forms and tap all switches that are listed in tests/visits/forms.ts.
    const hasTextFields = (await screenFrame.locator(textFieldSelector).count()) !== 0
    expect(!hasTextFields || screen in forms, 'a screen with text fields is listed in `forms`').toBe(true)
    const hasSwitches = (await screenFrame.getByRole('switch').count()) !== 0
    expect(
      !hasSwitches || screen in screensWithSwitches,
      'a screen with switches is listed in `screensWithSwitches`',
    ).toBe(true)

    const isInShell = frames.length > 1
    if (isInShell) await expectWayHome(page)

    const { before, open } = forms[screen] ?? {}
    if (!open) return
    before?.(platform.world)
    const form = (await visit(page, platform, screen)).at(-1) as Frame
    await open(form)
    await checkBottomBar(page, form)
  })

  test(`${screen} never loses or hides the keyboard focus`, async ({ page, platform }) => {
    const frame = (await visit(page, platform, screen)).at(-1) as Frame
    await expect.poll(() => focusedElement(frame)).toBeTruthy()
    expect(await findControlsBehindBottomBar(frame)).toEqual([])
    expect(await findButtonsThatLoseFocus(page, frame)).toEqual([])
  })
}
