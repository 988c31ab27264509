// Finds out why requests keep failing, and opens the screen that says so:
//
//   What the app finds out                       What it opens                   When the user's last screen opens again
//   the phone is offline                         PageEvents_ConnectionInternet   when there is a network
//   the servers have failed                      PageEvents_ConnectionServer     when a repeated test passes
//   the servers work again                       PageEvents_ConnectionServer     at once, or later if they keep failing
//   the servers encrypt for a newer release      PageEvents_MiseAjour            when the user has updated the app
//   it can't decrypt the servers' addresses      Install_AcceptedReglement       when it has fetched them again
import { installCode, installServers } from '../constants'
import { checkNetwork, noNetwork } from '../device/network'
import { openScreen, redirectDelayMs, type TargetFrame } from '../navigation'
import { persistent, session } from '../storage/stores'
import { connectionPassedCode, countryServerErrorCodes, installServerErrorCodes } from '../wire/responseCodes'
import type { Verb } from '../wire/verb'
import { buildRequestText } from '../wire/verbEncoding'
import { isOutsideShell, placements, type ScreenPlacement, screenContext } from './screenContext'
import { currentCountryServerUrls, sendToRandomServer } from './servers'

/** During an installation or update, the app may not know the servers of the user's country yet. */
const isInstallRequest = ({ transport }: Verb) => transport.servers === 'install' && transport.tokens !== 'help'

/** Called when all attempts to send a request have failed. Tests the servers that the request was sent to. */
export const testConnection = (verb: Verb): Promise<void> =>
  isInstallRequest(verb) ? testInstallServer() : testCountryServer(screenContext.placement)

/**
 * Called when the app can't decrypt a response. Usually, the servers already encrypt for a newer release. If the app
 * knows of none, the response was probably damaged.
 */
export const updateOrTestConnection = (verb: Verb): unknown => {
  // The update screen sends requests itself, so it mustn't open again after them.
  if (verb.transport.passphrase === 'update') return testInstallServer()
  if (isInstallRequest(verb)) return openUpdateScreen()
  return updateOrTestCountryServer(screenContext.placement)
}

const updateOrTestCountryServer = (placement: ScreenPlacement) => {
  const hasNewestRelease = persistent.latestInstallCode === installCode
  return hasNewestRelease ? testCountryServer(placement) : openUpdateScreen()
}

const openUpdateScreen = () => {
  // If the app restarts, it opens this screen again.
  persistent.installScreen = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { delayMs: redirectDelayMs })
}

// ---- The tests ----

/** The types of tests, as stored in `session.connectionTestType` after a failure. */
const testTypes = { installServer: 'General', countryServer: 'Pays', countryServerInShell: 'Pays_parent' } as const

/** Tests an install server. Their addresses are built into the app. */
const testInstallServer = async (): Promise<void> => {
  if ((await checkNetwork()) === noNetwork) {
    clearConnectionTestResult()
    return openScreen('PageEvents_ConnectionInternet', { delayMs: redirectDelayMs })
  }
  const failure = await findFailure('RD', installServers)
  showResult(testTypes.installServer, failure && installServerErrorCodes[failure])
}

/** Tests a server of the user's country. `placement` says where the screen is displayed whose request has failed. */
const testCountryServer = async (placement: ScreenPlacement = placements.whole): Promise<void> => {
  // From the shell's content frame, the next screen has to replace the whole shell.
  const target = placement === placements.framed ? 'window' : 'here'
  if (!navigator.onLine) return openScreen('PageEvents_ConnectionInternet', { target, delayMs: redirectDelayMs })
  // The installation hasn't stored the country's servers yet. Let the server-error screen test the install servers.
  if (!persistent.servers) {
    session.connectionTestType = testTypes.installServer
    return openScreen('PageEvents_ConnectionServer', { target, delayMs: 1000 })
  }
  const servers = currentCountryServerUrls()
  // After an update with a new passphrase, the stored addresses can't be decrypted. Let the user fetch them again.
  if (servers.length === 0) {
    persistent.installScreen = 'Install_AcceptedReglement'
    return openScreen('Install_AcceptedReglement', { target })
  }
  const isInShell = !isOutsideShell(placement)
  const failure = await findFailure(isInShell ? 'RD2' : 'RD', servers)
  const type = isInShell ? testTypes.countryServerInShell : testTypes.countryServer
  showResult(type, failure && countryServerErrorCodes[failure], target)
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

// ---- The screens that show the result ----

/** The state of a connection, as it is stored in `session.connectionTest`. */
export const connectionStates = { works: 'on', failed: 'off' } as const

/** Opens the server-error screen, also after a test without an error: this screen then returns to the user's last one. */
const showResult = (testType: string, errorCode?: string, target?: TargetFrame) => {
  if (errorCode) storeResult(connectionStates.failed, errorCode, testType)
  else storeResult(connectionStates.works, connectionPassedCode, '')
  openScreen('PageEvents_ConnectionServer', { target, delayMs: redirectDelayMs })
}

/** The server-error screen reads these values. If they are empty, it shows no result. */
const storeResult = (state: string, code: string, failedTestType: string) => {
  session.connectionTest = state
  session.connectionError = code
  session.connectionTestType = failedTestType
}

export const clearConnectionTestResult = (): void => storeResult('', '', '')

/** Called by the server-error screen. */
export const repeatFailedTest = (): Promise<void> => {
  const type = session.connectionTestType
  if (type === testTypes.countryServer) return testCountryServer()
  // The server-error screen has replaced the shell, so the next screen opens in its place, as from the shell's header.
  if (type === testTypes.countryServerInShell) return testCountryServer(placements.header)
  return testInstallServer()
}

// The names after `as` are those in the platform's documentation.
export {
  testCountryServer as Function_TestConnexion_IX_Pays,
  testInstallServer as Function_TestConnexion_IX_General,
  updateOrTestCountryServer as Function_DECRYPTED,
}
