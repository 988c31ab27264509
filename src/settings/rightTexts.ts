// The labels and explanations of the rights of staff members. Rights without a label aren't displayed.
import { type AppSection, appSections } from '../core/account/appSections'
import { currentAccount } from '../core/account/currentAccount'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { isPractice } from '../core/wire/professions'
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
} from '../core/wire/rights'
import type { RightName } from '../core/wire/rightsLayouts'

interface LabelAndInfo {
  label: string
  /** Explains what the right allows. */
  info?: string
}

/** The rights to open the sections in `appSections`, such as the store, are labelled with the section's name instead. */
const textsByRight = (): Partial<Record<RightName, LabelAndInfo>> => ({
  [laboratoryRights.seeCatalogue]: { label: Lang_txt[txt.laboratoryList] },
  [laboratoryRights.editProducts]: { label: Lang_txt[txt.manageProducts], info: Lang_txt[txt.manageProductsInfo] },
  [laboratoryRights.manageCatalogue]: {
    label: Lang_txt[txt.manageCategories],
    info: Lang_txt[txt.manageCategoriesInfo],
  },
  [laboratoryRights.seeDetails]: { label: Lang_txt[txt.laboratoryDetails], info: Lang_txt[txt.laboratoryDetailsInfo] },
  [laboratoryRights.seeAllCities]: { label: Lang_txt[txt.viewCities], info: Lang_txt[txt.viewCitiesInfo] },
  [laboratoryRights.seePrices]: { label: Lang_txt[txt.viewPrices], info: Lang_txt[txt.viewPricesInfo] },
  [laboratoryRights.editGallery]: { label: Lang_txt[txt.gallery] },
  [laboratoryRights.editWorkingHours]: { label: Lang_txt[txt.workingHours] },
  [subscriptionRights.enter]: { label: Lang_txt[txt.subscription] },
  [subscriptionRights.seeSettings]: { label: Lang_txt[txt.subscriptionInformation] },
  [subscriptionRights.editSettings]: {
    label: Lang_txt[txt.subscriptionSettings],
    info: Lang_txt[txt.subscriptionSettingsInfo],
  },
  [subscriptionRights.seeSubscribers]: { label: Lang_txt[txt.dentistInformation] },
  [subscriptionRights.activateSubscribers]: {
    label: Lang_txt[txt.subscriptionStatus],
    info: Lang_txt[txt.subscriptionStatusInfo],
  },
  [subscriptionRights.allowExpressParcels]: {
    label: Lang_txt[txt.expressParcels],
    info: Lang_txt[txt.expressParcelsInfo],
  },
  [parcelRights.enter]: { label: Lang_txt[txt.outerBoxSettings] },
  [parcelRights.seeOutgoing]: { label: Lang_txt[txt.outgoingParcels], info: Lang_txt[txt.outgoingParcelsInfo] },
  [parcelRights.cancel]: { label: Lang_txt[txt.cancelParcels], info: Lang_txt[txt.cancelParcelsInfo] },
  [parcelRights.create]: { label: Lang_txt[txt.createParcels], info: Lang_txt[txt.createParcelsInfo] },
  [parcelRights.seeArrived]: { label: Lang_txt[txt.arrivedParcels], info: Lang_txt[txt.arrivedParcelsInfo] },
  [parcelRights.seeExpected]: { label: Lang_txt[txt.expectedParcels], info: Lang_txt[txt.expectedParcelsInfo] },
  [storeRights.buy]: { label: Lang_txt[txt.cartAndPurchase], info: Lang_txt[txt.cartAndPurchaseInfo] },
  [storeRights.seeCurrentOrders]: { label: Lang_txt[txt.currentOrders], info: Lang_txt[txt.currentOrdersInfo] },
  [storeRights.seeAllOrders]: { label: Lang_txt[txt.allOrders], info: Lang_txt[txt.allOrdersInfo] },
})

