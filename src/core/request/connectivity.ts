// Tests the connection when requests keep failing, so that the app can tell the user what is wrong.
import { Function_checkConnection1 as checkNetwork, noNetwork } from '../device/network'
import { openScreen, redirectDelayMs, type TargetFrame } from '../navigation'
import { persistent, session } from '../storage/stores'
import { connectionPassedCode, countryServerErrorCodes, installServerErrorCodes } from '../wire/responseCodes'
import { buildRequestText, type Family } from '../wire/verb'
import { placements, type ScreenPlacement } from './screenContext'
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
  /** The family of the test's request. `RD` is for screens outside the shell, and `RD2` for those inside. */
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

/**
 * Asks one of the `servers`, selected at random, whether it works. The server-error screen waits for a minute, and
 * repeats a slow request, because the user can't leave this screen before a server has responded. On other screens, the
 * test is shorter, because the user has already been waiting.
 */
const sendTestRequest = (servers: readonly string[], requestFamily: Family) => {
  const text = buildRequestText(requestFamily, 'checkConnection', noValues)
  if (isServerErrorScreenOpen()) return sendAndRepeatIfSlow(servers, text)
  return sendToRandomServer(servers, text, { idleTimeoutMs: shortTimeoutMs })
}

/**
 * Tests one of the `servers`, and returns what has failed: the server, its database, or undefined if both work. A
 * working server responds with "Connection_SR_on<@@>Connection_SQL_on", in which the second part stands for the
 * database.
 */
const findFailure = async (servers: readonly string[], requestFamily: Family) => {
  try {
    const { datainfo = '' } = await sendTestRequest(servers, requestFamily)
    const [serverState, databaseState] = datainfo.split('<@@>')
    if (serverState !== 'Connection_SR_on') return 'server'
    return databaseState === 'Connection_SQL_on' ? undefined : 'database'
  } catch {
    return 'server'
  }
}

// ---- Showing the result ----

/**
 * Stores the result of a test for the server-error screen. `failure` is undefined if the server works. Returns whether
 * the stored result has changed. On a phone without room to store it, this is never the case, so that the server-error
 * screen doesn't reload forever.
 */
const storeResult = ({ storedName, errorCodes }: ConnectionTest, failure?: 'server' | 'database') => {
  const previousError = session.connectionError
  session.connectionTest = failure ? connectionStates.failed : connectionStates.works
  session.connectionError = failure ? errorCodes[failure] : connectionPassedCode
  session.connectionTestType = failure ? storedName : ''
  return session.connectionError !== previousError
}

/**
 * Tests one of the `servers`, and opens the server-error screen, which shows the stored result. If this screen is
 * already open, it only reloads if the result has changed. It would otherwise reload again and again, because it tests
 * the connection each time it loads.
 */
const testAndShowResult = async (test: ConnectionTest, servers: readonly string[], target?: TargetFrame) => {
  const failure = await findFailure(servers, test.family)
  const hasResultChanged = storeResult(test, failure)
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
const testInstallServer = async (): Promise<void> => {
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
 * screen. If the addresses of these servers aren't stored yet, tests the install servers, which are built into the app.
 * If an update has made the addresses unreadable, fetches them again. `placement` says where the screen runs that sent
 * the request.
 */
const testCountryServer = async (placement: ScreenPlacement = placements.whole): Promise<void> => {
  const target = targetOf(placement)
  const areAddressesMissing = !persistent.servers
  if (areAddressesMissing) return testInstallServersInstead(target)
  const servers = currentCountryServerUrls()
  const areAddressesUnreadable = servers.length === 0
  if (areAddressesUnreadable) return fetchServersAgain(target)
  const isOutsideShell = placement === placements.whole
  const test = isOutsideShell ? countryServersTest : countryServersTestInShell
  await testAndShowResult(test, servers, target)
}

// The names after `as` are those in the platform's documentation.
export { testCountryServer as Function_TestConnexion_IX_Pays, testInstallServer as Function_TestConnexion_IX_General }
