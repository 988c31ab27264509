import type { Platform } from '../../server/platform'
import { inShell, inWindow, type Visits } from './visit'

const practice = { kind: 'dentiste' }
const verified = { LS_InfoCodeActivation: 'y<@@>y<@@>y<@@>y<@@>n<@@>5<@@>n' }

/** Somebody whom the platform knows well. */
const known = ({ world }: Platform) => {
  Object.assign(world.users[0]!, { phone: '0612345678', mail: 'salma.benali@exemple.com' })
}

const member = { session: { PAGE_TempValue: 'SUPERVISORSPERMISSIONS<@>Hind Chraibi<@>301' } }

export default {
  Gistion: inShell(practice),
  Gistion_page_G1_PersonalInfo: inShell({
    ...practice,
    more: { LSL_GISTION__CompteUserinfoprincipe: '2<_>2<_>1<_>1' },
  }),
  'Gistion_page_G1_PersonalInfo-avatar': inWindow({ session: { PAGE_TempValue: 'PAGE_avatar<@@>1' } }),
  Gistion_page_G1_ContactInfo: inShell({ ...practice, more: verified }, known),
  Gistion_page_G1_AccountProtection: inShell(practice),
  Gistion_page_G1_HideAccount: inShell({ ...practice, more: { LS_HideAccount: 'y' } }),
  Gistion_page_G3: inShell(practice),
  Gistion_page_G4: inShell(practice),
  Gistion_page_Guide: inShell(practice),
  Gistion_page_P2: inShell(practice),
  Gistion_page_P4: inShell(practice),
  Gistion_page_G2_Info: inShell(practice),
  'Gistion_page_G2_Info-GPS': inWindow({ session: { PAGE_TempValue: 'PAGE_GPS<@@>1' } }),
  Gistion_page_G2_LogoAvatar: inShell(practice),
  Gistion_page_G2_Supervisors: inShell(practice),
  Gistion_page_G2_Relocate: inShell(practice),
  'HomeAplication_laboratoire_dentaire_p-Supervisors': inShell({
    session: { PAGE_TempValue: 'SUPERVISORSPERMISSIONS<@>Omar Sefrioui<@>303' },
  }),
  'HomeAplication_p-Supervisors': inShell({ ...practice, ...member }),
} satisfies Visits
