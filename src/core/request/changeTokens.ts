// The tokens by which the servers tell that something changed. What a change leads to loads only when there is one.
import { reopenWithBackoff } from '../navigation'
import type { ScreenPlacement } from './logouts'

type Changes = typeof import('./logouts')

/** Does something of `logouts.ts`. */
export const importLogouts = (act: (changes: Changes) => void) => import('./logouts').then(act, reopenWithBackoff)

/** Each token: the member of a reply that carries it, where the phone keeps it, and what its change leads to. */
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
