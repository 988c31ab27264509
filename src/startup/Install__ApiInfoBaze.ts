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

type InstallData = Awaited<ReturnType<typeof fetchInstallData>>

const phoneDetails = () => ({
  device: deviceInfo(deviceField.id),
  platform: deviceInfo(deviceField.platform),
  position: persistent.position,
})

/** Whether the response is complete: it must say whether the phone is blocked. Otherwise, the request is sent again. */
const isCompleteResponse = ({ BlackListIMIE }: { BlackListIMIE: string }) => BlackListIMIE !== ''

/** Requests the languages and countries that the user can select, and whether the app may be installed on this phone. */
const fetchInstallData = () => sendRequest(fetchInstallDataRequest, phoneDetails, { codes: isCompleteResponse })

// ---- What the servers offer ----

/** The languages that the user can select. Undefined if they can't select a language. */
let languages: { key: string; label: string }[] | undefined
/**
 * The countries that the user can select. A `record` is a string such as "Maroc,+212,10,0600000000": the country's name, its
 * dial code, and the length and an example of its phone numbers.
 */
let countries: { record: string; cities: string }[] = []
let canSelectCountry = false
let canSelectCity = false
let isGuestOffered = false
let guest: InstallData['guest']
/**
 * The country, city and district of the guest account. `country` contains all details of the country, or only its name if the
 * details weren't found.
 */
let guestPlace = { country: '', city: '', district: '' }

// ---- What the user has selected ----

const selection = {
  language: '',
  /** The selected country, as a string such as "Maroc,+212,10,0600000000". */
  country: '',
  city: '',
  district: '',
}

/**
 * The `welcome` page lets the user continue as a guest or with an account. The `form` asks for their consent, and usually for
 * a country.
 */
let step: 'welcome' | 'form' = 'form'
/** The title of the form if the user has opened it from the welcome page. */
let formTitle = ''
/** Whether the user has selected a country, or doesn't have to. Only becomes true after a short delay. */
let isCountrySettled = false
/**
 * The location that `fetchInstallData` has sent. It is sent again when the user selects another language, because the screen
 * then reloads.
 */
let sentPosition = ''

/** Opens another screen. Never resolves, so that this screen stays hidden until the other screen opens. */
const openAndWait = (screen: ScreenName, delayMs = 100) => {
  openScreen(screen, { delayMs })
  return waitUntilScreenCloses()
}

const nextScreenDelayMs = 300

/** Opens an installation screen, and stores its name, so that the app continues there after a restart. */
const openAndStoreInstallScreen = (screen: ScreenName, delayMs?: number) => {
  persistent.installScreen = screen
  return openAndWait(screen, delayMs)
}

const countryName = (countryRecord: string) => countryRecord.split(',')[0] ?? ''

const citiesOf = (countryRecord: string) => countries.find(({ record }) => record === countryRecord)?.cities ?? ''

/** Returns the option "All cities", which is used if the user can't select a city. */
const allCitiesOption = () => ({
  key: 'TousVilles',
  label: localized({ fr: 'Toutes les villes', ar: 'كل المدن', en: 'All cities' }),
})

/** Returns the name of the city with this key. If the country's list doesn't contain the city, returns the key. */
const cityName = (encodedCities: string, cityKey: string) => {
  const cities = [...cityListCodec.read(encodedCities), allCitiesOption()]
  return cities.find(({ key }) => key === cityKey)?.label ?? cityKey
}

/** Stores the selection, so that the next screens can use it. */
const storeSelection = ({ language, country: countryRecord, city, district }: typeof selection) => {
  persistent.language = language
  // A record such as "Maroc,+212,10,0600000000".
  persistent.country = countryRecord
  persistent.cities = citiesOf(countryRecord)
  // Used to check later whether the stored cities belong to the user's country.
  persistent.citiesCountry = countryName(countryRecord)
  persistent.city = city
  persistent.cityName = cityName(persistent.cities, city)
  persistent.district = district
}

