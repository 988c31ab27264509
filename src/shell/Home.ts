// Stands between the sign-in and the shell: fetches what the account's home is made of, and keeps it.
import { html } from 'lit-html'
import { onBackKeyDown } from '../core/back'
import { testhomeconfigiration_consolelog } from '../core/constants'
import { openScreen, untilNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { requireSignIn, screen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { Gistion_Config_home } from '../core/wire/configuration'

const firstField = (options: string) => options.split('<_>')[0] ?? ''

const fetchHome = async () => {
  const { home, ...patients } = await ask(Gistion_Config_home, () => ({}))
  persistent.HOSTLAB_OP = home.HOSTLAB_OP
  persistent.STORS_OP = home.STORS_OP
  persistent.DERIRIRIVERIV_OP = home.DERIRIRIVERIV_OP
  persistent.JOBESTAGE_OP = home.JOBESTAGE_OP
  persistent.POINTSFIDELIO_OP = home.POINTSFIDELIO_OP
  persistent.GOOGLEAPISMAPS = home.GOOGLEAPISMAPS
  persistent.LSL_GISTION__CompteUserinfoprincipe = home.CompteUserinfoprincipe
  persistent.SupervisorsPermissions_OP = home.SupervisorsPermissions

  persistent.HOSTLAB_MENU = firstField(home.HOSTLAB_OP)
  persistent.STORS_MENU = firstField(home.STORS_OP)
  persistent.PLUS_MENU = home.PLUS
  persistent.BRICOLAGE_MENU = home.BRICOLAGE
  persistent.DERIRIRIVERIV_MENU = firstField(home.DERIRIRIVERIV_OP)
  persistent.RENDEZVOUS_MENU = home.RENDEZVOUS
  persistent.FORUM_MENU = home.FORUM
  persistent.JOBESTAGE_MENU = firstField(home.JOBESTAGE_OP)
  persistent.VENDEUR_MENU = home.VENDEUR
  persistent.PATIENT_MENU = home.PATIENT

  persistent.LS_bg_Patientdentiste = patients.ajaxbgPatientdentiste
  persistent.LS_logo_Patientdentiste = patients.ajaxlogoPatientdentiste
  persistent.LS_info_Patientdentiste = patients.ajaxinfoPatientdentiste

  setTimeout(() => {
    persistent.LS_PageGo_Home = 'HomeAplication'
    openScreen('HomeAplication')
  }, 500)
}

const developing = testhomeconfigiration_consolelog === 'y'

const developersView = () => html`
  <h1>configuration</h1>
  ${Object.entries({
    'User_ID :': persistent.LS_CompteUser_ID,
    'TokenVariableUSER :': persistent.LS_CompteUser_TokenVariableUSER,
    'IDCompteGeneral :': persistent.LS_CompteUser_IDCompteGeneral,
    'TokenVariableCOPMTEGENERAL :': persistent.LS_CompteUser_TokenVariableCOPMTEGENERAL,
    'TokenVariableCOPMTEGENERAL-USER :': persistent.LS_CompteUser_TokenVariableCOPMTEGENERALUSER,
    'TokenVariableGENERAL :': persistent.LS_CompteUser_TokenVariableGENERAL,
    'AutoLoginGPS :': session.LS_CompteUser_AUTOLOGINGPRS_state,
  }).map(([label, value]) => html`<p>${label} ${value}</p>`)}`

export default screen({
  window: 'whole',
  section: 2,
  backKey: onBackKeyDown,
  waits: !developing,
  guards: [
    requireSignIn,
    () => {
      if (session.LS_CompteUser_AUTOLOGINGPRS_state !== 'y') return true
      openScreen('Compte_AutoLoginGPS')
      return false
    },
  ],
  view: () => (developing ? developersView() : ''),
  load: () => {
    if (developing) setTimeout(fetchHome, 5000)
    else void fetchHome()
    return untilNextScreen()
  },
})
