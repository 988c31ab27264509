// The first screen of the installation. The user selects a language, a country and a city, or continues as a guest.
import { html, nothing } from 'lit-html'
import { currentCountry } from '../core/account/currentAccount'
import { logSection, writeLog } from '../core/console'
import { appName } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { capitalize } from '../core/formats/strings'
import { requireCurrentInstallStep } from '../core/guards'
import {
  beginInstallation,
  determinePositionFirst,
  hasSelectedCountry,
  hasSelectedLanguage,
  openAndStoreInstallScreen,
  startInstallTimeout,
  storeOffers,
} from '../core/installSteps'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, runWhenPressEffectEnds, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { discardUnsavedInput, markInputAsSaved, setFormOpen } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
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
import { allCitiesKey, cityListCodec } from '../core/wire/choices'
import { fetchInstallDataRequest, guestRecord, maintenanceCodec } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import { type InstallChoices, type Place, readInstallChoices } from './installChoices'
import { installStepHeader } from './installStepUi'

interface Setup {
  /**
   * The `welcome` page lets the user continue as a guest or with an account. The `form` asks for their consent, and usually for
   * a country.
   */
  page: 'welcome' | 'form'
  choices: InstallChoices
  /** What the user has selected in the form. */
  place: Place
}

/** Undefined while the screen loads. */
let setup: Setup | undefined

const showPage = (page: Setup['page']) => {
  if (setup) setup.page = page
  redrawScreen()
}

// ---- Before the screen appears ----

const fetchInstallData = () => {
  const phoneDetails = () => ({
    device: deviceInfo(deviceField.id),
    platform: deviceInfo(deviceField.platform),
    position: persistent.position,
  })
  // An incomplete response doesn't say whether the phone is blocked. The request is then sent again.
  const isComplete = ({ isPhoneBlocked }: { isPhoneBlocked?: boolean }) => isPhoneBlocked !== undefined
  return sendRequest(fetchInstallDataRequest, phoneDetails, { codes: isComplete })
}

const openAndWait = (screen: ScreenName) => {
  openScreen(screen, { delayMs: 100 })
  return waitUntilScreenCloses()
}

/** Never resolves if another screen opens, so that this one stays hidden. */
const prepareInstallation = async () => {
  const data = await fetchInstallData()
  writeLog(logSection.installation, `Position : ${data.detectedPlace}`)
  if (data.isPhoneBlocked) return openAndWait('PageEvents_BlackListIMIE')
  if (maintenanceCodec.read(data.maintenance).isOngoing) {
    persistent.maintenance = data.maintenance
    return openAndWait('PageEvents_StopInstall')
  }

  // These settings are the same in all countries.
  persistent.logSettings = data.logSettings
  persistent.latestInstallCode = data.latestRelease.installCode
  persistent.versionNumber = data.latestRelease.version
  persistent.languages = data.languages
  persistent.canHideUsers = data.canHideUsers
  if (data.requiresPosition && !persistent.position) return determinePositionFirst()

  persistent.guestMode ||= guestMode.off
  storeOffers(
    [data.placeChoice, data.defaultPlace, data.defaultPhoneFormat, data.countries],
    [data.languageChoice, data.languages],
  )
  if (hasSelectedCountry() && hasSelectedLanguage()) return openAndStoreInstallScreen('Install_AcceptedReglement')

  beginInstallation()
  const choices = readInstallChoices(data)
  const { preselectedPlace: place } = choices
  persistent.language = choices.language
  if (!choices.mustAskUser) {
    // "TousRegion" stands for all districts. Users who selected their place earlier may have left the district empty.
    const district = hasSelectedCountry() ? place.district : 'TousRegion'
    return storePlaceAndContinue(choices, { ...place, district })
  }
  // The servers may not offer the language in which this screen has loaded its texts.
  if (document.documentElement.lang !== choices.language) {
    reloadScreen()
    return waitUntilScreenCloses()
  }
  setup = {
    page: choices.hasWelcomePage ? 'welcome' : 'form',
    choices,
    // If there is a list of countries, the user has to select one themselves.
    place: choices.showsCountryList ? { ...place, countryRecord: '' } : place,
  }
}

