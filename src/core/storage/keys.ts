// Every key of the two stores, in the groups by which state is released. The stores put the prefix in front.

export const routingKeys = [
  'LS_PageGoINSTALL',
  'LS_install_StarFin',
  'LS_PageGo',
  'LS_InfoCodeActivation_ETPcount',
  'LS_CODINSTALLEFFACERDONNEES',
] as const

export const installDataKeys = [
  'LS_PageGo_datasave',
  'LS_CodInstallID',
  'LS_CodInstallVersion',
  'LS_country',
  'LS_city',
  'LS_citytxt',
  'LS_Listcity',
  // The country whose cities these are.
  'citiesOf',
  'LS_region',
  'Temp__DATALS__ApiInfoBaze_lang',
  'Temp__DATALS__ApiInfoBaze_pay',
  'Temp___LS_CompteUser_TokenVariableGENERAL',
  'LS_ListLANGE',
  'LS_HideAccount',
  'LS_GUEST',
  'LS_GUEST_MODE',
  'LS_FONCTIONALERTP',
] as const

export const countryDataKeys = [
  'LS_UrlSERVER',
  'LS_UrlSERVER_socketio',
  'LS_PrivacyID',
  'LS_InfoCodeActivation',
  'DATALS__ApiInfoBaze_lang',
  'DATALS__ApiInfoBaze_pay',
  'CURRENCY_OP',
] as const

export const verifiedContactKeys = [
  'LS_ActivationTelephonne_NumeroPhonne',
  'LS_ActivationTelephonne_StatePhonne',
  'LS_ActivationMail_Mail',
  'LS_ActivationMail_StateMail',
] as const

export const positionKeys = ['LS_ActivationGPS_position'] as const

export const acceptedSettingsKeys = [
  'DATALS__AcceptedReglement_InfoCodeActivation_txt',
  'DATALS__AcceptedReglement_InfoCodeActivation_md5',
] as const

export const deviceUserKeys = [
  'LS_CompteUser_ID',
  'LS_CompteUser_ID_PROFILE_imgavatar',
  'LS_CompteUser_ID_PROFILE_perinomname',
  'LS_CompteUser_ID_PROFILE_datelogin',
  'LS_CompteUser_TokenVariableUSER',
] as const

export const accountKeys = [
  'LS_CompteGeneral_iconavatar',
  'LS_CompteGeneral_logoheder',
  'LS_UrlSERVER_Upload',
  'LSL_GISTION__CompteGeneralinfoprincipe',
  'LSL_GISTION__CompteUserSersocketIo',
  'LSL_GISTION__GistionApps',
  'LSL_GISTION__optionlistCompteGeneralcat',
  'LSL_GISTION__optionlistCompteGeneralcalss',
  'LSL_GISTION__plusOption',
  'LS_CopmteGeneral_ADDAdminUser_state',
  'LS_CompteUser_LogoutcompteGeneral',
  'LS_CompteUser_IDCompteGeneral',
  'LS_CompteUser_TokenVariableCOPMTEGENERAL',
  'LS_CompteUser_TokenVariableCOPMTEGENERALUSER',
  'LS_COPMTEGENERAL_infomini',
  'LS_CompteUser_TokenVariableGENERAL',
] as const

export const notificationAndAdvertisementKeys = [
  'LS_CompteUser_NOTIFICATION',
  'LS_CompteUser_ADStous_ListeIDADS',
  'LS_CompteUser_ADSville_ListeIDADS',
  'PUBPOPUP_isrun',
  'PUBPOPUP_action',
  'PUBPOPUP_data',
  'PUBPOPUP_DataSaveForPage',
] as const

export const notificationSettingsKeys = ['LS_notifications_onoff', 'LS_notifications_permissions'] as const

export const staffInvitationKeys = ['LS_Gistion_CompteGeneral_QR'] as const

export const cartKeys = ['STORS_PanierNBR', 'STORS_Panier'] as const

export const installTemporaryKeys = [
  'Temp_PageGoINSTALL_Goback',
  'Temp_ActivationTelephonne_TimeSendSms',
  'Temp_ActivationTelephonne_CodSms',
  'Temp_ActivationMail_Timesendemail',
  'Temp_ActivationMail_Codemail',
] as const

export const homeConfigurationKeys = [
  'HOSTLAB_MENU',
  'STORS_MENU',
  'BRICOLAGE_MENU',
  'DERIRIRIVERIV_MENU',
  'RENDEZVOUS_MENU',
  'FORUM_MENU',
  'JOBESTAGE_MENU',
  'VENDEUR_MENU',
  'HOSTLAB_MENU_SupervisorsPermissions',
  'STORS_MENU_SupervisorsPermissions',
  'GOOGLEAPISMAPS',
  'LSL_GISTION__CompteUserinfoprincipe',
  'SupervisorsPermissions_OP',
] as const

export const laboratoryWorkKeys = [
  'ActionForCompteGeneral_id',
  'HOSTLAB_info_BonneCommande_SavePgae',
  'HOSTLAB_info_BonneCommande',
  'HOSTLAB_info_LaboAbonnement',
  'HOSTLAB_info_BonneCommande_1',
  'HOSTLAB_info_BonneCommande_2',
  'HOSTLAB_info_BonneCommande_3',
  'HOSTLAB_info_BonneCommande_4',
] as const

