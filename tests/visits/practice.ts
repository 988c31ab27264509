import { inShell, inWindow, type Visits } from './visit'

const practice = { kind: 'dentiste' }
const appointments = { ...practice, session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } }

const patients = { ...practice, session: { PAGE_TempValue: 'PATIENT<@@>PAGE_home' } }
/** Whoever was invited long ago is found by their number. */
const joined = { ...practice, session: { PAGE_TempValue: 'PATIENT<@@>06700011' } }

export default {
  HomeAplication_p5: inShell(practice),
  'HomeAplication_p5-appointmentlist': inShell(appointments),
  'HomeAplication_p5-appointmentswaiting': inShell(appointments),
  'HomeAplication_p5-comments': inShell(appointments),
  'HomeAplication_p5-connecteddevices': inShell(appointments),
  'HomeAplication_p5-settings': inShell(appointments),
  'HomeAplication_p5-information': inShell(appointments),
  'HomeAplication_p5-websitelink': inShell(appointments),
  'HomeAplication_p5-qrlogin': inWindow(appointments),
  HomeAplication_p11: inShell(practice),
  'HomeAplication_p11-fichepatient_list': inShell(patients),
  'HomeAplication_p11-fichepatient_plus': inShell(patients),
  'HomeAplication_p11-fichepatient_recherche': inShell(joined),
  HomeAplication_patientdentiste_p1: inShell({ kind: 'patientdentiste' }),
} satisfies Visits
