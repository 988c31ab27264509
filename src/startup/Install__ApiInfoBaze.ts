// The first screen of the installation. The user selects a language, a country and a city, or continues as a guest.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { logSection, writeLog } from '../core/console'
import { startInstallTimeout } from '../core/installTimeout'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs, reloadScreen } from '../core/navigation'
import { discardUnsavedInput, markInputAsSaved } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen, requireCurrentInstallStep } from '../core/screen'
import { guestMode } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { segmentedControl, select } from '../core/ui'
import { guestRecord } from '../core/wire/install'
import { type InstallChoices, readInstallChoices } from './installChoices'
import { loadInstallData } from './installData'
import { installForm, type Place, storePlace } from './installForm'
import { openAndStoreInstallScreen } from './installSteps'
import { installStepHeader } from './installStepUi'
import { guestAndAccountCards, welcomeHeader } from './welcomePage'

/**
 * The `welcome` page lets the user continue as a guest or with an account. The `form` asks for their consent, and usually for
 * a country.
 */
let page: 'loading' | 'welcome' | 'form' = 'loading'

// Set before the first page is shown:
let choices: InstallChoices
/** What the user has selected in the form. */
let selectedPlace: Place
/** The phone's location, if the servers have required it. */
let sentPosition: string

/** The promise never resolves, because the next screen replaces this one. */
const continueWith = (place: Place, delayMs?: number) => {
  persistent.language = choices.language
  storePlace(place, choices)
  return openAndStoreInstallScreen('Install_AcceptedReglement', delayMs)
}

const prepareInstallation = async () => {
  const data = await loadInstallData()
  sentPosition = data.sentPosition
  choices = readInstallChoices(data)
  const { place, mustAskForLanguage, mustAskForCountry, guest } = choices
  const mustAskUser = mustAskForLanguage || mustAskForCountry || guest.offered
  // "TousRegion" stands for all districts.
  if (!mustAskUser) return continueWith({ ...place, district: place.district || 'TousRegion' })
  // If there is a list of countries, the user has to select one themselves.
  selectedPlace = choices.showsCountryList ? { ...place, countryRecord: '' } : place
  page = choices.hasWelcomePage ? 'welcome' : 'form'
}

// ---- The language, which both pages ask for ----

const selectLanguage = (language: string) => {
  persistent.language = language
  // The stored location was deleted when the servers had received it. Without it, the reloaded screen would ask for it again.
  persistent.position = sentPosition
  reloadScreen(200)
}

const languageControl = () => {
  const options = choices.languages.map(({ key, label }) => ({ value: key, label, lang: key }))
  const control = options.length > 4 ? select : segmentedControl
  return control({
    id: 'idselectlang',
    label: Lang_txt_G[txtG.chooseLanguage],
    options,
    value: choices.language,
    onChange: selectLanguage,
  })
}

// ---- The pages ----

const continueAsGuest = () => {
  const { guest, guestPlace } = choices
  // Sign the last user out, so that the guest doesn't use the app in their name.
  persistent.userId = ''
  // Don't store the PIN, because the phone only needs to know whether it exists.
  persistent.guestAccount = guestRecord.write({
    ...guest,
    account: { ...guest.account, pin: guest.account.pin && 'y' },
  })
  persistent.guestMode = guestMode.on
  continueWith(guestPlace, 300)
}

const acceptAndContinue = () =>
  setTimeout(() => {
    markInputAsSaved()
    writeLog(logSection.installation, `Country : ${selectedPlace.countryRecord}`)
    continueWith(selectedPlace, 300)
  }, pressEffectMs)

const openForm = () => {
  // A guest sees the form already, or has just tapped both cards. The next screen is then opening.
  if (isGuest()) return
  page = 'form'
  redrawScreen()
}

const returnToWelcomePage = () => {
  page = 'welcome'
  discardUnsavedInput()
  redrawScreen()
}

const closeFormAction = () => (page === 'form' && choices.hasWelcomePage ? returnToWelcomePage : undefined)

const formTitle = () =>
  choices.hasWelcomePage
    ? localized({ fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' })
    : Lang_txt_G[txtG.languageAndCountry]

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  isHiddenUntilLoaded: true,
  getCloseAction: closeFormAction,
  load: prepareInstallation,
  reopenForm: openForm,
  view: () => {
    if (page === 'loading') return nothing
    const isForm = page === 'form'
    const canSelectLanguage = choices.languages.length > 0
    const hint = canSelectLanguage ? Lang_txt_G[txtG.chooseLanguage] : undefined
    return html`
      ${isForm ? installStepHeader('globe', formTitle(), hint) : welcomeHeader(hint)}
      ${canSelectLanguage ? languageControl() : nothing}
      ${
        isForm
          ? installForm(selectedPlace, choices, acceptAndContinue, closeFormAction())
          : guestAndAccountCards(continueAsGuest, openForm)
      }`
  },
  onFirstRender: startInstallTimeout,
})

// Exported under the name that the platform's documentation uses.
export { prepareInstallation as function_AutoLoding }
