/*
 * Maps the settings screens to visits, nearly all of them for a dentiste. Some screens need more
 * than a user: stored values go in as `more`, parameters as `session`, and changes to the
 * platform's data as a function in the second argument. The two screens opened with windowVisit
 * name no kind, and so run as its default user.
 */
import type { Platform } from '../../server/platform'
import { shellVisit, type Visits, windowVisit } from './visit'

const practice = { kind: 'dentiste' }
/** The user's country verifies phone numbers and e-mail addresses. */
const verifiedContacts = { LS_InfoCodeActivation: 'y<@@>y<@@>y<@@>y<@@>n<@@>5<@@>n' }

const addContacts = ({ world }: Platform) => {
  // Changes the first user in place and leaves their other fields alone. The world must have at
  // least one user, because Object.assign throws on undefined.
  Object.assign(world.users[0]!, { phone: '0612345678', mail: 'salma.benali@exemple.com' })
}

export default {
  Gistion: shellVisit(practice),
  Gistion_page_G1_PersonalInfo: shellVisit({
    ...practice,
    more: { LSL_GISTION__CompteUserinfoprincipe: '2<_>2<_>1<_>1' },
  }),
  'Gistion_page_G1_PersonalInfo-avatar': windowVisit({ session: { PAGE_TempValue: 'PAGE_avatar<@@>1' } }),
  Gistion_page_G1_ContactInfo: shellVisit({ ...practice, more: verifiedContacts }, addContacts),
  Gistion_page_G1_AccountProtection: shellVisit(practice),
  Gistion_page_G1_HideAccount: shellVisit({ ...practice, more: { LS_HideAccount: 'y' } }),
  Gistion_page_G3: shellVisit(practice),
  Gistion_page_G4: shellVisit(practice),
  Gistion_page_Guide: shellVisit(practice),
  Gistion_page_P2: shellVisit(practice),
  Gistion_page_P4: shellVisit(practice),
  Gistion_page_G2_Info: shellVisit(practice),
  'Gistion_page_G2_Info-GPS': windowVisit({ session: { PAGE_TempValue: 'PAGE_GPS<@@>1' } }),
  Gistion_page_G2_LogoAvatar: shellVisit(practice),
  Gistion_page_G2_Supervisors: shellVisit(practice),
  Gistion_page_G2_Relocate: shellVisit(practice),
  'HomeAplication_laboratoire_dentaire_p-Supervisors': shellVisit({
    session: { PAGE_TempValue: 'SUPERVISORSPERMISSIONS<@>Omar Sefrioui<@>303' },
  }),
  'HomeAplication_p-Supervisors': shellVisit({
    ...practice,
    session: { PAGE_TempValue: 'SUPERVISORSPERMISSIONS<@>Hind Chraibi<@>301' },
  }),
} satisfies Visits
