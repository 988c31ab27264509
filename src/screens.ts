// All screens, and the module of each one. A module is loaded when its screen opens. Servers and phones in use rely on the
// names, so even `GalleryAddd` stays as it is.
import type { ScreenName } from './core/wire/screenNames'
import {
  advertiserAdScreens,
  itemScreen,
  itemScreens,
  jobAds,
  ownItemScreens,
  professionalAdScreens,
  publicAdList,
  type ScreenLoader,
  secondHandAds,
} from './itemScreens'

// ---- Modules that contain several screens ----

const screenFrom =
  <Module, Name extends keyof Module>(loadModule: () => Promise<Module>, name: Name) =>
  () =>
    loadModule().then(module => ({ default: module[name] }))

const notices = () => import('./startup/notices')
const contactVerification = () => import('./startup/contactVerification')
const gallery = () => import('./laboratory/gallery')
const workingHours = () => import('./laboratory/workingHours')
const dentistPrivileges = () =>
  import('./laboratory/privilegesAndOffers').then(module => module.dentistPrivilegeScreens)
const specialOffers = () => import('./laboratory/privilegesAndOffers').then(module => module.specialOfferScreens)
const bookings = () => import('./practice/appointments/bookings')
const appointmentSite = () => import('./practice/appointments/website')
const patients = () => import('./practice/patients/patients')
const storeProducts = () => import('./store/productLists')
const supplierProducts = () => import('./suppliers/ownProducts')
const shops = () => import('./suppliers/shops')
const unionAnnouncements = () => import('./unions/announcements')
const unionMembers = () => import('./unions/members')
const unions = () => import('./unions/unions')
const directorLists = () => import('./director/lists')
const newGalleryPhoto = (source: 'camera' | 'library') => async () => ({
  default: await (await gallery()).newPhotoScreen(source),
})
const unavailable = screenFrom(() => import('./settings/menu'), 'unavailableSettingScreen')
const changePicture = (picture: 'userPicture' | 'accountIcon' | 'accountLogo', source: 'camera' | 'library') => () =>
  import('./settings/pictureReplacementScreen').then(m => ({ default: m.pictureReplacementScreen(picture, source) }))

// ---- Modules that several screens share ----

const parcelBox = screenFrom(() => import('./laboratory/navigation'), 'parcelBoxScreen')
const staffRights = () => import('./settings/rightsEditor')

// ---- All screens ----

