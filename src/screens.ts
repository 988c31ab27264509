// Every screen and the module that shows it. Each module is loaded when its screen opens.
import type { Screen } from './core/screen'
import { type ScreenName, screenNames } from './core/screenNames'

type Module = () => Promise<{ default: Screen }>

const beingBuilt: Module = () => import('./shell/beingBuilt')

const built = {
  Install__ApiInfoBaze: () => import('./startup/Install__ApiInfoBaze'),
  Install_AcceptedReglement: () => import('./startup/Install_AcceptedReglement'),
  Install_Telephonne: () => import('./startup/contactSteps').then(({ phoneEntry }) => ({ default: phoneEntry })),
  Install_Telephonne_CodeVerification: () =>
    import('./startup/contactSteps').then(({ phoneCode }) => ({ default: phoneCode })),
  Install_Mail: () => import('./startup/contactSteps').then(({ mailEntry }) => ({ default: mailEntry })),
  Install_Mail_CodeVerification: () => import('./startup/contactSteps').then(({ mailCode }) => ({ default: mailCode })),
  Install_QR: () => import('./startup/Install_QR'),
  Install_GPS: () => import('./startup/Install_GPS'),
} satisfies Partial<Record<ScreenName, Module>>

export const screens = {
  ...Object.fromEntries(screenNames.map(name => [name, beingBuilt])),
  ...built,
} as Record<ScreenName, Module>
