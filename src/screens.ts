// Every screen and the module that shows it. Each module is loaded when its screen opens.
import type { Screen } from './core/screen'
import { type ScreenName, screenNames } from './core/screenNames'

type Module = () => Promise<{ default: Screen }>

const beingBuilt: Module = () => import('./shell/beingBuilt')

const built = {} satisfies Partial<Record<ScreenName, Module>>

export const screens = {
  ...Object.fromEntries(screenNames.map(name => [name, beingBuilt])),
  ...built,
} as Record<ScreenName, Module>
