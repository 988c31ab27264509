// The first screen of the installation. The user selects a language, a country and a city, or continues as a guest.
import { html, nothing } from 'lit-html'
import { logSection, writeLog } from '../core/console'
import { requireCurrentInstallStep } from '../core/guards'
import { startInstallTimeout } from '../core/installTimeout'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs } from '../core/navigation'
import { discardUnsavedInput, markInputAsSaved } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
import { type InstallChoices, readInstallChoices } from './installChoices'
import { loadInstallData } from './installData'
import { installForm } from './installForm'
import { languageControl } from './installLanguage'
import { continueInstallation, type Place } from './installPlace'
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

const prepareInstallation = async () => {
  choices = readInstallChoices(await loadInstallData())
  const { preselectedPlace: place } = choices
  if (!choices.mustAskUser) {
    // "TousRegion" stands for all districts.
    return continueInstallation(choices, { ...place, district: place.district || 'TousRegion' })
  }
  // If there is a list of countries, the user has to select one themselves.
  selectedPlace = choices.showsCountryList ? { ...place, countryRecord: '' } : place
  page = choices.hasWelcomePage ? 'welcome' : 'form'
}

const openForm = () => {
  page = 'form'
  redrawScreen()
}

const returnToWelcomePage = () => {
  page = 'welcome'
  discardUnsavedInput()
  redrawScreen()
}

const closeFormAction = () => (page === 'form' && choices.hasWelcomePage ? returnToWelcomePage : undefined)

const acceptAndContinue = () =>
  setTimeout(() => {
    markInputAsSaved()
    writeLog(logSection.installation, `Country : ${selectedPlace.countryRecord}`)
    continueInstallation(choices, selectedPlace, 300)
  }, pressEffectMs)

const welcomePage = (hint?: string) => ({
  header: welcomeHeader(hint),
  content: guestAndAccountCards(choices, openForm),
})

const formPage = (hint?: string) => {
  const title = choices.hasWelcomePage
    ? localized({ fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' })
    : Lang_txt_G[txtG.languageAndCountry]
  return {
    header: installStepHeader('globe', title, hint),
    content: installForm(selectedPlace, choices, acceptAndContinue, closeFormAction()),
  }
}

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
    const canSelectLanguage = choices.languages.length > 0
    const hint = canSelectLanguage ? Lang_txt_G[txtG.chooseLanguage] : undefined
    const { header, content } = page === 'form' ? formPage(hint) : welcomePage(hint)
    return html`${header} ${canSelectLanguage ? languageControl(choices) : nothing} ${content}`
  },
  onFirstRender: startInstallTimeout,
})

// Exported under the name that the platform's documentation uses.
export { prepareInstallation as function_AutoLoding }