// ---- The language ----

const languageControl = ({ languages, language }: InstallChoices) => {
  const control = languages.length > 4 ? select : segmentedControl
  return control({
    id: 'idselectlang',
    label: Lang_txt_G[txtG.chooseLanguage],
    options: languages.map(({ key, label }) => ({ value: key, label, lang: key })),
    value: language,
    onChange: selected => {
      persistent.language = selected
      // The reloaded screen opens the form again, with the user's input.
      if (setup?.page === 'form') setFormOpen(true)
      reloadScreen(200)
    },
  })
}

// ---- The welcome page ----

const welcomeHeader = (hint?: string) => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${appName}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry], { subtitle: hint })}`

let isContinuingAsGuest = false

const continueAsGuest = (choices: InstallChoices) => {
  isContinuingAsGuest = true
  // Sign the last user out, so that the guest doesn't use the app in their name.
  persistent.userId = ''
  const { guest, countries, defaultCountryRecord } = choices
  const { pin, country, city, district } = guest.account
  // Don't store the PIN, because the phone only needs to know whether it exists.
  persistent.guestAccount = guestRecord.write({ ...guest, account: { ...guest.account, pin: pin && 'y' } })
  persistent.guestMode = guestMode.on
  // The list of countries may be empty, so look at the default country, too.
  const records = [...countries.map(({ record }) => record), defaultCountryRecord]
  const countryRecord = records.find(record => countryName(record) === country) ?? country
  storePlaceAndContinue(choices, { countryRecord, city, district }, 300)
}

const guestAndAccountCards = (choices: InstallChoices) => [
  card(
    row({
      leading: 'eye',
      tone: 'orange',
      title: Lang_txt_G[txtG.guest],
      text: Lang_txt_G[txtG.logInAsGuest],
      onTap: tapHandlerWithPressEffect(() => continueAsGuest(choices)),
    }),
    { id: 'divafiche__slect_guest' },
  ),
  card(
    row({
      leading: 'user',
      title: Lang_txt_G[txtG.yourAccount],
      text: Lang_txt_G[txtG.logInOrCreateAccount],
      onTap: tapHandlerWithPressEffect(() => {
        if (!isContinuingAsGuest) showPage('form')
      }),
    }),
    { id: 'divafiche__slect_compte' },
  ),
]

// ---- The form ----

const formHeader = ({ hasWelcomePage }: InstallChoices, hint?: string) => {
  const title = hasWelcomePage
    ? localized({ fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' })
    : Lang_txt_G[txtG.languageAndCountry]
  return installStepHeader('globe', title, hint)
}

const countryName = (countryRecord: string) => countryRecord.split(',')[0] ?? ''

/** Used if the user can't select a city. */
const allCities = () => ({
  key: allCitiesKey,
  label: localized({ fr: 'Toutes les villes', ar: 'كل المدن', en: 'All cities' }),
})

/** The fields change `place`. */
const placeFields = ({ place, choices: { countries, canSelectCity } }: Setup) => {
  const selectableCities = (countryRecord: string) => {
    const country = countries.find(({ record }) => record === countryRecord)
    return canSelectCity && country ? cityListCodec.read(country.cities) : []
  }
  const cities = selectableCities(place.countryRecord)
  // Without cities to select, the city and the district are hidden.
  const hidden = cities.length === 0
  return [
    select({
      id: 'idselectpays',
      label: Lang_txt_G[txtG.chooseCountry],
      icon: 'pin',
      placeholder: Lang_txt_G[txtG.select],
      options: countries.map(({ record }) => ({ value: record, label: capitalize(countryName(record)) })),
      value: place.countryRecord,
      onChange: selected => {
        place.countryRecord = selected
        const [firstCity] = selectableCities(selected)
        place.city = (firstCity ?? allCities()).key
        // The user can't correct the district of another country, because its field is now hidden.
        if (!firstCity) place.district = ''
        redrawScreen()
      },
    }),
    select({
      id: 'idselectville',
      label: Lang_txt_G[txtG.city],
      options: cities.map(({ key, label }) => ({ value: key, label })),
      value: place.city,
      onChange: selected => {
        place.city = selected
      },
      hidden,
    }),
    field({
      id: 'idselectregion',
      label: Lang_txt_G[txtG.district],
      value: place.district,
      onInput: typed => {
        place.district = typed
      },
      hidden,
    }),
  ]
}

const returnToWelcomePage = () => {
  persistent.installScreen = 'Install__ApiInfoBaze'
  discardUnsavedInput()
  showPage('welcome')
}

const closeFormAction = () => (setup?.page === 'form' && setup.choices.hasWelcomePage ? returnToWelcomePage : undefined)

const acceptAndContinue = ({ choices, place }: Setup) =>
  runWhenPressEffectEnds(() => {
    markInputAsSaved()
    writeLog(logSection.installation, `Country : ${place.countryRecord}`)
    storePlaceAndContinue(choices, place)
  })

const formFooter = (setup: Setup) => {
  const canContinue = setup.place.countryRecord !== '' && hasAcceptedTerms()
  const cancel = closeFormAction()
  if (!canContinue && !cancel) return nothing
  const label = Lang_txt_G[txtG.acceptAndContinue]
  const accept = tapHandlerWithPressEffect(() => acceptAndContinue(setup))
  return pageFooter(html`
    <div class="pair">
      ${cancel && button(Lang_txt_G[txtG.cancel], cancel, { kind: 'secondary' })}
      ${canContinue ? button(label, accept, { id: 'idNext' }) : nothing}
    </div>`)
}

const form = (setup: Setup) => html`
  ${setup.choices.showsCountryList ? placeFields(setup) : nothing}
  ${consentCheckboxes(redrawScreen)}
  ${formFooter(setup)}`

// ---- Once everything is selected ----

const storePlaceAndContinue = (choices: InstallChoices, place: Place, delayMs?: number): Promise<never> => {
  const { countryRecord, city, district } = place
  if (countryName(countryRecord) !== currentCountry().country) {
    // The number is stored without its dial code, so it would be somebody else's in the new country. If this country requires a
    // number, the app asks for it.
    persistent.phoneNumber = ''
    persistent.isPhoneNumberVerified = false
  }
  persistent.country = countryRecord
  persistent.cities = choices.countries.find(({ record }) => record === countryRecord)?.cities ?? ''
  persistent.city = city
  const cities = [...cityListCodec.read(persistent.cities), allCities()]
  persistent.cityName = cities.find(({ key }) => key === city)?.label ?? city
  persistent.district = district
  return openAndStoreInstallScreen('Install_AcceptedReglement', delayMs)
}

// ---- The screen ----

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  isHiddenUntilLoaded: true,
  load: prepareInstallation,
  beforeRestoringInput: () => showPage('form'),
  view: () => {
    if (!setup) return nothing
    const { page, choices } = setup
    const canSelectLanguage = choices.languages.length > 0
    const hint = canSelectLanguage ? Lang_txt_G[txtG.chooseLanguage] : undefined
    const [header, content] =
      page === 'form' ? [formHeader(choices, hint), form(setup)] : [welcomeHeader(hint), guestAndAccountCards(choices)]
    return html`${header} ${canSelectLanguage ? languageControl(choices) : nothing} ${content}`
  },
  onFirstRender: startInstallTimeout,
})

// Exported under the name that the platform's documentation uses.
export { prepareInstallation as function_AutoLoding }
