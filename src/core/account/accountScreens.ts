// The screens where each kind of account begins.
import { openScreenIfExists } from '../navigation'
import { session } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'
import { currentAccount } from './currentAccount'

interface AccountScreens {
  startScreen: ScreenName
  /** The part after `HomeAplication` in the names of the account's own screens. See `openFirstSection`. */
  screenInfix: string
}

const practice: AccountScreens = { startScreen: 'HomeAplication_plus', screenInfix: '_' }
const union: AccountScreens = { startScreen: 'HomeAplication_SyndicatsDL_p1', screenInfix: '_SyndicatsDL_' }

const screensByKind: Record<string, AccountScreens> = {
  dentiste: practice,
  chirurgien_dentiste: practice,
  orthodontiste: practice,
  laboratoire_dentaire: { startScreen: 'HomeAplication_plus', screenInfix: '_laboratoire_dentaire_' },
  bonne_occasion: {
    startScreen: 'HomeAplication_Anonnce__DERIRIRIVERIV_JOBESTAGE_p1',
    screenInfix: '_Anonnce__DERIRIRIVERIV_JOBESTAGE_',
  },
  fournisseur: { startScreen: 'HomeAplication_fournisseur_p1', screenInfix: '_fournisseur_' },
  directeur_general: { startScreen: 'HomeAplication_directeur_general_p1', screenInfix: '_directeur_general_' },
  patientdentiste: { startScreen: 'HomeAplication_patientdentiste_p1', screenInfix: '_patientdentiste_' },
  syndicatsL: union,
  syndicatsD: union,
}

/** The screens for kinds of accounts that this release doesn't know. */
const fallbackScreens: AccountScreens = { startScreen: 'HomeAplication_p0', screenInfix: 'p0' }

export const currentAccountScreenNames = (): AccountScreens => screensByKind[currentAccount().kind] ?? fallbackScreens

/**
 * Opens the first section of the account: for practices and laboratories, the laboratories, and for others, their home. Returns
 * false if accounts of this kind have none. Only works inside the shell, which stores `session.screenInfix` when it opens.
 */
export const openFirstSection = (delayMs?: number): boolean =>
  openScreenIfExists(`HomeAplication${session.screenInfix}p1`, { target: 'content', delayMs })
