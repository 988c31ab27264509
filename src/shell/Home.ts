// Stands between the sign-in and the shell: fetches what the account's home is made of, and keeps it.
import { html } from 'lit-html'
import { onBackKeyDown } from '../core/back'
import { logSection } from '../core/console'
import { testhomeconfigiration_consolelog } from '../core/constants'
import { openScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { defineScreen, requireSignIn } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { Gistion_Config_home } from '../core/wire/configuration'

const firstField = (options: string) => options.split('<_>')[0] ?? ''

const fetchHome = async () => {
  const { home, ...patients } = await ask(Gistion_Config_home, () => ({}))
  persistent.laboratoryConfig = home.HOSTLAB_OP
  persistent.storeConfig = home.STORS_OP
  persistent.secondHandConfig = home.DERIRIRIVERIV_OP
  persistent.jobsConfig = home.JOBESTAGE_OP
  persistent.loyaltyConfig = home.POINTSFIDELIO_OP
  persistent.mapService = home.GOOGLEAPISMAPS
  persistent.profileRequirements = home.CompteUserinfoprincipe
  persistent.permissions = home.SupervisorsPermissions

  persistent.hasHostLaboratory = firstField(home.HOSTLAB_OP)
  persistent.hasStore = firstField(home.STORS_OP)
  persistent.hasHub = home.PLUS
  persistent.hasTrades = home.BRICOLAGE
  persistent.hasSecondHand = firstField(home.DERIRIRIVERIV_OP)
  persistent.hasAppointments = home.RENDEZVOUS
  persistent.hasUnions = home.FORUM
  persistent.hasJobs = firstField(home.JOBESTAGE_OP)
  persistent.hasSuppliers = home.VENDEUR
  persistent.hasPatients = home.PATIENT

  persistent.practiceBackground = patients.ajaxbgPatientdentiste
  persistent.practiceLogo = patients.ajaxlogoPatientdentiste
  persistent.practiceCard = patients.ajaxinfoPatientdentiste

  setTimeout(() => {
    persistent.shellScreen = 'HomeAplication'
    openScreen('HomeAplication')
  }, 500)
}

const developing = testhomeconfigiration_consolelog === 'y'

const developersView = () => html`
  <h1>configuration</h1>
  ${Object.entries({
    'User_ID :': persistent.userId,
    'TokenVariableUSER :': persistent.userChangeToken,
    'IDCompteGeneral :': persistent.accountAccess,
    'TokenVariableCOPMTEGENERAL :': persistent.accountChangeToken,
    'TokenVariableCOPMTEGENERAL-USER :': persistent.linkChangeToken,
    'TokenVariableGENERAL :': persistent.appChangeToken,
    'AutoLoginGPS :': session.needsPosition,
  }).map(([label, value]) => html`<p>${label} ${value}</p>`)}`

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  onBackKey: onBackKeyDown,
  isHiddenUntilLoaded: !developing,
  guards: [
    requireSignIn,
    () => {
      if (session.needsPosition !== 'y') return true
      openScreen('Compte_AutoLoginGPS')
      return false
    },
  ],
  view: () => (developing ? developersView() : ''),
  load: () => {
    if (developing) setTimeout(fetchHome, 5000)
    else void fetchHome()
    return waitForNextScreen()
  },
})
