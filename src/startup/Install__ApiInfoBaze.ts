// The first screen of the installation. The user selects a language, a country and a city, or continues as a guest.
import { html, nothing } from 'lit-html'
import { currentCountry, isGuest } from '../core/account'
import { Function_console, logSection } from '../core/console'
import { Divor_lang, name_aplication } from '../core/constants'
import { deviceField, function_deviceinfox } from '../core/device/info'
import { capitalize } from '../core/formats/capitalize'
import { fonction_ProtictionPageTime } from '../core/installTimeout'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { discardInput, markAsSaved } from '../core/request/unsavedInput'
import { defineScreen, draw, requireInstallStep } from '../core/screen'
import { guestMode, installState } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { button, card, field, pageFooter, pageHeader, row, segmentedControl, select, showPressedThen } from '../core/ui'
import { finalChoiceText } from '../core/ui/finalChoiceText'
import { consentCheckboxes, hasConsented } from '../core/ui/legal'
import { cityListCodec, countryList, languageListCodec } from '../core/wire/choices'
import { md5Hex } from '../core/wire/envelope'
import { guestRecord, InstallDivor_list } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import { stepHeader } from './stepHeader'

type InstallData = Awaited<ReturnType<typeof fetchInstallData>>

const fetchInstallData = () =>
  ask(
    InstallDivor_list,
    () => ({
      device: function_deviceinfox(deviceField.id),
      platform: function_deviceinfox(deviceField.platform),
      position: persistent.position,
    }),
    // Repeat the request if the response was cut off before it says whether the phone is blocked.
    { codes: ({ BlackListIMIE }) => BlackListIMIE !== '' },
  )

// ---- What the servers offer ----

/** The languages to select from. Undefined if the user can't select a language. */
let languages: { key: string; label: string }[] | undefined
let countries: { record: string; cities: string }[] = []
let canSelectCountry = false
let canSelectCity = false
let isGuestOffered = false
let guest: InstallData['guest']
/** The country's record for guests, or only its name if there is no such record. */
let guestCountry = ''

// ---- What the user has selected ----

let language = ''
/** The record of the country, as the servers send it: `name,dial code,digits of a phone number,example`. */
let country = ''
let city = ''
let district = ''

/** `welcome` lets the user continue as a guest or with an account, `form` asks for the country. */
let step: 'welcome' | 'form' = 'form'
/** The title of the form if the user has opened it from the welcome page. */
let formTitle = ''
let isContinueButtonReady = false
/** The phone's position. The store only has it until the first request, and again when the screen reloads. */
let position = ''

const openAndWait = (screen: ScreenName, delayMs = 100) => {
  openScreen(screen, { delayMs })
  return waitForNextScreen()
}

const openInstallScreen = (screen: ScreenName, delayMs?: number) => {
  persistent.installScreen = screen
  return openAndWait(screen, delayMs)
}

const citiesOf = (countryRecord: string) => countries.find(({ record }) => record === countryRecord)?.cities ?? ''

/** Used as the city in countries without a list of cities. */
const allCities = () => ({
  key: 'TousVilles',
  label: localized({ fr: 'Toutes les villes', ar: 'كل المدن', en: 'All cities' }),
})

const storeSelection = (selectedDistrict: string) => {
  persistent.language = language
  persistent.country = country
  persistent.cities = citiesOf(country)
  persistent.citiesCountry = currentCountry().country
  persistent.city = city
  const knownCities = [...cityListCodec.read(persistent.cities), allCities()]
  persistent.cityName = knownCities.find(({ key }) => key === city)?.label ?? city
  persistent.district = selectedDistrict
}

const showContinueButtonSoon = () =>
  setTimeout(() => {
    isContinueButtonReady = true
    draw()
  }, 500)

// ---- Loading ----

const storeAppSettings = (data: InstallData) => {
  persistent.logSettings = data.appsfonctionalert
  persistent.latestVersionId = data.CODINSTALLVERSIONID.id
  persistent.versionNumber = data.CODINSTALLVERSIONID.version
  persistent.languages = data.LANGE
  persistent.canHideUsers = data.appsGistionCCU4_HideAccount
}

/**
 * Stores hashes of the offered countries and languages. Returns whether they are the same as those that the user has already
 * selected from.
 */
const storeAndCompareOffers = (data: InstallData) => {
  const { GENERALPAYVILLE, GENERALPAYVILLEDIFOO, GENERALPAYVILLEDIFOOTELE, GENERALLANGE, LANGE, PAYS } = data
  const countryOffer = md5Hex([GENERALPAYVILLE, GENERALPAYVILLEDIFOO, GENERALPAYVILLEDIFOOTELE, PAYS].join('__'))
  const languageOffer = md5Hex([GENERALLANGE, LANGE].join('__'))
  persistent.countryOfferPending = countryOffer
  persistent.languageOfferPending = languageOffer
  return {
    hasSameCountries: persistent.countryOffer === countryOffer,
    hasSameLanguages: persistent.languageOffer === languageOffer,
  }
}

