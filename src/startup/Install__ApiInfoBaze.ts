// The first screen of a new phone: its language, and where it is, or a look around as a guest.
import { html, nothing } from 'lit-html'
import { currentCountry, isGuest } from '../core/account'
import { Function_console, logSection } from '../core/console'
import { Divor_lang, name_aplication } from '../core/constants'
import { function_deviceinfox } from '../core/device/info'
import { capitalize } from '../core/formats/capitalize'
import { fonction_ProtictionPageTime } from '../core/installTimeout'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { discardInput, markAsSaved } from '../core/request/unsavedInput'
import { draw, requireInstallStep, screen } from '../core/screen'
import { guestMode, installState } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { button, card, field, pageFooter, pageHeader, row, segments, select, showPressedThen } from '../core/ui'
import { finalText } from '../core/ui/finalText'
import { consentCheckboxes, hasConsented } from '../core/ui/legal'
import { cityListCodec, countryList, languageListCodec } from '../core/wire/choices'
import { md5Hex } from '../core/wire/envelope'
import { guestRecord, InstallDivor_list } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import { stepHead } from './stepHead'

type Data = Awaited<ReturnType<typeof installData>>

const installData = () =>
  ask(
    InstallDivor_list,
    () => ({
      device: function_deviceinfox(4),
      platform: function_deviceinfox(0),
      position: persistent.position,
    }),
    // An answer that breaks off before it says nothing of the phone.
    { codes: ({ BlackListIMIE }) => BlackListIMIE !== '' },
  )

/** What the person can choose from; what is missing has been decided. */
let languages: { key: string; label: string }[] | undefined
let countries: { record: string; cities: string }[] = []
let choosesCountry = false
let withCities = false
let guest: Data['guest']
/** The guest's own comes as a name; the dial code and the rest stand in the list. */
let guestCountry = ''

let language = ''
let country = ''
let city = ''
let district = ''
let position = ''

let offersGuest = false
let part: 'guest or account' | 'account' = 'account'
let heading = ''
let complete = false

const leave = (screen: ScreenName, after = 100) => {
  openScreen(screen, { after })
  return waitForNextScreen()
}

const goOn = (screen: ScreenName, after?: number) => {
  persistent.installScreen = screen
  return leave(screen, after)
}

/** Whether the person went past this screen with the same offer before. */
const known = (key: 'countryOffer' | 'languageOffer', ...offer: string[]) => {
  const digest = md5Hex(offer.join('__'))
  persistent[`${key}Pending`] = digest
  return persistent[key] === digest
}

const citiesOf = (country: string) => countries.find(({ record }) => record === country)?.cities ?? ''

/** Stands for the city in a country that lists none. */
const allCities = () => ({
  key: 'TousVilles',
  label: localized({ fr: 'Toutes les villes', ar: 'كل المدن', en: 'All cities' }),
})

const keepChoice = (region: string) => {
  persistent.language = language
  persistent.country = country
  persistent.cities = citiesOf(country)
  persistent.citiesCountry = currentCountry().country
  persistent.city = city
  const named = [...cityListCodec.read(persistent.cities), allCities()].find(({ key }) => key === city)
  persistent.cityName = named?.label ?? city
  persistent.district = region
}

const completeSoon = () =>
  setTimeout(() => {
    complete = true
    draw()
  }, 500)

const function_AutoLoding = async () => {
  const data = await installData()
  Function_console(logSection.installation, `Position : ${data.GPS_countryXcityX}`)
  if (data.BlackListIMIE !== 'n') return leave('PageEvents_BlackListIMIE')
  if (data.STOPINSTALL.split('@_@')[0] !== 'n') {
    persistent.maintenance = data.STOPINSTALL
    return leave('PageEvents_StopInstall')
  }
  persistent.logSettings = data.appsfonctionalert
  persistent.latestVersionId = data.CODINSTALLVERSIONID.id
  persistent.versionNumber = data.CODINSTALLVERSIONID.version
  persistent.languages = data.LANGE
  persistent.canHideUsers = data.appsGistionCCU4_HideAccount
  if (data.CodActivationComptestateGPS && !persistent.position) {
    persistent.screenAfterPosition = 'Install__ApiInfoBaze'
    return goOn('Install_GPS')
  }
  position = persistent.position
  persistent.position = ''

  const { GENERALPAYVILLE, GENERALPAYVILLEDIFOO, GENERALPAYVILLEDIFOOTELE, GENERALLANGE, LANGE, PAYS } = data
  const sameCountries = known('countryOffer', GENERALPAYVILLE, GENERALPAYVILLEDIFOO, GENERALPAYVILLEDIFOOTELE, PAYS)
  const sameLanguages = known('languageOffer', GENERALLANGE, LANGE)
  persistent.guestMode ||= guestMode.off
  if (sameCountries && sameLanguages) return goOn('Install_AcceptedReglement')
  persistent.installState = installState.begun

  const [languageOffered, defaultLanguage = Divor_lang] = GENERALLANGE.split(',')
  const [countryOffered, cityOffered] = GENERALPAYVILLE.split(',')
  const [defaultCountry, defaultCity = ''] = GENERALPAYVILLEDIFOO.split(',')
  // What is not asked again stays as the person chose it.
  const keepsLanguage = sameLanguages && persistent.language !== ''
  const keepsCountry = sameCountries && persistent.country !== ''
  const offersLanguage = languageOffered === '1' && !keepsLanguage
  const offersCountry = countryOffered === '1' && !keepsCountry
  guest = data.guest
  const defaults = `${defaultCountry},${GENERALPAYVILLEDIFOOTELE}`
  const offeredLanguages = languageListCodec.read(LANGE)
  countries = countryList.read(PAYS)
  guestCountry =
    [...countries.map(({ record }) => record), defaults].find(record =>
      record.startsWith(`${guest.account.country},`),
    ) ?? guest.account.country
  language = keepsLanguage ? persistent.language : defaultLanguage
  if (keepsCountry) {
    country = persistent.country
    city = persistent.city
    district = persistent.district
  } else {
    country = defaults
    city = defaultCity
  }
  if (!offersLanguage && !offersCountry && guest.offered !== '1') {
    keepChoice(keepsCountry ? district : 'TousRegion')
    return goOn('Install_AcceptedReglement')
  }

  if (offersLanguage && offeredLanguages.length) {
    languages = offeredLanguages
    const current = persistent.language || Divor_lang
    language = (languages.find(({ key }) => key === current) ?? languages[0])?.key ?? defaultLanguage
  }
  choosesCountry = (offersCountry || data.CodActivationComptestateGPS) && countries.length > 0
  if (choosesCountry) {
    country = ''
    withCities = cityOffered === '1'
  } else {
    completeSoon()
  }
  offersGuest = guest.offered === '1' && persistent.guestMode === guestMode.off
  if (offersGuest) part = 'guest or account'
}

