/*
 * Opens four account screens with startupVisit; only the login starts with a person's stored id,
 * name and token.
 */
import { startupVisit, type Visits } from './visit'

const person = {
  LS_CompteUser_ID: '1',
  LS_CompteUser_ID_PROFILE_perinomname: 'Salma Benali',
  LS_CompteUser_TokenVariableGENERAL: 'g1',
}

export default {
  Compte_User: startupVisit(),
  Compte_UserLogin: startupVisit(person),
  Compte_UserLogin_QR: startupVisit(),
  Compte_AutoLoginGPS: startupVisit(),
} satisfies Visits
