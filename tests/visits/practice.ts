import { inside, type Visits, whole } from './visit'

const practice = { kind: 'dentiste' }
const appointments = { ...practice, session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } }

const patients = { ...practice, session: { PAGE_TempValue: 'PATIENT<@@>PAGE_home' } }
/** Whoever was invited long ago is found by their number. */
const joined = { ...practice, session: { PAGE_TempValue: 'PATIENT<@@>06700011' } }

export default {
  HomeAplication_p5: inside(practice),
  'HomeAplication_p5-appointmentlist': inside(appointments),
  'HomeAplication_p5-appointmentswaiting': inside(appointments),
  'HomeAplication_p5-comments': inside(appointments),
  'HomeAplication_p5-connecteddevices': inside(appointments),
  'HomeAplication_p5-settings': inside(appointments),
  'HomeAplication_p5-information': inside(appointments),
  'HomeAplication_p5-websitelink': inside(appointments),
  'HomeAplication_p5-qrlogin': whole(appointments),
  HomeAplication_p11: inside(practice),
  'HomeAplication_p11-fichepatient_list': inside(patients),
  'HomeAplication_p11-fichepatient_plus': inside(patients),
  'HomeAplication_p11-fichepatient_recherche': inside(joined),
  HomeAplication_patientdentiste_p1: inside({ kind: 'patientdentiste' }),
} satisfies Visits