export const parcelWizardKeys = [
  'HOSTLAB_ColisBonComandLivraison_etap',
  'HOSTLAB_ColisBonComandLivraison_idpacklistDentiste',
  'HOSTLAB_ColisBonComandLivraison_idColisBonComandLivraison',
  'HOSTLAB_ColisBonComandLivraison_QR',
] as const

export const themeKeys = ['LSL_CG_stylesheet'] as const

/** What belongs to one person in one account. */
export type UserStorageKey =
  | (typeof staffInvitationKeys)[number]
  | 'photoFor'
  | 'orderSent'
  | `BacUp_listOfline_DataRETURN${'labo' | 'labodifo' | `class_${string}` | `produits_${string}`}`

/** What no reset releases. */
type LastingKey =
  // The notifications that have led somewhere already.
  | 'tapped'
  // The id of the latest one.
  | 'lastNotice'
  | 'LSL_CG_lang'
  // The person and the account that the phone keeps things for.
  | 'keptFor'
  // The laboratories whose catalogues the phone keeps, the one that was opened last behind the others.
  | 'openedCatalogues'
  // The version that has settled what becomes of all that an older one kept.
  | 'settledVersion'
  | `${'HOSTLAB' | 'STORS' | 'DERIRIRIVERIV' | 'JOBESTAGE' | 'POINTSFIDELIO'}_OP`
  | 'PLUS_MENU'
  | 'PATIENT_MENU'
  | `LS_${'bg' | 'logo' | 'info'}_Patientdentiste`
  | 'LS_PageGo_Home'
  | 'LS_CompteUser_LogoIncompteGeneral'
  | `LS_scheduleexactalarm_${'permissions' | 'onoff'}`
  | `${UserStorageKey}_of`

export type PersistentKey =
  | LastingKey
  | UserStorageKey
  | (typeof routingKeys)[number]
  | (typeof installDataKeys)[number]
  | (typeof countryDataKeys)[number]
  | (typeof verifiedContactKeys)[number]
  | (typeof positionKeys)[number]
  | (typeof acceptedSettingsKeys)[number]
  | (typeof deviceUserKeys)[number]
  | (typeof accountKeys)[number]
  | (typeof notificationAndAdvertisementKeys)[number]
  | (typeof notificationSettingsKeys)[number]
  | (typeof cartKeys)[number]
  | (typeof unsettledKeys)[number]
  | (typeof installTemporaryKeys)[number]
  | (typeof homeConfigurationKeys)[number]
  | (typeof laboratoryWorkKeys)[number]
  | (typeof parcelWizardKeys)[number]
  | (typeof themeKeys)[number]
  /** What has yet to be told, in whichever account the person is by then, and also after the phone has ended the app. */
  | 'news'

export const signInSessionKeys = [
  'LS_CompteUser_TokenData',
  'LS_CompteUser_AUTOLOGINGPRS_state',
  'LS_CompteUser_AUTOLOGINGPRS_value',
] as const

export const advertisementSessionKeys = ['LS_CompteUser_ADStous', 'LS_CompteUser_ADSville'] as const

/** Whoever is only signed out finds again what they had typed. */
export const installationSessionKeys = ['LS_Chek_TestlNFO', 'AutoLoding_city', 'unsent'] as const
/** What no answer has come to yet, also after the phone has ended the app. */
export const unsettledKeys = ['unanswered', 'orderSent', 'pinSent'] as const

export const shellSessionKeys = [
  // The person and the account that this window of the browser has entered.
  'keptFor',
  'Lastpage_HomeAplication',
  'Historique_HomeAplication',
  // Which screen that was stored for, and what was handed over where it leads.
  'Historique_of',
  'Historique_TempValue',
  // The screens that led to the one in the shell, and how far each was scrolled.
  'way',
  'PAGE_GENERALTYPE',
  'PAGE_AUTOLODING',
  'PAGE_TempValue',
  'latePhoto',
  'PAGEAUTOLODING_list',
  'PAGEAUTOLODING_option',
  'PAGEAUTOLODING_name',
  'PAGEAUTOLODING_at',
  'STORS_info_classproduit',
  'HOSTLAB_PACKABONNMENT_optionplus',
  'HOSTLAB_PACKABONNMENT',
  'HOSTLAB_ColisBonComandLivraison_typeColis',
] as const

export type SessionKey =
  | `BacUp_listOfline_LaboMenu_${string}`
  | (typeof signInSessionKeys)[number]
  | (typeof advertisementSessionKeys)[number]
  | (typeof installationSessionKeys)[number]
  | (typeof shellSessionKeys)[number]
  /** The notification that was tapped, until the shell opens what it is about. */
  | 'indexNOTIFICATION'
  | 'LS_CompteUser_TEMPcompteGeneral'
  | `console_log${1 | 2 | 3 | 4 | 5}`
  | `sessionStorage_${'TestConnection' | 'CODEERROR' | 'TestConnection_Type'}`
  | 'ConnectionServer_returns'
  | `temp${0 | 1 | 2}_page`
  /** Anything in it opens the account's information on its map. */
  | 'Temp_pageafiche'
  | 'SS_AddNewPost_NbimgUp'
  | 'AutoLoding_difoClassProduits'
  /** Whether the shell has opened since the app started. */
  | 'opened'
  /** Where the last tap was, in the whole window. */
  | 'finger'
  | 'PageTemp_HomeAplication_p8-fournisseur_Boutique'
