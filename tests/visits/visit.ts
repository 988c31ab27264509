// Opens any screen of the app for a test, with the data that it needs. The files next to this one list the screens of each
// area. tests/accessibility.spec.ts checks all of them, and `npm run pictures` takes their screenshots.
import type { Frame, Page } from '@playwright/test'
import type { Platform } from '../../server/platform'
import type { ScreenName } from '../../src/core/wire/screenNames'
import { expect, installedStorage, open, seedStorage, signIn } from '../app'

export interface Appearance {
  language?: 'fr' | 'ar' | 'en'
  theme?: 'black' | 'divor'
}

/** Opens the screen, and returns the frames that are visible then. The last one is the screen itself. */
export type Visit = (page: Page, platform: Platform, screen: ScreenName, appearance?: Appearance) => Promise<Frame[]>
export type Visits = Partial<Record<ScreenName, Visit>>

/**
 * Creates a visit to a screen that needs no signed-in user, in the whole window. `stored` is added to the phone's storage.
 */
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

/**
 * Creates a visit to a screen for signed-in users in the whole window, such as the camera. `before` can change the platform's
 * data.
 */
export const windowVisit =
  (user: Parameters<typeof signIn>[2] = {}, before = (_: Platform) => {}): Visit =>
  async (page, platform, screen, appearance) => {
    before(platform)
    await signIn(page, platform, { ...user, ...appearance })
    await open(page, screen)
    return [page.mainFrame()]
  }

/** Creates a visit to a screen for signed-in users inside the shell, below its header. */
export const shellVisit =
  ({ session, ...user }: Parameters<typeof signIn>[2] = {}, before = (_: Platform) => {}): Visit =>
  async (page, platform, screen, appearance) => {
    // Opens the shell, which then opens the screen. The screen's own address would only load the shell first.
    const inShell = { ...user, session: { ...session, Lastpage_HomeAplication: screen } }
    await windowVisit(inShell, before)(page, platform, 'HomeAplication', appearance)
    const frames = () => ['idHomeconfig', 'idHomeframe'].map(name => page.frame(name) as Frame)
    await expect
      .poll(() => frames().map(frame => frame?.url().split('/?')[1]))
      .toEqual(['HomeAplication_config', screen])
    return frames()
  }
