import { atStartup, type Visits } from './visit'

const person = {
  LS_CompteUser_ID: '1',
  LS_CompteUser_ID_PROFILE_perinomname: 'Salma Benali',
  LS_CompteUser_TokenVariableGENERAL: 'g1',
}

export default {
  Compte_User: atStartup(),
  Compte_UserLogin: atStartup(person),
  Compte_UserLogin_QR: atStartup(),
  Compte_AutoLoginGPS: atStartup(),
} satisfies Visits
