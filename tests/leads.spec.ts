// Where every button leads, and where "back" leads from there unless to where the button was. The lists in tests/leads/ are
// a map of the app: `npx playwright test leads.spec --update-snapshots` writes what has changed.
import type { Page } from '@playwright/test'
import { routes } from '../server/platform'
import { sampleWorld } from '../server/world'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, test } from './app'
import { recordOpenedLinks } from './phone'
import { visits } from './visits'

const writes = new Set([...routes.values()].filter(({ verb }) => verb.writes).map(({ verb }) => verb.name))

/** Numbers, prices and days aren't the same in every test. */
const plain = (text: string) =>
  text
    .replace(/[\d\s.,:/+-]+/g, ' ')
    .trim()
    .slice(0, 50)

const inFront = (page: Page) => page.frame('idHomeframe') ?? page.mainFrame()

/** Of a list only the first row counts, and of what is called alike only the first. */
const findButtons = (page: Page) =>
  inFront(page)
    .locator('#AllPage button')
    .evaluateAll(all => {
      const seen = new Set()
      // Below a section's first screen the bar on top leads where it leads there, and tests/access.spec.ts goes back from each.
      const known = document.querySelector('.page_head > .round') ? '.page_head > .round, #top_menuheader_id *' : 'none'
      return all.flatMap((one, at) => {
        if (!one.checkVisibility() || one.matches(`:disabled, [aria-current], ${known}`)) return []
        const name = one.ariaLabel ?? (one as HTMLElement).innerText
        let row: Element | null = one
        while (row && !/_\d/.test(row.id)) row = row.parentElement
        const place =
          row && `${row.id.replace(/_\d.*/, '')} ${[...row.querySelectorAll<Element>('button')].indexOf(one)}`
        const kind = place ?? name.replace(/\d/g, '')
        return seen.has(kind) || !seen.add(kind) ? [] : [{ at, name }]
      })
    })

/** What a person sees as soon as nothing changes any more. */
const look = async (page: Page, pending: Set<object>) => {
  for (let before = '', turn = 0; ; turn++) {
    await page.waitForTimeout(40)
    const now = await inFront(page)
      .evaluate(() => {
        const { innerText, innerHTML } = document.body
        const isBusy = [...document.querySelectorAll('#Bodychargepage, .ring')].some(one => one.checkVisibility())
        const content = [location.search.slice(1), innerText, innerHTML.replace(/<!--.*?-->/g, '')]
        return { isReady: document.getElementById('AllPage')?.checkVisibility() && !isBusy, content }
      })
      .catch(() => undefined)
    const [screen = '', text = '', markup = ''] = now?.content ?? []
    if (now && markup === before && ((now.isReady && !pending.size) || turn > 100))
      return { screen, lines: text.split('\n').map(plain).filter(Boolean), markup }
    before = markup
  }
}

for (const [screen, visit] of Object.entries(visits))
  test(`${screen} leads where it did`, async ({ page, platform }) => {
    const pending = new Set<object>()
    page.on('request', request => !/socket|site/.test(request.url()) && pending.add(request))
    for (const end of ['requestfinished', 'requestfailed'] as const)
      page.on(end as 'requestfinished', request => pending.delete(request))
    const outside = await recordOpenedLinks(page)
    page.on('filechooser', () => outside.push('a photo'))
    // Feedback is short here, and what would leave by itself stays.
    await page.addInitScript(() => {
      const { setTimeout } = window
      window.setTimeout = ((act: TimerHandler, after = 0, ...values: unknown[]) =>
        after < 2000 ? setTimeout(act, after / 40, ...values) : 0) as typeof setTimeout
    })
    const arrive = async () => {
      platform.reset(sampleWorld())
      await page.goto('/img/icon.svg')
      await page.evaluate(() => [localStorage, sessionStorage].map(store => store.clear()))
      await visit(page, platform, screen as ScreenName)
      return look(page, pending)
    }
    const map: string[] = []
    let here: Awaited<ReturnType<typeof look>> | undefined = await arrive()
    for (const { at, name } of await findButtons(page)) {
      here ??= await arrive()
      const heard = platform.log.length
      outside.length = 0
      await inFront(page).locator('#AllPage button').nth(at).press('Enter')
      const there = await look(page, pending)
      const written = platform.log.slice(heard).filter(verb => writes.has(verb))
      const news = there.lines.find(line => !here?.lines.includes(line))
      const leads = [...new Set(written), ...outside.map(plain), there.screen === screen ? news : there.screen]
      const otherwise = there.markup === here.markup ? 'NOTHING' : 'looks different'
      let line = `${plain(name)} → ${leads.filter(Boolean).join(', ') || otherwise}`
      if (written.length) here = undefined
      else if (there.markup !== here.markup) {
        await page.keyboard.press('Escape')
        const back = await look(page, pending)
        if (back.screen !== screen) line += ` ↩ ${back.screen}`
        else if (back.markup === there.markup) line += ' ↩ NOTHING'
        if (back.lines.join() !== here.lines.join()) here = undefined
      }
      map.push(line)
    }
    expect(map.join('\n')).toMatchSnapshot([`${screen}.txt`])
  })
