// The first screen of the installation. The user selects a language, a country and a city, or continues as a guest.
import { html, nothing } from 'lit-html'
import './startup.css'
import { currentCountry } from '../core/account/currentAccount'
import { logOutUser } from '../core/account/signInState'
import { logSection, writeLog } from '../core/console'
import { appName } from '../core/constants'
import { capitalize } from '../core/formats/strings'
import { requireCurrentInstallStep } from '../core/guards'
import { openAndStoreInstallScreen, startInstallTimeout } from '../core/installSteps'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen, runWhenPressEffectEnds } from '../core/navigation'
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
import { allCitiesKey, cityListCodec } from '../core/wire/choices'
import { guestRecord } from '../core/wire/install'
import { fetchInstallChoices, type InstallChoices, type Place } from './installChoices'

/** What the screen displays. Empty while it loads. */
let page: () => unknown = () => nothing

const languageControl = ({ languages }: InstallChoices) =>
  languages.length > 0
    ? segmentedControl({
        id: 'idselectlang',
        label: Lang_txt_G[txtG.chooseLanguage],
        options: languages.map(({ key, label }) => ({ value: key, label, lang: key })),
        value: persistent.language,
        onChange: selected => {
          persistent.language = selected
          reloadScreen(200)
        },
      })
    : nothing

// ---- As a guest or with an account ----

const welcomePage = (choices: InstallChoices) => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${appName}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry])}
  ${languageControl(choices)}
  ${card(
    row({
      leading: 'eye',
      tone: 'orange',
      title: Lang_txt_G[txtG.guest],
      text: Lang_txt_G[txtG.logInAsGuest],
      onTap: tapHandlerWithPressEffect(() => continueAsGuest(choices)),
    }),
    { id: 'divafiche__slect_guest' },
  )}
  ${card(
    row({
      leading: 'user',
      title: Lang_txt_G[txtG.yourAccount],
      text: Lang_txt_G[txtG.logInOrCreateAccount],
      onTap: tapHandlerWithPressEffect(() => {
        page = () => placeForm(choices, localized(signInTitle))
        redrawScreen()
      }),
    }),
    { id: 'divafiche__slect_compte' },
  )}`

const signInTitle = { fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' }

const continueAsGuest = ({ guest, countries }: InstallChoices) => {
  // If the installation is repeated, somebody may still be signed in.
  logOutUser({ opensNextScreen: false })
  const { pin, country, city, district } = guest.account
  // Don't store the PIN, because the phone only needs to know whether it exists.
  persistent.guestAccount = guestRecord.write({ ...guest, account: { ...guest.account, pin: pin && 'y' } })
  persistent.guestMode = guestMode.on
  void storePlaceAndContinue({ countryRecord: country, city, district }, countries)
}

// ---- The country and the city ----

const placeForm = (choices: InstallChoices, title: string) => {
  const { place, countries, showsCountries } = choices
  const accept = () => {
    deleteUnsavedInput()
    void storePlaceAndContinue(place, countries)
  }
  return html`
    ${pageHeader(title)}
    ${languageControl(choices)}
    ${showsCountries ? placeFields(choices) : nothing}
    ${consentCheckboxes(redrawScreen)}
    ${
      place.countryRecord && hasAcceptedTerms()
        ? pageFooter(
            button(
              Lang_txt_G[txtG.acceptAndContinue],
              tapHandlerWithPressEffect(() => runWhenPressEffectEnds(accept)),
              { id: 'idNext' },
            ),
          )
        : nothing
    }`
}

const countryName = (countryRecord: string) => countryRecord.split(',')[0] ?? ''

const placeFields = ({ place, countries, canSelectCity }: InstallChoices) => {
  const citiesOf = (countryRecord: string) => {
    const country = countries.find(({ record }) => record === countryRecord)
    return canSelectCity && country ? cityListCodec.read(country.cities) : []
  }
  const cities = citiesOf(place.countryRecord)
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
        place.city = citiesOf(selected)[0]?.key ?? allCitiesKey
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

const storePlaceAndContinue = ({ countryRecord, city, district }: Place, countries: InstallChoices['countries']) => {
  const country = countryName(countryRecord)
  writeLog(logSection.installation, `Country : ${country}`)
  if (country !== currentCountry().country) {
    // The number is stored without its dial code, so it would be somebody else's in the new country.
    clearVerifiedContact()
    persistent.lastVerificationSettings = ''
    persistent.lastVerificationHash = ''
  }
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
  load: async () => {
    const choices = await fetchInstallChoices()
    const { mustAskUser, place, countries, guest } = choices
    if (!mustAskUser) return storePlaceAndContinue(place, countries)
    // Guests who want an account of their own aren't asked again.
    const offersGuestAccess = guest.offered && persistent.guestMode === guestMode.off
    page = () => (offersGuestAccess ? welcomePage(choices) : placeForm(choices, Lang_txt_G[txtG.languageAndCountry]))
  },
  view: () => page(),
  onFirstRender: startInstallTimeout,
})