export const screens = {
  index: () => import('./startup/start'),
  PageEvents_ConnectionInternet: () => import('./startup/noConnection'),
  PageEvents_ConnectionServer: () => import('./startup/serverError'),
  PageEvents_MiseAjour: () => import('./startup/appUpdate'),
  PageEvents_BlackListIMIE: screenFrom(notices, 'blockedPhoneScreen'),
  PageEvents_StopInstall: screenFrom(notices, 'maintenanceScreen'),
  PageEvents_DeviceNotSupported: screenFrom(notices, 'unsupportedPhoneScreen'),
  PageEvents_webViewChecker: screenFrom(notices, 'oldWebViewScreen'),
  PageEvents_permissions: screenFrom(notices, 'missingPermissionsScreen'),
  PageEvents_backbutton: () => import('./startup/quickMenu'),
  PageEvents_notifications: () => import('./startup/notifications'),
  Install__ApiInfoBaze: () => import('./startup/languageAndCountry'),
  Install_AcceptedReglement: () => import('./startup/countrySettings'),
  Install_Telephonne: screenFrom(contactVerification, 'phoneEntryScreen'),
  Install_Telephonne_CodeVerification: screenFrom(contactVerification, 'phoneCodeScreen'),
  Install_Mail: screenFrom(contactVerification, 'mailEntryScreen'),
  Install_Mail_CodeVerification: screenFrom(contactVerification, 'mailCodeScreen'),
  Install_QR: () => import('./startup/phoneQrCode'),
  Install_GPS: () => import('./startup/phonePosition'),
  Compte_User: () => import('./accounts/userList'),
  Compte_UserLogin: () => import('./accounts/accountList'),
  Compte_UserLogin_QR: () => import('./accounts/joinAsStaff'),
  Compte_AutoLoginGPS: () => import('./accounts/sendPosition'),
  Home: () => import('./shell/loadConfiguration'),
  HomeAplication: () => import('./shell/shell'),
  HomeAplication_config: () => import('./shell/header'),
  HomeAplication_plus: () => import('./shell/hub'),
  HomeAplication_p0: () => import('./shell/fallbackHome'),
  HomeAplication_p10: () => import('./shell/loyalty'),
  HomeAplication_pagepub: () => import('./shell/advertisedPage'),
  HomeAplication_laboratoire_dentaire_p1: () => import('./laboratory/catalogueEditor'),
  'HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit': () => import('./laboratory/productAddition'),
  'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit': () => import('./laboratory/productEditor'),
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-List': screenFrom(dentistPrivileges, 'list'),
  'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-Add': screenFrom(dentistPrivileges, 'add'),
  'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List': screenFrom(specialOffers, 'list'),
  'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-Add': screenFrom(specialOffers, 'add'),
  'HomeAplication_laboratoire_dentaire_p1-GalleryEdit': screenFrom(gallery, 'editorScreen'),
  'HomeAplication_laboratoire_dentaire_p1-GalleryAdd': newGalleryPhoto('camera'),
  'HomeAplication_laboratoire_dentaire_p1-GalleryAddd': newGalleryPhoto('library'),
  'HomeAplication_laboratoire_dentaire_p1-WorktimeEdit': screenFrom(workingHours, 'editorScreen'),
  HomeAplication_laboratoire_dentaire_p1_AbonnementColisBOITE: parcelBox,
  HomeAplication_laboratoire_dentaire_p1_AbonnementColisLISTDENTIST: parcelBox,
  HomeAplication_laboratoire_dentaire_p1_AbonnementColisGistion: parcelBox,
  HomeAplication_p1_AbonnementColisBOITE: parcelBox,
  HomeAplication_p1_AbonnementColisLISTLABORATOIRE: parcelBox,
  // Laboratories, as a practice sees them
  HomeAplication_p1: () => import('./laboratory/laboratories'),
  HomeAplication_p1_gallery: screenFrom(gallery, 'viewerScreen'),
  HomeAplication_p1_worktime: screenFrom(workingHours, 'viewerScreen'),
  // Appointments and patients
  HomeAplication_p5: () => import('./practice/appointments/home'),
  'HomeAplication_p5-appointmentlist': screenFrom(bookings, 'todaysAppointments'),
  'HomeAplication_p5-appointmentswaiting': screenFrom(bookings, 'waitingAppointments'),
  'HomeAplication_p5-comments': screenFrom(appointmentSite, 'patientComments'),
  'HomeAplication_p5-connecteddevices': screenFrom(appointmentSite, 'signedInBrowsers'),
  'HomeAplication_p5-settings': () => import('./practice/appointments/settings'),
  'HomeAplication_p5-information': () => import('./practice/appointments/profile'),
  'HomeAplication_p5-websitelink': screenFrom(appointmentSite, 'publicPage'),
  'HomeAplication_p5-qrlogin': () => import('./practice/appointments/browserLogin'),
  HomeAplication_p11: screenFrom(patients, 'patientsHome'),
  'HomeAplication_p11-fichepatient_list': screenFrom(patients, 'patientList'),
  'HomeAplication_p11-fichepatient_plus': () => import('./practice/patients/invitations'),
  'HomeAplication_p11-fichepatient_recherche': screenFrom(patients, 'patientSearch'),
  HomeAplication_patientdentiste_p1: () => import('./practice/patients/patientArea'),
  // Settings
  Gistion: () => import('./settings/menu'),
  Gistion_page_G1_PersonalInfo: () => import('./settings/personalInfo'),
  'Gistion_page_G1_PersonalInfo-avatar': changePicture('userPicture', 'camera'),
  Gistion_page_G1_ContactInfo: () => import('./settings/verifiedContacts'),
  Gistion_page_G1_AccountProtection: () => import('./settings/pinChange'),
  Gistion_page_G1_HideAccount: () => import('./settings/hideAccount'),
  Gistion_page_G3: () => import('./settings/appSettings'),
  Gistion_page_Guide: () => import('./settings/guide'),
  Gistion_page_P2: () => import('./settings/privacyPolicy'),
  Gistion_page_P4: () => import('./settings/followUs'),
  Gistion_page_G1_AccountVerification: unavailable,
  Gistion_page_G2_Payment: unavailable,
  Gistion_page_G4: unavailable,
  Gistion_page_G5: unavailable,
  Gistion_page_P3: unavailable,
  Gistion_page_P5: unavailable,
  Gistion_page_P7: unavailable,
  // Account settings and staff
  Gistion_page_G2_Info: () => import('./settings/accountInfo'),
  'Gistion_page_G2_Info-GPS': () => import('./settings/accountPosition'),
  Gistion_page_G2_LogoAvatar: () => import('./settings/accountPictures'),
  'Gistion_page_G2_LogoAvatar-iconavatar-camera': changePicture('accountIcon', 'camera'),
  'Gistion_page_G2_LogoAvatar-iconavatar-galery': changePicture('accountIcon', 'library'),
  'Gistion_page_G2_LogoAvatar-logoheder-camera': changePicture('accountLogo', 'camera'),
  'Gistion_page_G2_LogoAvatar-logoheder-galery': changePicture('accountLogo', 'library'),
  Gistion_page_G2_Supervisors: () => import('./settings/staff'),
  Gistion_page_G2_Relocate: () => import('./settings/transferAccount'),
  'HomeAplication_laboratoire_dentaire_p-Supervisors': staffRights,
  'HomeAplication_p-Supervisors': staffRights,
  // Store
  HomeAplication_p2: screenFrom(storeProducts, 'homeScreen'),
  HomeAplication_p2_class: screenFrom(storeProducts, 'classScreen'),
  HomeAplication_p2_produit: () => import('./store/product'),
  HomeAplication_p2_Favorite: () => import('./store/favourites'),
  HomeAplication_p2_Panier: () => import('./store/cartScreen'),
  HomeAplication_p2_HistoryListCommand: () => import('./store/orders'),
  HomeAplication_p2_HistoryListCommand_QR: () => import('./store/deliveryScan'),
  // Suppliers
  HomeAplication_fournisseur_p1: () => import('./suppliers/home'),
  ...itemScreens(
    'HomeAplication_fournisseur_p1-',
    () => import('./suppliers/products').then(m => m.productPublication),
    ownItemScreens,
  ),
  'HomeAplication_fournisseur_p1-myarticle_yne': screenFrom(supplierProducts, 'publishedProductsScreen'),
  'HomeAplication_fournisseur_p1-myarticle_offre': screenFrom(supplierProducts, 'offersScreen'),
  HomeAplication_p8: screenFrom(shops, 'directoryScreen'),
  'HomeAplication_p8-fournisseur_Boutique': screenFrom(shops, 'shopScreen'),
  // Ads
  HomeAplication_Anonnce__DERIRIRIVERIV_JOBESTAGE_p1: () => import('./ads/home'),
  HomeAplication_Anonnce_bonne_occasion_p1: itemScreen(publicAdList, secondHandAds('advertiserPublication')),
  ...itemScreens(
    'HomeAplication_Anonnce_bonne_occasion_p1-',
    secondHandAds('advertiserPublication'),
    advertiserAdScreens,
  ),
  HomeAplication_p4: itemScreen(publicAdList, secondHandAds('professionalPublication')),
  ...itemScreens(
    'HomeAplication_p4-DerirIriverivArticle_',
    secondHandAds('professionalPublication'),
    professionalAdScreens,
  ),
  HomeAplication_Anonnce_jobe_stage_p1: itemScreen(publicAdList, jobAds('advertiserPublication')),
  ...itemScreens('HomeAplication_Anonnce_jobe_stage_p1-', jobAds('advertiserPublication'), advertiserAdScreens),
  HomeAplication_p7: itemScreen(publicAdList, jobAds('professionalPublication')),
  ...itemScreens('HomeAplication_p7-JobeStageArticle_', jobAds('professionalPublication'), professionalAdScreens),
  // Unions
  HomeAplication_SyndicatsDL_p1: () => import('./unions/home'),
  'HomeAplication_SyndicatsDL_p2-Anonnce': screenFrom(unionAnnouncements, 'announcementList'),
  ...itemScreens(
    'HomeAplication_SyndicatsDL_p2-Anonnce_',
    () => unionAnnouncements().then(m => m.announcementPublication),
    { myarticle_afiche: ownItemScreens.myarticle_afiche, addFotoUPP: ownItemScreens.addFotoUPP },
  ),
  'HomeAplication_SyndicatsDL_p3-Abonne': screenFrom(unionMembers, 'memberSearch'),
  'HomeAplication_SyndicatsDL_p3-List': screenFrom(unionMembers, 'memberList'),
  'HomeAplication_SyndicatsDL_p3-Waiting': screenFrom(unionMembers, 'membershipRequests'),
  HomeAplication_p6: screenFrom(unions, 'unionNews'),
  'HomeAplication_p6-Syndicats_list': screenFrom(unions, 'unionList'),
  // Helping trades
  HomeAplication_p3: () => import('./trades/trades'),
  'HomeAplication_p3-BricolageService': () => import('./trades/tradespeople'),
  // Director
  HomeAplication_directeur_general_p1: () => import('./director/statistics'),
  HomeAplication_directeur_general_p2: screenFrom(directorLists, 'usersScreen'),
  'HomeAplication_directeur_general_p2-compte': screenFrom(directorLists, 'accountsScreen'),
  HomeAplication_directeur_general_p3: screenFrom(directorLists, 'adsScreen'),
  HomeAplication_directeur_general_p4: screenFrom(directorLists, 'onlineScreen'),
  'HomeAplication_directeur_general_p4-24h': screenFrom(directorLists, 'onlineTodayScreen'),
} satisfies Record<ScreenName, ScreenLoader>
