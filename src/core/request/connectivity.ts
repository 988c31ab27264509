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

/** Whether the server-error screen is open. It repeats the test with more time, so that a slow server can pass. */
const isServerErrorScreenOpen = () => window.location.search === '?PageEvents_ConnectionServer'

/** Asks a server whether it works. Returns what has failed: the server, its database, or nothing. */
const testServer = async (servers: readonly string[], family: Family) => {
  const text = requestText(family, 'checkConnection', 'vide')
  try {
    const response = isServerErrorScreenOpen()
      ? await sendHedged(servers, text)
      : await send(servers, text, { idleTimeoutMs: testTimeoutMs })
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
  /** Tells the server-error screen which test to repeat. */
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

/** Tests an install server, or opens the no-connection screen when there is no network. */
export const Function_TestConnexion_IX_General = async () => {
  if ((await checkNetwork()) === noNetwork) return openNoConnectionScreen()
  const failure = await testServer(serversForInstall(), 'RD')
  showResult({ failure, errorCodes: installServerErrorCodes, testType: 'General' })
}

/** Tests a server of the user's country. */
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
  const failure = await testServer(servers, isInShell ? 'RD2' : 'RD')
  const testType = isInShell ? 'Pays_parent' : 'Pays'
  showResult({ failure, errorCodes: countryServerErrorCodes, testType, target })
}
