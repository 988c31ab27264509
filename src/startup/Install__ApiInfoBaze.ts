// The first screen of the installation. The user selects a language, a country and a city, or continues as a guest.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { logSection, writeLog } from '../core/console'
import { appName, defaultLanguage } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { capitalize } from '../core/formats/capitalize'
import { startInstallTimeout } from '../core/installTimeout'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { discardUnsavedInput, markInputAsSaved } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen, requireCurrentInstallStep } from '../core/screen'
import { guestMode, installState } from '../core/storage/keys'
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
import { cityListCodec, countryList, languageListCodec } from '../core/wire/choices'
import { md5Hex } from '../core/wire/envelope'
import { fetchInstallDataRequest, guestRecord } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import { installStepHeader } from './installStepHeader'
import { openAndStoreInstallScreen } from './installSteps'

type InstallData = Awaited<ReturnType<typeof fetchInstallData>>

const fetchInstallData = () => {
  const phoneDetails = () => ({
    device: deviceInfo(deviceField.id),
    platform: deviceInfo(deviceField.platform),
    position: persistent.position,
  })
  // A complete response says whether the phone is blocked. Otherwise, the request is sent again.
  const isComplete = ({ BlackListIMIE }: { BlackListIMIE: string }) => BlackListIMIE !== ''
  return sendRequest(fetchInstallDataRequest, phoneDetails, { codes: isComplete })
}

// ---- What the servers offer ----

/** Undefined if the user can't select a language. */
let languages: { key: string; label: string }[] | undefined
/** A `record` contains the country's name, its dial code, and the length and an example of its phone numbers. */
let countries: { record: string; cities: string }[] = []
let canSelectCountry = false
let canSelectCity = false
let isGuestOffered = false
let guest: InstallData['guest']
/** The record of the guest account's country, or only the country's name if it has no record. */
let guestCountry = ''

// ---- What the user has selected ----

/** `country` is a record, such as "Maroc,+212,10,0600000000". */
const selection = { language: '', country: '', city: '', district: '' }

/**
 * The `welcome` page lets the user continue as a guest or with an account. The `form` asks for their consent, and usually for
 * a country.
 */
let step: 'welcome' | 'form' = 'form'
/** The title of the form if the user has opened it from the welcome page. */
let formTitle = ''
/** Whether the user has selected a country, or doesn't have to. */
let isCountrySettled = false
/** The location that the servers have received. */
let sentPosition = ''

/** Opens another screen. Never resolves, so that this screen stays hidden until the other screen opens. */
const openAndWait = (screen: ScreenName) => {
  openScreen(screen, { delayMs: 100 })
  return waitUntilScreenCloses()
}

const nextScreenDelayMs = 300

const countryName = (countryRecord: string) => countryRecord.split(',')[0] ?? ''

const citiesOf = (countryRecord: string) => countries.find(({ record }) => record === countryRecord)?.cities ?? ''

/** Used if the user can't select a city. */
const allCitiesOption = () => ({
  key: 'TousVilles',
  label: localized({ fr: 'Toutes les villes', ar: 'كل المدن', en: 'All cities' }),
})

const cityName = (encodedCities: string, cityKey: string) => {
  const cities = [...cityListCodec.read(encodedCities), allCitiesOption()]
  return cities.find(({ key }) => key === cityKey)?.label ?? cityKey
}

const storeSelection = ({ language, country: countryRecord, city, district }: typeof selection) => {
  persistent.language = language
  persistent.country = countryRecord
  persistent.cities = citiesOf(countryRecord)
  // Used to check later whether the stored cities belong to the user's country.
  persistent.citiesCountry = countryName(countryRecord)
  persistent.city = city
  persistent.cityName = cityName(persistent.cities, city)
  persistent.district = district
}

/** The button only appears if the user has also accepted the terms. */
const showContinueButton = () =>
  // The delay keeps the user from tapping the button by mistake.
  setTimeout(() => {
    isCountrySettled = true
    redrawScreen()
  }, 500)

// ---- Loading ----

/** Stores the settings that don't depend on the country. */
const storeAppSettings = (data: InstallData) => {
  persistent.logSettings = data.appsfonctionalert
  persistent.latestInstallCode = data.CODINSTALLVERSIONID.id
  persistent.versionNumber = data.CODINSTALLVERSIONID.version
  persistent.languages = data.LANGE
  persistent.canHideUsers = data.appsGistionCCU4_HideAccount
}

const readServerDefaults = (data: InstallData): typeof selection => {
  // The first part of this field says whether the user can select a language.
  const [, language = defaultLanguage] = data.GENERALLANGE.split(',')
  const [country, city = ''] = data.GENERALPAYVILLEDIFOO.split(',')
  const phoneNumberFormat = data.GENERALPAYVILLEDIFOOTELE
  return { language, country: `${country},${phoneNumberFormat}`, city, district: '' }
}

