// What each right of a staff member is called, and what it opens for them. A right without a name is never shown.

import { type AppSection, appSections } from '../core/appSections'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import type { RightName } from '../core/wire/rights'

type Named = Partial<Record<RightName, { label: string; info?: string }>>

const parcelBox = 'spoplaboAbonn_MenuafichinfoColisBOITE'

const named = (): Named => ({
  spoplaboMenuproduits_ny: { label: Lang_txt[txt.laboratoryList] },
  spoplaboMenuproduits_editinfo: { label: Lang_txt[txt.manageProducts], info: Lang_txt[txt.manageProductsInfo] },
  spoplaboMenuproduits_disableaddproclas: {
    label: Lang_txt[txt.manageCategories],
    info: Lang_txt[txt.manageCategoriesInfo],
  },
  spoplaboMenuproduits_afichinfo: { label: Lang_txt[txt.laboratoryDetails], info: Lang_txt[txt.laboratoryDetailsInfo] },
  spoplaboMenuproduits_AfichListLaboByVille: { label: Lang_txt[txt.viewCities], info: Lang_txt[txt.viewCitiesInfo] },
  spoplaboMenuproduits_AfichPrixLabo: { label: Lang_txt[txt.viewPrices], info: Lang_txt[txt.viewPricesInfo] },
  spoplaboGalerie_ny: { label: Lang_txt[txt.gallery] },
  spoplaboHoraire_ny: { label: Lang_txt[txt.workingHours] },
  spoplaboAbonn_ny: { label: Lang_txt[txt.subscription] },
  spoplaboAbonn_Menuafichinfoabonn: { label: Lang_txt[txt.subscriptionInformation] },
  spoplaboAbonn_Menuafichinfoabonninfoabonneditconfig: {
    label: Lang_txt[txt.subscriptionSettings],
    info: Lang_txt[txt.subscriptionSettingsInfo],
  },
  spoplaboAbonn_Menuafichinfoclient: { label: Lang_txt[txt.dentistInformation] },
  spoplaboAbonn_Menuafichinfoclientinfoclientstateclient: {
    label: Lang_txt[txt.subscriptionStatus],
    info: Lang_txt[txt.subscriptionStatusInfo],
  },
  spoplaboAbonn_Menuafichinfoclientinfoclientstatecomandurgent: {
    label: Lang_txt[txt.expressParcels],
    info: Lang_txt[txt.expressParcelsInfo],
  },
  [parcelBox]: { label: Lang_txt[txt.outerBoxSettings] },
  [`${parcelBox}infoColisBOITESendAfiche`]: {
    label: Lang_txt[txt.outgoingParcels],
    info: Lang_txt[txt.outgoingParcelsInfo],
  },
  [`${parcelBox}infoColisBOITESendanulle`]: {
    label: Lang_txt[txt.cancelParcels],
    info: Lang_txt[txt.cancelParcelsInfo],
  },
  [`${parcelBox}infoColisBOITESendadd`]: { label: Lang_txt[txt.createParcels], info: Lang_txt[txt.createParcelsInfo] },
  [`${parcelBox}infoColisBOITERecuAfiche`]: {
    label: Lang_txt[txt.arrivedParcels],
    info: Lang_txt[txt.arrivedParcelsInfo],
  },
  [`${parcelBox}infoColisBOITELivraisonAfiche`]: {
    label: Lang_txt[txt.expectedParcels],
    info: Lang_txt[txt.expectedParcelsInfo],
  },
  spopvazuzozoduv_panier: { label: Lang_txt[txt.cartAndPurchase], info: Lang_txt[txt.cartAndPurchaseInfo] },
  spopvazuzozoduv_history_commandEncour: { label: Lang_txt[txt.currentOrders], info: Lang_txt[txt.currentOrdersInfo] },
  spopvazuzozoduv_history_commandLast: { label: Lang_txt[txt.allOrders], info: Lang_txt[txt.allOrdersInfo] },
})

type Explained = Partial<Record<RightName, string>>

