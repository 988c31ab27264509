// The loading screen between the sign-in and the shell. Fetches and stores which sections the account has.
import { html } from 'lit-html'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { testhomeconfigiration_consolelog } from '../core/constants'
import { type Guard, requireSignIn } from '../core/guards'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { persistent, persistentTexts, session, sessionTexts } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { fetchHomeConfigurationRequest } from '../core/wire/configuration'

/** If the servers require the phone's location, opens the screen that sends it. Once it is saved, this screen opens again. */
const requireSentPosition: Guard = () => {
  if (!session.needsPosition) return true
  openScreen('Compte_AutoLoginGPS')
  return false
}

const firstSetting = (sectionSettings: string) => sectionSettings.split('<_>')[0] ?? ''

const fetchAndStoreConfiguration = async () => {
  const response = await sendRequest(fetchHomeConfigurationRequest, () => ({}))
  const { home } = response
  // Each part is stored as it is received, under its own name.
  for (const name of Object.keys(home) as (keyof typeof home)[]) persistentTexts[name] = home[name]
  // Usually "y" if the account has the section. For laboratories, "n" only means that the user's city has no default one.
  persistentTexts.hasHostLaboratory = firstSetting(home.laboratoryConfig)
  persistentTexts.hasStore = firstSetting(home.storeConfig)
  persistentTexts.hasSecondHand = firstSetting(home.secondHandConfig)
  persistentTexts.hasJobs = firstSetting(home.jobsConfig)
  persistent.practiceBackground = response.practiceBackground
  userStorage.practiceLogo = response.practiceLogo
  persistent.practiceCard = response.practiceCard
}

/** In this mode, developers see what is stored for five seconds, before the configuration is fetched. */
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
    'AutoLoginGPS :': sessionTexts.needsPosition,
  }).map(([label, value]) => html`<p>${label} ${value}</p>`)}`

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  onBackKey: goBackInShell,
  isHiddenUntilLoaded: !isDebugging,
  guards: [requireSignIn, requireSentPosition],
  view: () => (isDebugging ? debugView() : ''),
  load: async () => {
    if (isDebugging) await new Promise(resolve => setTimeout(resolve, 5000))
    await fetchAndStoreConfiguration()
    // The loading screen stays visible for a moment, until the shell opens.
    setTimeout(() => {
      // Other screens, such as the one for a lost connection, return directly to the screen with this name.
      persistent.shellScreen = 'HomeAplication'
      openScreen('HomeAplication')
    }, 500)
    return waitUntilScreenCloses()
  },
})
