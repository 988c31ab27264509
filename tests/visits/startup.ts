import { loseNetwork } from '../app'
import { atStartup, type Visits } from './visit'

const contacts = { LS_ActivationTelephonne_NumeroPhonne: '0612345678', LS_ActivationMail_Mail: 'salma@exemple.com' }
const person = {
  LS_CompteUser_ID: '1',
  LS_CompteUser_ID_PROFILE_perinomname: 'Salma Benali',
  LS_CompteUser_TokenVariableGENERAL: 'g1',
}

export default {
  Install__ApiInfoBaze: atStartup(),
  Install_Telephonne: atStartup(),
  Install_Telephonne_CodeVerification: atStartup(contacts),
  Install_Mail: atStartup(),
  Install_Mail_CodeVerification: atStartup(contacts),
  Install_QR: atStartup(),
  Install_GPS: atStartup(),
  PageEvents_ConnectionInternet: atStartup({}, loseNetwork),
  PageEvents_ConnectionServer: atStartup(),
  PageEvents_MiseAjour: atStartup(),
  PageEvents_BlackListIMIE: atStartup(),
  PageEvents_StopInstall: atStartup(),
  PageEvents_DeviceNotSupported: atStartup(),
  PageEvents_webViewChecker: atStartup(),
  PageEvents_permissions: atStartup(),
  PageEvents_notifications: atStartup(),
  PageEvents_backbutton: atStartup(person),
} satisfies Visits
