// Most responses contain change tokens. The servers replace a token when its data has changed, so a token that differs from
// the stored one means that the app's data is outdated.
import { reloadWithBackoff } from '../navigation'
import { persistent } from '../storage/stores'
import type { Transport } from '../wire/transport'
import type { RawResponse } from './servers'

export const changeTokens = {
  /** The servers replace this token when data that all users share changes, for example the app's configuration. */
  appWide: { responseField: 'TVG', storageKey: 'appChangeToken', changeHandler: 'restartOutdatedInstallation' },
  user: { responseField: 'TVU', storageKey: 'userChangeToken', changeHandler: 'logOutChangedUser' },
  account: { responseField: 'TVC', storageKey: 'accountChangeToken', changeHandler: 'handleAccountChange' },
  /** The servers replace this token when the user's access to the account changes. */
  access: { responseField: 'TVCU', storageKey: 'linkChangeToken', changeHandler: 'handleAccessChange' },
} as const

type ChangeToken = (typeof changeTokens)[keyof typeof changeTokens]

// ---- The app-wide token ----
//
//                                 `appChangeToken`    `appChangeTokenPending`
//   before the installation       empty               empty
//   during the installation       empty               the servers' token at the beginning
//   after the installation        the same token
//   when data has changed         `outdatedToken`     `outdatedToken`
//   during a new installation     `outdatedToken`     the servers' token at the beginning

const outdatedToken = 'isvide'

export const invalidateAppWideToken = (): void => {
  persistent.appChangeToken = outdatedToken
  persistent.appChangeTokenPending = outdatedToken
}

/** Called after the installation. */
export const acceptPendingToken = (): void => {
  persistent.appChangeToken = persistent.appChangeTokenPending
}

// ---- Finding a change ----

const { appWide, user, account, access } = changeTokens

/** A missing stored token also counts as changed. */
const hasChanged = ({ storageKey, responseField }: ChangeToken, response: RawResponse) => {
  const storedToken = persistent[storageKey]
  return storedToken === '' || storedToken !== response[responseField]
}

const findChanged = (response: RawResponse, ...tokens: ChangeToken[]) =>
  tokens.find(token => hasChanged(token, response))

const findChangedAppWideToken = (response: RawResponse) => {
  const { appChangeToken, appChangeTokenPending } = persistent
  const isInstalling = appChangeToken === '' || appChangeToken === outdatedToken
  const storedToken = isInstalling ? appChangeTokenPending : appChangeToken
  return response[appWide.responseField] === storedToken ? undefined : appWide
}

/**
 * Which tokens count depends on the kind of request. The functions return the first one that has changed, if any. Some of them
 * also store new tokens.
 */
const checks: Record<Transport['tokens'], (response: RawResponse) => ChangeToken | undefined> = {
  none: () => undefined,
  session: response => findChanged(response, appWide, user, account, access),
  help: response => findChanged(response, appWide),
  signIn: response => findChanged(response, appWide, user),
  /** Stores the user's token if there is none yet: at the first sign-in on a phone, and after each log-out. */
  firstSignIn: response => {
    if (hasChanged(appWide, response)) return appWide
    if (persistent.userChangeToken) return findChanged(response, user)
    persistent.userChangeToken = response[user.responseField] ?? ''
    return undefined
  },
  installationStart: response => {
    const { appChangeToken, appChangeTokenPending } = persistent
    // If the first installation was interrupted and begins again, this is false, so its pending token is kept.
    const isFirstInstallation = appChangeToken === '' && appChangeTokenPending === ''
    const isOutdated = appChangeToken === outdatedToken
    if (isFirstInstallation || isOutdated) persistent.appChangeTokenPending = response[appWide.responseField] ?? ''
    return findChangedAppWideToken(response)
  },
  installation: findChangedAppWideToken,
  /** After the installation, a missing app-wide token counts as changed. */
  afterInstallation: response => (persistent.appChangeToken === '' ? appWide : findChangedAppWideToken(response)),
}

export const checkAndStoreTokens = ({ tokens }: Transport, response: RawResponse): ChangeToken | undefined =>
  checks[tokens](response)

// ---- Handling it ----

/** Tells the user what has changed, and opens the screen where they can continue. */
export const handleTokenChange = ({ changeHandler }: ChangeToken): Promise<void> =>
  // Load the handlers on demand, because most screens never need them.
  import('./changeHandlers').then(handlers => handlers[changeHandler](), reloadWithBackoff)
