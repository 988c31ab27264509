// When requests keep failing, the app finds out what is wrong before it tells the person.
import { Function_checkConnection1 } from '../device/network'
import { openScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { type Family, requestText } from '../wire/verb'
import type { ScreenPlacement } from './logouts'
import { send, sendHedged, serversForCountry, serversForInstall } from './servers'

/** Somebody waits already. */
const idleTimeout = 15_000

type Result = 'on' | 'server' | 'database'

/** Whoever reads already what is wrong has time for a slow server: it would never pass otherwise. */
const isRepeated = () => window.location.search === '?PageEvents_ConnectionServer'

const test = async (servers: readonly string[], family: Family): Promise<Result> => {
  try {
    const text = requestText(family, 'checkConnection', 'vide')
    const { datainfo } = (await (isRepeated() ? sendHedged(servers, text) : send(servers, text, { idleTimeout }))) ?? {}
    const [server, database] = (datainfo ?? '').split('<@@>')
    if (server !== 'Connection_SR_on') return 'server'
    return database === 'Connection_SQL_on' ? 'on' : 'database'
  } catch {
    return 'server'
  }
}

/** Opens the status screen, or opens it anew; one that tests again stays while there is nothing else to tell. */
const tell = (
  result: Result,
  type: string,
  codes: { server: string; database: string },
  where: 'here' | 'window' = 'here',
) => {
  const told = session.connectionError
  session.connectionTest = result === 'on' ? 'on' : 'off'
  session.connectionError = result === 'on' ? '1100' : codes[result]
  session.connectionTestType = result === 'on' ? '' : type
  if (!isRepeated() || session.connectionError !== told) {
    openScreen('PageEvents_ConnectionServer', { in: where, after: 100 })
  }
}

export const forgetTest = () => {
  session.connectionTest = ''
  session.connectionError = ''
  session.connectionTestType = ''
}

export const openNoConnection = () => {
  forgetTest()
  openScreen('PageEvents_ConnectionInternet', { after: 100 })
}

/** Asks an install server; without any network the no-connection screen says so. */
export const Function_TestConnexion_IX_General = async () => {
  if ((await Function_checkConnection1()) === 'off') return openNoConnection()
  tell(await test(serversForInstall(), 'RD'), 'General', { server: '1111', database: '1112' })
}

/** Asks a server of the person's country. */
export const Function_TestConnexion_IX_Pays = async (mode: ScreenPlacement = 'n') => {
  const where = mode === 'y' ? 'window' : 'here'
  if (!persistent.servers) {
    session.connectionTestType = 'General'
    return openScreen('PageEvents_ConnectionServer', { in: where, after: 1000 })
  }
  const servers = serversForCountry()
  if (!servers.length) {
    // A new release can't read what one with another passphrase has stored: the rules step fetches it anew.
    persistent.installScreen = 'Install_AcceptedReglement'
    return openScreen('Install_AcceptedReglement', { in: where })
  }
  const framed = mode !== 'n'
  const result = await test(servers, framed ? 'RD2' : 'RD')
  tell(result, framed ? 'Pays_parent' : 'Pays', { server: '1108', database: '1109' }, where)
}
