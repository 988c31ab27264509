// Where each kind of account is at home, and the word by which its own screens are named.
import { currentAccount } from './account'
import type { ScreenName } from './wire/screenNames'

interface Start {
  startScreen: ScreenName
  screenInfix: string
}

const practice: Start = { startScreen: 'HomeAplication_plus', screenInfix: '_' }
const union: Start = { startScreen: 'HomeAplication_SyndicatsDL_p1', screenInfix: '_SyndicatsDL_' }

const starts: Record<string, Start> = {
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

const none: Start = { startScreen: 'HomeAplication_p0', screenInfix: 'p0' }

export const currentAccountScreens = () => {
  const { kind } = currentAccount()
  return (Object.hasOwn(starts, kind) ? starts[kind] : undefined) ?? none
}