/** Called when the user has selected a country or doesn't have to. Lets the continue button appear after a short delay. */
const showContinueButton = () =>
  // The delay keeps the user from tapping the button by mistake.
  setTimeout(() => {
    isCountrySettled = true
    // Displays the button, if the user has also accepted the terms.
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

/** Returns a hash of the countries on offer, which changes when the servers offer other countries or another default. */
const hashCountryOffer = ({ GENERALPAYVILLE, GENERALPAYVILLEDIFOO, GENERALPAYVILLEDIFOOTELE, PAYS }: InstallData) =>
  md5Hex([GENERALPAYVILLE, GENERALPAYVILLEDIFOO, GENERALPAYVILLEDIFOOTELE, PAYS].join('__'))

/** Returns a hash of the languages on offer. */
const hashLanguageOffer = ({ GENERALLANGE, LANGE }: InstallData) => md5Hex([GENERALLANGE, LANGE].join('__'))

/**
 * Stores what the servers offer, and returns whether the countries and languages are the same as when the user last selected them.
 */
const storeAndCompareOffers = (data: InstallData) => {
  const countryOffer = hashCountryOffer(data)
  const languageOffer = hashLanguageOffer(data)
  // The offers are pending until the user continues. If the user closes the app before that, it asks for the language and the
  // country again.
  persistent.countryOfferPending = countryOffer
  persistent.languageOfferPending = languageOffer
  return {
    hasSameCountries: countryOffer === persistent.countryOffer,
    hasSameLanguages: languageOffer === persistent.languageOffer,
  }
}

/** Returns the servers' default language, country and city. */
const readServerDefaults = (data: InstallData): typeof selection => {
  // The first part of this field says whether the user can select a language.
  const [, language = defaultLanguage] = data.GENERALLANGE.split(',')
  const [country, city = ''] = data.GENERALPAYVILLEDIFOO.split(',')
  const phoneNumberFormat = data.GENERALPAYVILLEDIFOOTELE
  return { language, country: `${country},${phoneNumberFormat}`, city, district: '' }
}

/** Returns the record of the country with this name. If there is no record, returns the name. */
const findCountryRecord = (name: string, defaultCountry: string) => {
  // The list of countries may be empty, so look at the default country, too.
  const records = [...countries.map(({ record }) => record), defaultCountry]
  return records.find(record => countryName(record) === name) ?? name
}

/** Lets the user select a language. The app's current language is preselected. */
const offerLanguages = (offeredLanguages: NonNullable<typeof languages>) => {
  languages = offeredLanguages
  const currentLanguage = persistent.language || defaultLanguage
  const selected = offeredLanguages.find(({ key }) => key === currentLanguage) ?? offeredLanguages[0]
  if (selected) selection.language = selected.key
}

/** Lets the user select a country, and a city if the servers ask for it. No country is preselected. */
const offerCountries = (data: InstallData) => {
  const [, cityFlag] = data.GENERALPAYVILLE.split(',')
  canSelectCountry = true
  canSelectCity = cityFlag === '1'
  selection.country = ''
}

/** Whether the app keeps the language and the country that the user selected in an earlier installation. */
interface EarlierSelection {
  usesEarlierLanguage: boolean
  usesEarlierCountry: boolean
}

/** Preselects the language and country from an earlier installation, or the servers' defaults. */
const setInitialSelection = (
  defaults: typeof selection,
  { usesEarlierLanguage, usesEarlierCountry }: EarlierSelection,
) => {
  selection.language = usesEarlierLanguage ? persistent.language : defaults.language
  const { country, city, district } = usesEarlierCountry ? persistent : defaults
  Object.assign(selection, { country, city, district })
}

/** Whether the servers let the user select a language or a country. If so, the first part of `field` is "1". */
const allowsSelection = (field: string) => field.split(',')[0] === '1'

/**
 * Returns which options the user has: to select a language, to select a country, and to continue as a guest. A language or
 * country that is kept from an earlier installation can't be selected again.
 */
const findOffers = (data: InstallData, { usesEarlierLanguage, usesEarlierCountry }: EarlierSelection) => ({
  language: allowsSelection(data.GENERALLANGE) && !usesEarlierLanguage,
  country: allowsSelection(data.GENERALPAYVILLE) && !usesEarlierCountry,
  guestAccess: data.guest.offered === '1',
})

/**
 * Whether the form asks for a country: if the user can select one, or if the servers require the phone's location. Always false
 * without a list of countries.
 */
const mustSelectCountry = (data: InstallData, offers: ReturnType<typeof findOffers>) => {
  const isPositionRequired = data.CodActivationComptestateGPS
  return (offers.country || isPositionRequired) && countries.length > 0
}

/** Shows the welcome page before the form, so that the user can continue as a guest. */
const offerGuestAccess = () => {
  isGuestOffered = true
  step = 'welcome'
}

/** Decides what the user can select in the form, and whether a welcome page opens first. */
const prepareForm = (data: InstallData, offers: ReturnType<typeof findOffers>) => {
  const offeredLanguages = languageListCodec.read(data.LANGE)
  if (offers.language && offeredLanguages.length > 0) offerLanguages(offeredLanguages)

  if (mustSelectCountry(data, offers)) offerCountries(data)
  else showContinueButton()

  // Guests, and former guests who have asked for an account, go straight to the form.
  const isOrWasGuest = persistent.guestMode !== guestMode.off
  if (offers.guestAccess && !isOrWasGuest) offerGuestAccess()
}

/** The district that is stored if the user doesn't have to select anything. */
const allDistricts = 'TousRegion'

/** Stores the preselected values, and opens the next screen. */
const continueWithoutForm = ({ usesEarlierCountry }: EarlierSelection) => {
  // A user who keeps the country of an earlier installation also keeps the district.
  const district = usesEarlierCountry ? selection.district : allDistricts
  storeSelection({ ...selection, district })
  return openAndStoreInstallScreen('Install_AcceptedReglement')
}

/**
 * Keeps the guest account in case the user continues as a guest. The servers only send the name of its country, so the
 * country's record is looked up.
 */
const keepGuestAccount = (offeredGuest: InstallData['guest'], defaultCountry: string) => {
  guest = offeredGuest
  const { country, city, district } = guest.account
  guestPlace = { country: findCountryRecord(country, defaultCountry), city, district }
}

/**
 * Lets the user select a language and a country, or continue as a guest, if the servers offer this. If there is nothing to
 * select, opens the next screen.
 */
const offerSelection = (data: InstallData, earlierSelection: EarlierSelection) => {
  const defaults = readServerDefaults(data)
  countries = countryList.read(data.PAYS)
  keepGuestAccount(data.guest, defaults.country)
  setInitialSelection(defaults, earlierSelection)

  const offers = findOffers(data, earlierSelection)
  const hasOffers = Object.values(offers).includes(true)
  return hasOffers ? prepareForm(data, offers) : continueWithoutForm(earlierSelection)
}

/**
 * Deletes the stored location after the servers have received it. If the selected country requires a location, the phone
 * determines it again later.
 */
const forgetSentPosition = () => {
  sentPosition = persistent.position
  persistent.position = ''
}

/** Begins the installation: lets the user select a language and a country, or opens the next screen if they don't have to. */
const beginInstallation = (data: InstallData) => {
  // Guest mode is off by default.
  persistent.guestMode ||= guestMode.off
  const { hasSameCountries, hasSameLanguages } = storeAndCompareOffers(data)
  // The user has already selected from the same countries and languages in an earlier installation.
  if (hasSameCountries && hasSameLanguages) return openAndStoreInstallScreen('Install_AcceptedReglement')
  persistent.installState = installState.begun
  // If only one of the two lists has changed, keep the user's selection from the unchanged list.
  return offerSelection(data, {
    usesEarlierLanguage: hasSameLanguages && persistent.language !== '',
    usesEarlierCountry: hasSameCountries && persistent.country !== '',
  })
}

/** Opens the screen that determines the phone's location. The first screen of the installation then opens again. */
const determinePosition = () => {
  persistent.screenAfterPosition = 'Install__ApiInfoBaze'
  return openAndStoreInstallScreen('Install_GPS')
}

const isPhoneBlocked = ({ BlackListIMIE }: InstallData) => BlackListIMIE !== 'n'

const openBlockedPhoneScreen = () => openAndWait('PageEvents_BlackListIMIE')

/**
 * Whether the servers are under maintenance. If they aren't, the first part of `STOPINSTALL` is "n". Otherwise, the second part
 * says when the maintenance ends.
 */
const isUnderMaintenance = ({ STOPINSTALL }: InstallData) => STOPINSTALL.split('@_@')[0] !== 'n'

/** Opens a screen that says when the maintenance ends. */
const openMaintenanceScreen = ({ STOPINSTALL }: InstallData) => {
  persistent.maintenance = STOPINSTALL
  return openAndWait('PageEvents_StopInstall')
}

/** Whether the servers require the phone's location, and the phone hasn't determined it yet. */
const isPositionMissing = ({ CodActivationComptestateGPS: isPositionRequired }: InstallData) =>
  isPositionRequired && !persistent.position

/** Requests the languages and countries to select from, and begins the installation unless another screen must open first. */
const prepareInstallation = async () => {
  const data = await fetchInstallData()
  writeLog(logSection.installation, `Position : ${data.GPS_countryXcityX}`)
  if (isPhoneBlocked(data)) return openBlockedPhoneScreen()
  if (isUnderMaintenance(data)) return openMaintenanceScreen(data)

  storeAppSettings(data)
  // When the phone's location is determined, this screen opens again and begins the installation.
  if (isPositionMissing(data)) return determinePosition()
  forgetSentPosition()
  return beginInstallation(data)
}

// ---- Selecting ----

/** Stores the language, and reloads the screen to display it. */
const selectLanguage = (selected: string) => {
  persistent.language = selected
  // Without the stored location, the reloaded screen would ask for it again.
  persistent.position = sentPosition
  reloadScreen(200)
}

const selectableCities = () => (canSelectCity ? cityListCodec.read(citiesOf(selection.country)) : [])

/** Selects a country and its first city. */
const selectCountry = (countryRecord: string) => {
  selection.country = countryRecord
  selection.city = (selectableCities()[0] ?? allCitiesOption()).key
  showContinueButton()
  redrawScreen()
}

/** Stores the guest account without its PIN, because the phone only needs to know whether a PIN exists. */
const storeGuestAccount = () => {
  const { account } = guest
  const accountWithoutPin = { ...account, pin: account.pin ? 'y' : '' }
  persistent.guestAccount = guestRecord.write({ ...guest, account: accountWithoutPin })
}

/** Signs the last user out, so that a guest doesn't use the app in their name. */
const signLastUserOut = () => {
  persistent.userId = ''
}

/** Lets the user try the app as a guest, with the country, city and district of the guest account. */
const continueAsGuest = () => {
  signLastUserOut()
  storeGuestAccount()
  persistent.guestMode = guestMode.on
  storeSelection({ language: selection.language, ...guestPlace })
  openAndStoreInstallScreen('Install_AcceptedReglement', nextScreenDelayMs)
}

/** Opens the form for users who have an account or want to create one. */
const openForm = () => {
  // If the user has just tapped the card for guests, the next screen is already opening. All other guests already see the form.
  if (isGuest()) return
  formTitle = localized({ fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' })
  persistent.guestMode = guestMode.off
  step = 'form'
  redrawScreen()
}

const returnToWelcomePage = () => {
  step = 'welcome'
  formTitle = ''
  discardUnsavedInput()
  redrawScreen()
}

/** Returns the function that closes the form, or undefined if there is no welcome page to return to. */
const getCloseFormAction = () => (isGuestOffered && step === 'form' ? returnToWelcomePage : undefined)

/** Stores the user's selection, and opens the next screen. */
const acceptAndContinue = () =>
  setTimeout(() => {
    storeSelection(selection)
    markInputAsSaved()
    writeLog(logSection.installation, `Country : ${selection.country}`)
    openAndStoreInstallScreen('Install_AcceptedReglement', nextScreenDelayMs)
  }, pressEffectMs)

// ---- The view ----

/** Shows the languages as buttons next to each other, or as a select if there are more than four. */
const languageControl = (offered: NonNullable<typeof languages>) => {
  const options = offered.map(({ key, label }) => ({ value: key, label, lang: key }))
  const id = 'idselectlang'
  const label = Lang_txt_G[txtG.chooseLanguage]
  return options.length > 4
    ? select({ id, label, options, value: selection.language, onChange: selectLanguage })
    : segmentedControl({ id, label, options, value: selection.language, onChange: selectLanguage })
}

const welcomeHeader = () => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${appName}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry], { subtitle: languages && Lang_txt_G[txtG.chooseLanguage] })}`

/** Returns the cards of the welcome page: one for continuing as a guest, and one for continuing with an account. */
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

/**
 * Returns the fields for the country, the city and the district. City and district are hidden if there are no cities to
 * select.
 */
const countryFields = () => {
  const cities = selectableCities()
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

/** Returns the cancel and continue buttons below the form. */
const formFooter = () => {
  // Cancelling returns to the welcome page. If there is none, `closeForm` is undefined.
  const closeForm = getCloseFormAction()
  // `isCountrySettled` is also true if the form doesn't ask for a country.
  const canContinue = isCountrySettled && hasAcceptedTerms()
  if (!closeForm && !canContinue) return nothing
  const label = Lang_txt_G[txtG.acceptAndContinue]
  return pageFooter(html`
    <div class="pair">
      ${closeForm && button(Lang_txt_G[txtG.cancel], closeForm, { kind: 'secondary' })}
      ${canContinue ? button(label, tapHandlerWithPressEffect(acceptAndContinue), { id: 'idNext' }) : nothing}
    </div>`)
}

const formHeader = () => {
  const title = formTitle || Lang_txt_G[txtG.languageAndCountry]
  return installStepHeader('globe', title, languages && Lang_txt_G[txtG.chooseLanguage])
}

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
