// The names of all values that the app stores on the phone. The name in the code is on the left, and the stored name on
// the right: `persistent.guestMode` is stored as `mirvaleTOKEN_LS_GUEST_MODE`. Never change a stored name, because
// phones in use and the servers rely on it. Every value is a string, and missing values are ''. `resets.ts` clears
// whole groups.

/** Values that stay on the phone when the app is closed. */
export const persistentKeys = {
  /** Where to resume the installation, and which screen to open at the next start of the app. */
  routing: {
    installScreen: 'LS_PageGoINSTALL', // the current step of the installation, or the update screen
    installState: 'LS_install_StarFin', // see `installState` below
    startScreen: 'LS_PageGo', // after the installation: Compte_User, Compte_UserLogin or Home
    nextVerification: 'LS_InfoCodeActivation_ETPcount', // 1 phone number, 2 e-mail, 3 QR code, 4 location, 5 none
    wipeOnStart: 'LS_CODINSTALLEFFACERDONNEES', // y: the next version can't use what this one has stored
  },

  /** The data that the servers send for the installation, and what the user selects. */
  installData: {
    maintenance: 'LS_PageGo_datasave', // state@_@end in Unix seconds
    latestInstallCode: 'LS_CodInstallID', // of the servers' current release, to compare with `Divor_CodInstallID`
    versionNumber: 'LS_CodInstallVersion',
    country: 'LS_country', // name,dial code,digits of a phone number,example
    city: 'LS_city',
    cityName: 'LS_citytxt',
    cities: 'LS_Listcity', // all cities of `citiesCountry`
    citiesCountry: 'citiesOf',
    district: 'LS_region',
    languages: 'LS_ListLANGE',
    languageOfferPending: 'Temp__DATALS__ApiInfoBaze_lang', // becomes `languageOffer` when the user continues
    countryOfferPending: 'Temp__DATALS__ApiInfoBaze_pay', // becomes `countryOffer`
    appChangeTokenPending: 'Temp___LS_CompteUser_TokenVariableGENERAL', // becomes `appChangeToken`
    canHideUsers: 'LS_HideAccount', // y: users may hide themselves from the phone's list of users
    guestAccount: 'LS_GUEST',
    guestMode: 'LS_GUEST_MODE', // see `guestMode` below
    logSettings: 'LS_FONCTIONALERTP', // the developers' log: on,all sections,section
  },

  countryData: {
    servers: 'LS_UrlSERVER', // encrypted
    socketServers: 'LS_UrlSERVER_socketio', // encrypted
    privacyPolicyId: 'LS_PrivacyID',
    verificationSettings: 'LS_InfoCodeActivation', // what a new phone has to verify
    languageOffer: 'DATALS__ApiInfoBaze_lang', // hash of the languages that the user has chosen from
    countryOffer: 'DATALS__ApiInfoBaze_pay', // hash of the countries that the user has chosen from
    currency: 'CURRENCY_OP', // sign-code, like DH-MAD
  },

  verifiedContact: {
    phoneNumber: 'LS_ActivationTelephonne_NumeroPhonne', // vide: none
    phoneNumberState: 'LS_ActivationTelephonne_StatePhonne', // ON: verified, OFF: not verified
    email: 'LS_ActivationMail_Mail', // vide: none
    emailState: 'LS_ActivationMail_StateMail', // ON: verified, OFF: not verified
  },

  position: {
    position: 'LS_ActivationGPS_position', // latitude,longitude
  },

  /** The `verificationSettings` of the last installation. A verification whose settings haven't changed is skipped. */
  acceptedSettings: {
    lastVerificationSettings: 'DATALS__AcceptedReglement_InfoCodeActivation_txt',
    lastVerificationHash: 'DATALS__AcceptedReglement_InfoCodeActivation_md5',
  },

  deviceUser: {
    userId: 'LS_CompteUser_ID',
    userPicture: 'LS_CompteUser_ID_PROFILE_imgavatar',
    userName: 'LS_CompteUser_ID_PROFILE_perinomname',
    signInTime: 'LS_CompteUser_ID_PROFILE_datelogin', // as it is displayed
    userChangeToken: 'LS_CompteUser_TokenVariableUSER', // see `changeTokens.ts`
  },

  /** The user's current account, and the settings for accounts that the servers send at each sign-in. */
  account: {
    accountIcon: 'LS_CompteGeneral_iconavatar',
    accountLogo: 'LS_CompteGeneral_logoheder',
    uploadServer: 'LS_UrlSERVER_Upload',
    accountFormConfig: 'LSL_GISTION__CompteGeneralinfoprincipe',
    realTimeSettings: 'LSL_GISTION__CompteUserSersocketIo', // y<_>seconds between two requests for news
    menuSwitches: 'LSL_GISTION__GistionApps',
    accountKinds: 'LSL_GISTION__optionlistCompteGeneralcat',
    accountClasses: 'LSL_GISTION__optionlistCompteGeneralcalss',
    newAccountConfig: 'LSL_GISTION__plusOption',
    canHaveStaff: 'LS_CopmteGeneral_ADDAdminUser_state', // y, n
    hasLeftAccount: 'LS_CompteUser_LogoutcompteGeneral', // ON: the next sign-in doesn't enter the default account
    accountAccess: 'LS_CompteUser_IDCompteGeneral', // id<_>admin or id<_>user
    accountChangeToken: 'LS_CompteUser_TokenVariableCOPMTEGENERAL',
    linkChangeToken: 'LS_CompteUser_TokenVariableCOPMTEGENERALUSER', // of the user's access to the account
    accountSummary: 'LS_COPMTEGENERAL_infomini',
    appChangeToken: 'LS_CompteUser_TokenVariableGENERAL', // may be `outdatedToken`
  },

  notificationAndAdvertisement: {
    notificationKey: 'LS_CompteUser_NOTIFICATION', // of the notifications fetched last: another key means new ones
    seenGeneralAdvertisements: 'LS_CompteUser_ADStous_ListeIDADS', // ids; general ones are for everybody
    seenCityAdvertisements: 'LS_CompteUser_ADSville_ListeIDADS', // ids
    isAdvertisementOpen: 'PUBPOPUP_isrun', // y, n
    advertisement: 'PUBPOPUP_data',
    advertisementAction: 'PUBPOPUP_action',
    advertisementPage: 'PUBPOPUP_DataSaveForPage', // unused
  },

  notificationSettings: {
    notifications: 'LS_notifications_onoff', // on, off
    notificationPermission: 'LS_notifications_permissions', // y: granted; else how often the app opened without asking
  },

  staffInvitation: {
    staffInvitation: 'LS_Gistion_CompteGeneral_QR',
  },

  cart: {
    cart: 'STORS_Panier',
    cartCount: 'STORS_PanierNBR',
  },

  /** Requests that may have succeeded although the app received no response. */
  unconfirmedRequests: {
    unconfirmedChanges: 'unanswered', // see `unconfirmedChanges.ts`
    sentOrder: 'orderSent', // the line of the cart that was ordered
    pinChangeUser: 'pinSent', // the user whose PIN may have changed
  },

  installTemporary: {
    screenAfterPosition: 'Temp_PageGoINSTALL_Goback',
    phoneCode: 'Temp_ActivationTelephonne_CodSms', // hash of the code that was sent
    phoneCodeWait: 'Temp_ActivationTelephonne_TimeSendSms', // seconds until the user can request another code
    emailCode: 'Temp_ActivationMail_Codemail',
    emailCodeWait: 'Temp_ActivationMail_Timesendemail', // seconds
  },

  /** Which sections the account has ("y" or "n"), and what the user is allowed to do there. */
  homeConfiguration: {
    hasHostLaboratory: 'HOSTLAB_MENU', // one laboratory for the whole city
    hasStore: 'STORS_MENU',
    hasTrades: 'BRICOLAGE_MENU',
    hasSecondHand: 'DERIRIRIVERIV_MENU',
    hasAppointments: 'RENDEZVOUS_MENU',
    hasUnions: 'FORUM_MENU',
    hasJobs: 'JOBESTAGE_MENU',
    hasSuppliers: 'VENDEUR_MENU',
    maySeeLaboratories: 'HOSTLAB_MENU_SupervisorsPermissions', // y or ''
    maySeeStore: 'STORS_MENU_SupervisorsPermissions', // y or ''
    mapService: 'GOOGLEAPISMAPS',
    profileRequirements: 'LSL_GISTION__CompteUserinfoprincipe',
    permissions: 'SupervisorsPermissions_OP', // admin, or the rights of a staff member
  },

  laboratoryWork: {
    viewedLaboratoryId: 'ActionForCompteGeneral_id',
  },

  theme: {
    theme: 'LSL_CG_stylesheet', // black: dark, divor: light
  },

  /**
   * Never cleared as a whole: the language has to stay, and values such as `hasHub` are replaced when the user opens an
   * account.
   */
  other: {
    language: 'LSL_CG_lang', // fr, ar, en
    flashMessage: 'news', // for the next screen: see `flashMessages.ts`
    dataOwner: 'keptFor', // the user and the account whose data the phone holds
    pendingPhoto: 'photoFor', // see `screenWaitingForPhoto.ts`
    checkedInstallCode: 'settledVersion', // of the last release that has checked for data of older ones: see `newVersion.ts`
    handledNotifications: 'tapped',
    lastNotificationId: 'lastNotice',
    openedCatalogues: 'openedCatalogues', // laboratories whose catalogues are stored, the last opened one at the end
    offlineLaboratories: 'BacUp_listOfline_DataRETURNlabo',
    offlineDefaultLaboratory: 'BacUp_listOfline_DataRETURNlabodifo',
    laboratoryConfig: 'HOSTLAB_OP',
    storeConfig: 'STORS_OP',
    secondHandConfig: 'DERIRIRIVERIV_OP',
    jobsConfig: 'JOBESTAGE_OP',
    loyaltyConfig: 'POINTSFIDELIO_OP',
    hasHub: 'PLUS_MENU', // y, n
    hasPatients: 'PATIENT_MENU', // y, n
    practiceBackground: 'LS_bg_Patientdentiste', // the practice of a patient's account
    practiceLogo: 'LS_logo_Patientdentiste',
    practiceCard: 'LS_info_Patientdentiste',
    shellScreen: 'LS_PageGo_Home', // HomeAplication, once Home has fetched the account's configuration
    isEnteringAccount: 'LS_CompteUser_LogoIncompteGeneral', // ON: `chosenAccount` is still to be entered
    exactAlarmPermission: 'LS_scheduleexactalarm_permissions', // y: the user was asked
    exactAlarms: 'LS_scheduleexactalarm_onoff',
  },
} as const