/** What the tables don't explain. */
const explained: Record<'fr' | 'ar' | 'en', Explained> = {
  fr: {
    spoplabo_ny: 'Donne accès à cette rubrique. Le détail se règle dans son onglet.',
    spopvazuzozoduv_ny: 'Donne accès à cette rubrique. Le détail se règle dans son onglet.',
    spopboutiquefournisour_ny: 'Les boutiques des fournisseurs et leurs produits',
    spopmetiers_ny: 'Les artisans et leurs numéros',
    spopoffersoccasions_ny: 'Les annonces de matériel d’occasion',
    spopannoncesemploi_ny: 'Les offres d’emploi et de stage',
    spopforum_ny: 'Les syndicats et leurs annonces',
    spoprendezvous_ny: 'L’agenda du cabinet et les demandes des patients',
    spoppatient_ny: 'Les dossiers des patients et leurs invitations',
    spoplaboMenuproduits_ny: 'Les catalogues et leurs produits',
    spoplaboGalerie_ny: 'Permet de voir et de modifier les photos du laboratoire',
    spoplaboHoraire_ny: 'Permet de voir et de modifier les horaires',
    spoplaboAbonn_ny: 'Tout ce qui concerne l’abonnement aux colis',
    spoplaboAbonn_Menuafichinfoabonn: 'Les options de l’abonnement',
    spoplaboAbonn_Menuafichinfoclient: 'La liste des abonnés',
    spoplaboAbonn_MenuafichinfoColisBOITE: 'Les colis envoyés et reçus',
  },
  ar: {
    spoplabo_ny: 'يتيح الدخول إلى هذا القسم. تُضبط تفاصيله في تبويبه الخاص.',
    spopvazuzozoduv_ny: 'يتيح الدخول إلى هذا القسم. تُضبط تفاصيله في تبويبه الخاص.',
    spopboutiquefournisour_ny: 'متاجر الموردين ومنتجاتهم',
    spopmetiers_ny: 'الحرفيون وأرقام هواتفهم',
    spopoffersoccasions_ny: 'إعلانات المعدات المستعملة',
    spopannoncesemploi_ny: 'عروض العمل والتدريب',
    spopforum_ny: 'النقابات وإعلاناتها',
    spoprendezvous_ny: 'مواعيد العيادة وطلبات المرضى',
    spoppatient_ny: 'ملفات المرضى ودعواتهم',
    spoplaboMenuproduits_ny: 'قوائم المنتجات',
    spoplaboGalerie_ny: 'إمكانية عرض صور المختبر وتعديلها',
    spoplaboHoraire_ny: 'إمكانية عرض أوقات العمل وتعديلها',
    spoplaboAbonn_ny: 'ما يتعلق باشتراك الطرود',
    spoplaboAbonn_Menuafichinfoabonn: 'خيارات الاشتراك',
    spoplaboAbonn_Menuafichinfoclient: 'قائمة المشتركين',
    spoplaboAbonn_MenuafichinfoColisBOITE: 'الطرود المرسلة والواردة',
  },
  en: {
    spoplabo_ny: 'Gives access to this section. Its details are set on its own tab.',
    spopvazuzozoduv_ny: 'Gives access to this section. Its details are set on its own tab.',
    spopboutiquefournisour_ny: 'Suppliers’ shops and their products',
    spopmetiers_ny: 'Tradespeople and their numbers',
    spopoffersoccasions_ny: 'Ads for used equipment',
    spopannoncesemploi_ny: 'Jobs and internships',
    spopforum_ny: 'Unions and their announcements',
    spoprendezvous_ny: 'The practice’s schedule and patients’ requests',
    spoppatient_ny: 'Patients’ files and invitations',
    spoplaboMenuproduits_ny: 'Catalogs and their products',
    spoplaboGalerie_ny: 'See and change the laboratory’s photos',
    spoplaboHoraire_ny: 'See and change the working hours',
    spoplaboAbonn_ny: 'Everything about the parcel subscription',
    spoplaboAbonn_Menuafichinfoabonn: 'The options of the subscription',
    spoplaboAbonn_Menuafichinfoclient: 'The list of subscribers',
    spoplaboAbonn_MenuafichinfoColisBOITE: 'Parcels that were sent and received',
  },
}

const subscribers = 'spoplaboAbonn_Menuafichinfoclient'
const subscribedTo = {
  fr: 'Les laboratoires auxquels le cabinet est abonné',
  ar: 'المختبرات التي تشترك فيها العيادة',
  en: 'The laboratories that the practice subscribes to',
}

/** Those that open a whole section. */
export const sectionsByRight: Partial<Record<RightName, AppSection>> = appSections

export const wordsOf = (right: RightName, practice: boolean) => {
  // A practice subscribes to laboratories, and laboratories have dentists who subscribe.
  if (practice && right === subscribers)
    return { label: Lang_txt[txt.subscribedLaboratories], info: localized(subscribedTo) }
  const of = named()[right] ?? (sectionsByRight[right] && { label: sectionsByRight[right].label() })
  return of && { info: localized(explained)[right], ...of }
}
