// Responses contain tokens that change when something has changed on the servers. `logouts.ts` then handles the change.
import { reloadWithBackoff } from '../navigation'
import { outdatedToken } from '../storage/keys'
import { persistent } from '../storage/stores'
import type { Transport } from '../wire/verb'
import type { ScreenPlacement } from './screenContext'
import type { RawResponse } from './servers'

type Logouts = typeof import('./logouts')

/** Loads `logouts.ts`, which most screens never need, and passes it to the action. */
export const runWithLogoutFunctions = (action: (logouts: Logouts) => void): Promise<void> =>
  import('./logouts').then(action, reloadWithBackoff)

/** For each token: its field in responses, its storage key, and what happens when it changes. */
export const changeTokens = {
  /** Changes when something has changed for all users, for example the app's configuration. */
  appWide: {
    responseField: 'TVG',
    storageKey: 'appChangeToken',
    handleChange: (placement: ScreenPlacement) =>
      runWithLogoutFunctions(logouts => logouts.Function_TokenVariableGENERAL_ISCHANGE(placement)),
  },
  user: {
    responseField: 'TVU',
    storageKey: 'userChangeToken',
    handleChange: (placement: ScreenPlacement) =>
      runWithLogoutFunctions(logouts => logouts.Function_TokenVariableUSER_ISCHANGE(placement)),
  },
  account: {
    responseField: 'TVC',
    storageKey: 'accountChangeToken',
    handleChange: (placement: ScreenPlacement) =>
      runWithLogoutFunctions(logouts => logouts.Function_TokenVariableCOPMTEGENERAL_ISCHANGE(placement)),
  },
  /** The user's access to the account. */
  access: {
    responseField: 'TVCU',
    storageKey: 'linkChangeToken',
    handleChange: (placement: ScreenPlacement) =>
      runWithLogoutFunctions(logouts => logouts.Function_TokenVariableCOPMTEGENERALUSER_ISCHANGE(placement)),
  },
} as const

export type ChangeToken = (typeof changeTokens)[keyof typeof changeTokens]

// ---- Checking the tokens of a response ----

const { appWide, user, account, access } = changeTokens

/** Whether the token in the response differs from the stored one. A missing stored token also counts as changed. */
const hasChanged = ({ storageKey, responseField }: ChangeToken, response: RawResponse) => {
  const storedToken = persistent[storageKey]
  return storedToken === '' || storedToken !== response[responseField]
}

/** Returns the first of these tokens that has changed, if any. */
const findChanged = (response: RawResponse, ...tokens: ChangeToken[]) =>
  tokens.find(token => hasChanged(token, response))

/**
 * Returns the stored token that changes when something has changed for all users. During an installation, that's the
 * pending token, which becomes permanent when the installation ends.
 */
const storedAppWideToken = () => {
  const { appChangeToken, appChangeTokenPending } = persistent
  const isFirstInstallation = appChangeToken === ''
  // Something had changed for all users, so the app is being installed again.
  const isInstalledAgain = appChangeToken === outdatedToken
  return isFirstInstallation || isInstalledAgain ? appChangeTokenPending : appChangeToken
}

/** Returns `appWide` if something has changed for all users since the installation began, or else undefined. */
const findChangedWhileInstalling = (response: RawResponse) => {
  const hasTokenChanged = response[appWide.responseField] !== storedAppWideToken()
  return hasTokenChanged ? appWide : undefined
}

/** The check for each kind of request. Returns the changed token, if any. */
const tokenChecks: Record<Transport['tokens'], (response: RawResponse) => ChangeToken | undefined> = {
  none: () => undefined,
  session: response => findChanged(response, appWide, user, account, access),
  appWide: response => findChanged(response, appWide),
  signIn: response => findChanged(response, appWide, user),
  /** The first sign-in on a phone stores the user's token. */
  firstSignIn: response => {
    if (hasChanged(appWide, response)) return appWide
    if (persistent.userChangeToken) return findChanged(response, user)
    persistent.userChangeToken = response[user.responseField] ?? ''
    return undefined
  },
  /**
   * The first request of an installation stores the app-wide token as pending. If a phone's first installation is
   * started again, the token from its beginning stays.
   */
  installationStart: response => {
    const { appChangeToken, appChangeTokenPending } = persistent
    const isFirstInstallation = appChangeToken === '' && appChangeTokenPending === ''
    const isOutdated = appChangeToken === outdatedToken
    if (isFirstInstallation || isOutdated) persistent.appChangeTokenPending = response[appWide.responseField] ?? ''
    return findChangedWhileInstalling(response)
  },
  installation: findChangedWhileInstalling,
  /** The list of users, which follows an installation, makes the pending token permanent. */
  installationEnd: response => {
    const changed = findChangedWhileInstalling(response)
    if (!changed) persistent.appChangeToken = response[appWide.responseField] ?? ''
    return changed
  },
  /** After the list of users, a missing token counts as changed. */
  afterInstallation: response => (persistent.appChangeToken === '' ? appWide : findChangedWhileInstalling(response)),
}

/**
 * Compares the tokens of a response with the stored ones. Returns the first token that has changed, or undefined.
 * During an installation and the first sign-in, also stores new tokens.
 */
export const findChangedTokenAndStoreNew = ({ tokens }: Transport, response: RawResponse): ChangeToken | undefined =>
  tokenChecks[tokens](response)