/** Values that are deleted when the app is closed. In a browser, each window has its own values. */
export const sessionKeys = {
  signIn: {
    sessionToken: 'LS_CompteUser_TokenData',
    needsPosition: 'LS_CompteUser_AUTOLOGINGPRS_state', // y: the account opens once the user has sent a location
    sentPosition: 'LS_CompteUser_AUTOLOGINGPRS_value',
  },

  advertisement: {
    generalAdvertisementKey: 'LS_CompteUser_ADStous', // like `notificationKey`
    cityAdvertisementKey: 'LS_CompteUser_ADSville',
  },

  /** Values that are kept when the user signs out. */
  installation: {
    isInstallationChecked: 'LS_Chek_TestlNFO', // ON once the app has checked the installation since it was opened
    chosenCity: 'AutoLoding_city', // whose laboratories and shops are listed
    unsavedInput: 'unsent', // see `storedInput.ts`
  },

  shell: {
    dataOwner: 'keptFor', // the user and the account that this window has entered
    contentScreen: 'Lastpage_HomeAplication', // the screen in the shell
    screenBeforeShortcut: 'Historique_HomeAplication', // going back from `shortcutScreen` leads here, not to its parent
    shortcutScreen: 'Historique_of', // opened by a shortcut, such as the settings
    paramsBeforeShortcut: 'Historique_TempValue', // the `screenParams` of `screenBeforeShortcut`
    scrollPositions: 'way', // of the screens that the user has visited
    screenInfix: 'PAGE_GENERALTYPE', // in the names of the account's own screens, like _fournisseur_
    selectedCatalogue: 'PAGE_AUTOLODING', // a practice's laboratory, or the kind of client whose menu a laboratory edits
    screenParams: 'PAGE_TempValue', // what the next screen is about: see `screenParams.ts`
    latePhoto: 'latePhoto', // address of a photo that the phone delivered after a restart
    listRows: 'PAGEAUTOLODING_list', // see `listCache.ts`
    listOption: 'PAGEAUTOLODING_option',
    listOwner: 'PAGEAUTOLODING_name',
    listTime: 'PAGEAUTOLODING_at',
    storeClass: 'STORS_info_classproduit',
    laboratoryPlan: 'HOSTLAB_PACKABONNMENT_optionplus', // may be `noPlan`
    practicePlan: 'HOSTLAB_PACKABONNMENT', // y or `noPlan`
    parcelKind: 'HOSTLAB_ColisBonComandLivraison_typeColis', // unused
  },

  /** Never cleared as a whole. */
  other: {
    pendingNotification: 'indexNOTIFICATION', // the tapped one, until the shell is open: target<@>action
    chosenAccount: 'LS_CompteUser_TEMPcompteGeneral',
    connectionTest: 'sessionStorage_TestConnection', // on, off
    connectionTestType: 'sessionStorage_TestConnection_Type', // which servers: General, Pays or Pays_parent
    connectionError: 'sessionStorage_CODEERROR',
    connectionReturn: 'ConnectionServer_returns', // time,seconds waited, after the last passed test
    jobAdLook: 'temp0_page', // DifoAnnonnce: coloured text, FotoAnnonnce: photos
    jobAdCard: 'temp1_page',
    jobAdText: 'temp2_page',
    opensMap: 'Temp_pageafiche', // not '': the account's information opens on its map
    morePhotos: 'SS_AddNewPost_NbimgUp', // how many photos a product may have besides the first one
    shopSection: 'AutoLoding_difoClassProduits',
    isShellOpened: 'opened', // y
    lastTap: 'finger', // x y time
    currentShop: 'PageTemp_HomeAplication_p8-fournisseur_Boutique',
  },
} as const