/** Explanations of the rights that the text tables don't explain. */
const additionalInfos: Record<'fr' | 'ar' | 'en', Partial<Record<RightName, string>>> = {
  fr: {
    [laboratoryRights.enter]: 'Donne accès à cette rubrique. Le détail se règle dans son onglet.',
    [storeRights.enter]: 'Donne accès à cette rubrique. Le détail se règle dans son onglet.',
    [supplierRights.enter]: 'Les boutiques des fournisseurs et leurs produits',
    [tradeRights.enter]: 'Les artisans et leurs numéros',
    [secondHandRights.enter]: 'Les annonces de matériel d’occasion',
    [jobRights.enter]: 'Les offres d’emploi et de stage',
    [unionRights.enter]: 'Les syndicats et leurs annonces',
    [appointmentRights.enter]: 'L’agenda du cabinet et les demandes des patients',
    [patientRights.enter]: 'Les dossiers des patients et leurs invitations',
    [laboratoryRights.seeCatalogue]: 'Les catalogues et leurs produits',
    [laboratoryRights.editGallery]: 'Permet de voir et de modifier les photos du laboratoire',
    [laboratoryRights.editWorkingHours]: 'Permet de voir et de modifier les horaires',
    [subscriptionRights.enter]: 'Tout ce qui concerne l’abonnement aux colis',
    [subscriptionRights.seeSettings]: 'Les options de l’abonnement',
    [subscriptionRights.seeSubscribers]: 'La liste des abonnés',
    [parcelRights.enter]: 'Les colis envoyés et reçus',
  },
  ar: {
    [laboratoryRights.enter]: 'يتيح الدخول إلى هذا القسم. تُضبط تفاصيله في تبويبه الخاص.',
    [storeRights.enter]: 'يتيح الدخول إلى هذا القسم. تُضبط تفاصيله في تبويبه الخاص.',
    [supplierRights.enter]: 'متاجر الموردين ومنتجاتهم',
    [tradeRights.enter]: 'الحرفيون وأرقام هواتفهم',
    [secondHandRights.enter]: 'إعلانات المعدات المستعملة',
    [jobRights.enter]: 'عروض العمل والتدريب',
    [unionRights.enter]: 'النقابات وإعلاناتها',
    [appointmentRights.enter]: 'مواعيد العيادة وطلبات المرضى',
    [patientRights.enter]: 'ملفات المرضى ودعواتهم',
    [laboratoryRights.seeCatalogue]: 'قوائم المنتجات',
    [laboratoryRights.editGallery]: 'إمكانية عرض صور المختبر وتعديلها',
    [laboratoryRights.editWorkingHours]: 'إمكانية عرض أوقات العمل وتعديلها',
    [subscriptionRights.enter]: 'ما يتعلق باشتراك الطرود',
    [subscriptionRights.seeSettings]: 'خيارات الاشتراك',
    [subscriptionRights.seeSubscribers]: 'قائمة المشتركين',
    [parcelRights.enter]: 'الطرود المرسلة والواردة',
  },
  en: {
    [laboratoryRights.enter]: 'Gives access to this section. Its details are set on its own tab.',
    [storeRights.enter]: 'Gives access to this section. Its details are set on its own tab.',
    [supplierRights.enter]: 'Suppliers’ shops and their products',
    [tradeRights.enter]: 'Tradespeople and their numbers',
    [secondHandRights.enter]: 'Ads for used equipment',
    [jobRights.enter]: 'Jobs and internships',
    [unionRights.enter]: 'Unions and their announcements',
    [appointmentRights.enter]: 'The practice’s schedule and patients’ requests',
    [patientRights.enter]: 'Patients’ files and invitations',
    [laboratoryRights.seeCatalogue]: 'Catalogs and their products',
    [laboratoryRights.editGallery]: 'See and change the laboratory’s photos',
    [laboratoryRights.editWorkingHours]: 'See and change the working hours',
    [subscriptionRights.enter]: 'Everything about the parcel subscription',
    [subscriptionRights.seeSettings]: 'The options of the subscription',
    [subscriptionRights.seeSubscribers]: 'The list of subscribers',
    [parcelRights.enter]: 'Parcels that were sent and received',
  },
}

const subscribedLaboratoriesInfo = {
  fr: 'Les laboratoires auxquels le cabinet est abonné',
  ar: 'المختبرات التي تشترك فيها العيادة',
  en: 'The laboratories that the practice subscribes to',
}

/** The sections of the app, by the right that opens them. */
export const sectionsByRight: Partial<Record<RightName, AppSection>> = appSections

/** Returns undefined if the editor doesn't display this right. */
export const accessRightLabelAndInfo = (right: RightName): LabelAndInfo | undefined => {
  // In a practice, the right to see subscribers is about the laboratories to which the practice has subscribed.
  if (right === subscriptionRights.seeSubscribers && isPractice(currentAccount().kind)) {
    return { label: Lang_txt[txt.subscribedLaboratories], info: localized(subscribedLaboratoriesInfo) }
  }
  const texts = textsByRight()[right]
  const label = texts?.label ?? sectionsByRight[right]?.label()
  if (label === undefined) return undefined
  return { label, info: texts?.info ?? localized(additionalInfos)[right] }
}
