// Where the app goes when a request brings no answer that the screen can use.
import { onBackKeyDown3 } from '../back'
import { Divor_CodInstallID } from '../constants'
import { openScreen, reopen, reopenWithBackoff } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import type { Transport } from '../wire/verb'
import { withLogouts } from './changeTokens'
import { requestContext } from './requestContext'

const openUpdate = () => {
  persistent.LS_PageGoINSTALL = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { after: 100 })
}

/** Until the install is done, there may be no country whose servers could be asked. Help comes later. */
export const isDuringInstall = ({ servers, tokens }: Transport) => servers === 'install' && tokens !== 'appWide'

type Test = 'Function_TestConnexion_IX_Pays' | 'Function_TestConnexion_IX_General'
/** Loaded only when requests keep failing. */
const test = (servers: Test) => import('./connectivity').then(of => of[servers](requestContext.mode), reopenWithBackoff)

/** What follows the last failure. */
export const fallbacks = {
  country: () => test('Function_TestConnexion_IX_Pays'),
  general: () => test('Function_TestConnexion_IX_General'),
  shell: onBackKeyDown3,
  /** The shell opens the screen again. One that fails a second time would do so for ever, so the home opens instead. */
  shellOnce: () => {
    if (requestContext.reopened) session.Lastpage_HomeAplication = ''
    onBackKeyDown3()
  },
  silence: () => {},
} satisfies Record<string, () => unknown>
export type Fallback = keyof typeof fallbacks

/** A reply that can't be read is a broken connection when this release is current, and an old release otherwise. */
const Function_DECRYPTED = () =>
  persistent.LS_CodInstallID === Divor_CodInstallID ? fallbacks.country() : openUpdate()

/** What follows a payload that can't be read; nothing when another attempt does. */
export const unreadable = (transport: Transport, installCode?: string) => {
  if (transport.silent) return fallbacks.silence
  if (transport.passphrase === 'update') return fallbacks.general
  if (!isDuringInstall(transport)) return Function_DECRYPTED
  return installCode === Divor_CodInstallID ? undefined : openUpdate
}

/** Shows again how things stand. What came out of the shell goes back into it: it would take the same photo once more. */
export const showAnew = () =>
  requestContext.mode === 'n' && session.Lastpage_HomeAplication ? onBackKeyDown3() : reopen()

/** Only the person can find out what has become of a write without an answer. */
export const showOutcome = (seenOn?: ScreenName) =>
  seenOn ? openScreen(seenOn, { in: requestContext.mode === 'y' ? 'content' : 'here' }) : showAnew()

/** What a reply code means that the screen doesn't expect. */
export const otherCodes = {
  again: undefined,
  leaveAccount: () => withLogouts(({ Logout_compte }) => Logout_compte(requestContext.mode)),
  signOut: () => withLogouts(({ Logout_user }) => Logout_user(requestContext.mode)),
  shell: onBackKeyDown3,
  silence: () => {},
} satisfies Record<string, undefined | (() => unknown)>
export type OtherCode = keyof typeof otherCodes
