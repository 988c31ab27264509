// The rights of staff members, sent and stored as a string. For example, somebody who works in a laboratory may have these:
//
//   y,y-1-0,y,y,n@y,y,y,n@y@n
//
// "@" separates the sections: here laboratories, the store, suppliers' shops and tradespeople. "," separates the rights of a
// section ("y" or "n"), and "-" the details of a right ("1" or "0"). So "y-1-0" means that the user sees the catalogue and
// edits its products, but doesn't manage it. What is missing at the end is off. Administrators have "admin" instead.
import { isLaboratory } from './professions'

// ---- Plain names for the rights, by section. `enter` opens the section. ----
// The long names are part of the ids in the rights editor.

export const laboratoryRights = {
  enter: 'spoplabo_ny',
  seeCatalogue: 'spoplaboMenuproduits_ny',
  // For staff of laboratories: what they may change in their laboratory's own catalogue, photos and working hours.
  editProducts: 'spoplaboMenuproduits_editinfo',
  manageCatalogue: 'spoplaboMenuproduits_disableaddproclas',
  editGallery: 'spoplaboGalerie_ny',
  editWorkingHours: 'spoplaboHoraire_ny',
  // For staff of practices: what they may see of the laboratories from which the practice can order.
  seeDetails: 'spoplaboMenuproduits_afichinfo',
  seeAllCities: 'spoplaboMenuproduits_AfichListLaboByVille',
  seePrices: 'spoplaboMenuproduits_AfichPrixLabo',
} as const

/** The rights for the subscription that lets practices and laboratories exchange parcels. */
export const subscriptionRights = {
  enter: 'spoplaboAbonn_ny',
  seeSettings: 'spoplaboAbonn_Menuafichinfoabonn',
  editSettings: 'spoplaboAbonn_Menuafichinfoabonninfoabonneditconfig',
  /** In a practice, this is the right to see the laboratories that it subscribes to. */
  seeSubscribers: 'spoplaboAbonn_Menuafichinfoclient',
  activateSubscribers: 'spoplaboAbonn_Menuafichinfoclientinfoclientstateclient',
  allowExpressParcels: 'spoplaboAbonn_Menuafichinfoclientinfoclientstatecomandurgent',
  seeOrderFiles: 'spoplaboAbonn_MenulabortoireAfiche',
  seeOrderDetails: 'spoplaboAbonn_afichlistfiche',
} as const

export const parcelRights = {
  enter: 'spoplaboAbonn_MenuafichinfoColisBOITE',
  seeOutgoing: 'spoplaboAbonn_MenuafichinfoColisBOITEinfoColisBOITESendAfiche',
  cancel: 'spoplaboAbonn_MenuafichinfoColisBOITEinfoColisBOITESendanulle',
  create: 'spoplaboAbonn_MenuafichinfoColisBOITEinfoColisBOITESendadd',
  seeArrived: 'spoplaboAbonn_MenuafichinfoColisBOITEinfoColisBOITERecuAfiche',
  seeExpected: 'spoplaboAbonn_MenuafichinfoColisBOITEinfoColisBOITELivraisonAfiche',
} as const

/** The rights in the store. The right to buy also gives access to the cart. */
export const storeRights = {
  enter: 'spopvazuzozoduv_ny',
  buy: 'spopvazuzozoduv_panier',
  seeCurrentOrders: 'spopvazuzozoduv_history_commandEncour',
  seeAllOrders: 'spopvazuzozoduv_history_commandLast',
} as const

export const supplierRights = { enter: 'spopboutiquefournisour_ny' } as const
export const tradeRights = { enter: 'spopmetiers_ny' } as const
export const secondHandRights = { enter: 'spopoffersoccasions_ny' } as const
export const jobRights = { enter: 'spopannoncesemploi_ny' } as const
export const unionRights = { enter: 'spopforum_ny' } as const
export const appointmentRights = { enter: 'spoprendezvous_ny' } as const
export const patientRights = { enter: 'spoppatient_ny' } as const

// ---- The layouts: for each section, its rights in the order in which they are stored, each followed by its details ----
// The app keeps the rights without a plain name, but doesn't use them.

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
