// The loading screen between the sign-in and the shell. Fetches and stores the configuration of the account's home
// screen.
import { html } from 'lit-html'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { testhomeconfigiration_consolelog } from '../core/constants'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, type Guard, requireSignIn } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { fetchHomeConfigurationRequest } from '../core/wire/configuration'
import type { ResponseOf } from '../core/wire/verb'

type HomeConfiguration = ResponseOf<typeof fetchHomeConfigurationRequest>

const storeSettings = ({ home }: HomeConfiguration) => {
  persistent.laboratoryConfig = home.HOSTLAB_OP
  persistent.storeConfig = home.STORS_OP
  persistent.secondHandConfig = home.DERIRIRIVERIV_OP
  persistent.jobsConfig = home.JOBESTAGE_OP
  persistent.loyaltyConfig = home.POINTSFIDELIO_OP
  persistent.mapService = home.GOOGLEAPISMAPS
  persistent.profileRequirements = home.CompteUserinfoprincipe
  persistent.permissions = home.SupervisorsPermissions
}

const firstSetting = (sectionSettings: string) => sectionSettings.split('<_>')[0] ?? ''

const storeAvailableSections = ({ home }: HomeConfiguration) => {
  // Fields that end in `_OP` contain several settings. The first one is usually "y" if the account has the section.
  // In `HOSTLAB_OP`, "n" only means that the user's city has no default laboratory.
  persistent.hasHostLaboratory = firstSetting(home.HOSTLAB_OP)
  persistent.hasStore = firstSetting(home.STORS_OP)
  persistent.hasHub = home.PLUS
  persistent.hasTrades = home.BRICOLAGE
  persistent.hasSecondHand = firstSetting(home.DERIRIRIVERIV_OP)
  persistent.hasAppointments = home.RENDEZVOUS
  persistent.hasUnions = home.FORUM
  persistent.hasJobs = firstSetting(home.JOBESTAGE_OP)
  persistent.hasSuppliers = home.VENDEUR
  persistent.hasPatients = home.PATIENT
}

const storePracticeProfile = (response: HomeConfiguration) => {
  persistent.practiceBackground = response.ajaxbgPatientdentiste
  persistent.practiceLogo = response.ajaxlogoPatientdentiste
  persistent.practiceCard = response.ajaxinfoPatientdentiste
}

/** Stores the shell's name, so that other screens, such as the one for a lost connection, can return to it directly. */
const openShell = () => {
  persistent.shellScreen = 'HomeAplication'
  openScreen('HomeAplication')
}

const fetchHome = async () => {
  const response = await sendRequest(fetchHomeConfigurationRequest, () => ({}))
  storeSettings(response)
  storeAvailableSections(response)
  storePracticeProfile(response)
  // The loading screen stays visible for a moment.
  setTimeout(openShell, 500)
}

/** Whether the screen stays open for five seconds and shows developers what is stored. */
const isDebugging = testhomeconfigiration_consolelog === 'y'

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

/** If the servers require the phone's location, opens the screen that sends it. Once it is saved, this screen opens again. */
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
    return waitUntilScreenCloses()
  },
})
