// Tests the connection when requests keep failing, so that the app can tell the user what is wrong.
import { Function_checkConnection1 as checkNetwork, noNetwork } from '../device/network'
import { openScreen, type TargetFrame } from '../navigation'
import { persistent, session } from '../storage/stores'
import { connectionPassedCode, countryServerErrorCodes, installServerErrorCodes } from '../wire/responseCodes'
import { buildRequestText, type Family } from '../wire/verb'
import { placements, type ScreenPlacement } from './screenContext'
import { currentCountryServerUrls, installationServerUrls, sendAndRepeatIfSlow, sendToRandomServer } from './servers'

/** Shorter than usual, because the user has already been waiting. */
const testTimeoutMs = 15_000

/** What the servers expect in place of the values if a request has none. */
const noValues = 'vide'

/** Whether the server-error screen is open, which repeats the connection test until the server works. */
const isServerErrorScreenOpen = () => window.location.search === '?PageEvents_ConnectionServer'

/**
 * Asks one of these servers, picked at random, whether it works. Returns what has failed, or undefined if everything
 * works.
 */
const testServer = async (servers: readonly string[], family: Family) => {
  const text = buildRequestText(family, 'checkConnection', noValues)
  try {
    // The server-error screen gives a slow server more time and a second connection. Otherwise, the server would fail
    // each test, and the user could never leave that screen.
    const response = isServerErrorScreenOpen()
      ? await sendAndRepeatIfSlow(servers, text)
      : await sendToRandomServer(servers, text, { idleTimeoutMs: testTimeoutMs })
    // The response names two states: first that of the server, then that of its database.
    const [server, database] = (response?.datainfo ?? '').split('<@@>')
    if (server !== 'Connection_SR_on') return 'server'
    return database === 'Connection_SQL_on' ? undefined : 'database'
  } catch {
    return 'server'
  }
}

/**
 * Names the tests that the server-error screen can repeat, as they are stored. "Pays" is French for "country", and
 * `Pays_parent` is the same test after a request in the shell has failed.
 */
const testTypes = { installServers: 'General', countryServers: 'Pays', countryServersFromShell: 'Pays_parent' } as const
type TestType = (typeof testTypes)[keyof typeof testTypes]

interface TestResult {
  failure: 'server' | 'database' | undefined
  errorCodes: { server: string; database: string }
  testType: TestType
  target?: TargetFrame
}

/**
 * Stores the result of a connection test, and opens the server-error screen, which displays it. If that screen is
 * already open, it only has to reload if the result has changed.
 */
const showResult = ({ failure, errorCodes, testType, target }: TestResult) => {
  const previousCode = session.connectionError
  session.connectionTest = failure ? 'off' : 'on'
  // A passed test has a code, too, so that the next test can see whether the result has changed.
  session.connectionError = failure ? errorCodes[failure] : connectionPassedCode
  session.connectionTestType = failure ? testType : ''

  // Compares what is stored. If the store is full, the code stays the same, and the screen doesn't reload after each
  // test.
  const hasNewResult = session.connectionError !== previousCode
  if (isServerErrorScreenOpen() && !hasNewResult) return
  // Reloads the screen if it is already open.
  openScreen('PageEvents_ConnectionServer', { target, delayMs: 100 })
}

/** Deletes the result of the last connection test, which the server-error screen would show. */
export const clearConnectionTestResult = (): void => {
  session.connectionTest = ''
  session.connectionError = ''
  session.connectionTestType = ''
}

/** Opens the screen that says that the phone has no network. */
export const openNoConnectionScreen = (): void => {
  clearConnectionTestResult()
  openScreen('PageEvents_ConnectionInternet', { delayMs: 100 })
}

/**
 * Tests one of the servers that are built into the app, and shows the result on the server-error screen. Without a
 * network, opens the no-connection screen instead.
 */
const testInstallServer = async (): Promise<void> => {
  if ((await checkNetwork()) === noNetwork) return openNoConnectionScreen()
  // The family `RD` contains the requests that are sent without a session, such as those of the installation.
  const failure = await testServer(installationServerUrls(), 'RD')
  showResult({ failure, errorCodes: installServerErrorCodes, testType: testTypes.installServers })
}

/** Opens the server-error screen, which then tests the install servers. */
const testInstallServersInstead = (target: TargetFrame) => {
  session.connectionTestType = testTypes.installServers
  openScreen('PageEvents_ConnectionServer', { target, delayMs: 1000 })
}

/** Opens the installation at the step that fetches the servers of the user's country. */
const fetchServersAgain = (target: TargetFrame) => {
  persistent.installScreen = 'Install_AcceptedReglement'
  openScreen('Install_AcceptedReglement', { target })
}

/**
 * Tests one of the servers of the user's country after a request has failed, and shows the result on the server-error
 * screen. `placement` says where the screen runs that has sent the request.
 */
const testCountryServer = async (placement: ScreenPlacement = placements.whole): Promise<void> => {
  // From the shell's content frame, the next screen has to replace the whole shell.
  const target = placement === placements.framed ? 'window' : 'here'

  // The servers are stored during the installation, so without one, there are none to test.
  if (!persistent.servers) return testInstallServersInstead(target)
  const servers = currentCountryServerUrls()
  // The stored servers can't be decrypted, because an update of the app has changed the passphrase.
  if (servers.length === 0) return fetchServersAgain(target)

  // The test belongs to the family `RD2` if a screen in the shell has sent the failed request, and otherwise to `RD`.
  const isOutsideShell = placement === placements.whole
  const failure = await testServer(servers, isOutsideShell ? 'RD' : 'RD2')
  const testType = isOutsideShell ? testTypes.countryServers : testTypes.countryServersFromShell
  showResult({ failure, errorCodes: countryServerErrorCodes, testType, target })
}

// The names in the platform's documents.
export { testCountryServer as Function_TestConnexion_IX_Pays, testInstallServer as Function_TestConnexion_IX_General }