// ---- Keys that end with an id ----

export const offlineProductClassesKey = (laboratoryId: string) =>
  `BacUp_listOfline_DataRETURNclass_${laboratoryId}` as const
export const offlineProductsKey = (laboratoryId: string) =>
  `BacUp_listOfline_DataRETURNproduits_${laboratoryId}` as const
export const contactDetailsKey = (laboratoryId: string) => `BacUp_listOfline_LaboMenu_${laboratoryId}` as const
export const storageKeyOfLogSection = (section: number) => `console_log${section}` as const

// ---- Values that several files know ----

export const installState = { begun: 'Star', finished: 'Fin', outdated: 'ToknV' } as const

/** When a guest wants an account, the installation starts again, but doesn't offer the guest mode this time. */
export const guestMode = { off: '1', on: '2', wantsAccount: '3' } as const

/** The value of `appChangeToken` after data for all users has changed, until the installation has been repeated. */
export const outdatedToken = 'isvide'

export const noPlan = 'offabonnment'

// ---- Stored names, and types ----

const storedNames: Record<string, string> = Object.assign(
  {},
  ...Object.values(persistentKeys),
  ...Object.values(sessionKeys),
)

/** Keys that aren't listed above, such as those that end with an id, are stored under their own name. */
export const keyNameInStorage = (key: string): string => storedNames[key] ?? key