/** The servers send only the name of the guests' country. The record with its dial code is among the others. */
const findGuestCountry = (defaultCountry: string) => {
  const name = guest.account.country
  const records = [...countries.map(({ record }) => record), defaultCountry]
  return records.find(record => record.startsWith(`${name},`)) ?? name
}

const offerLanguages = (offered: NonNullable<typeof languages>, defaultLanguage: string) => {
  languages = offered
  const currentLanguage = persistent.language || Divor_lang
  language = (offered.find(({ key }) => key === currentLanguage) ?? offered[0])?.key ?? defaultLanguage
}

/** Decides what the user can select, and sets the default values. If nothing is offered, continues with those. */
const prepareSelection = (
  data: InstallData,
  { hasSameCountries, hasSameLanguages }: ReturnType<typeof storeAndCompareOffers>,
) => {
  const [languageFlag, defaultLanguage = Divor_lang] = data.GENERALLANGE.split(',')
  const [countryFlag, cityFlag] = data.GENERALPAYVILLE.split(',')
  const [defaultCountryName, defaultCity = ''] = data.GENERALPAYVILLEDIFOO.split(',')
  const defaultCountry = `${defaultCountryName},${data.GENERALPAYVILLEDIFOOTELE}`
  // If the offer is the same as before, keep what the user has selected from it.
  const keepsLanguage = hasSameLanguages && persistent.language !== ''
  const keepsCountry = hasSameCountries && persistent.country !== ''
  const offersLanguage = languageFlag === '1' && !keepsLanguage
  const offersCountry = countryFlag === '1' && !keepsCountry

  countries = countryList.read(data.PAYS)
  guest = data.guest
  guestCountry = findGuestCountry(defaultCountry)
  language = keepsLanguage ? persistent.language : defaultLanguage
  country = keepsCountry ? persistent.country : defaultCountry
  city = keepsCountry ? persistent.city : defaultCity
  district = keepsCountry ? persistent.district : ''

  const hasNothingToSelect = !offersLanguage && !offersCountry && guest.offered !== '1'
  if (hasNothingToSelect) {
    storeSelection(keepsCountry ? district : 'TousRegion')
    return openInstallScreen('Install_AcceptedReglement')
  }

  const offeredLanguages = languageListCodec.read(data.LANGE)
  if (offersLanguage && offeredLanguages.length) offerLanguages(offeredLanguages, defaultLanguage)
  // If the country requires the phone's position, the user selects the country in any case.
  canSelectCountry = (offersCountry || data.CodActivationComptestateGPS) && countries.length > 0
  if (canSelectCountry) {
    country = ''
    canSelectCity = cityFlag === '1'
  } else {
    showContinueButtonSoon()
  }
  isGuestOffered = guest.offered === '1' && persistent.guestMode === guestMode.off
  if (isGuestOffered) step = 'welcome'
}

const function_AutoLoding = async () => {
  const data = await fetchInstallData()
  Function_console(logSection.installation, `Position : ${data.GPS_countryXcityX}`)
  const isPhoneBlocked = data.BlackListIMIE !== 'n'
  if (isPhoneBlocked) return openAndWait('PageEvents_BlackListIMIE')
  const isUnderMaintenance = data.STOPINSTALL.split('@_@')[0] !== 'n'
  if (isUnderMaintenance) {
    persistent.maintenance = data.STOPINSTALL
    return openAndWait('PageEvents_StopInstall')
  }
  storeAppSettings(data)

  const isPositionRequired = data.CodActivationComptestateGPS
  if (isPositionRequired && !persistent.position) {
    persistent.screenAfterPosition = 'Install__ApiInfoBaze'
    return openInstallScreen('Install_GPS')
  }
  position = persistent.position
  persistent.position = ''

  const comparison = storeAndCompareOffers(data)
  persistent.guestMode ||= guestMode.off
  if (comparison.hasSameCountries && comparison.hasSameLanguages) return openInstallScreen('Install_AcceptedReglement')
  persistent.installState = installState.begun
  return prepareSelection(data, comparison)
}

// ---- Selecting ----

const selectLanguage = (selected: string) => {
  persistent.language = selected
  // Otherwise, the reloaded screen would ask for the position again.
  persistent.position = position
  reloadScreen(200)
}

const selectableCities = () => (canSelectCity ? cityListCodec.read(citiesOf(country)) : [])

