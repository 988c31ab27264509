// Checks which data is stored on the phone when the app starts.
import { logSection, writeLog } from '../core/console'
import { accountKeys, installationKeys, userKeys } from '../core/constants'
import { installState, type PersistentKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'

/** The states of the stored data, with the platform's letters for them, which appear in the log. */
export const startState = {
  notInstalled: 'A',
  installationUnfinished: 'B',
  ready: 'C',
  accountDataMissing: 'D',
  installationOutdated: 'K',
  userDataMissing: 'Z',
} as const

export type StartState = (typeof startState)[keyof typeof startState]

const statesByInstallState = new Map<string, StartState>([
  [installState.begun, startState.installationUnfinished],
  [installState.finished, startState.ready],
  // Stored when data that all users share has changed, so the installation has to be repeated.
  [installState.outdated, startState.installationOutdated],
])

const areStored = (keys: readonly PersistentKey[]) => keys.every(key => persistent[key])

const determineStartState = (): StartState => {
  // The update screen may have stored whether to delete the data ("y") or to keep it. Then only this counts.
  if (persistent.wipeOnStart !== '') return persistent.wipeOnStart === 'y' ? startState.notInstalled : startState.ready

  // `isInstallationChecked` is empty until the first check after the app was started, or after the installation was cleared.
  const isFirstCheck = session.isInstallationChecked === ''
  session.isInstallationChecked = 'ON'
  const state = statesByInstallState.get(persistent.installState) ?? startState.notInstalled
  // Only the first check looks for missing data. Later checks rely on `installState`.
  if (state !== startState.ready || !isFirstCheck) return state
  if (!areStored(installationKeys)) return startState.notInstalled
  if (!areStored(userKeys)) return startState.userDataMissing
  if (!areStored(accountKeys)) return startState.accountDataMissing
  return startState.ready
}

export const checkStartState = () => {
  const state = determineStartState()
  writeLog(logSection.installation, `Chek_localStorage : ${persistent.installState || 'vide'} : ${state}`)
  return state
}

/** Returns one of the strings that the platform's documentation defines. */
const checkOf = (keys: readonly PersistentKey[]) => () => (areStored(keys) ? 'ON' : 'VIDE')
export const Function_TestlNFO_Install = checkOf(installationKeys)
export const Function_TestlNFO_user = checkOf(userKeys)
export const Function_TestlNFO_usercompte = checkOf(accountKeys)

// Exported under the names that the platform's documentation uses.
export { checkStartState as Chek_localStorage }
