// The first screen of the installation. The user selects a language, a country and a city, or continues as a guest.
import { html, nothing } from 'lit-html'
import { currentCountry } from '../core/account/currentAccount'
import { logSection, writeLog } from '../core/console'
import { appName, defaultLanguage } from '../core/constants'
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
import { deleteUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
import { guestMode } from '../core/storage/keys'
import { clearVerifiedContact } from '../core/storage/resets'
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
import { allCitiesKey, cityListCodec, countryList, languageListCodec } from '../core/wire/choices'
import {
  defaultPlaceCodec,
  fetchInstallDataRequest,
  guestRecord,
  languageChoiceCodec,
  maintenanceCodec,
  placeChoiceCodec,
} from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import type { ResponseOf } from '../core/wire/verb'
import { installStepHeader } from './installStepHeader'

interface Place {
  /** For example "Maroc,+212,10,0600000000", or '' until a country is selected. See `currentCountry`. */
  countryRecord: string
  /** The key of a city. */
  city: string
  district: string
}

/** Undefined while the screen loads. */
let choices: ReturnType<typeof readChoices> | undefined

/** If the installation is repeated, users keep what the servers still offer, and only select the rest. */
const readChoices = (data: ResponseOf<typeof fetchInstallDataRequest>) => {
  const { canSelectLanguage, fixedLanguage } = languageChoiceCodec.read(data.languageChoice)
  const mustSelectLanguage = canSelectLanguage && !hasSelectedLanguage()
  const languages = mustSelectLanguage ? languageListCodec.read(data.languages) : []
  const currentLanguage = persistent.language || defaultLanguage
  const listedLanguage = languages.find(({ key }) => key === currentLanguage) ?? languages[0]

  const { canSelectCountry, canSelectCity } = placeChoiceCodec.read(data.placeChoice)
  const mustSelectCountry = canSelectCountry && !hasSelectedCountry()
  const countries = countryList.read(data.countries)
  const { country, city } = defaultPlaceCodec.read(data.defaultPlace)
  const defaultPlace = { countryRecord: `${country},${data.defaultPhoneFormat}`, city, district: '' }
  const lastPlace = { countryRecord: persistent.country, city: persistent.city, district: persistent.district }
  // Phones that have to send their location always get the list.
  const showsCountries = (mustSelectCountry || data.requiresPosition) && countries.length > 0

  const { guest } = data
  const place: Place = hasSelectedCountry() ? lastPlace : defaultPlace
  return {
    mustAskUser: mustSelectLanguage || mustSelectCountry || guest.offered,
    languages,
    language: listedLanguage?.key ?? (hasSelectedLanguage() ? currentLanguage : fixedLanguage),
    countries,
    showsCountries,
    canSelectCity,
    place: showsCountries ? { ...place, countryRecord: '' } : place,
    guest,
    /** Whether the user first selects if they continue as a guest or with an account. */
    offersGuestAccess: guest.offered && persistent.guestMode === guestMode.off,
  }
}
type Choices = ReturnType<typeof readChoices>

// ---- Before the screen appears ----

const openAndWait = (screen: ScreenName) => {
  openScreen(screen, { delayMs: 100 })
  return waitUntilScreenCloses()
}

/** Never resolves if another screen opens, so that this one stays hidden. */
const prepareInstallation = async () => {
  const phoneDetails = () => ({
    device: deviceInfo(deviceField.id),
    platform: deviceInfo(deviceField.platform),
    position: persistent.position,
  })
  // An incomplete response doesn't say whether the phone is blocked. The request is then sent again.
  const isComplete = ({ isPhoneBlocked }: { isPhoneBlocked?: boolean }) => isPhoneBlocked !== undefined
  const data = await sendRequest(fetchInstallDataRequest, phoneDetails, { codes: isComplete })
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
  // Each location is only used for one request.
  persistent.position = ''

  persistent.guestMode ||= guestMode.off
  storeOffers(
    [data.placeChoice, data.defaultPlace, data.defaultPhoneFormat, data.countries],
    [data.languageChoice, data.languages],
  )
  if (hasSelectedCountry() && hasSelectedLanguage()) return openAndStoreInstallScreen('Install_AcceptedReglement')

  beginInstallation()
  choices = readChoices(data)
  const { mustAskUser, place } = choices
  // "TousRegion" stands for all districts.
  if (!mustAskUser) return storeAndContinue(choices, { ...place, district: place.district || 'TousRegion' })
}

// ---- The language ----

const languageControl = ({ languages, language }: Choices) =>
  segmentedControl({
    id: 'idselectlang',
    label: Lang_txt_G[txtG.chooseLanguage],
    options: languages.map(({ key, label }) => ({ value: key, label, lang: key })),
    value: language,
    onChange: selected => {
      persistent.language = selected
      reloadScreen(200)
    },
  })

// ---- As a guest or with an account ----

const welcomeHeader = () => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${appName}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry])}`

const continueAsGuest = (choices: Choices) => {
  // Sign the last user out, so that the guest doesn't use the app in their name.
  persistent.userId = ''
  const { guest } = choices
  const { pin, country, city, district } = guest.account
  // Don't store the PIN, because the phone only needs to know whether it exists.
  persistent.guestAccount = guestRecord.write({ ...guest, account: { ...guest.account, pin: pin && 'y' } })
  persistent.guestMode = guestMode.on
  void storeAndContinue(choices, { countryRecord: country, city, district })
}

let continuesWithAccount = false

const continueWithAccount = () => {
  continuesWithAccount = true
  redrawScreen()
}

const guestAndAccountCards = (choices: Choices) => [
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
      onTap: tapHandlerWithPressEffect(continueWithAccount),
    }),
    { id: 'divafiche__slect_compte' },
  ),
]

// ---- The form ----

const formHeader = () => {
  const title = continuesWithAccount
    ? localized({ fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' })
    : Lang_txt_G[txtG.languageAndCountry]
  return installStepHeader('globe', title)
}

const countryName = (countryRecord: string) => countryRecord.split(',')[0] ?? ''

/** The fields change `place`. */
const placeFields = ({ place, countries, canSelectCity }: Choices) => {
  const selectableCities = () => {
    const country = countries.find(({ record }) => record === place.countryRecord)
    return canSelectCity && country ? cityListCodec.read(country.cities) : []
  }
  const cities = selectableCities()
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
        place.city = selectableCities()[0]?.key ?? allCitiesKey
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

const acceptAndContinue = (choices: Choices) =>
  runWhenPressEffectEnds(() => {
    deleteUnsavedInput()
    void storeAndContinue(choices, choices.place)
  })

const form = (choices: Choices) => html`
  ${choices.showsCountries ? placeFields(choices) : nothing}
  ${consentCheckboxes(redrawScreen)}
  ${
    choices.place.countryRecord && hasAcceptedTerms()
      ? pageFooter(
          button(
            Lang_txt_G[txtG.acceptAndContinue],
            tapHandlerWithPressEffect(() => acceptAndContinue(choices)),
            { id: 'idNext' },
          ),
        )
      : nothing
  }`

// ---- Once everything is selected ----

const storeAndContinue = ({ language, countries }: Choices, { countryRecord, city, district }: Place) => {
  const country = countryName(countryRecord)
  writeLog(logSection.installation, `Country : ${country}`)
  if (country !== currentCountry().country) {
    // The number is stored without its dial code, so it would be somebody else's in the new country.
    clearVerifiedContact()
    persistent.lastVerificationSettings = ''
    persistent.lastVerificationHash = ''
  }
  persistent.language = language
  persistent.country = countryRecord
  persistent.cities = countries.find(({ record }) => countryName(record) === country)?.cities ?? ''
  persistent.city = city
  persistent.cityName = cityListCodec.read(persistent.cities).find(({ key }) => key === city)?.label ?? city
  persistent.district = district
  return openAndStoreInstallScreen('Install_AcceptedReglement', 300)
}

// ---- The screen ----

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  isHiddenUntilLoaded: true,
  load: prepareInstallation,
  view: () => {
    if (!choices) return nothing
    const isWelcomePage = choices.offersGuestAccess && !continuesWithAccount
    return html`
      ${isWelcomePage ? welcomeHeader() : formHeader()}
      ${choices.languages.length > 0 ? languageControl(choices) : nothing}
      ${isWelcomePage ? guestAndAccountCards(choices) : form(choices)}`
  },
  onFirstRender: startInstallTimeout,
})

// Exported under the name that the platform's documentation uses.
export { prepareInstallation as function_AutoLoding }
