import type { Platform } from '../../server/platform'
import { inside, type Visits, whole } from './visit'

const practice = { kind: 'dentiste' }
const verified = { LS_InfoCodeActivation: 'y<@@>y<@@>y<@@>y<@@>n<@@>5<@@>n' }

/** Somebody whom the platform knows well. */
const known = ({ world }: Platform) => {
  Object.assign(world.users[0]!, { phone: '0612345678', mail: 'salma.benali@exemple.com' })
}

const member = { session: { PAGE_TempValue: 'SUPERVISORSPERMISSIONS<@>Hind Chraibi<@>301' } }

export default {
  Gistion: inside(practice),
  Gistion_page_G1_PersonalInfo: inside({ ...practice, more: { LSL_GISTION__CompteUserinfoprincipe: '2<_>2<_>1<_>1' } }),
  'Gistion_page_G1_PersonalInfo-avatar': whole({ session: { PAGE_TempValue: 'PAGE_avatar<@@>1' } }),
  Gistion_page_G1_ContactInfo: inside({ ...practice, more: verified }, known),
  Gistion_page_G1_AccountProtection: inside(practice),
  Gistion_page_G1_HideAccount: inside({ ...practice, more: { LS_HideAccount: 'y' } }),
  Gistion_page_G3: inside(practice),
  Gistion_page_G4: inside(practice),
  Gistion_page_Guide: inside(practice),
  Gistion_page_P2: inside(practice),
  Gistion_page_P4: inside(practice),
  Gistion_page_G2_Info: inside(practice),
  'Gistion_page_G2_Info-GPS': whole({ session: { PAGE_TempValue: 'PAGE_GPS<@@>1' } }),
  Gistion_page_G2_LogoAvatar: inside(practice),
  Gistion_page_G2_Supervisors: inside(practice),
  Gistion_page_G2_Relocate: inside(practice),
  'HomeAplication_laboratoire_dentaire_p-Supervisors': inside({
    session: { PAGE_TempValue: 'SUPERVISORSPERMISSIONS<@>Omar Sefrioui<@>303' },
  }),
  'HomeAplication_p-Supervisors': inside({ ...practice, ...member }),
} satisfies Visits
