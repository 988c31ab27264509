// The first screen of the installation. The user selects a language, a country and a city, or continues as a guest.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { logSection, writeLog } from '../core/console'
import { appName } from '../core/constants'
import { capitalize } from '../core/formats/capitalize'
import { startInstallTimeout } from '../core/installTimeout'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs, reloadScreen } from '../core/navigation'
import { discardUnsavedInput, markInputAsSaved } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen, requireCurrentInstallStep } from '../core/screen'
import { guestMode } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import {
  button,
  card,
  field,
  pageFooter,
  pageHeader,
  row,
  segmentedControl,
  select,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { consentCheckboxes, hasAcceptedTerms } from '../core/ui/legal'
import { permanentChoiceHint } from '../core/ui/permanentChoiceHint'
import { cityListCodec } from '../core/wire/choices'
import { guestRecord } from '../core/wire/install'
import { loadInstallChoices } from './installChoices'
import { installStepHeader } from './installStepHeader'
import { openAndStoreInstallScreen } from './installSteps'

/** What the servers let the user select. */
let choices: Awaited<ReturnType<typeof loadInstallChoices>>

/** An example of a `countryRecord` is "Maroc,+212,10,0600000000". See `currentCountry`. */
const selection = { language: '', countryRecord: '', city: '', district: '' }

/**
 * The `welcome` page lets the user continue as a guest or with an account. The `form` asks for their consent, and usually for
 * a country.
 */
let page: 'none' | 'welcome' | 'form' = 'none'

/** Guests, and former guests who have asked for an account, go straight to the form. */
const hasWelcomePage = () => choices.guest.offered && persistent.guestMode === guestMode.off

const countryName = (countryRecord: string) => countryRecord.split(',')[0] ?? ''

const citiesOf = (countryRecord: string) =>
  choices.countries.find(({ record }) => record === countryRecord)?.cities ?? ''

/** Used if the user can't select a city. */
const allCitiesOption = () => ({
  key: 'TousVilles',
  label: localized({ fr: 'Toutes les villes', ar: 'كل المدن', en: 'All cities' }),
})

const storeSelection = ({ language, countryRecord, city, district }: typeof selection) => {
  persistent.language = language
  persistent.country = countryRecord
  persistent.cities = citiesOf(countryRecord)
  // Used to check later whether the stored cities belong to the user's country.
  persistent.citiesCountry = countryName(countryRecord)
  persistent.city = city
  const cities = [...cityListCodec.read(persistent.cities), allCitiesOption()]
  persistent.cityName = cities.find(({ key }) => key === city)?.label ?? city
  persistent.district = district
}

/** Decides what the screen asks. If the servers don't let the user select anything, opens the next screen. */
const prepareInstallation = async () => {
  choices = await loadInstallChoices()
  const { mustAskForLanguage, mustAskForCountry, guest, language, countryRecord, city, district } = choices
  Object.assign(selection, { language, countryRecord, city, district })
  const mustAskUser = mustAskForLanguage || mustAskForCountry || guest.offered
  if (!mustAskUser) {
    // "TousRegion" stands for all districts.
    storeSelection({ ...selection, district: district || 'TousRegion' })
    return openAndStoreInstallScreen('Install_AcceptedReglement')
  }
  // No country is preselected.
  if (choices.showsCountryList) selection.countryRecord = ''
  page = hasWelcomePage() ? 'welcome' : 'form'
}

const nextScreenDelayMs = 300

// ---- The language, which both pages ask for ----

/** The phone's location, which is deleted once the servers have received it. */
const sentPosition = persistent.position

const selectLanguage = (selected: string) => {
  persistent.language = selected
  // Without the stored location, the reloaded screen would ask for it again.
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
    value: selection.language,
    onChange: selectLanguage,
  })
}

const languageHint = () => (choices.languages.length ? Lang_txt_G[txtG.chooseLanguage] : undefined)

// ---- The welcome page ----

const continueAsGuest = () => {
  // Sign the last user out, so that the guest doesn't use the app in their name.
  persistent.userId = ''
  const { guest, countries, defaultCountryRecord } = choices
  const { pin, country, city, district } = guest.account
  // Don't store the PIN, because the phone only needs to know whether it exists.
  persistent.guestAccount = guestRecord.write({ ...guest, account: { ...guest.account, pin: pin ? 'y' : '' } })
  persistent.guestMode = guestMode.on
  // The list of countries may be empty, so look at the default country, too.
  const records = [...countries.map(({ record }) => record), defaultCountryRecord]
  const countryRecord = records.find(record => countryName(record) === country) ?? country
  storeSelection({ language: selection.language, countryRecord, city, district })
  openAndStoreInstallScreen('Install_AcceptedReglement', nextScreenDelayMs)
}

