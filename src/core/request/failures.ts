// What follows when a request has failed for good. Usually, the app tests the connection, and opens the screen that says what is
// wrong:
//
//   What the app finds out                       What it opens                   When the user's last screen opens again
//   the phone is offline                         PageEvents_ConnectionInternet   when there is a network
//   the servers have failed                      PageEvents_ConnectionServer     when a repeated test passes
//   the servers work again                       PageEvents_ConnectionServer     at once, or later if they keep failing
//   the servers encrypt for a newer release      PageEvents_MiseAjour            when the user has updated the app
//   it can't decrypt the servers' addresses      Install_AcceptedReglement       when it has fetched them again
import { missingRightsMessage } from '../account/rights'
import { installCode, installServers } from '../constants'
import { currentScreen, replaceScreenContent } from '../currentScreen'
import { checkNetwork, noNetwork } from '../device/network'
import { loadTexts } from '../langjs'
import { setPageVisible } from '../loadingOverlay'
import { isAnotherScreenOpening, openScreen, redirectDelayMs } from '../navigation'
import { persistent, session } from '../storage/stores'
import { connectionPassedCode, countryServerErrorCodes, installServerErrorCodes } from '../wire/responseCodes'
import type { ScreenName } from '../wire/screenNames'
import type { Verb } from '../wire/verb'
import { buildRequestText } from '../wire/verbEncoding'
import { currentCountryServerUrls, sendToRandomServer } from './servers'

// ---- What `sendRequest` calls ----

export { leaveAccount } from '../account/signInState'
export { reopenShell } from '../back'

export const showMissingRights = async (): Promise<void> => {
  await loadTexts(document.documentElement.lang, 'all')
  // Some screens are hidden until their data has loaded.
  setPageVisible(true)
  replaceScreenContent(missingRightsMessage())
}

/** Tests the servers that the request was sent to. */
export const testConnection = (verb: Verb): Promise<void> =>
  isInstallRequest(verb) ? testInstallServer() : testCountryServer(currentWindowMode())

/**
 * Called when the app can't decrypt a response. Usually, the servers already encrypt for a newer release. If the app
 * knows of none, the response was probably damaged.
 */
export const updateOrTestConnection = (verb: Verb): unknown => {
  // The update screen sends requests itself, so it mustn't open again after them.
  if (verb.transport.passphrase === 'update') return testInstallServer()
  return isInstallRequest(verb) ? openUpdateScreen() : updateOrTestCountryServer(currentWindowMode())
}

/** During an installation or update, the app may not know the servers of the user's country yet. */
const isInstallRequest = ({ transport }: Verb) => transport.servers === 'install' && transport.tokens !== 'help'

/** Where the request was sent: in the whole window, in the shell, or on the server-error screen that has replaced the shell. */
type WindowMode = 'n' | 'y' | 'z'
const currentWindowMode = (): WindowMode => (currentScreen.window === 'whole' ? 'n' : 'y')

const updateOrTestCountryServer = (mode: WindowMode) =>
  persistent.latestInstallCode === installCode ? testCountryServer(mode) : openUpdateScreen()

const openUpdateScreen = () => {
  // If the app restarts, it opens this screen again.
  persistent.installScreen = 'PageEvents_MiseAjour'
  replaceWindow('PageEvents_MiseAjour')
}

// ---- The connection test ----

/** Also replaces the shell if the request was sent there. Does nothing if the user has left the screen in the meantime. */
const replaceWindow = (screen: ScreenName) => {
  if (!isAnotherScreenOpening()) openScreen(screen, { target: 'window', delayMs: redirectDelayMs })
}

/** The types of tests, as stored in `session.connectionTestType` after a failure. */
const testTypes = { installServer: 'General', countryServer: 'Pays', countryServerInShell: 'Pays_parent' } as const

/** Tests an install server. Their addresses are built into the app. */
const testInstallServer = async (): Promise<void> => {
  if ((await checkNetwork()) === noNetwork) {
    clearConnectionTestResult()
    return replaceWindow('PageEvents_ConnectionInternet')
  }
  const failure = await findFailure('RD', installServers)
  showResult(testTypes.installServer, failure && installServerErrorCodes[failure])
}

const testCountryServer = async (mode: WindowMode = 'n'): Promise<void> => {
  if (!navigator.onLine) return replaceWindow('PageEvents_ConnectionInternet')
  // The installation hasn't stored the country's servers yet. Let the server-error screen test the install servers.
  if (!persistent.servers) {
    session.connectionTestType = testTypes.installServer
    return replaceWindow('PageEvents_ConnectionServer')
  }
  const servers = currentCountryServerUrls()
  // After an update with a new passphrase, the stored addresses can't be decrypted. Let the user fetch them again.
  if (servers.length === 0) {
    persistent.installScreen = 'Install_AcceptedReglement'
    return replaceWindow('Install_AcceptedReglement')
  }
  const isInShell = mode !== 'n'
  const failure = await findFailure(isInShell ? 'RD2' : 'RD', servers)
  const type = isInShell ? testTypes.countryServerInShell : testTypes.countryServer
  showResult(type, failure && countryServerErrorCodes[failure])
}

/** Tests one of the `servers`. Returns whether the server or its database has failed, or undefined if both work. */
const findFailure = async (family: 'RD' | 'RD2', servers: readonly string[]) => {
  // "vide" stands for a request without values.
  const text = buildRequestText(family, 'checkConnection', 'vide')
  try {
    const { datainfo = '' } = await sendToRandomServer(servers, text)
    // If both work, the server responds with "Connection_SR_on<@@>Connection_SQL_on".
    const [serverState, databaseState] = datainfo.split('<@@>')
    if (serverState !== 'Connection_SR_on') return 'server'
    return databaseState === 'Connection_SQL_on' ? undefined : 'database'
  } catch {
    return 'server'
  }
}

// ---- The server-error screen, which shows the result ----

/** The state of a connection, as it is stored in `session.connectionTest`. */
export const connectionStates = { works: 'on', failed: 'off' } as const

/** Also called after a test without an error: the server-error screen then returns to the user's last screen. */
const showResult = (testType: string, errorCode?: string) => {
  if (errorCode) storeResult(connectionStates.failed, errorCode, testType)
  else storeResult(connectionStates.works, connectionPassedCode, '')
  replaceWindow('PageEvents_ConnectionServer')
}

const storeResult = (state: string, code: string, failedTestType: string) => {
  session.connectionTest = state
  session.connectionError = code
  session.connectionTestType = failedTestType
}

export const clearConnectionTestResult = (): void => storeResult('', '', '')

export const repeatFailedTest = (): Promise<void> => {
  const type = session.connectionTestType
  if (type === testTypes.countryServer) return testCountryServer('n')
  if (type === testTypes.countryServerInShell) return testCountryServer('z')
  return testInstallServer()
}

// The names after `as` are those in the platform's documentation.
export {
  testCountryServer as Function_TestConnexion_IX_Pays,
  testInstallServer as Function_TestConnexion_IX_General,
  updateOrTestCountryServer as Function_DECRYPTED,
}
