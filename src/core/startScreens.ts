// Where each kind of account is at home, and the word by which its own screens are named.
import { currentAccount } from './account'
import type { ScreenName } from './wire/screenNames'

interface Start {
  start: ScreenName
  infix: string
}

const practice: Start = { start: 'HomeAplication_plus', infix: '_' }
const union: Start = { start: 'HomeAplication_SyndicatsDL_p1', infix: '_SyndicatsDL_' }

const starts: Record<string, Start> = {
  dentiste: practice,
  chirurgien_dentiste: practice,
  orthodontiste: practice,
  laboratoire_dentaire: { start: 'HomeAplication_plus', infix: '_laboratoire_dentaire_' },
  bonne_occasion: {
    start: 'HomeAplication_Anonnce__DERIRIRIVERIV_JOBESTAGE_p1',
    infix: '_Anonnce__DERIRIRIVERIV_JOBESTAGE_',
  },
  fournisseur: { start: 'HomeAplication_fournisseur_p1', infix: '_fournisseur_' },
  directeur_general: { start: 'HomeAplication_directeur_general_p1', infix: '_directeur_general_' },
  patientdentiste: { start: 'HomeAplication_patientdentiste_p1', infix: '_patientdentiste_' },
  syndicatsL: union,
  syndicatsD: union,
}

const none: Start = { start: 'HomeAplication_p0', infix: 'p0' }

export const currentAccountStart = () => {
  const { kind } = currentAccount()
  return (Object.hasOwn(starts, kind) ? starts[kind] : undefined) ?? none
}
