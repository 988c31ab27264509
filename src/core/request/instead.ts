// Where the app goes when a request brings no answer that the screen can use.
import { onBackKeyDown3 } from '../back'
import { Divor_CodInstallID } from '../constants'
import { openScreen, reopen } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { Road } from '../wire/verb'
import { caller } from './caller'
import type { WindowMode } from './changes'
import { Function_TestConnexion_IX_General, Function_TestConnexion_IX_Pays } from './connectivity'
import { change } from './tokens'

export const openUpdate = () => {
  persistent.LS_PageGoINSTALL = 'PageEvents_MiseAjour'
  openScreen('PageEvents_MiseAjour', { after: 100 })
}

/** A reply that can't be read is a broken connection when this release is current, and an old release otherwise. */
export const Function_DECRYPTED = (mode: WindowMode) =>
  persistent.LS_CodInstallID === Divor_CodInstallID ? Function_TestConnexion_IX_Pays(mode) : openUpdate()

/** Until the install is done, there may be no country whose servers could be asked. Help comes later. */
export const installs = ({ servers, tokens }: Road) => servers === 'install' && tokens !== 'appWide'

/** What follows the last failure. */
export const fallBacks = {
  country: () => Function_TestConnexion_IX_Pays(caller.mode),
  general: () => Function_TestConnexion_IX_General(),
  shell: onBackKeyDown3,
  /** The shell opens the screen again. One that fails a second time would do so for ever, so the home opens instead. */
  shellOnce: () => {
    if (caller.reopened) session.Lastpage_HomeAplication = ''
    onBackKeyDown3()
  },
  silence: () => {},
} satisfies Record<string, () => unknown>
export type FallBack = keyof typeof fallBacks

/** Shows again how things stand. What came out of the shell goes back into it: it would take the same photo once more. */
export const showAnew = () => (caller.mode === 'n' && session.Lastpage_HomeAplication ? onBackKeyDown3() : reopen())

/** What a reply code means that the screen doesn't expect. */
export const otherCodes = {
  again: undefined,
  leaveAccount: () => change(({ Logout_compte }) => Logout_compte(caller.mode)),
  signOut: () => change(({ Logout_user }) => Logout_user(caller.mode)),
  shell: onBackKeyDown3,
  silence: () => {},
} satisfies Record<string, undefined | (() => unknown)>
export type OtherCode = keyof typeof otherCodes