/** The owner of a value in `userStorage` is one user in one account. */
export const storageKeyOfValueOwner = (valueKey: UserStorageKey) => `${keyNameInStorage(valueKey)}_of` as const

type KeyOf<Groups> = { [Group in keyof Groups]: keyof Groups[Group] }[keyof Groups]
type StoredNameOf<Groups> = { [Group in keyof Groups]: Groups[Group][keyof Groups[Group]] }[keyof Groups]

type UnusedKey = `HOSTLAB_${'info' | 'ColisBonComandLivraison'}_${string}`
type OfflineCatalogueKey = ReturnType<typeof offlineProductClassesKey | typeof offlineProductsKey>
type SessionKeyWithId = ReturnType<typeof contactDetailsKey | typeof storageKeyOfLogSection>

export type UserStorageKey =
  | 'staffInvitation'
  | 'sentOrder'
  | 'pendingPhoto'
  | 'offlineLaboratories'
  | 'offlineDefaultLaboratory'
  | OfflineCatalogueKey

export type PersistentKey =
  KeyOf<typeof persistentKeys> | OfflineCatalogueKey | UnusedKey | ReturnType<typeof storageKeyOfValueOwner>
export type SessionKey = KeyOf<typeof sessionKeys> | SessionKeyWithId

/** Only tests use the stored names, because they access the stores directly. */
export type StoredPersistentName =
  StoredNameOf<typeof persistentKeys> | OfflineCatalogueKey | ReturnType<typeof storageKeyOfValueOwner>
export type StoredSessionName = StoredNameOf<typeof sessionKeys> | SessionKeyWithId
