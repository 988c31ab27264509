// Most responses contain change tokens. The servers replace a token when its data has changed, so a token that differs from
// the stored one means that the app's data is outdated.
import { reloadWithBackoff } from '../navigation'
import type { ScreenPlacement } from './screenContext'

export const changeTokens = {
  /** The servers replace this token when data that all users share changes, for example the app's configuration. */
  appWide: { responseField: 'TVG', storageKey: 'appChangeToken', changeHandler: 'restartOutdatedInstallation' },
  user: { responseField: 'TVU', storageKey: 'userChangeToken', changeHandler: 'logOutChangedUser' },
  account: { responseField: 'TVC', storageKey: 'accountChangeToken', changeHandler: 'handleAccountChange' },
  /** The servers replace this token when the user's access to the account changes. */
  access: { responseField: 'TVCU', storageKey: 'linkChangeToken', changeHandler: 'handleAccessChange' },
} as const

export type ChangeToken = (typeof changeTokens)[keyof typeof changeTokens]

/** Tells the user what has changed, and opens the screen where they can continue. */
export const handleTokenChange = ({ changeHandler }: ChangeToken, placement: ScreenPlacement): Promise<void> =>
  // Load the handlers on demand, because most screens never need them.
  import('./changeHandlers').then(handlers => handlers[changeHandler](placement), reloadWithBackoff)