const openForm = () => {
  // Guests already see the form, unless they have just tapped the other card. Then the next screen is already opening.
  if (isGuest()) return
  page = 'form'
  redrawScreen()
}

const welcomeHeader = () => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${appName}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry], { subtitle: languageHint() })}`

const guestAndAccountCards = () => [
  card(
    row({
      leading: 'eye',
      tone: 'orange',
      title: Lang_txt_G[txtG.guest],
      text: Lang_txt_G[txtG.logInAsGuest],
      onTap: tapHandlerWithPressEffect(continueAsGuest),
    }),
    { id: 'divafiche__slect_guest' },
  ),
  card(
    row({
      leading: 'user',
      title: Lang_txt_G[txtG.yourAccount],
      text: Lang_txt_G[txtG.logInOrCreateAccount],
      onTap: tapHandlerWithPressEffect(openForm),
    }),
    { id: 'divafiche__slect_compte' },
  ),
]

// ---- The form ----

const selectableCities = () => (choices.canSelectCity ? cityListCodec.read(citiesOf(selection.countryRecord)) : [])

const selectCountry = (countryRecord: string) => {
  selection.countryRecord = countryRecord
  selection.city = (selectableCities()[0] ?? allCitiesOption()).key
  redrawScreen()
}

const countryFields = () => {
  const cities = selectableCities()
  // Without cities to select, the city and the district are hidden.
  const hidden = cities.length === 0
  return [
    select({
      id: 'idselectpays',
      label: Lang_txt_G[txtG.chooseCountry],
      icon: 'pin',
      placeholder: Lang_txt_G[txtG.select],
      options: choices.countries.map(({ record }) => ({ value: record, label: capitalize(countryName(record)) })),
      value: selection.countryRecord,
      onChange: selectCountry,
    }),
    select({
      id: 'idselectville',
      label: Lang_txt_G[txtG.city],
      options: cities.map(({ key, label }) => ({ value: key, label })),
      value: selection.city,
      hint: permanentChoiceHint(),
      onChange: selected => {
        selection.city = selected
      },
      hidden,
    }),
    field({
      id: 'idselectregion',
      label: Lang_txt_G[txtG.district],
      value: selection.district,
      onInput: typed => {
        selection.district = typed
      },
      hidden,
    }),
  ]
}

const returnToWelcomePage = () => {
  page = 'welcome'
  discardUnsavedInput()
  redrawScreen()
}

/** Undefined if there is no welcome page to return to. */
const getCloseFormAction = () => (page === 'form' && hasWelcomePage() ? returnToWelcomePage : undefined)

const acceptAndContinue = () =>
  setTimeout(() => {
    storeSelection(selection)
    markInputAsSaved()
    writeLog(logSection.installation, `Country : ${selection.countryRecord}`)
    openAndStoreInstallScreen('Install_AcceptedReglement', nextScreenDelayMs)
  }, pressEffectMs)

const formFooter = () => {
  const closeForm = getCloseFormAction()
  const canContinue = selection.countryRecord !== '' && hasAcceptedTerms()
  if (!closeForm && !canContinue) return nothing
  const label = Lang_txt_G[txtG.acceptAndContinue]
  return pageFooter(html`
    <div class="pair">
      ${closeForm && button(Lang_txt_G[txtG.cancel], closeForm, { kind: 'secondary' })}
      ${canContinue ? button(label, tapHandlerWithPressEffect(acceptAndContinue), { id: 'idNext' }) : nothing}
    </div>`)
}

const formContent = () => html`
  ${choices.showsCountryList ? countryFields() : nothing}
  ${consentCheckboxes(redrawScreen)}
  ${formFooter()}`

const formTitle = () =>
  hasWelcomePage()
    ? localized({ fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' })
    : Lang_txt_G[txtG.languageAndCountry]

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  isHiddenUntilLoaded: true,
  getCloseAction: getCloseFormAction,
  load: prepareInstallation,
  reopenForm: openForm,
  view: () => {
    if (page === 'none') return nothing
    const isForm = page === 'form'
    return html`
      ${isForm ? installStepHeader('globe', formTitle(), languageHint()) : welcomeHeader()}
      ${choices.languages.length ? languageControl() : nothing}
      ${isForm ? formContent() : guestAndAccountCards()}`
  },
  onFirstRender: startInstallTimeout,
})

// Exported under the name that the platform's documentation uses.
export { prepareInstallation as function_AutoLoding }
