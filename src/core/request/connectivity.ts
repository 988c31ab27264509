// Tests the connection when requests keep failing, so that the app can tell the user what is wrong.
import { Function_checkConnection1, noNetwork } from '../device/network'
import { openScreen, type TargetFrame } from '../navigation'
import { persistent, session } from '../storage/stores'
import { connectionPassedCode, countryServerErrorCodes, installServerErrorCodes } from '../wire/responseCodes'
import { type Family, requestText } from '../wire/verb'
import type { ScreenPlacement } from './logouts'
import { send, sendHedged, serversForCountry, serversForInstall } from './servers'

/** Shorter than usual, because the user has already been waiting. */
const idleTimeout = 15_000

type Result = 'on' | 'server' | 'database'

/** Whether the server-error screen is open. It repeats the test with more time, so that a slow server can pass. */
const isRepeated = () => window.location.search === '?PageEvents_ConnectionServer'

/** Asks a server whether it works, and whether its database does. */
const test = async (servers: readonly string[], family: Family): Promise<Result> => {
  try {
    const text = requestText(family, 'checkConnection', 'vide')
    const response = await (isRepeated() ? sendHedged(servers, text) : send(servers, text, { idleTimeout }))
    const [server, database] = (response?.datainfo ?? '').split('<@@>')
    if (server !== 'Connection_SR_on') return 'server'
    return database === 'Connection_SQL_on' ? 'on' : 'database'
  } catch {
    return 'server'
  }
}

interface TestReport {
  result: Result
  /** Which servers were tested. */
  type: 'General' | 'Pays' | 'Pays_parent'
  errorCodes: { server: string; database: string }
  in?: TargetFrame
}

/** Shows the result on the server-error screen. If that is already open, reloads it only if the result has changed. */
const showResult = ({ result, type, errorCodes, in: where = 'here' }: TestReport) => {
  const previousError = session.connectionError
  const hasPassed = result === 'on'
  session.connectionTest = hasPassed ? 'on' : 'off'
  session.connectionError = hasPassed ? connectionPassedCode : errorCodes[result]
  session.connectionTestType = hasPassed ? '' : type
  const isAlreadyShown = isRepeated() && session.connectionError === previousError
  if (!isAlreadyShown) openScreen('PageEvents_ConnectionServer', { target: where, delayMs: 100 })
}

export const forgetTest = () => {
  session.connectionTest = ''
  session.connectionError = ''
  session.connectionTestType = ''
}

export const openNoConnection = () => {
  forgetTest()
  openScreen('PageEvents_ConnectionInternet', { delayMs: 100 })
}

/** Tests an install server, or opens the no-connection screen when there is no network. */
export const Function_TestConnexion_IX_General = async () => {
  if ((await Function_checkConnection1()) === noNetwork) return openNoConnection()
  const result = await test(serversForInstall(), 'RD')
  showResult({ result, type: 'General', errorCodes: installServerErrorCodes })
}

/** Tests a server of the user's country. */
export const Function_TestConnexion_IX_Pays = async (mode: ScreenPlacement = 'n') => {
  const where = mode === 'y' ? 'window' : 'here'
  // Without an installation, there are no servers to test.
  if (!persistent.servers) {
    session.connectionTestType = 'General'
    return openScreen('PageEvents_ConnectionServer', { target: where, delayMs: 1000 })
  }
  const servers = serversForCountry()
  if (!servers.length) {
    // An older release may have stored the servers with another passphrase. The installation fetches them again.
    persistent.installScreen = 'Install_AcceptedReglement'
    return openScreen('Install_AcceptedReglement', { target: where })
  }
  const isInShell = mode !== 'n'
  const result = await test(servers, isInShell ? 'RD2' : 'RD')
  const type = isInShell ? 'Pays_parent' : 'Pays'
  showResult({ result, type, errorCodes: countryServerErrorCodes, in: where })
}
