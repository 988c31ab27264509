// The names of the values that stay on the phone when the app is closed: in the code on the left, and in the store on the
// right. Never change a stored name, because phones in use and the servers rely on it. Each group contains what
// `resets.ts` clears together. Values are texts, unless a codec follows the stored name.
import {
  type Codec,
  flag,
  list,
  onOff,
  optional,
  rawTextOrVide,
  text,
  textOrVide,
  yesNo,
  yesUnlessNo,
} from '../wire/codec'

/** Whether the account has a section of the app. False if the platform has suspended it, and undefined if it's missing. */
const section = optional(yesNo)

const ids = list('<_>', text, '')

/** Whether the user has allowed notifications. Otherwise, how often the shell has opened since the app last asked. */
const grantedOrOpenings: Codec<'granted' | number> = {
  read: text => (text === 'y' ? 'granted' : Number(text)),
  write: value => (value === 'granted' ? 'y' : String(value)),
}

export const persistentKeys = {
  /** Cleared when a new installation begins. */
  installation: {
    // Where to resume the installation, and which screen to open at the next start of the app.
    installScreen: 'LS_PageGoINSTALL', // the current step of the installation, or the update screen
    installState: 'LS_install_StarFin', // one of `installState`
    startScreen: 'LS_PageGo', // after the installation: Compte_User, Compte_UserLogin or Home
    nextVerification: 'LS_InfoCodeActivation_ETPcount', // 1 phone number, 2 e-mail, 3 QR code, 4 location, 5 none
    wipeOnStart: ['LS_CODINSTALLEFFACERDONNEES', optional(yesNo)], // the next version can't use this data

    // What the servers send for the installation, and what the user selects.
    maintenance: 'LS_PageGo_datasave', // state@_@end in Unix seconds
    latestInstallCode: 'LS_CodInstallID', // of the servers' current release, to compare with `Divor_CodInstallID`
    versionNumber: 'LS_CodInstallVersion', // of the same release
    country: 'LS_country', // name,dial code,digits of a phone number,example
    city: 'LS_city',
    cityName: 'LS_citytxt',
    cities: 'LS_Listcity', // all cities of `country`
    district: 'LS_region',
    languages: 'LS_ListLANGE',
    languageOfferPending: 'Temp__DATALS__ApiInfoBaze_lang', // becomes `languageOffer` when the user continues
    countryOfferPending: 'Temp__DATALS__ApiInfoBaze_pay', // becomes `countryOffer`
    appChangeTokenPending: 'Temp___LS_CompteUser_TokenVariableGENERAL', // becomes `appChangeToken`
    canHideUsers: ['LS_HideAccount', yesNo], // from the phone's list of users
    guestAccount: 'LS_GUEST',
    guestMode: 'LS_GUEST_MODE', // one of `guestMode`
    logSettings: 'LS_FONCTIONALERTP', // the developers' log: on,all sections,section

    // What the servers send for the user's country.
    servers: 'LS_UrlSERVER', // encrypted
    socketServers: 'LS_UrlSERVER_socketio', // encrypted
    privacyPolicyId: 'LS_PrivacyID',
    verificationSettings: ['LS_InfoCodeActivation', rawTextOrVide], // what a new phone has to verify
    languageOffer: 'DATALS__ApiInfoBaze_lang', // hash of the languages that the user has chosen from
    countryOffer: 'DATALS__ApiInfoBaze_pay', // hash of the countries that the user has chosen from
    currency: 'CURRENCY_OP', // sign-code, like DH-MAD

    position: 'LS_ActivationGPS_position', // latitude,longitude

    // The `verificationSettings` of the last installation. A verification whose settings haven't changed is skipped.
    lastVerificationSettings: 'DATALS__AcceptedReglement_InfoCodeActivation_txt',
    lastVerificationHash: 'DATALS__AcceptedReglement_InfoCodeActivation_md5',

    // The user of the phone.
    userId: 'LS_CompteUser_ID',
    userPicture: 'LS_CompteUser_ID_PROFILE_imgavatar',
    userName: 'LS_CompteUser_ID_PROFILE_perinomname',
    signInTime: 'LS_CompteUser_ID_PROFILE_datelogin', // as it is displayed
    userChangeToken: 'LS_CompteUser_TokenVariableUSER', // see `changeTokens.ts`

    // The user's current account, and the settings for accounts that the servers send at each sign-in.
    accountIcon: ['LS_CompteGeneral_iconavatar', rawTextOrVide],
    accountLogo: ['LS_CompteGeneral_logoheder', rawTextOrVide],
    uploadServer: 'LS_UrlSERVER_Upload',
    realTimeSettings: ['LSL_GISTION__CompteUserSersocketIo', rawTextOrVide], // see `realTimeSettingsCodec`
    menuSwitches: ['LSL_GISTION__GistionApps', rawTextOrVide],
    accountKinds: ['LSL_GISTION__optionlistCompteGeneralcat', rawTextOrVide],
    accountClasses: ['LSL_GISTION__optionlistCompteGeneralcalss', rawTextOrVide],
    newAccountConfig: ['LSL_GISTION__plusOption', rawTextOrVide],
    canHaveStaff: ['LS_CopmteGeneral_ADDAdminUser_state', yesNo],
    hasLeftAccount: ['LS_CompteUser_LogoutcompteGeneral', onOff], // so the next sign-in doesn't open the default one
    accountAccess: 'LS_CompteUser_IDCompteGeneral', // id<_>admin or id<_>user
    accountChangeToken: 'LS_CompteUser_TokenVariableCOPMTEGENERAL',
    linkChangeToken: 'LS_CompteUser_TokenVariableCOPMTEGENERALUSER', // of the user's access to the account
    accountSummary: 'LS_COPMTEGENERAL_infomini',
    appChangeToken: 'LS_CompteUser_TokenVariableGENERAL', // see `changeTokens.ts`

    notifications: ['LS_notifications_onoff', optional(flag('on', 'off'))], // whether the app shows them
    notificationPermission: ['LS_notifications_permissions', grantedOrOpenings],

    staffInvitation: 'LS_Gistion_CompteGeneral_QR',
  },

  /** Cleared when a new installation begins. The platform's documentation also lists these values as a separate group. */
  verifiedContact: {
    phoneNumber: ['LS_ActivationTelephonne_NumeroPhonne', textOrVide],
    isPhoneNumberVerified: ['LS_ActivationTelephonne_StatePhonne', onOff],
    email: ['LS_ActivationMail_Mail', textOrVide],
    isEmailVerified: ['LS_ActivationMail_StateMail', onOff],
  },

  /** Cleared when a new installation begins, and when the user leaves their account. */
  installationAndAccount: {
    notificationKey: 'LS_CompteUser_NOTIFICATION', // of the notifications fetched last: another key means new ones
    seenGeneralAdvertisements: ['LS_CompteUser_ADStous_ListeIDADS', ids], // general ones are for everybody
    seenCityAdvertisements: ['LS_CompteUser_ADSville_ListeIDADS', ids],
    isAdvertisementOpen: ['PUBPOPUP_isrun', yesNo], // only one with a countdown, until it closes
    advertisement: 'PUBPOPUP_data',
    advertisementAction: 'PUBPOPUP_action',

    cart: 'STORS_Panier',
    cartCount: 'STORS_PanierNBR',

    accountFormConfig: ['LSL_GISTION__CompteGeneralinfoprincipe', rawTextOrVide],
  },

  /** Cleared when the user leaves their account. */
  account: {
    // Which sections the account has, and what the user is allowed to do there.
    hasHostLaboratory: ['HOSTLAB_MENU', optional(yesUnlessNo)], // the city's default one; if false, users select one
    hasStore: ['STORS_MENU', section],
    hasTrades: ['BRICOLAGE_MENU', section],
    hasSecondHand: ['DERIRIRIVERIV_MENU', section],
    hasAppointments: ['RENDEZVOUS_MENU', section],
    hasUnions: ['FORUM_MENU', section],
    hasJobs: ['JOBESTAGE_MENU', section],
    hasSuppliers: ['VENDEUR_MENU', section],
    maySeeLaboratories: ['HOSTLAB_MENU_SupervisorsPermissions', flag('y')],
    maySeeStore: ['STORS_MENU_SupervisorsPermissions', flag('y')],
    mapService: 'GOOGLEAPISMAPS',
    profileRequirements: 'LSL_GISTION__CompteUserinfoprincipe',
    permissions: 'SupervisorsPermissions_OP', // admin, or the rights of a staff member

    isChangeUnconfirmed: ['unanswered', flag('y')], // whether an order, for example, was sent without a response
    viewedLaboratoryId: 'ActionForCompteGeneral_id',
  },

  /** Cleared when a new installation begins. */
  installTemporary: {
    screenAfterPosition: 'Temp_PageGoINSTALL_Goback',
    phoneCode: 'Temp_ActivationTelephonne_CodSms', // hash of the code that was sent
    phoneCodeWait: 'Temp_ActivationTelephonne_TimeSendSms', // seconds until the user can request another code
    emailCode: 'Temp_ActivationMail_Codemail',
    emailCodeWait: 'Temp_ActivationMail_Timesendemail', // seconds
  },

  /** Cleared when the app is installed from scratch, and when a guest leaves. */
  theme: {
    theme: 'LSL_CG_stylesheet', // black: dark, divor: light
  },

  /** Never cleared together: the language has to stay, and opening an account replaces values such as `hasHub`. */
  kept: {
    language: 'LSL_CG_lang', // fr, ar, en
    dataOwner: 'keptFor', // the user and the account whose data the phone holds
    handledNotifications: 'tapped',
    offlineLaboratories: 'BacUp_listOfline_DataRETURNlabo',
    offlineDefaultLaboratory: 'BacUp_listOfline_DataRETURNlabodifo',
    laboratoryConfig: 'HOSTLAB_OP',
    storeConfig: 'STORS_OP',
    secondHandConfig: 'DERIRIRIVERIV_OP',
    jobsConfig: 'JOBESTAGE_OP',
    loyaltyConfig: 'POINTSFIDELIO_OP',
    hasHub: ['PLUS_MENU', section],
    hasPatients: ['PATIENT_MENU', section],
    practiceBackground: 'LS_bg_Patientdentiste', // the practice of a patient's account
    practiceLogo: 'LS_logo_Patientdentiste',
    practiceCard: 'LS_info_Patientdentiste',
    shellScreen: 'LS_PageGo_Home', // HomeAplication, once Home has fetched the account's configuration
    hasAskedForExactAlarms: ['LS_scheduleexactalarm_permissions', flag('y')],
    exactAlarms: ['LS_scheduleexactalarm_onoff', flag('on')],
  },
} as const
