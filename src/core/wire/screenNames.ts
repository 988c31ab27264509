// The names of all screens. Never change a name, because the servers and the data on users' phones refer to it.

const laboratoryHome = 'HomeAplication_laboratoire_dentaire_p1'
const laboratoryScreens = <Ending extends string>(...endings: Ending[]) =>
  endings.map(ending => `${laboratoryHome}${ending}` as `HomeAplication_laboratoire_dentaire_p1${Ending}`)

/**
 * Returns the names of the screens where users create and edit their own items, such as ads. Each name begins with
 * `prefix`.
 */
const ownItemScreens = <Prefix extends string>(prefix: Prefix) => {
  const endings = [
    'add',
    'addFoto',
    'addFotoUP', // the camera
    'addFotoUPP', // the phone's photo library
    'myarticle_afiche',
    'myarticle_EditTxt',
    'myarticle_EditFoto',
  ] as const
  return endings.map(ending => `${prefix}${ending}` as const)
}

/** Returns the names of the screens that list the user's own items: published, in review, and drafts. */
const ownItemLists = <Prefix extends string>(prefix: Prefix) => {
  const endings = ['myarticle_y', 'myarticle_n', 'myarticle_e'] as const
  return endings.map(ending => `${prefix}${ending}` as const)
}

export const screenNames = [
  'index',
  'PageEvents_ConnectionInternet',
  'PageEvents_ConnectionServer',
  'PageEvents_MiseAjour',
  'PageEvents_BlackListIMIE',
  'PageEvents_StopInstall',
  'PageEvents_DeviceNotSupported',
  'PageEvents_webViewChecker',
  'PageEvents_permissions',
  'PageEvents_backbutton',
  'PageEvents_notifications',
  'Install__ApiInfoBaze',
  'Install_AcceptedReglement',
  'Install_Telephonne',
  'Install_Telephonne_CodeVerification',
  'Install_Mail',
  'Install_Mail_CodeVerification',
  'Install_QR',
  'Install_GPS',

  'Compte_User',
  'Compte_UserLogin',
  'Compte_UserLogin_QR',
  'Compte_AutoLoginGPS',

  'Home',
  'HomeAplication',
  'HomeAplication_config',
  'HomeAplication_plus',
  'HomeAplication_p0',
  'HomeAplication_p10',
  'HomeAplication_pagepub',

  ...laboratoryScreens(
    '',
    '_Menu-AddProduit',
    '_Menu-EditProduit',
    '_Menu-Privileges-List',
    '_Menu-Privileges-Add',
    '_Menu-SpecialOffers-List',
    '_Menu-SpecialOffers-Add',
    '-GalleryEdit',
    '-GalleryAdd',
    '-GalleryAddd',
    '-WorktimeEdit',
    '_AbonnementColisBOITE',
    '_AbonnementColisLISTDENTIST',
    '_AbonnementColisGistion',
  ),

  'HomeAplication_p1',
  'HomeAplication_p1_gallery',
  'HomeAplication_p1_worktime',
  'HomeAplication_p1_AbonnementColisBOITE',
  'HomeAplication_p1_AbonnementColisLISTLABORATOIRE',

  'HomeAplication_p5',
  'HomeAplication_p5-appointmentlist',
  'HomeAplication_p5-appointmentswaiting',
  'HomeAplication_p5-comments',
  'HomeAplication_p5-connecteddevices',
  'HomeAplication_p5-information',
  'HomeAplication_p5-qrlogin',
  'HomeAplication_p5-settings',
  'HomeAplication_p5-websitelink',
  'HomeAplication_p11',
  'HomeAplication_p11-fichepatient_list',
  'HomeAplication_p11-fichepatient_plus',
  'HomeAplication_p11-fichepatient_recherche',
  'HomeAplication_patientdentiste_p1',

  'Gistion',
  'Gistion_page_G1_PersonalInfo',
  'Gistion_page_G1_PersonalInfo-avatar',
  'Gistion_page_G1_AccountProtection',
  'Gistion_page_G1_HideAccount',
  'Gistion_page_G1_ContactInfo',
  'Gistion_page_G1_AccountVerification',
  'Gistion_page_G2_Info',
  'Gistion_page_G2_Info-GPS',
  'Gistion_page_G2_LogoAvatar',
  'Gistion_page_G2_LogoAvatar-iconavatar-camera',
  'Gistion_page_G2_LogoAvatar-iconavatar-galery',
  'Gistion_page_G2_LogoAvatar-logoheder-camera',
  'Gistion_page_G2_LogoAvatar-logoheder-galery',
  'Gistion_page_G2_Supervisors',
  'Gistion_page_G2_Relocate',
  'Gistion_page_G2_Payment',
  'Gistion_page_G3',
  'Gistion_page_G4',
  'Gistion_page_G5',
  'Gistion_page_Guide',
  'Gistion_page_P2',
  'Gistion_page_P3',
  'Gistion_page_P4',
  'Gistion_page_P5',
  'Gistion_page_P7',
  'HomeAplication_laboratoire_dentaire_p-Supervisors',
  'HomeAplication_p-Supervisors',

  'HomeAplication_p2',
  'HomeAplication_p2_class',
  'HomeAplication_p2_produit',
  'HomeAplication_p2_Favorite',
  'HomeAplication_p2_Panier',
  'HomeAplication_p2_HistoryListCommand',
  'HomeAplication_p2_HistoryListCommand_QR',

  'HomeAplication_fournisseur_p1',
  ...ownItemScreens('HomeAplication_fournisseur_p1-'),
  ...ownItemLists('HomeAplication_fournisseur_p1-'),
  'HomeAplication_fournisseur_p1-myarticle_yne',
  'HomeAplication_fournisseur_p1-myarticle_offre',
  'HomeAplication_p8',
  'HomeAplication_p8-fournisseur_Boutique',

  'HomeAplication_Anonnce__DERIRIRIVERIV_JOBESTAGE_p1',
  'HomeAplication_Anonnce_bonne_occasion_p1',
  'HomeAplication_Anonnce_bonne_occasion_p1-afiche',
  ...ownItemScreens('HomeAplication_Anonnce_bonne_occasion_p1-'),
  ...ownItemLists('HomeAplication_Anonnce_bonne_occasion_p1-'),
  'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_yne',
  'HomeAplication_Anonnce_jobe_stage_p1',
  'HomeAplication_Anonnce_jobe_stage_p1-afiche',
  ...ownItemScreens('HomeAplication_Anonnce_jobe_stage_p1-'),
  ...ownItemLists('HomeAplication_Anonnce_jobe_stage_p1-'),
  'HomeAplication_Anonnce_jobe_stage_p1-myarticle_yne',
  'HomeAplication_p4',
  'HomeAplication_p4-DerirIriverivArticle_afiche',
  ...ownItemScreens('HomeAplication_p4-DerirIriverivArticle_'),
  ...ownItemLists('HomeAplication_p4-DerirIriverivArticle_'),
  'HomeAplication_p7',
  'HomeAplication_p7-JobeStageArticle_afiche',
  ...ownItemScreens('HomeAplication_p7-JobeStageArticle_'),
  ...ownItemLists('HomeAplication_p7-JobeStageArticle_'),

  'HomeAplication_SyndicatsDL_p1',
  'HomeAplication_SyndicatsDL_p2-Anonnce',
  'HomeAplication_SyndicatsDL_p2-Anonnce_addFotoUPP',
  'HomeAplication_SyndicatsDL_p2-Anonnce_myarticle_afiche',
  'HomeAplication_SyndicatsDL_p3-Abonne',
  'HomeAplication_SyndicatsDL_p3-List',
  'HomeAplication_SyndicatsDL_p3-Waiting',
  'HomeAplication_p6',
  'HomeAplication_p6-Syndicats_list',

  'HomeAplication_p3',
  'HomeAplication_p3-BricolageService',

  'HomeAplication_directeur_general_p1',
  'HomeAplication_directeur_general_p2',
  'HomeAplication_directeur_general_p2-compte',
  'HomeAplication_directeur_general_p3',
  'HomeAplication_directeur_general_p4',
  'HomeAplication_directeur_general_p4-24h',
] as const

export type ScreenName = (typeof screenNames)[number]
