/*
 * Maps the screens for installation and for interruptions such as a lost connection to visits.
 * Most start with nothing stored. Both code screens share one set of values, so each also gets the
 * other's phone number or mail address. The offline screen passes loseNetwork as the second
 * argument.
 */
import { loseNetwork } from '../app'
import { startupVisit, type Visits } from './visit'

/** The button for requesting another code doesn't appear while a test runs. */
const sentCodes = {
  LS_ActivationTelephonne_NumeroPhonne: '0612345678',
  LS_ActivationMail_Mail: 'salma@exemple.com',
  Temp_ActivationTelephonne_TimeSendSms: '600',
  Temp_ActivationMail_Timesendemail: '600',
}
/**
 * Only the back button's screen uses this person, since the others here open without an account.
 */
const person = {
  LS_CompteUser_ID: '1',
  LS_CompteUser_ID_PROFILE_perinomname: 'Salma Benali',
  LS_CompteUser_TokenVariableGENERAL: 'g1',
}

export default {
  Install__ApiInfoBaze: startupVisit(),
  Install_Telephonne: startupVisit(),
  Install_Telephonne_CodeVerification: startupVisit(sentCodes),
  Install_Mail: startupVisit(),
  Install_Mail_CodeVerification: startupVisit(sentCodes),
  Install_QR: startupVisit(),
  Install_GPS: startupVisit(),
  PageEvents_ConnectionInternet: startupVisit({}, loseNetwork),
  PageEvents_ConnectionServer: startupVisit(),
  PageEvents_MiseAjour: startupVisit(),
  PageEvents_BlackListIMIE: startupVisit(),
  PageEvents_StopInstall: startupVisit(),
  PageEvents_DeviceNotSupported: startupVisit(),
  PageEvents_webViewChecker: startupVisit(),
  PageEvents_permissions: startupVisit(),
  PageEvents_notifications: startupVisit(),
  // This screen opens only after the installation.
  PageEvents_backbutton: startupVisit({ ...person, LS_PageGoINSTALL: '' }),
} satisfies Visits
