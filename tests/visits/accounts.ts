import { alone, type Visits } from './visit'

const person = {
  LS_CompteUser_ID: '1',
  LS_CompteUser_ID_PROFILE_perinomname: 'Salma Benali',
  LS_CompteUser_TokenVariableGENERAL: 'g1',
}

export default {
  Compte_User: alone(),
  Compte_UserLogin: alone(person),
  Compte_UserLogin_QR: alone(),
  Compte_AutoLoginGPS: alone(),
} satisfies Visits
