// Plain names for the rights of staff members, by section. `enter` opens the section. The long names are part of the ids in
// the rights editor.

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
