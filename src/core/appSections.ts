// What practices and laboratories find in the app, by the right that opens each section.
import { Lang_txt } from './langjs'
import * as txt from './langjs/txt'
import type { PersistentKey } from './storage/keys'
import type { ImageUrl } from './ui'
import {
  appointmentRights,
  jobRights,
  laboratoryRights,
  patientRights,
  type RightName,
  secondHandRights,
  storeRights,
  supplierRights,
  tradeRights,
  unionRights,
} from './wire/rights'

export interface AppSection {
  label: () => string
  picture: ImageUrl
  /** It is "y" when the account has the section; laboratories stand there for everybody. */
  on?: PersistentKey
}

export const appSections = {
  [laboratoryRights.enter]: { label: () => Lang_txt[txt.laboratories], picture: 'img/plus/lab.png' },
  [storeRights.enter]: { label: () => Lang_txt[txt.store], picture: 'img/plus/stors.png', on: 'hasStore' },
  [supplierRights.enter]: {
    label: () => Lang_txt[txt.suppliers],
    picture: 'img/plus/vendeur.png',
    on: 'hasSuppliers',
  },
  [tradeRights.enter]: {
    label: () => Lang_txt[txt.helpingProfessions],
    picture: 'img/plus/bricolage.png',
    on: 'hasTrades',
  },
  [secondHandRights.enter]: {
    label: () => Lang_txt[txt.buyAndSell],
    picture: 'img/plus/deriririveriv.png',
    on: 'hasSecondHand',
  },
  [jobRights.enter]: { label: () => Lang_txt[txt.jobAds], picture: 'img/plus/jobestage.png', on: 'hasJobs' },
  [unionRights.enter]: { label: () => Lang_txt[txt.forums], picture: 'img/plus/forum.png', on: 'hasUnions' },
  [appointmentRights.enter]: {
    label: () => Lang_txt[txt.appointments],
    picture: 'img/plus/rendezvous.png',
    on: 'hasAppointments',
  },
  [patientRights.enter]: {
    label: () => Lang_txt[txt.patientFiles],
    picture: 'img/plus/patient.png',
    on: 'hasPatients',
  },
} satisfies Partial<Record<RightName, AppSection>>