const chooseLanguage = (chosen: string) => {
  persistent.language = chosen
  // Whoever has shown where they are isn't asked again.
  persistent.position = position
  reloadScreen(200)
}

const offeredCities = () => (withCities ? cityListCodec.read(citiesOf(country)) : [])

const chooseCountry = (record: string) => {
  country = record
  city = (offeredCities()[0] ?? allCities()).key
  completeSoon()
  draw()
}

const enterAsGuest = () => {
  const { account } = guest
  // Whoever is signed in doesn't look around in somebody else's name.
  persistent.userId = ''
  persistent.guestAccount = guestRecord.write({ ...guest, account: { ...account, pin: account.pin && 'y' } })
  persistent.guestMode = guestMode.on
  country = guestCountry
  city = account.city
  keepChoice(account.district)
  goOn('Install_AcceptedReglement', 300)
}

const enterWithAccount = () => {
  if (isGuest()) return
  heading = localized({ fr: 'Inscription / Connexion', ar: 'التسجيل / الدخول', en: 'Registration / Login' })
  persistent.guestMode = guestMode.off
  part = 'account'
  draw()
}

/** Whoever would rather look around first. */
const closes = () => {
  if (!offersGuest || part !== 'account') return
  return () => {
    part = 'guest or account'
    heading = ''
    discardInput()
    draw()
  }
}

const next = () =>
  setTimeout(() => {
    keepChoice(district)
    markAsSaved()
    Function_console(logSection.installation, `Country : ${country}`)
    goOn('Install_AcceptedReglement', 300)
  }, 400)

const languageChoice = (offered: NonNullable<typeof languages>) => {
  const options = offered.map(({ key, label }) => ({ value: key, label, lang: key }))
  const id = 'idselectlang'
  const label = Lang_txt_G[txtG.chooseLanguage]
  return options.length > 4
    ? select({ id, label, options, value: language, onChange: chooseLanguage })
    : segments({ id, label, options, value: language, onChange: chooseLanguage })
}

const welcome = () => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${name_aplication}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry], { subtitle: languages && Lang_txt_G[txtG.chooseLanguage] })}`

const guestChoice = () => [
  card(
    row({
      lead: 'eye',
      tone: 'orange',
      title: Lang_txt_G[txtG.guest],
      text: Lang_txt_G[txtG.logInAsGuest],
      onTap: showPressedThen(enterAsGuest),
    }),
    { id: 'divafiche__slect_guest' },
  ),
  card(
    row({
      lead: 'user',
      title: Lang_txt_G[txtG.yourAccount],
      text: Lang_txt_G[txtG.logInOrCreateAccount],
      onTap: showPressedThen(enterWithAccount),
    }),
    { id: 'divafiche__slect_compte' },
  ),
]

const place = () => {
  const cities = offeredCities()
  const hidden = cities.length === 0
  return [
    select({
      id: 'idselectpays',
      label: Lang_txt_G[txtG.chooseCountry],
      icon: 'pin',
      placeholder: Lang_txt_G[txtG.select],
      options: countries.map(({ record }) => ({ value: record, label: capitalize(record.split(',')[0] ?? '') })),
      value: country,
      onChange: chooseCountry,
    }),
    select({
      id: 'idselectville',
      label: Lang_txt_G[txtG.city],
      options: cities.map(({ key, label }) => ({ value: key, label })),
      value: city,
      hint: finalText(),
      onChange: chosen => {
        city = chosen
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

const ways = () => {
  const cancel = closes()
  const goesOn = complete && hasConsented()
  if (!cancel && !goesOn) return nothing
  return pageFooter(html`
    <div class="pair">
      ${cancel && button(Lang_txt_G[txtG.cancel], cancel, { kind: 'secondary' })}
      ${goesOn ? button(Lang_txt_G[txtG.acceptAndContinue], showPressedThen(next), { id: 'idNext' }) : nothing}
    </div>`)
}

export default screen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireInstallStep],
  waits: true,
  getCloseAction: closes,
  load: function_AutoLoding,
  resume: enterWithAccount,
  view: () => {
    const account = part === 'account'
    return html`
      ${account ? stepHead('globe', heading || Lang_txt_G[txtG.languageAndCountry], languages && Lang_txt_G[txtG.chooseLanguage]) : welcome()}
      ${languages && languageChoice(languages)}
      ${account ? [choosesCountry ? place() : nothing, consentCheckboxes(draw)] : nothing}
      ${account ? ways() : guestChoice()}`
  },
  bind: fonction_ProtictionPageTime,
})
