// The app on an Android phone: every screen stands there, and what only a phone has is used.
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, test } from './app'
import { onPhone } from './phone'
import { visit, visits } from './visits'

for (const screen of Object.keys(visits) as ScreenName[])
  test(`${screen} stands on a phone`, async ({ page, platform }) => {
    await onPhone(page)
    const shown = await visit(page, platform, screen)
    expect(shown.at(-1)?.url()).toContain(`/?${screen}`)
  })
