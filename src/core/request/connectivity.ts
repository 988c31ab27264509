// Tests the connection when requests keep failing. The server-error screen shows the result, and repeats a failed test.
import { installCode, installServers } from '../constants'
import { checkNetwork, noNetwork } from '../device/network'
import { openScreen, redirectDelayMs, type TargetFrame } from '../navigation'
import { persistent, session } from '../storage/stores'
import { connectionPassedCode, countryServerErrorCodes, installServerErrorCodes } from '../wire/responseCodes'
import type { Verb } from '../wire/verb'
import { buildRequestText } from '../wire/verbEncoding'
import { isAppUpdateRequest, isInstallRequest } from './checkResponse'
import { isOutsideShell, placements, type ScreenPlacement } from './screenContext'
import { currentCountryServerUrls, sendAndRepeatIfSlow, sendToRandomServer } from './servers'

/** The state of a connection, as it is stored in `session.connectionTest`. */
export const connectionStates = { works: 'on', failed: 'off' } as const

/** The server-error screen repeats the failed test, whose `type` is stored. `family` is the first word of the test's request. */
const tests = {
  /** For the install servers, whose addresses are built into the app. */
  installServer: { type: 'General', family: 'RD', errorCodes: installServerErrorCodes },
  /** For the servers of the user's country, after a request from a screen outside the shell has failed. */
  countryServer: { type: 'Pays', family: 'RD', errorCodes: countryServerErrorCodes },
  /** For the servers of the user's country, after a request from a screen inside the shell has failed. */
  countryServerInShell: { type: 'Pays_parent', family: 'RD2', errorCodes: countryServerErrorCodes },
} as const
type ConnectionTest = (typeof tests)[keyof typeof tests]

/** Tests the servers that the request was sent to. */
export const testConnection = (verb: Verb, placement: ScreenPlacement): Promise<void> =>
  isInstallRequest(verb) ? testInstallServer() : testCountryServer(placement)

/** Called by the server-error screen. */
export const repeatFailedTest = (): Promise<void> => {
  const countryTests = [tests.countryServer, tests.countryServerInShell]
  const failedTest = countryTests.find(({ type }) => type === session.connectionTestType)
  return failedTest ? runCountryTest(failedTest, 'here') : testInstallServer()
}

export const testInstallServer = async (): Promise<void> => {
  if ((await checkNetwork()) === noNetwork) return openNoConnectionScreen()
  await testAndShowResult(tests.installServer, installServers)
}

/** `placement` says where the screen is displayed whose request has failed. */
export const testCountryServer = (placement: ScreenPlacement = placements.whole): Promise<void> => {
  const test = isOutsideShell(placement) ? tests.countryServer : tests.countryServerInShell
  // From the shell's content frame, the next screen has to replace the whole shell.
  return runCountryTest(test, placement === placements.framed ? 'window' : 'here')
}

const runCountryTest = async (test: ConnectionTest, target: TargetFrame) => {
  // The installation hasn't stored the country's servers yet. Let the server-error screen test the install servers.
  if (!persistent.servers) {
    session.connectionTestType = tests.installServer.type
    return openScreen('PageEvents_ConnectionServer', { target, delayMs: 1000 })
  }
  const servers = currentCountryServerUrls()
  // After an update with a new passphrase, the stored addresses can't be decrypted. Let the user fetch them again.
  if (servers.length === 0) {
    persistent.installScreen = 'Install_AcceptedReglement'
    return openScreen('Install_AcceptedReglement', { target })
  }
  await testAndShowResult(test, servers, target)
}

// ---- The test and its result ----

const isServerErrorScreenOpen = () => window.location.search === '?PageEvents_ConnectionServer'

const testAndShowResult = async (test: ConnectionTest, servers: readonly string[], target?: TargetFrame) => {
  const failure = await findFailure(test, servers)
  const previousResultCode = session.connectionError
  if (failure) storeResult(connectionStates.failed, test.errorCodes[failure], test.type)
  else storeResult(connectionStates.works, connectionPassedCode, '')
  // If the phone has no room to store the new result, the stored one stays the same.
  const hasResultChanged = session.connectionError !== previousResultCode
  // This screen repeats a failed test when it loads, so reloading it for the same result would never end.
  if (isServerErrorScreenOpen() && !hasResultChanged) return
  openScreen('PageEvents_ConnectionServer', { target, delayMs: redirectDelayMs })
}

/** Tests one of the `servers`. Returns whether the server or its database has failed, or undefined if both work. */
const findFailure = async (test: ConnectionTest, servers: readonly string[]) => {
  try {
    const { datainfo = '' } = await sendTestRequest(test, servers)
    // If both work, the server responds with "Connection_SR_on<@@>Connection_SQL_on".
    const [serverState, databaseState] = datainfo.split('<@@>')
    if (serverState !== 'Connection_SR_on') return 'server'
    return databaseState === 'Connection_SQL_on' ? undefined : 'database'
  } catch {
    return 'server'
  }
}

const sendTestRequest = ({ family }: ConnectionTest, servers: readonly string[]) => {
  // "vide" stands for a request without values.
  const text = buildRequestText(family, 'checkConnection', 'vide')
  // The user can't leave this screen before a server responds, so wait for a minute, and repeat a slow request.
  if (isServerErrorScreenOpen()) return sendAndRepeatIfSlow(servers, text)
  // On other screens, the user has already been waiting for the request that failed.
  return sendToRandomServer(servers, text, { idleTimeoutMs: 15_000 })
}

/** The server-error screen reads these values. If they are empty, it shows no result. */
const storeResult = (state: string, code: string, failedTestType: string) => {
  session.connectionTest = state
  session.connectionError = code
  session.connectionTestType = failedTestType
}

export const clearConnectionTestResult = (): void => storeResult('', '', '')

export const openNoConnectionScreen = (): void => {
  clearConnectionTestResult()
  openScreen('PageEvents_ConnectionInternet', { delayMs: redirectDelayMs })
}

// ---- The app can't decrypt a response ----
// Usually, the servers already encrypt for a newer release, so the user has to update the app. If the response was only
// damaged, the app tests the connection.

export const updateOrTestConnection = (verb: Verb, placement: ScreenPlacement): unknown => {
  // The update screen sends requests itself, so it mustn't open again after them.
  if (isAppUpdateRequest(verb)) return testInstallServer()
  if (isInstallRequest(verb)) return openUpdateScreen()
  return updateOrTestCountryServer(placement)
}

/** `latestInstallCode` is the install code of the newest release that the app knows of. */
const updateOrTestCountryServer = (placement: ScreenPlacement) =>
  persistent.latestInstallCode === installCode ? testCountryServer(placement) : openUpdateScreen()

const openUpdateScreen = () => {
  // If the app restarts, it opens this screen again.
  persistent.installScreen = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { delayMs: redirectDelayMs })
}

// The names after `as` are those in the platform's documentation.
export {
  testCountryServer as Function_TestConnexion_IX_Pays,
  testInstallServer as Function_TestConnexion_IX_General,
  updateOrTestCountryServer as Function_DECRYPTED,
}
