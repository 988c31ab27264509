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
  spopvazuzozoduv_ny: { label: () => Lang_txt[txt.store], picture: 'img/plus/stors.png', on: 'STORS_MENU' },
  spopboutiquefournisour_ny: {
    label: () => Lang_txt[txt.suppliers],
    picture: 'img/plus/vendeur.png',
    on: 'VENDEUR_MENU',
  },
  spopmetiers_ny: {
    label: () => Lang_txt[txt.helpingProfessions],
    picture: 'img/plus/bricolage.png',
    on: 'BRICOLAGE_MENU',
  },
  spopoffersoccasions_ny: {
    label: () => Lang_txt[txt.buyAndSell],
    picture: 'img/plus/deriririveriv.png',
    on: 'DERIRIRIVERIV_MENU',
  },
  spopannoncesemploi_ny: { label: () => Lang_txt[txt.jobAds], picture: 'img/plus/jobestage.png', on: 'JOBESTAGE_MENU' },
  spopforum_ny: { label: () => Lang_txt[txt.forums], picture: 'img/plus/forum.png', on: 'FORUM_MENU' },
  spoprendezvous_ny: {
    label: () => Lang_txt[txt.appointments],
    picture: 'img/plus/rendezvous.png',
    on: 'RENDEZVOUS_MENU',
  },
  spoppatient_ny: { label: () => Lang_txt[txt.patientFiles], picture: 'img/plus/patient.png', on: 'PATIENT_MENU' },
} satisfies Partial<Record<RightName, AppSection>>
