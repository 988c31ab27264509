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
  persistent.laboratoryConfig = home.laboratoryConfig
  persistent.storeConfig = home.storeConfig
  persistent.secondHandConfig = home.secondHandConfig
  persistent.jobsConfig = home.jobsConfig
  persistent.loyaltyConfig = home.loyaltyConfig
  persistent.mapService = home.mapService
  persistent.profileRequirements = home.profileRequirements
  persistent.permissions = home.permissions
}

const firstSetting = (sectionSettings: string) => sectionSettings.split('<_>')[0] ?? ''

const storeAvailableSections = ({ home }: HomeConfiguration) => {
  // Fields that end in `Config` contain several settings. The first one is usually "y" if the account has the section.
  // In `laboratoryConfig`, "n" only means that the user's city has no default laboratory.
  persistent.hasHostLaboratory = firstSetting(home.laboratoryConfig)
  persistent.hasStore = firstSetting(home.storeConfig)
  persistent.hasHub = home.hasHub
  persistent.hasTrades = home.hasTrades
  persistent.hasSecondHand = firstSetting(home.secondHandConfig)
  persistent.hasAppointments = home.hasAppointments
  persistent.hasUnions = home.hasUnions
  persistent.hasJobs = firstSetting(home.jobsConfig)
  persistent.hasSuppliers = home.hasSuppliers
  persistent.hasPatients = home.hasPatients
}

const storePracticeProfile = (response: HomeConfiguration) => {
  persistent.practiceBackground = response.practiceBackground
  persistent.practiceLogo = response.practiceLogo
  persistent.practiceCard = response.practiceCard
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
