import { currentAccount } from './account'
import { lookUp } from './lookUp'
import type { ScreenName } from './wire/screenNames'

interface AccountScreens {
  startScreen: ScreenName
  /** The part after `HomeAplication` in the names of the account's own screens. See `openScreenForAccountKind`. */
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

export const currentAccountScreenNames = (): AccountScreens =>
  lookUp(screensByKind, currentAccount().kind) ?? fallbackScreens
