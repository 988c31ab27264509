// Every screen that a test can come to.
import type { Page } from '@playwright/test'
import type { Platform } from '../../server/platform'
import type { ScreenName } from '../../src/core/wire/screenNames'
import { expect } from '../app'
import accounts from './accounts'
import ads from './ads'
import director from './director'
import laboratory from './laboratory'
import practice from './practice'
import settings from './settings'
import shell from './shell'
import startup from './startup'
import store from './store'
import suppliers from './suppliers'
import trades from './trades'
import unions from './unions'
import type { Appearance, Visits } from './visit'

export const areas: Record<string, Visits> = {
  startup,
  accounts,
  shell,
  laboratory,
  practice,
  settings,
  store,
  suppliers,
  ads,
  unions,
  trades,
  director,
}

export const visits: Visits = Object.assign({}, ...Object.values(areas))

/** Comes to a screen and waits until it is complete. It stays then, even where it would leave by itself after a while. */
export const visit = async (page: Page, platform: Platform, screen: ScreenName, appearance?: Appearance) => {
  await page.addInitScript(() => {
    const { setTimeout } = window
    window.setTimeout = ((act: TimerHandler, after = 0, ...values: unknown[]) =>
      after < 2000 ? setTimeout(act, after, ...values) : 0) as typeof setTimeout
  })
  const shown = (await visits[screen]?.(page, platform, screen, appearance)) ?? []
  for (const frame of shown) {
    await expect(frame.locator('#AllPage')).toBeVisible()
    await expect(frame.locator('#Bodychargepage:visible, .ring:visible')).toHaveCount(0)
  }
  return shown
}
