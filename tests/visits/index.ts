// All screens that a test can open.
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

/** Ignores timers of two seconds and more, with which some screens open the next one by themselves. */
const ignoreLongTimers = () => {
  const { setTimeout } = window
  window.setTimeout = ((handler: TimerHandler, delay = 0, ...values: unknown[]) =>
    delay < 2000 ? setTimeout(handler, delay, ...values) : 0) as typeof setTimeout
}

/** Opens a screen, waits until it has loaded, and returns its visible frames. The screen then stays open. */
export const visit = async (page: Page, platform: Platform, screen: ScreenName, appearance?: Appearance) => {
  await page.addInitScript(ignoreLongTimers)
  const frames = (await visits[screen]?.(page, platform, screen, appearance)) ?? []
  for (const frame of frames) {
    await expect(frame.locator('#AllPage')).toBeVisible()
    await expect(frame.locator('#Bodychargepage:visible, .ring:visible')).toHaveCount(0)
  }
  return frames
}
