// Responses contain tokens that change when something has changed on the servers. `logouts.ts` then handles the change.
import { reloadWithBackoff } from '../navigation'
import type { ScreenPlacement } from './logouts'

type Changes = typeof import('./logouts')

/** Loads `logouts.ts`, which most screens never need, and passes it to `act`. */
export const importLogouts = (act: (changes: Changes) => void) => import('./logouts').then(act, reloadWithBackoff)

/** For each token: its field in responses, its storage key, and what happens when it changes. */
export const changeTokenKinds = {
  appWide: {
    member: 'TVG',
    key: 'appChangeToken',
    changed: (mode: ScreenPlacement) => importLogouts(of => of.Function_TokenVariableGENERAL_ISCHANGE(mode)),
  },
  user: {
    member: 'TVU',
    key: 'userChangeToken',
    changed: (mode: ScreenPlacement) => importLogouts(of => of.Function_TokenVariableUSER_ISCHANGE(mode)),
  },
  account: {
    member: 'TVC',
    key: 'accountChangeToken',
    changed: (mode: ScreenPlacement) => importLogouts(of => of.Function_TokenVariableCOPMTEGENERAL_ISCHANGE(mode)),
  },
  link: {
    member: 'TVCU',
    key: 'linkChangeToken',
    changed: (mode: ScreenPlacement) => importLogouts(of => of.Function_TokenVariableCOPMTEGENERALUSER_ISCHANGE(mode)),
  },
} as const
