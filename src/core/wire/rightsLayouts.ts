// The rights of staff members, sent and stored as a string. For example, somebody who works in a laboratory may have these:
//
//   y,y-1-0,y,y,n@y,y,y,n@y@n
//
// "@" separates the sections: here laboratories, the store, suppliers' shops and tradespeople. "," separates the rights of a
// section ("y" or "n"), and "-" the details of a right ("1" or "0"). So "y-1-0" means that the user sees the catalogue and
// edits its products, but doesn't manage it. What is missing at the end is off. Administrators have "admin" instead.
import { isLaboratory } from './professions'
import {
  appointmentRights,
  jobRights,
  laboratoryRights,
  parcelRights,
  patientRights,
  secondHandRights,
  storeRights,
  subscriptionRights,
  supplierRights,
  tradeRights,
  unionRights,
} from './rights'

// The layouts contain the rights of each section in their stored order, each with its details. The app keeps the rights
// without a plain name, but doesn't use them.

const parcelBox = [
  parcelRights.enter,
  parcelRights.seeOutgoing,
  parcelRights.cancel,
  parcelRights.create,
  parcelRights.seeArrived,
  parcelRights.seeExpected,
] as const

const otherSections = [
  [[storeRights.enter], [storeRights.buy], [storeRights.seeCurrentOrders], [storeRights.seeAllOrders]],
  [[supplierRights.enter]],
  [[tradeRights.enter]],
  [[secondHandRights.enter]],
  [[jobRights.enter]],
  [[unionRights.enter]],
] as const

export const laboratoryLayout = [
  // The laboratories, and the orders and parcels that practices exchange with them.
  [
    [laboratoryRights.enter],
    [laboratoryRights.seeCatalogue, laboratoryRights.editProducts, laboratoryRights.manageCatalogue],
    [laboratoryRights.editGallery],
    [laboratoryRights.editWorkingHours],
    [subscriptionRights.enter],
    [subscriptionRights.seeSettings, subscriptionRights.editSettings],
    [subscriptionRights.seeSubscribers, subscriptionRights.activateSubscribers, subscriptionRights.allowExpressParcels],
    [
      subscriptionRights.seeOrderFiles,
      'spoplaboAbonn_AfichecommandAtt',
      'spoplaboAbonn_AfichecommandList',
      'spoplaboAbonn_aficharchives',
      'spoplaboAbonn_afichboits',
      'spoplaboAbonn_afichqr',
      subscriptionRights.seeOrderDetails,
      'spoplaboAbonn_fichewhatsapp',
      'spoplaboAbonn_fichelivraision',
      'spoplaboAbonn_ficheetape',
      'spoplaboAbonn_fichefacturation',
    ],
    parcelBox,
  ],
  ...otherSections,
] as const

export const practiceLayout = [
  // The laboratories, and the orders and parcels that practices exchange with them.
  [
    [laboratoryRights.enter],
    [
      laboratoryRights.seeCatalogue,
      laboratoryRights.seeDetails,
      laboratoryRights.seeAllCities,
      laboratoryRights.seePrices,
    ],
    [subscriptionRights.enter],
    [subscriptionRights.seeSubscribers],
    [
      subscriptionRights.seeOrderFiles,
      'spoplaboAbonn_AfichecommandAtt',
      'spoplaboAbonn_AfichecommandList',
      'spoplaboAbonn_Afichecommandannule',
      'spoplaboAbonn_afichboits',
      'spoplaboAbonn_afichqr',
      subscriptionRights.seeOrderDetails,
      'spoplaboAbonn_fichewhatsapp',
      'spoplaboAbonn_fichelivraision',
      'spoplaboAbonn_fichefinvidboit',
    ],
    parcelBox,
  ],
  ...otherSections,
  [[appointmentRights.enter]],
  [[patientRights.enter]],
] as const

export const rightsLayoutFor = (accountKind: string) => (isLaboratory(accountKind) ? laboratoryLayout : practiceLayout)

export type RightsLayout = readonly (readonly (readonly string[])[])[]
type NameOf<L extends RightsLayout> = L[number][number][number]
export type RightName = NameOf<typeof laboratoryLayout> | NameOf<typeof practiceLayout>

type RightValues<L extends RightsLayout> = Record<NameOf<L>, string> & {
  /** The user's role. Like the rights, it has the name that the platform's documentation uses. */
  SupervisorsPermissions_OP: 'vide' | 'admin' | 'supervisors'
}

const readRole = (stored: string) => {
  if (stored === '' || stored === 'vide') return 'vide'
  return stored === 'admin' ? 'admin' : 'supervisors'
}

/** For the names ['see', 'edit'] and the stored text "y-1", returns [['see', 'y'], ['edit', '1']]. */
const readRight = (names: readonly string[], stored = '') => {
  const values = stored.split('-')
  return names.map((name, index) => [name, values[index] || (index === 0 ? 'n' : '0')])
}

/**
 * Returns the value of each right, and the user's role as `SupervisorsPermissions_OP`. Check the role first:
 * administrators have all rights, although their values are off.
 */
export const readRights = <L extends RightsLayout>(layout: L, stored: string): RightValues<L> => {
  const role = readRole(stored)
  // Only staff members have a stored list of rights.
  const sections = role === 'supervisors' ? stored.split('@') : []
  const values = layout.flatMap((section, sectionIndex) => {
    const rights = sections[sectionIndex]?.split(',') ?? []
    return section.flatMap((names, index) => readRight(names, rights[index]))
  })
  return { ...Object.fromEntries(values), SupervisorsPermissions_OP: role }
}

export const isRightGranted = (value: string | undefined): boolean => value === 'y' || value === '1'
