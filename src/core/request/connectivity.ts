// Tests the connection when requests keep failing, so that the app can tell the user what is wrong.
import { checkNetwork, noNetwork } from '../device/network'
import { openScreen, redirectDelayMs, type TargetFrame } from '../navigation'
import { persistent, session } from '../storage/stores'
import { connectionPassedCode, countryServerErrorCodes, installServerErrorCodes } from '../wire/responseCodes'
import { buildRequestText, type Family } from '../wire/verb'
import { isOutsideShell, placements, type ScreenPlacement } from './screenContext'
import { currentCountryServerUrls, installationServerUrls, sendAndRepeatIfSlow, sendToRandomServer } from './servers'

/** How long a test waits for the server. Shorter than usual, because the user has already been waiting. */
const shortTimeoutMs = 15_000

/** Sent in place of the values if a request has none. */
const noValues = 'vide'

/** The state of a connection, as it is stored in `session.connectionTest`. */
export const connectionStates = { works: 'on', failed: 'off' } as const

// ---- The kinds of tests ----

interface ConnectionTest {
  /** The stored name of the test. The server-error screen needs it to repeat the test. */
  storedName: string
  /** The first word of the test's request: `RD` for screens outside the shell, and `RD2` for screens inside it. */
  family: Family
  errorCodes: { server: string; database: string }
}

/** Tests the install servers, whose addresses are built into the app. */
const installServersTest: ConnectionTest = {
  storedName: 'General',
  family: 'RD',
  errorCodes: installServerErrorCodes,
}

/** Tests the servers of the user's country, after a request from a screen outside the shell has failed. */
const countryServersTest: ConnectionTest = {
  storedName: 'Pays',
  family: 'RD',
  errorCodes: countryServerErrorCodes,
}

/** Tests the servers of the user's country, after a request from a screen inside the shell has failed. */
const countryServersTestInShell: ConnectionTest = {
  storedName: 'Pays_parent',
  family: 'RD2',
  errorCodes: countryServerErrorCodes,
}

// ---- Testing a server ----

/** Whether the server-error screen is open. This screen repeats the connection test until a server works. */
const isServerErrorScreenOpen = () => window.location.search === '?PageEvents_ConnectionServer'

/** Asks one of the `servers`, selected at random, whether it works. */
const sendTestRequest = (servers: readonly string[], requestFamily: Family) => {
  const text = buildRequestText(requestFamily, 'checkConnection', noValues)
  // The user can't leave this screen before a server responds, so wait for a minute, and repeat a slow request.
  if (isServerErrorScreenOpen()) return sendAndRepeatIfSlow(servers, text)
  // On other screens, the user has already been waiting for the request that failed.
  return sendToRandomServer(servers, text, { idleTimeoutMs: shortTimeoutMs })
}

/** Tests one of the `servers`. Returns whether the server or its database has failed, or undefined if both work. */
const findFailure = async (servers: readonly string[], requestFamily: Family) => {
  try {
    const { datainfo = '' } = await sendTestRequest(servers, requestFamily)
    // If both work, the server responds with "Connection_SR_on<@@>Connection_SQL_on".
    const [serverState, databaseState] = datainfo.split('<@@>')
    if (serverState !== 'Connection_SR_on') return 'server'
    return databaseState === 'Connection_SQL_on' ? undefined : 'database'
  } catch {
    return 'server'
  }
}

// ---- Showing the result ----

/**
 * Stores the result of a connection test, which the server-error screen displays. `failure` is undefined if the server
 * works.
 */
const storeResult = ({ storedName, errorCodes }: ConnectionTest, failure?: 'server' | 'database') => {
  session.connectionTest = failure ? connectionStates.failed : connectionStates.works
  session.connectionError = failure ? errorCodes[failure] : connectionPassedCode
  session.connectionTestType = failure ? storedName : ''
}

/** Tests one of the `servers`, and shows the result on the server-error screen. */
const testAndShowResult = async (test: ConnectionTest, servers: readonly string[], target?: TargetFrame) => {
  const failure = await findFailure(servers, test.family)
  const previousResultCode = session.connectionError
  storeResult(test, failure)
  // If the phone has no room to store the new result, the stored one stays the same.
  const hasResultChanged = session.connectionError !== previousResultCode
  // After a failed test, the server-error screen repeats the test when it loads. Reloading it for the same result would
  // never end.
  if (isServerErrorScreenOpen() && !hasResultChanged) return
  openScreen('PageEvents_ConnectionServer', { target, delayMs: redirectDelayMs })
}

/** Deletes the result of the last connection test, so that the server-error screen doesn't show it. */
export const clearConnectionTestResult = (): void => {
  session.connectionTest = ''
  session.connectionError = ''
  session.connectionTestType = ''
}

/** Opens the screen that says that the phone has no network. */
export const openNoConnectionScreen = (): void => {
  clearConnectionTestResult()
  openScreen('PageEvents_ConnectionInternet', { delayMs: redirectDelayMs })
}

// ---- The tests that other files start ----

/**
 * Tests one of the install servers, and shows the result on the server-error screen. Without a network, opens the
 * no-connection screen instead.
 */
export const testInstallServer = async (): Promise<void> => {
  if ((await checkNetwork()) === noNetwork) return openNoConnectionScreen()
  await testAndShowResult(installServersTest, installationServerUrls())
}

/**
 * Called if the installation hasn't stored the servers of the user's country yet. Opens the server-error screen, which
 * then tests the install servers.
 */
const testInstallServersInstead = (target: TargetFrame) => {
  session.connectionTestType = installServersTest.storedName
  openScreen('PageEvents_ConnectionServer', { target, delayMs: 1000 })
}

/**
 * Called if the app can't decrypt the stored server addresses, because an update has changed the passphrase. Opens the
 * installation at the step that fetches them.
 */
const fetchServersAgain = (target: TargetFrame) => {
  persistent.installScreen = 'Install_AcceptedReglement'
  openScreen('Install_AcceptedReglement', { target })
}

/** Returns where the next screen opens. From the shell's content frame, it has to replace the whole shell. */
const targetOf = (placement: ScreenPlacement): TargetFrame => (placement === placements.framed ? 'window' : 'here')

/**
 * Finds out why a request has failed: tests a server of the user's country, and shows the result on the server-error
 * screen. `placement` says where the screen that sent the request is displayed: in the whole window, or in a frame of the
 * shell.
 */
export const testCountryServer = async (placement: ScreenPlacement = placements.whole): Promise<void> => {
  const target = targetOf(placement)
  // Until the installation has stored the addresses of the country's servers, the app only knows the install servers.
  const areAddressesMissing = !persistent.servers
  if (areAddressesMissing) return testInstallServersInstead(target)
  const servers = currentCountryServerUrls()
  // After an update with a new passphrase, the stored addresses can't be decrypted any more.
  const areAddressesUnreadable = servers.length === 0
  if (areAddressesUnreadable) return fetchServersAgain(target)
  const test = isOutsideShell(placement) ? countryServersTest : countryServersTestInShell
  await testAndShowResult(test, servers, target)
}

// The names after `as` are those in the platform's documentation.
export { testCountryServer as Function_TestConnexion_IX_Pays, testInstallServer as Function_TestConnexion_IX_General }
