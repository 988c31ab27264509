// How a test comes to a screen. Each area lists its own screens beside this file; tests/access.spec.ts examines them all,
// and `npm run pictures` draws them.
import type { Frame, Page } from '@playwright/test'
import type { Platform } from '../../server/platform'
import type { ScreenName } from '../../src/core/wire/screenNames'
import { expect, installedStorage, open, seedStorage, signIn } from '../app'

export interface Appearance {
  language?: 'fr' | 'ar' | 'en'
  theme?: 'black' | 'divor'
}

/** Opens the screen, and gives the documents that a person sees then. */
export type Visit = (page: Page, platform: Platform, screen: ScreenName, appearance?: Appearance) => Promise<Frame[]>
export type Visits = Partial<Record<ScreenName, Visit>>

/** A screen that has the whole window to itself. */
export const startupVisit =
  (stored: Parameters<typeof seedStorage>[1] = {}, before = async (_: Page) => {}): Visit =>
  async (page, _, screen, { language, theme = 'divor' } = {}) => {
    await seedStorage(page, {
      ...installedStorage(language),
      LSL_CG_stylesheet: theme,
      LS_PageGoINSTALL: screen,
      ...stored,
    })
    await before(page)
    await open(page, screen)
    return [page.mainFrame()]
  }

/** A screen that a signed-in person opens in the whole window, like a camera. */
export const windowVisit =
  (of: Parameters<typeof signIn>[2] = {}, before = (_: Platform) => {}): Visit =>
  async (page, platform, screen, appearance) => {
    before(platform)
    await signIn(page, platform, { ...of, ...appearance })
    await open(page, screen)
    return [page.mainFrame()]
  }

/** A screen in the shell, below its header. */
export const shellVisit =
  ({ session, ...of }: Parameters<typeof signIn>[2] = {}, before = (_: Platform) => {}): Visit =>
  async (page, platform, screen, appearance) => {
    // Opened by itself it would only fetch the shell, which opens it again.
    const inShell = { ...of, session: { ...session, Lastpage_HomeAplication: screen } }
    await windowVisit(inShell, before)(page, platform, 'HomeAplication', appearance)
    const frames = () => ['idHomeconfig', 'idHomeframe'].map(name => page.frame(name) as Frame)
    await expect
      .poll(() => frames().map(frame => frame?.url().split('/?')[1]))
      .toEqual(['HomeAplication_config', screen])
    return frames()
  }
