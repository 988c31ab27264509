import { loseNetwork } from '../app'
import { alone, type Visits } from './visit'

const contacts = { LS_ActivationTelephonne_NumeroPhonne: '0612345678', LS_ActivationMail_Mail: 'salma@exemple.com' }
const person = {
  LS_CompteUser_ID: '1',
  LS_CompteUser_ID_PROFILE_perinomname: 'Salma Benali',
  LS_CompteUser_TokenVariableGENERAL: 'g1',
}

export default {
  Install__ApiInfoBaze: alone(),
  Install_Telephonne: alone(),
  Install_Telephonne_CodeVerification: alone(contacts),
  Install_Mail: alone(),
  Install_Mail_CodeVerification: alone(contacts),
  Install_QR: alone(),
  Install_GPS: alone(),
  PageEvents_ConnectionInternet: alone({}, loseNetwork),
  PageEvents_ConnectionServer: alone(),
  PageEvents_MiseAjour: alone(),
  PageEvents_BlackListIMIE: alone(),
  PageEvents_StopInstall: alone(),
  PageEvents_DeviceNotSupported: alone(),
  PageEvents_webViewChecker: alone(),
  PageEvents_permissions: alone(),
  PageEvents_notifications: alone(),
  PageEvents_backbutton: alone(person),
} satisfies Visits
