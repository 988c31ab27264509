// Tests the connection when requests keep failing, so that the app can tell the user what is wrong.
import { Function_checkConnection1 as checkNetwork, noNetwork } from '../device/network'
import { openScreen, type TargetFrame } from '../navigation'
import { persistent, session } from '../storage/stores'
import { connectionPassedCode, countryServerErrorCodes, installServerErrorCodes } from '../wire/responseCodes'
import { type Family, requestText } from '../wire/verb'
import { placements, type ScreenPlacement } from './screenContext'
import { send, sendHedged, serversForCountry, serversForInstall } from './servers'

/** Shorter than usual, because the user has already been waiting. */
const testTimeoutMs = 15_000

/** What the servers expect in place of the values if a request has none. */
const noValues = 'vide'

/** Whether the server-error screen is open, which repeats the connection test until the server works. */
const isServerErrorScreenOpen = () => window.location.search === '?PageEvents_ConnectionServer'

/** Asks one of these servers whether it works. Returns what has failed, or undefined if everything works. */
const testServer = async (servers: readonly string[], family: Family) => {
  const text = requestText(family, 'checkConnection', noValues)
  try {
    // The server-error screen gives a slow server more time and a second connection. Otherwise, the server would fail
    // each test, and the user could never leave that screen.
    const response = isServerErrorScreenOpen()
      ? await sendHedged(servers, text)
      : await send(servers, text, { idleTimeoutMs: testTimeoutMs })
    // The response names two states: first that of the server, then that of its database.
    const [server, database] = (response?.datainfo ?? '').split('<@@>')
    if (server !== 'Connection_SR_on') return 'server'
    return database === 'Connection_SQL_on' ? undefined : 'database'
  } catch {
    return 'server'
  }
}

interface TestResult {
  failure: 'server' | 'database' | undefined
  errorCodes: { server: string; database: string }
  /** Which test the server-error screen has to repeat. */
  testType: 'General' | 'Pays' | 'Pays_parent'
  target?: TargetFrame
}

/** Shows the result on the server-error screen. If that is already open, reloads it only if the result has changed. */
const showResult = ({ failure, errorCodes, testType, target }: TestResult) => {
  const previousError = session.connectionError
  session.connectionTest = failure ? 'off' : 'on'
  session.connectionError = failure ? errorCodes[failure] : connectionPassedCode
  session.connectionTestType = failure ? testType : ''
  const isAlreadyShown = isServerErrorScreenOpen() && session.connectionError === previousError
  if (!isAlreadyShown) openScreen('PageEvents_ConnectionServer', { target, delayMs: 100 })
}

export const clearTestResult = () => {
  session.connectionTest = ''
  session.connectionError = ''
  session.connectionTestType = ''
}

export const openNoConnectionScreen = () => {
  clearTestResult()
  openScreen('PageEvents_ConnectionInternet', { delayMs: 100 })
}

/**
 * Tests one of the servers for installations, and shows the result on the server-error screen. Without a network, opens
 * the no-connection screen instead.
 */
export const Function_TestConnexion_IX_General = async () => {
  if ((await checkNetwork()) === noNetwork) return openNoConnectionScreen()
  const failure = await testServer(serversForInstall(), 'RD')
  showResult({ failure, errorCodes: installServerErrorCodes, testType: 'General' })
}

/** Tests one of the servers of the user's country, and shows the result on the server-error screen. */
export const Function_TestConnexion_IX_Pays = async (placement: ScreenPlacement = placements.whole) => {
  const target = placement === placements.framed ? 'window' : 'here'
  // Without an installation, there are no servers to test.
  if (!persistent.servers) {
    session.connectionTestType = 'General'
    return openScreen('PageEvents_ConnectionServer', { target, delayMs: 1000 })
  }
  const servers = serversForCountry()
  if (!servers.length) {
    // An older release may have stored the servers with another passphrase. The installation fetches them again.
    persistent.installScreen = 'Install_AcceptedReglement'
    return openScreen('Install_AcceptedReglement', { target })
  }
  const isInShell = placement !== placements.whole
  const testType = isInShell ? 'Pays_parent' : 'Pays'
  const failure = await testServer(servers, isInShell ? 'RD2' : 'RD')
  showResult({ failure, errorCodes: countryServerErrorCodes, testType, target })
}