const findCountryRecord = (name: string, defaultCountry: string) => {
  // The list of countries may be empty, so look at the default country, too.
  const records = [...countries.map(({ record }) => record), defaultCountry]
  return records.find(record => countryName(record) === name) ?? name
}

/** Whether the servers let the user select a language or a country. If so, the first part of `field` is "1". */
const allowsSelection = (field: string) => field.split(',')[0] === '1'

/** Decides what the user can select in the form, and whether a welcome page opens first. */
const prepareForm = (data: InstallData, offers: Record<'language' | 'country' | 'guestAccess', boolean>) => {
  const offeredLanguages = languageListCodec.read(data.LANGE)
  const currentLanguage = persistent.language || defaultLanguage
  const preselected = offeredLanguages.find(({ key }) => key === currentLanguage) ?? offeredLanguages[0]
  if (offers.language && preselected) {
    languages = offeredLanguages
    selection.language = preselected.key
  }

  const isPositionRequired = data.CodActivationComptestateGPS
  canSelectCountry = (offers.country || isPositionRequired) && countries.length > 0
  if (canSelectCountry) {
    canSelectCity = data.GENERALPAYVILLE.split(',')[1] === '1'
    // No country is preselected.
    selection.country = ''
  } else {
    showContinueButton()
  }

  // Guests, and former guests who have asked for an account, go straight to the form.
  const isOrWasGuest = persistent.guestMode !== guestMode.off
  if (offers.guestAccess && !isOrWasGuest) {
    isGuestOffered = true
    step = 'welcome'
  }
}

/** If the servers don't let the user select anything, opens the next screen. */
const offerSelection = (
  data: InstallData,
  { usesEarlierLanguage, usesEarlierCountry }: Record<'usesEarlierLanguage' | 'usesEarlierCountry', boolean>,
) => {
  const defaults = readServerDefaults(data)
  countries = countryList.read(data.PAYS)
  guest = data.guest
  guestCountry = findCountryRecord(guest.account.country, defaults.country)

  selection.language = usesEarlierLanguage ? persistent.language : defaults.language
  const { country, city, district } = usesEarlierCountry ? persistent : defaults
  Object.assign(selection, { country, city, district })

  const offers = {
    language: allowsSelection(data.GENERALLANGE) && !usesEarlierLanguage,
    country: allowsSelection(data.GENERALPAYVILLE) && !usesEarlierCountry,
    guestAccess: guest.offered === '1',
  }
  if (Object.values(offers).includes(true)) return prepareForm(data, offers)

  // By default, all districts. A user who keeps the country of an earlier installation also keeps the district.
  if (!usesEarlierCountry) selection.district = 'TousRegion'
  storeSelection(selection)
  return openAndStoreInstallScreen('Install_AcceptedReglement')
}

const beginInstallation = (data: InstallData) => {
  persistent.guestMode ||= guestMode.off
  // These hashes change when the servers offer other countries or languages, or another default.
  const { GENERALPAYVILLE, GENERALPAYVILLEDIFOO, GENERALPAYVILLEDIFOOTELE, PAYS, GENERALLANGE, LANGE } = data
  const countryOffer = md5Hex([GENERALPAYVILLE, GENERALPAYVILLEDIFOO, GENERALPAYVILLEDIFOOTELE, PAYS].join('__'))
  const languageOffer = md5Hex([GENERALLANGE, LANGE].join('__'))
  // The offers are pending until the user continues. If the user closes the app before that, it asks for the language and
  // the country again.
  persistent.countryOfferPending = countryOffer
  persistent.languageOfferPending = languageOffer

  const hasSameCountries = countryOffer === persistent.countryOffer
  const hasSameLanguages = languageOffer === persistent.languageOffer
  // The user has already selected from the same countries and languages in an earlier installation.
  if (hasSameCountries && hasSameLanguages) return openAndStoreInstallScreen('Install_AcceptedReglement')
  persistent.installState = installState.begun
  // If only one of the two lists has changed, keep the user's selection from the unchanged list.
  return offerSelection(data, {
    usesEarlierLanguage: hasSameLanguages && persistent.language !== '',
    usesEarlierCountry: hasSameCountries && persistent.country !== '',
  })
}

