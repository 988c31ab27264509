// Responses contain tokens that change when something has changed on the servers. `logouts.ts` then handles the change.
import { reloadWithBackoff } from '../navigation'
import { outdatedToken } from '../storage/keys'
import { persistent } from '../storage/stores'
import type { Transport } from '../wire/verb'
import type { ScreenPlacement } from './logouts'
import type { RawResponse } from './servers'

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

// ---- Checking the tokens of a response ----

const { appWide, user, account, link } = changeTokenKinds
export type TokenKind = (typeof changeTokenKinds)[keyof typeof changeTokenKinds]

const hasChanged = ({ key, member }: TokenKind, response: RawResponse) =>
  persistent[key] === '' || persistent[key] !== response[member]

/** Returns the first of these tokens that has changed, if any. */
const findChanged = (response: RawResponse, ...kinds: TokenKind[]) => kinds.find(kind => hasChanged(kind, response))

/** During an installation, the app-wide token is still pending. */
const findChangedWhileInstalling = (response: RawResponse) => {
  const isPending = persistent.appChangeToken === '' || persistent.appChangeToken === outdatedToken
  const expected = isPending ? persistent.appChangeTokenPending : persistent.appChangeToken
  return expected === response.TVG ? undefined : appWide
}

/** How each kind of request checks its tokens: returns the changed one, if any. Some also store new tokens. */
export const checkAndStoreTokens: Record<Transport['tokens'], (response: RawResponse) => TokenKind | undefined> = {
  none: () => undefined,
  session: response => findChanged(response, appWide, user, account, link),
  appWide: response => findChanged(response, appWide),
  signIn: response => findChanged(response, appWide, user),
  /** The first sign-in on a phone stores the user's token. */
  firstSignIn: response => {
    if (hasChanged(appWide, response)) return appWide
    if (persistent.userChangeToken) return findChanged(response, user)
    persistent.userChangeToken = response.TVU ?? ''
    return undefined
  },
  installation: findChangedWhileInstalling,
  /** The installation data brings the pending token. */
  installationStart: response => {
    const { appChangeToken, appChangeTokenPending } = persistent
    const hasNoToken = appChangeToken === '' && appChangeTokenPending === ''
    if (hasNoToken || appChangeToken === outdatedToken) persistent.appChangeTokenPending = response.TVG ?? ''
    return findChangedWhileInstalling(response)
  },
  /** The list of users makes the pending token permanent. */
  installationEnd: response => {
    const changed = findChangedWhileInstalling(response)
    if (!changed) persistent.appChangeToken = response.TVG ?? ''
    return changed
  },
  /** After the list of users, a missing token counts as changed. */
  afterInstallation: response => (persistent.appChangeToken === '' ? appWide : findChangedWhileInstalling(response)),
}
