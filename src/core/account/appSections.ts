// The sections of the app for practices and laboratories, by the access right that users need to open them.
import { Lang_txt } from '../langjs'
import * as txt from '../langjs/txt'
import type { SectionKey } from '../storage/keys'
import type { ImageUrl } from '../ui'
import {
  appointmentRights,
  jobRights,
  laboratoryRights,
  patientRights,
  secondHandRights,
  storeRights,
  supplierRights,
  tradeRights,
  unionRights,
} from '../wire/rights'
import type { RightName } from '../wire/rightsLayouts'

export interface AppSection {
  label: () => string
  picture: ImageUrl
  /** Without a key, all accounts have this section. */
  enabledBy?: SectionKey
}

export const appSections = {
  [laboratoryRights.enter]: { label: () => Lang_txt[txt.laboratories], picture: 'img/plus/lab.png' },
  [storeRights.enter]: { label: () => Lang_txt[txt.store], picture: 'img/plus/stors.png', enabledBy: 'hasStore' },
  [supplierRights.enter]: {
    label: () => Lang_txt[txt.suppliers],
    picture: 'img/plus/vendeur.png',
    enabledBy: 'hasSuppliers',
  },
  [tradeRights.enter]: {
    label: () => Lang_txt[txt.helpingProfessions],
    picture: 'img/plus/bricolage.png',
    enabledBy: 'hasTrades',
  },
  [secondHandRights.enter]: {
    label: () => Lang_txt[txt.buyAndSell],
    picture: 'img/plus/deriririveriv.png',
    enabledBy: 'hasSecondHand',
  },
  [jobRights.enter]: { label: () => Lang_txt[txt.jobAds], picture: 'img/plus/jobestage.png', enabledBy: 'hasJobs' },
  [unionRights.enter]: { label: () => Lang_txt[txt.forums], picture: 'img/plus/forum.png', enabledBy: 'hasUnions' },
  [appointmentRights.enter]: {
    label: () => Lang_txt[txt.appointments],
    picture: 'img/plus/rendezvous.png',
    enabledBy: 'hasAppointments',
  },
  [patientRights.enter]: {
    label: () => Lang_txt[txt.patientFiles],
    picture: 'img/plus/patient.png',
    enabledBy: 'hasPatients',
  },
} satisfies Partial<Record<RightName, AppSection>>