/** Begins the installation, unless another screen must open first. */
const prepareInstallation = async () => {
  const data = await fetchInstallData()
  writeLog(logSection.installation, `Position : ${data.GPS_countryXcityX}`)
  const isPhoneBlocked = data.BlackListIMIE !== 'n'
  if (isPhoneBlocked) return openAndWait('PageEvents_BlackListIMIE')

  // During a maintenance, the second part of this field says when it ends.
  const isUnderMaintenance = data.STOPINSTALL.split('@_@')[0] !== 'n'
  if (isUnderMaintenance) {
    persistent.maintenance = data.STOPINSTALL
    return openAndWait('PageEvents_StopInstall')
  }

  storeAppSettings(data)
  const isPositionMissing = data.CodActivationComptestateGPS && !persistent.position
  if (isPositionMissing) {
    // When the phone's location is determined, this screen opens again and begins the installation.
    persistent.screenAfterPosition = 'Install__ApiInfoBaze'
    return openAndStoreInstallScreen('Install_GPS')
  }

  // The servers have received the location. If the selected country requires one, the phone determines it again later.
  sentPosition = persistent.position
  persistent.position = ''
  return beginInstallation(data)
}

// ---- Selecting ----

const selectLanguage = (selected: string) => {
  persistent.language = selected
  // Without the stored location, the reloaded screen would ask for it again.
  persistent.position = sentPosition
  reloadScreen(200)
}

const selectableCities = () => (canSelectCity ? cityListCodec.read(citiesOf(selection.country)) : [])

const selectCountry = (countryRecord: string) => {
  selection.country = countryRecord
  selection.city = (selectableCities()[0] ?? allCitiesOption()).key
  showContinueButton()
  redrawScreen()
}

const continueAsGuest = () => {
  // Sign the last user out, so that the guest doesn't use the app in their name.
  persistent.userId = ''
  // Don't store the PIN, because the phone only needs to know whether it exists.
  const { pin, city, district } = guest.account
  persistent.guestAccount = guestRecord.write({ ...guest, account: { ...guest.account, pin: pin ? 'y' : '' } })
  persistent.guestMode = guestMode.on
  storeSelection({ language: selection.language, country: guestCountry, city, district })
  openAndStoreInstallScreen('Install_AcceptedReglement', nextScreenDelayMs)
}

const openForm = () => {
  // If the user has just tapped the card for guests, the next screen is already opening. All other guests already see the form.
  if (isGuest()) return
  formTitle = localized({ fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' })
  step = 'form'
  redrawScreen()
}

const returnToWelcomePage = () => {
  step = 'welcome'
  formTitle = ''
  discardUnsavedInput()
  redrawScreen()
}

/** Undefined if there is no welcome page to return to. */
const getCloseFormAction = () => (isGuestOffered && step === 'form' ? returnToWelcomePage : undefined)

const acceptAndContinue = () =>
  setTimeout(() => {
    storeSelection(selection)
    markInputAsSaved()
    writeLog(logSection.installation, `Country : ${selection.country}`)
    openAndStoreInstallScreen('Install_AcceptedReglement', nextScreenDelayMs)
  }, pressEffectMs)

// ---- The view ----

const languageControl = (offered: NonNullable<typeof languages>) => {
  const options = offered.map(({ key, label }) => ({ value: key, label, lang: key }))
  const control = options.length > 4 ? select : segmentedControl
  return control({
    id: 'idselectlang',
    label: Lang_txt_G[txtG.chooseLanguage],
    options,
    value: selection.language,
    onChange: selectLanguage,
  })
}

const welcomeHeader = () => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${appName}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry], { subtitle: languages && Lang_txt_G[txtG.chooseLanguage] })}`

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
      options: countries.map(({ record: countryRecord }) => ({
        value: countryRecord,
        label: capitalize(countryName(countryRecord)),
      })),
      value: selection.country,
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

const formFooter = () => {
  const closeForm = getCloseFormAction()
  const canContinue = isCountrySettled && hasAcceptedTerms()
  if (!closeForm && !canContinue) return nothing
  const label = Lang_txt_G[txtG.acceptAndContinue]
  return pageFooter(html`
    <div class="pair">
      ${closeForm && button(Lang_txt_G[txtG.cancel], closeForm, { kind: 'secondary' })}
      ${canContinue ? button(label, tapHandlerWithPressEffect(acceptAndContinue), { id: 'idNext' }) : nothing}
    </div>`)
}

const formHeader = () =>
  installStepHeader(
    'globe',
    formTitle || Lang_txt_G[txtG.languageAndCountry],
    languages && Lang_txt_G[txtG.chooseLanguage],
  )

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  isHiddenUntilLoaded: true,
  getCloseAction: getCloseFormAction,
  load: prepareInstallation,
  reopenForm: openForm,
  view: () => {
    const isForm = step === 'form'
    return html`
      ${isForm ? formHeader() : welcomeHeader()}
      ${languages && languageControl(languages)}
      ${isForm ? [canSelectCountry ? countryFields() : nothing, consentCheckboxes(redrawScreen)] : nothing}
      ${isForm ? formFooter() : guestAndAccountCards()}`
  },
  onFirstRender: startInstallTimeout,
})

// Exported under the name that the platform's documentation uses.
export { prepareInstallation as function_AutoLoding }
