/*
 * Maps the screens of a dental practice and its patients to visits. Three sets of options build on
 * each other: the plain practice, and two that add the parameters for appointments or patients.
 * The last screen signs in as a patientdentiste instead.
 */
import { shellVisit, type Visits, windowVisit } from './visit'

const practice = { kind: 'dentiste' }
/**
 * The mark <@@> separates the parameters, here RENDEZVOUS and 71. The settings and information
 * screens get the same ones as the appointment list.
 */
const appointments = { ...practice, session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } }
const patients = { ...practice, session: { PAGE_TempValue: 'PATIENT<@@>PAGE_home' } }

export default {
  HomeAplication_p5: shellVisit(practice),
  'HomeAplication_p5-appointmentlist': shellVisit(appointments),
  'HomeAplication_p5-appointmentswaiting': shellVisit(appointments),
  'HomeAplication_p5-comments': shellVisit(appointments),
  'HomeAplication_p5-connecteddevices': shellVisit(appointments),
  'HomeAplication_p5-settings': shellVisit(appointments),
  'HomeAplication_p5-information': shellVisit(appointments),
  'HomeAplication_p5-websitelink': shellVisit(appointments),
  'HomeAplication_p5-qrlogin': windowVisit(appointments),
  HomeAplication_p11: shellVisit(practice),
  'HomeAplication_p11-fichepatient_list': shellVisit(patients),
  'HomeAplication_p11-fichepatient_plus': shellVisit(patients),
  'HomeAplication_p11-fichepatient_recherche': shellVisit(patients),
  HomeAplication_patientdentiste_p1: shellVisit({ kind: 'patientdentiste' }),
} satisfies Visits
