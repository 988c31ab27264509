// What practices and laboratories find in the app, by the right that opens each section.
import { Lang_txt } from './langjs'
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
  spoplabo_ny: { label: () => Lang_txt[2], picture: 'img/plus/lab.png' },
  spopvazuzozoduv_ny: { label: () => Lang_txt[3], picture: 'img/plus/stors.png', on: 'STORS_MENU' },
  spopboutiquefournisour_ny: { label: () => Lang_txt[73], picture: 'img/plus/vendeur.png', on: 'VENDEUR_MENU' },
  spopmetiers_ny: { label: () => Lang_txt[68], picture: 'img/plus/bricolage.png', on: 'BRICOLAGE_MENU' },
  spopoffersoccasions_ny: {
    label: () => Lang_txt[69],
    picture: 'img/plus/deriririveriv.png',
    on: 'DERIRIRIVERIV_MENU',
  },
  spopannoncesemploi_ny: { label: () => Lang_txt[72], picture: 'img/plus/jobestage.png', on: 'JOBESTAGE_MENU' },
  spopforum_ny: { label: () => Lang_txt[71], picture: 'img/plus/forum.png', on: 'FORUM_MENU' },
  spoprendezvous_ny: { label: () => Lang_txt[70], picture: 'img/plus/rendezvous.png', on: 'RENDEZVOUS_MENU' },
  spoppatient_ny: { label: () => Lang_txt[447], picture: 'img/plus/patient.png', on: 'PATIENT_MENU' },
} satisfies Partial<Record<RightName, AppSection>>