const selectCountry = (record: string) => {
  country = record
  city = (selectableCities()[0] ?? allCities()).key
  showContinueButtonSoon()
  draw()
}

const continueAsGuest = () => {
  const { account } = guest
  // Don't let a guest use the name of a signed-in user.
  persistent.userId = ''
  persistent.guestAccount = guestRecord.write({ ...guest, account: { ...account, pin: account.pin && 'y' } })
  persistent.guestMode = guestMode.on
  country = guestCountry
  city = account.city
  storeSelection(account.district)
  openInstallScreen('Install_AcceptedReglement', 300)
}

const openForm = () => {
  if (isGuest()) return
  formTitle = localized({ fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' })
  persistent.guestMode = guestMode.off
  step = 'form'
  draw()
}

const returnToWelcomePage = () => {
  step = 'welcome'
  formTitle = ''
  discardInput()
  draw()
}

/** Returns the function that leaves the form, or undefined if there is no welcome page to return to. */
const formCloseAction = () => (isGuestOffered && step === 'form' ? returnToWelcomePage : undefined)

const acceptAndContinue = () =>
  setTimeout(() => {
    storeSelection(district)
    markAsSaved()
    Function_console(logSection.installation, `Country : ${country}`)
    openInstallScreen('Install_AcceptedReglement', 300)
  }, 400)

// ---- The view ----

const languageControl = (offered: NonNullable<typeof languages>) => {
  const options = offered.map(({ key, label }) => ({ value: key, label, lang: key }))
  const id = 'idselectlang'
  const label = Lang_txt_G[txtG.chooseLanguage]
  return options.length > 4
    ? select({ id, label, options, value: language, onChange: selectLanguage })
    : segmentedControl({ id, label, options, value: language, onChange: selectLanguage })
}

const welcomeHeader = () => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${name_aplication}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry], { subtitle: languages && Lang_txt_G[txtG.chooseLanguage] })}`

const guestAndAccountCards = () => [
  card(
    row({
      leading: 'eye',
      tone: 'orange',
      title: Lang_txt_G[txtG.guest],
      text: Lang_txt_G[txtG.logInAsGuest],
      onTap: showPressedThen(continueAsGuest),
    }),
    { id: 'divafiche__slect_guest' },
  ),
  card(
    row({
      leading: 'user',
      title: Lang_txt_G[txtG.yourAccount],
      text: Lang_txt_G[txtG.logInOrCreateAccount],
      onTap: showPressedThen(openForm),
    }),
    { id: 'divafiche__slect_compte' },
  ),
]

const countryFields = () => {
  const cities = selectableCities()
  const hidden = cities.length === 0
  return [
    select({
      id: 'idselectpays',
      label: Lang_txt_G[txtG.chooseCountry],
      icon: 'pin',
      placeholder: Lang_txt_G[txtG.select],
      options: countries.map(({ record }) => ({ value: record, label: capitalize(record.split(',')[0] ?? '') })),
      value: country,
      onChange: selectCountry,
    }),
    select({
      id: 'idselectville',
      label: Lang_txt_G[txtG.city],
      options: cities.map(({ key, label }) => ({ value: key, label })),
      value: city,
      hint: finalChoiceText(),
      onChange: selected => {
        city = selected
      },
      hidden,
    }),
    field({
      id: 'idselectregion',
      label: Lang_txt_G[txtG.district],
      value: district,
      onInput: typed => {
        district = typed
      },
      hidden,
    }),
  ]
}

const formFooter = () => {
  const closeForm = formCloseAction()
  const canContinue = isContinueButtonReady && hasConsented()
  if (!closeForm && !canContinue) return nothing
  const label = Lang_txt_G[txtG.acceptAndContinue]
  return pageFooter(html`
    <div class="pair">
      ${closeForm && button(Lang_txt_G[txtG.cancel], closeForm, { kind: 'secondary' })}
      ${canContinue ? button(label, showPressedThen(acceptAndContinue), { id: 'idNext' }) : nothing}
    </div>`)
}

const formHeader = () => {
  const title = formTitle || Lang_txt_G[txtG.languageAndCountry]
  return stepHeader('globe', title, languages && Lang_txt_G[txtG.chooseLanguage])
}

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireInstallStep],
  isHiddenUntilLoaded: true,
  getCloseAction: formCloseAction,
  load: function_AutoLoding,
  reopenForm: openForm,
  view: () => {
    const isForm = step === 'form'
    return html`
      ${isForm ? formHeader() : welcomeHeader()}
      ${languages && languageControl(languages)}
      ${isForm ? [canSelectCountry ? countryFields() : nothing, consentCheckboxes(draw)] : nothing}
      ${isForm ? formFooter() : guestAndAccountCards()}`
  },
  onFirstRender: fonction_ProtictionPageTime,
})
