// The first screen of the installation. The servers say whether the phone can be set up now, and what the user can select: a language,
// a country and a city. The user can also continue as a guest.
import { html, nothing } from 'lit-html'
import './startup.css'
import { currentCountry } from '../core/account/currentAccount'
import { logOutUser } from '../core/account/signInState'
import { logSection, writeLog } from '../core/console'
import { appName, defaultLanguage } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { capitalize } from '../core/formats/strings'
import { requireCurrentInstallStep } from '../core/guards'
import { openAndStoreInstallScreen, startInstallTimeout } from '../core/installSteps'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, runWhenPressEffectEnds, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { deleteUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
import { guestMode, installState } from '../core/storage/keys'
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
import type { Decoded } from '../core/wire/codec'
import { md5Hex } from '../core/wire/envelope'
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

type InstallData = ResponseOf<typeof fetchInstallDataRequest>

// ---- Before the screen appears: can the phone be set up now? ----

/** Never resolves if another screen opens. */
const fetchInstallData = async (): Promise<InstallData> => {
  const phoneDetails = () => ({
    device: deviceInfo(deviceField.id),
    platform: deviceInfo(deviceField.platform),
    position: persistent.position,
  })
  // An incomplete response doesn't say whether the phone is blocked. The request is then sent again.
  const isComplete = ({ isPhoneBlocked }: { isPhoneBlocked?: boolean }) => isPhoneBlocked !== undefined
  const data = await sendRequest(fetchInstallDataRequest, phoneDetails, { codes: isComplete })
  writeLog(logSection.installation, `Position : ${data.detectedPlace}`)
  if (data.isPhoneBlocked) return openStatusScreen('PageEvents_BlackListIMIE')
  if (maintenanceCodec.read(data.maintenance).isOngoing) {
    persistent.maintenance = data.maintenance
    return openStatusScreen('PageEvents_StopInstall')
  }

  // These settings are the same in all countries.
  persistent.logSettings = data.logSettings
  persistent.latestInstallCode = data.latestRelease.installCode
  persistent.versionNumber = data.latestRelease.version
  persistent.languages = data.languages
  persistent.canHideUsers = data.canHideUsers
  persistent.guestMode ||= guestMode.off

  if (data.requiresPosition && !persistent.position) {
    // `phonePosition.ts` returns to this screen, which then sends the location.
    persistent.screenAfterPosition = 'Install__ApiInfoBaze'
    return openAndStoreInstallScreen('Install_GPS')
  }
  // Each location is only used for one request.
  persistent.position = ''
  return data
}

const openStatusScreen = (screen: ScreenName) => {
  openScreen(screen, { delayMs: 100 })
  return waitUntilScreenCloses()
}

// ---- What the user can select ----

interface Choices {
  /** Empty if the user can't select the language. */
  languages: Decoded<typeof languageListCodec>
  /** Stored when the user continues, because until then, the screen's texts are still in the last language. */
  language: string
  countries: Decoded<typeof countryList>
  showsCountries: boolean
  canSelectCity: boolean
  /** Otherwise, the screen doesn't appear. */
  mustAskUser: boolean
  guest: InstallData['guest']
}
/** Set before the first page is displayed. */
let choices: Choices

interface Place {
  /** For example "Maroc,+212,10,0600000000", or '' until a country is selected. See `currentCountry`. */
  countryRecord: string
  /** The key of a city. */
  city: string
  district: string
}
/** What the user has selected so far. */
let place: Place

/** Displays nothing while the screen loads. */
let page: () => unknown = () => nothing

const loadChoices = async () => {
  const data = await fetchInstallData()
  const { keepsLanguage, keepsCountry } = compareWithLastInstallation(data)
  if (keepsLanguage && keepsCountry) return openAndStoreInstallScreen('Install_AcceptedReglement')
  // From now on, the app continues with the current step after a restart.
  persistent.installState = installState.begun

  choices = readChoices(data, keepsLanguage, keepsCountry)
  place = keepsCountry ? lastPlace() : defaultPlace(data)
  // "TousRegion" stands for all districts.
  if (!choices.mustAskUser) return storePlaceAndContinue(keepsCountry ? place : { ...place, district: 'TousRegion' })
  if (choices.showsCountries) place.countryRecord = ''
  // Guests who want an account of their own aren't asked again.
  const offersGuestAccess = data.guest.offered && persistent.guestMode === guestMode.off
  page = offersGuestAccess ? welcomePage : () => placeForm(Lang_txt_G[txtG.languageAndCountry])
}

/** If the installation is repeated, users keep what they have selected, unless the servers now offer something else. */
const compareWithLastInstallation = (data: InstallData) => {
  const countryOffer = [data.placeChoice, data.defaultPlace, data.defaultPhoneFormat, data.countries]
  persistent.countryOfferPending = md5Hex(countryOffer.join('__'))
  persistent.languageOfferPending = md5Hex([data.languageChoice, data.languages].join('__'))
  return {
    keepsLanguage: persistent.language !== '' && persistent.languageOffer === persistent.languageOfferPending,
    keepsCountry: persistent.country !== '' && persistent.countryOffer === persistent.countryOfferPending,
  }
}

const readChoices = (data: InstallData, keepsLanguage: boolean, keepsCountry: boolean): Choices => {
  const { canSelectLanguage, fixedLanguage } = languageChoiceCodec.read(data.languageChoice)
  const languages = canSelectLanguage && !keepsLanguage ? languageListCodec.read(data.languages) : []
  const language = keepsLanguage ? persistent.language : (initialLanguage(languages) ?? fixedLanguage)

  const { canSelectCountry, canSelectCity } = placeChoiceCodec.read(data.placeChoice)
  const mustSelectCountry = canSelectCountry && !keepsCountry
  const countries = countryList.read(data.countries)
  // Phones that have to send their location get the list whenever there is anything to select.
  const showsCountries = (mustSelectCountry || data.requiresPosition) && countries.length > 0

  const mustAskUser = languages.length > 0 || mustSelectCountry || data.guest.offered
  return { languages, language, countries, showsCountries, canSelectCity, mustAskUser, guest: data.guest }
}

const initialLanguage = (languages: Choices['languages']) => {
  const currentLanguage = persistent.language || defaultLanguage
  return (languages.find(({ key }) => key === currentLanguage) ?? languages[0])?.key
}

const lastPlace = (): Place => ({
  countryRecord: persistent.country,
  city: persistent.city,
  district: persistent.district,
})

const defaultPlace = (data: InstallData): Place => {
  const { country, city } = defaultPlaceCodec.read(data.defaultPlace)
  return { countryRecord: `${country},${data.defaultPhoneFormat}`, city, district: '' }
}

// ---- The first page: as a guest or with an account? ----

const languageControl = () =>
  choices.languages.length > 0
    ? segmentedControl({
        id: 'idselectlang',
        label: Lang_txt_G[txtG.chooseLanguage],
        options: choices.languages.map(({ key, label }) => ({ value: key, label, lang: key })),
        value: choices.language,
        onChange: selected => {
          persistent.language = selected
          reloadScreen(200)
        },
      })
    : nothing

const welcomePage = () => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${appName}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry])}
  ${languageControl()}
  ${card(
    row({
      leading: 'eye',
      tone: 'orange',
      title: Lang_txt_G[txtG.guest],
      text: Lang_txt_G[txtG.logInAsGuest],
      onTap: tapHandlerWithPressEffect(continueAsGuest),
    }),
    { id: 'divafiche__slect_guest' },
  )}
  ${card(
    row({
      leading: 'user',
      title: Lang_txt_G[txtG.yourAccount],
      text: Lang_txt_G[txtG.logInOrCreateAccount],
      onTap: tapHandlerWithPressEffect(() => {
        page = () => placeForm(localized(signInTitle))
        redrawScreen()
      }),
    }),
    { id: 'divafiche__slect_compte' },
  )}`

const signInTitle = { fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' }

const continueAsGuest = () => {
  // If the installation is repeated, somebody may still be signed in.
  logOutUser({ opensNextScreen: false })
  const { guest } = choices
  const { pin, country, city, district } = guest.account
  // Don't store the PIN, because the phone only needs to know whether it exists.
  persistent.guestAccount = guestRecord.write({ ...guest, account: { ...guest.account, pin: pin && 'y' } })
  persistent.guestMode = guestMode.on
  void storePlaceAndContinue({ countryRecord: country, city, district })
}

// ---- The second page: the country and the city ----

const placeForm = (title: string) => html`
  ${pageHeader(title)}
  ${languageControl()}
  ${choices.showsCountries ? placeFields() : nothing}
  ${consentCheckboxes(redrawScreen)}
  ${place.countryRecord && hasAcceptedTerms() ? pageFooter(acceptButton()) : nothing}`

const acceptButton = () => {
  const accept = () => {
    deleteUnsavedInput()
    void storePlaceAndContinue(place)
  }
  const handleTap = tapHandlerWithPressEffect(() => runWhenPressEffectEnds(accept))
  return button(Lang_txt_G[txtG.acceptAndContinue], handleTap, { id: 'idNext' })
}

const countryName = (countryRecord: string) => countryRecord.split(',')[0] ?? ''

const selectableCities = () => {
  const country = choices.countries.find(({ record }) => record === place.countryRecord)
  return choices.canSelectCity && country ? cityListCodec.read(country.cities) : []
}

const placeFields = () => {
  const cities = selectableCities()
  const hidden = cities.length === 0
  return [
    select({
      id: 'idselectpays',
      label: Lang_txt_G[txtG.chooseCountry],
      icon: 'pin',
      placeholder: Lang_txt_G[txtG.select],
      options: choices.countries.map(({ record }) => ({ value: record, label: capitalize(countryName(record)) })),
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

// ---- Once everything is selected ----

const storePlaceAndContinue = ({ countryRecord, city, district }: Place) => {
  const country = countryName(countryRecord)
  writeLog(logSection.installation, `Country : ${country}`)
  if (country !== currentCountry().country) {
    // The number is stored without its dial code, so it would be somebody else's in the new country.
    clearVerifiedContact()
    persistent.lastVerificationSettings = ''
    persistent.lastVerificationHash = ''
  }
  persistent.language = choices.language
  persistent.country = countryRecord
  persistent.cities = choices.countries.find(({ record }) => countryName(record) === country)?.cities ?? ''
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
  load: loadChoices,
  view: () => page(),
  onFirstRender: startInstallTimeout,
})

// Exported under the name that the platform's documentation uses.
export { loadChoices as function_AutoLoding }
