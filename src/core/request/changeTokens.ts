// Compares the change tokens in responses with the stored ones. The servers replace a token when its data has changed,
// so a new token means that the app's data is outdated. `logouts.ts` handles this.
import { reloadWithBackoff } from '../navigation'
import { outdatedToken } from '../storage/keys'
import { persistent } from '../storage/stores'
import type { Transport } from '../wire/transport'
import type { ScreenPlacement } from './screenContext'
import type { RawResponse } from './servers'

type Logouts = typeof import('./logouts')

/** Loads `logouts.ts` on demand, because most screens never need it, and calls `action` with its functions. */
export const runWithLogoutFunctions = (action: (logouts: Logouts) => void): Promise<void> =>
  import('./logouts').then(action, reloadWithBackoff)

export const changeTokens = {
  /** The servers replace this token when data that all users share changes, for example the app's configuration. */
  appWide: {
    responseField: 'TVG',
    storageKey: 'appChangeToken',
    changeHandler: 'restartOutdatedInstallation',
  },
  user: {
    responseField: 'TVU',
    storageKey: 'userChangeToken',
    changeHandler: 'logOutChangedUser',
  },
  account: {
    responseField: 'TVC',
    storageKey: 'accountChangeToken',
    changeHandler: 'handleAccountChange',
  },
  /** The servers replace this token when the user's access to the account changes. */
  access: {
    responseField: 'TVCU',
    storageKey: 'linkChangeToken',
    changeHandler: 'handleAccessChange',
  },
} as const

export type ChangeToken = (typeof changeTokens)[keyof typeof changeTokens]

/** Tells the user what has changed, and opens the screen where they can continue. */
export const handleTokenChange = ({ changeHandler }: ChangeToken, placement: ScreenPlacement): Promise<void> =>
  runWithLogoutFunctions(logouts => logouts[changeHandler](placement))

const { appWide, user, account, access } = changeTokens

/** Whether the token in the response differs from the stored one. A missing stored token also counts as changed. */
const hasChanged = ({ storageKey, responseField }: ChangeToken, response: RawResponse) => {
  const storedToken = persistent[storageKey]
  return storedToken === '' || storedToken !== response[responseField]
}

const findChanged = (response: RawResponse, ...tokens: ChangeToken[]) =>
  tokens.find(token => hasChanged(token, response))

/** Returns `appWide` if the app-wide token has changed, or else undefined. */
const findChangedSinceInstallationBegan = (response: RawResponse) => {
  const { appChangeToken, appChangeTokenPending } = persistent
  // Until an installation ends, the token from its beginning is only stored as pending.
  const isInstalling = appChangeToken === '' || appChangeToken === outdatedToken
  const storedToken = isInstalling ? appChangeTokenPending : appChangeToken
  return response[appWide.responseField] === storedToken ? undefined : appWide
}

/**
 * For each kind of request, a function that compares the tokens in the response with the stored ones. It returns the
 * first token that has changed, if any.
 */
const tokenChecks: Record<Transport['tokens'], (response: RawResponse) => ChangeToken | undefined> = {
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
  /** When an installation begins, the app-wide token is stored as pending. */
  installationStart: response => {
    const { appChangeToken, appChangeTokenPending } = persistent
    // If the first installation was interrupted and begins again, this is false, so its pending token is kept.
    const isFirstInstallation = appChangeToken === '' && appChangeTokenPending === ''
    const isOutdated = appChangeToken === outdatedToken
    if (isFirstInstallation || isOutdated) persistent.appChangeTokenPending = response[appWide.responseField] ?? ''
    return findChangedSinceInstallationBegan(response)
  },
  installation: findChangedSinceInstallationBegan,
  /**
   * After an installation, the app requests the list of users. If the app-wide token hasn't changed since the
   * installation began, it is now stored permanently.
   */
  installationEnd: response => {
    const changed = findChangedSinceInstallationBegan(response)
    if (!changed) persistent.appChangeToken = response[appWide.responseField] ?? ''
    return changed
  },
  /** After the installation, a missing app-wide token counts as changed. */
  afterInstallation: response =>
    persistent.appChangeToken === '' ? appWide : findChangedSinceInstallationBegan(response),
}

/** Returns the first changed token, or undefined. During an installation or a sign-in, also stores new tokens. */
export const checkAndStoreTokens = ({ tokens }: Transport, response: RawResponse): ChangeToken | undefined =>
  tokenChecks[tokens](response)
