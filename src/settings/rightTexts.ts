// The labels and explanations of the rights of staff members. Rights without a label aren't displayed.
import { type AppSection, appSections } from '../core/account/appSections'
import { currentAccount } from '../core/account/currentAccount'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { isPractice } from '../core/wire/professions'
import { laboratoryRights, parcelRights, storeRights, subscriptionRights } from '../core/wire/rights'
import type { RightName } from '../core/wire/rightsLayouts'

/** The label of each right, and what it allows. The rights to open sections are labelled with the section's name instead. */
const textsByRight: Partial<Record<RightName, [label: keyof typeof Lang_txt, info?: keyof typeof Lang_txt]>> = {
  [laboratoryRights.seeCatalogue]: [txt.laboratoryList],
  [laboratoryRights.editProducts]: [txt.manageProducts, txt.manageProductsInfo],
  [laboratoryRights.manageCatalogue]: [txt.manageCategories, txt.manageCategoriesInfo],
  [laboratoryRights.seeDetails]: [txt.laboratoryDetails, txt.laboratoryDetailsInfo],
  [laboratoryRights.seeAllCities]: [txt.viewCities, txt.viewCitiesInfo],
  [laboratoryRights.seePrices]: [txt.viewPrices, txt.viewPricesInfo],
  [laboratoryRights.editGallery]: [txt.gallery],
  [laboratoryRights.editWorkingHours]: [txt.workingHours],
  [subscriptionRights.enter]: [txt.subscription],
  [subscriptionRights.seeSettings]: [txt.subscriptionInformation],
  [subscriptionRights.editSettings]: [txt.subscriptionSettings, txt.subscriptionSettingsInfo],
  [subscriptionRights.seeSubscribers]: [txt.dentistInformation],
  [subscriptionRights.activateSubscribers]: [txt.subscriptionStatus, txt.subscriptionStatusInfo],
  [subscriptionRights.allowExpressParcels]: [txt.expressParcels, txt.expressParcelsInfo],
  [parcelRights.enter]: [txt.outerBoxSettings],
  [parcelRights.seeOutgoing]: [txt.outgoingParcels, txt.outgoingParcelsInfo],
  [parcelRights.cancel]: [txt.cancelParcels, txt.cancelParcelsInfo],
  [parcelRights.create]: [txt.createParcels, txt.createParcelsInfo],
  [parcelRights.seeArrived]: [txt.arrivedParcels, txt.arrivedParcelsInfo],
  [parcelRights.seeExpected]: [txt.expectedParcels, txt.expectedParcelsInfo],
  [storeRights.buy]: [txt.cartAndPurchase, txt.cartAndPurchaseInfo],
  [storeRights.seeCurrentOrders]: [txt.currentOrders, txt.currentOrdersInfo],
  [storeRights.seeAllOrders]: [txt.allOrders, txt.allOrdersInfo],
}

/** The sections of the app, by the right that opens them. */
export const sectionsByRight: Partial<Record<RightName, AppSection>> = appSections

/** Returns undefined if the editor doesn't display this right. */
export const accessRightLabelAndInfo = (right: RightName): { label: string; info?: string } | undefined => {
  // In a practice, the right to see subscribers is about the laboratories to which the practice has subscribed.
  if (right === subscriptionRights.seeSubscribers && isPractice(currentAccount().kind)) {
    return { label: Lang_txt[txt.subscribedLaboratories] }
  }
  const section = sectionsByRight[right]
  if (section) return { label: section.label() }
  const [label, info] = textsByRight[right] ?? []
  return label && { label: Lang_txt[label], info: info && Lang_txt[info] }
}
