// Where the app goes when a request brings no answer that the screen can use.
import { onBackKeyDown3 } from '../back'
import { Divor_CodInstallID } from '../constants'
import { openScreen, reopen, reopenWithBackoff } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import type { Transport, Verb } from '../wire/verb'
import { screenContext } from './screenContext'

const openUpdate = () => {
  persistent.installScreen = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { after: 100 })
}

/** Until the install is done, there may be no country whose servers could be asked. Help comes later. */
const isInstallRequest = ({ servers, tokens }: Transport) => servers === 'install' && tokens !== 'appWide'

/** What follows the last failure. */
export type Fallback = () => unknown

type Test = 'Function_TestConnexion_IX_Pays' | 'Function_TestConnexion_IX_General'
/** Loaded only when requests keep failing. */
const test = (servers: Test) => () =>
  import('./connectivity').then(of => of[servers](screenContext.mode), reopenWithBackoff)
const testCountry = test('Function_TestConnexion_IX_Pays')
const testGeneral = test('Function_TestConnexion_IX_General')

/** The shell opens the screen again. One that fails a second time would do so for ever, so the home opens instead. */
export const openShellOnce = () => {
  if (screenContext.reopened) session.contentScreen = ''
  onBackKeyDown3()
}

/** Where neither the screen nor the reply says otherwise. */
export const usualFallback = ({ silent, transport }: Verb): Fallback =>
  silent ? () => {} : isInstallRequest(transport) ? testGeneral : testCountry

/** A reply that can't be read is a broken connection when this release is current, and an old release otherwise. */
const Function_DECRYPTED = () => (persistent.latestVersionId === Divor_CodInstallID ? testCountry() : openUpdate())

/** What follows a payload that can't be read; nothing when another attempt does. */
export const fallbackForUnreadable = (verb: Verb, installCode?: string) => {
  const { silent, transport } = verb
  if (silent || transport.passphrase === 'update') return usualFallback(verb)
  if (!isInstallRequest(transport)) return Function_DECRYPTED
  return installCode === Divor_CodInstallID ? undefined : openUpdate
}

/** Shows again how things stand. What came out of the shell goes back into it: it would take the same photo once more. */
export const showAnew = () => (screenContext.mode === 'n' && session.contentScreen ? onBackKeyDown3() : reopen())

/** Only the person can find out what has become of a write without an answer. */
export const openScreenToCheck = (seenOn?: ScreenName) =>
  seenOn ? openScreen(seenOn, { in: screenContext.mode === 'y' ? 'content' : 'here' }) : showAnew()
