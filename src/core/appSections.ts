// What practices and laboratories find in the app, by the right that opens each section.
import { Lang_txt } from './langjs'
import * as txt from './langjs/txt'
import type { PersistentKey } from './storage/keys'
import type { ImageUrl } from './ui'
import type { RightName } from './wire/rights'

export interface AppSection {
  label: () => string
  picture: ImageUrl
  /** It is "y" when the account has the section; laboratories stand there for everybody. */
  on?: PersistentKey
}

export const appSections = {
  spoplabo_ny: { label: () => Lang_txt[txt.laboratories], picture: 'img/plus/lab.png' },
  spopvazuzozoduv_ny: { label: () => Lang_txt[txt.store], picture: 'img/plus/stors.png', on: 'hasStore' },
  spopboutiquefournisour_ny: {
    label: () => Lang_txt[txt.suppliers],
    picture: 'img/plus/vendeur.png',
    on: 'hasSuppliers',
  },
  spopmetiers_ny: {
    label: () => Lang_txt[txt.helpingProfessions],
    picture: 'img/plus/bricolage.png',
    on: 'hasTrades',
  },
  spopoffersoccasions_ny: {
    label: () => Lang_txt[txt.buyAndSell],
    picture: 'img/plus/deriririveriv.png',
    on: 'hasSecondHand',
  },
  spopannoncesemploi_ny: { label: () => Lang_txt[txt.jobAds], picture: 'img/plus/jobestage.png', on: 'hasJobs' },
  spopforum_ny: { label: () => Lang_txt[txt.forums], picture: 'img/plus/forum.png', on: 'hasUnions' },
  spoprendezvous_ny: {
    label: () => Lang_txt[txt.appointments],
    picture: 'img/plus/rendezvous.png',
    on: 'hasAppointments',
  },
  spoppatient_ny: { label: () => Lang_txt[txt.patientFiles], picture: 'img/plus/patient.png', on: 'hasPatients' },
} satisfies Partial<Record<RightName, AppSection>>
