// Opens between the sign-in and the shell. Fetches and stores the configuration of the account's home screen.
import { html } from 'lit-html'
import { onBackKeyDown as goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { testhomeconfigiration_consolelog } from '../core/constants'
import { openScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { defineScreen, type Guard, requireSignIn } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { Gistion_Config_home } from '../core/wire/configuration'

/** Returns "y" if the account has the section. That is the first field of the section's configuration. */
const firstField = (config: string) => config.split('<_>')[0] ?? ''

/** Fetches and stores which sections the account has and what the user may do there, and then opens the shell. */
const fetchHome = async () => {
  const { home, ...practice } = await ask(Gistion_Config_home, () => ({}))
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

  persistent.practiceBackground = practice.ajaxbgPatientdentiste
  persistent.practiceLogo = practice.ajaxlogoPatientdentiste
  persistent.practiceCard = practice.ajaxinfoPatientdentiste

  setTimeout(() => {
    persistent.shellScreen = 'HomeAplication'
    openScreen('HomeAplication')
  }, 500)
}

/** Whether the screen stays open for five seconds and shows developers what is stored. */
const isDebugging = testhomeconfigiration_consolelog === 'y'

/** Lists what is stored about the user and the account, for developers. */
const debugView = () => html`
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

/** If the servers require the phone's position, first opens the screen that sends it. */
const sendRequiredPosition: Guard = () => {
  if (session.needsPosition !== 'y') return true
  openScreen('Compte_AutoLoginGPS')
  return false
}

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  onBackKey: goBackInShell,
  isHiddenUntilLoaded: !isDebugging,
  guards: [requireSignIn, sendRequiredPosition],
  view: () => (isDebugging ? debugView() : ''),
  load: () => {
    if (isDebugging) setTimeout(fetchHome, 5000)
    else void fetchHome()
    return waitForNextScreen()
  },
})
