// The install servers. They tell a new phone which countries and languages there are, send the codes that verify its user,
// and announce the next release.
import { randomInt } from 'node:crypto'
import { everywhere } from '../src/core/wire/ads'
import { cityListCodec, countryList, languageListCodec } from '../src/core/wire/choices'
import { activation } from '../src/core/wire/enteredAccount'
import {
  codeResentCode,
  fetchCountrySettingsRequest,
  fetchInstallDataRequest,
  fetchInstallQrCodeRequest,
  installQrCodes,
  mailVerificationCodes,
  phoneVerificationCodes,
  qrTimeCodec,
  resendEmailCodeRequest,
  resendSmsCodeRequest,
  sendEmailCodeRequest,
  sendSmsCodeRequest,
  verificationSettingsCodec,
} from '../src/core/wire/install'
import { fetchNewestReleaseRequest } from '../src/core/wire/update'
import { terminalCommands } from './commands'
import { guestId, maskPin } from './people'
import { type Context, publicAccess, type Requester, registerHandler, writeFailedResponse } from './platform'
import { pickTranslation, type Translations } from './translations'
import type { World } from './world'

/** The cities of a country have consecutive keys. */
const numberCities = (firstKey: number, names: string[]) =>
  names.map((label, index) => ({ key: String(firstKey + index), label }))

/** The steps for verifying a new phone in a country. Either all of them are required, or none. */
const verificationSteps = ({ areRequired }: { areRequired: boolean }) => ({
  // The user's phone number. With `verifi_TELE`, the user also enters a code that is sent to this number.
  state_TELE: areRequired,
  verifi_TELE: areRequired,
  // The e-mail address, verified in the same way.
  state_MAIL: areRequired,
  verifi_MAIL: areRequired,
  // The phone itself, verified by a QR code. If the version of this step (`NbrRefrcheQR_QR`) has changed since the phone's last
  // installation, the next installation repeats the step.
  state_QR: areRequired,
  NbrRefrcheQR_QR: '10',
  // The phone's location.
  state_GPS: areRequired,
})

/** The QR code that a new phone displays. The phone can be used once the code has been activated. */
interface PhoneQrCode {
  id: string
  device: string
  active: boolean
}

const sampleCountries = () => [
  {
    country: 'Maroc',
    // The dial code, the number of digits and an example.
    phone: '+212,10,0612345678',
    currency: 'DH-MAD',
    cities: numberCities(1, ['Casablanca', 'Rabat', 'Marrakech', 'Fès', 'Tanger', 'Agadir', 'Oujda']),
    verification: verificationSteps({ areRequired: false }),
  },
  {
    country: 'Tunisie',
    phone: '+216,8,20123456',
    currency: 'DT-TND',
    cities: numberCities(21, ['Tunis', 'Sfax', 'Sousse', 'Bizerte', 'Gabès']),
    verification: verificationSteps({ areRequired: true }),
  },
]

interface InstallationData {
  countries: ReturnType<typeof sampleCountries>
  /** True if a new phone has to send its location before anything else. */
  positionFirst: boolean
  blockedDevices: string[]
  /** The blocked phone numbers and e-mail addresses, each with the end of the block, or '' if the block is permanent. */
  refused: Record<string, string>
  /** The verification code that was sent to each phone number and e-mail address. */
  codes: Record<string, string>
  /** The QR codes that new phones display. */
  qrCodes: PhoneQrCode[]
}

export const sampleInstallationData = (): InstallationData => ({
  countries: sampleCountries(),
  positionFirst: false,
  blockedDevices: [],
  refused: {},
  codes: {},
  qrCodes: [],
})

/** The keys of cities are unique across all countries. */
export const findCity = ({ startup }: World, key = '') =>
  startup.countries.flatMap(({ cities }) => cities).find(city => city.key === key)

/** The value that means "all cities" stays unchanged, because the app translates it. */
export const cityName = (world: World, key?: string): string =>
  key === everywhere ? key : (findCity(world, key)?.label ?? '')

export const countryOfCity = ({ startup }: World, cityKey = ''): string | undefined =>
  startup.countries.find(({ cities }) => cities.some(({ key }) => key === cityKey))?.country

const languages = languageListCodec.write([
  { key: 'fr', label: 'Français' },
  { key: 'ar', label: 'العربية' },
  { key: 'en', label: 'English' },
])

const guestAccess = ({ startup, users }: World) => {
  const user = users.find(({ id }) => id === guestId)
  const account = {
    // Guests get the default country, which is the first one in the list.
    country: startup.countries[0]!.country,
    city: user?.city ?? '',
    district: user?.district ?? '',
    user: guestId,
    state: user?.state ?? activation.pending,
    pin: maskPin(user?.pin),
  }
  // `offered` lets users try the app without an account. `automatic` signs them in at once, without showing the list of users.
  return { offered: true, automatic: true, account }
}

registerHandler(fetchInstallDataRequest, publicAccess, ({ device }, { world, installCode }) => {
  const { countries, blockedDevices, positionFirst } = world.startup
  const defaultCountry = countries[0]!
  return {
    // There is no maintenance work at the moment.
    maintenance: 'n@_@0',
    latestRelease: { installCode, version: '1.0.0' },
    // "1" lets the user select the language, the country and the city. "fr" is the default language.
    languageChoice: '1,fr',
    placeChoice: '1,1',
    defaultPlace: `${defaultCountry.country},TousVilles`,
    defaultPhoneFormat: defaultCountry.phone,
    languages,
    countries: countryList.write(
      countries.map(({ country, phone, cities }) => ({
        record: `${country},${phone}`,
        cities: cityListCodec.write(cities),
      })),
    ),
    isPhoneBlocked: blockedDevices.includes(device),
    requiresPosition: positionFirst,
    // The phone's country and city. The local platform doesn't look them up.
    detectedPlace: 'not_found@_@@_@',
    // The app's log for developers is off.
    logSettings: 'n,n,1',
    // Users may hide themselves from the phone's list of users.
    canHideUsers: 'y',
    guest: guestAccess(world),
  }
})

registerHandler(fetchCountrySettingsRequest, publicAccess, ({ country: name }, { world, host, installCode }) => {
  const { countries } = world.startup
  const country = countries.find(({ country }) => country === name) ?? countries[0]
  return {
    // The local platform takes the place of all servers.
    servers: '/',
    sockets: host,
    privacy: '1',
    verificationSettings: country && verificationSettingsCodec.write(country.verification),
    currency: country?.currency,
    infodata: '',
    CIID: installCode,
  }
})

// ---- Verification codes ----

/** After this time, a user may request another code. */
const secondsToNextCode = '30'

export const createVerificationCode = (): string => String(randomInt(10_000)).padStart(4, '0')

/** The response codes for sending a verification code. They differ between phone numbers and e-mail addresses. */
interface SendingCodes {
  sent: string
  blocked: string
  blockedForNow: string
}

const sendCode =
  (responseCodes: SendingCodes) =>
  ({ contact }: { contact: string }, { world, showMessage }: Context<Requester>) => {
    const { refused, codes } = world.startup
    if (Object.hasOwn(refused, contact)) {
      const blockEnd = refused[contact]!
      const code = blockEnd ? responseCodes.blockedForNow : responseCodes.blocked
      return { code, sentCodeOrBlockEnd: blockEnd, wait: '' }
    }
    // If the response was lost, the app repeats the request and gets the same code.
    codes[contact] ??= createVerificationCode()
    const sentCode = codes[contact]
    // The local platform sends no SMS or e-mail, so it only displays the code in the terminal.
    showMessage(`Code for ${contact}: ${sentCode}`)
    // The response contains the code, because the app itself checks what the user enters.
    return { code: responseCodes.sent, sentCodeOrBlockEnd: sentCode, wait: secondsToNextCode }
  }

const resendCode = ({ contact }: { contact: string }, { world, showMessage }: Context<Requester>) => {
  const { codes } = world.startup
  if (!Object.hasOwn(codes, contact)) return writeFailedResponse
  showMessage(`Code for ${contact}: ${codes[contact]}`)
  return { code: codeResentCode, wait: secondsToNextCode }
}

registerHandler(sendSmsCodeRequest, publicAccess, sendCode(phoneVerificationCodes))
registerHandler(sendEmailCodeRequest, publicAccess, sendCode(mailVerificationCodes))
registerHandler(resendSmsCodeRequest, publicAccess, resendCode)
registerHandler(resendEmailCodeRequest, publicAccess, resendCode)

// The phone repeats this request until the code is activated.
registerHandler(fetchInstallQrCodeRequest, publicAccess, ({ device }, { world, showMessage }) => {
  const { qrCodes } = world.startup
  const existing = qrCodes.find(qrCode => qrCode.device === device)
  const qrCode = existing ?? { device, id: String(qrCodes.length + 1), active: false }
  if (!existing) {
    qrCodes.push(qrCode)
    showMessage('A phone shows its QR code. Type "qr" to activate it.')
  }

  const responseCode = () => {
    if (qrCode.active) return installQrCodes.activated
    return existing ? installQrCodes.renewed : installQrCodes.created
  }
  return {
    code: responseCode(),
    id: qrCode.id,
    key: createVerificationCode(),
    time: qrTimeCodec.write({ made: String(Math.floor(Date.now() / 1000)), refresh: '10' }),
  }
})

terminalCommands.add('qr', 'activates the QR codes that new phones show', ({ world }) => {
  const inactive = world.startup.qrCodes.filter(({ active }) => !active)
  for (const qrCode of inactive) qrCode.active = true
  return inactive.length ? 'Activated.' : 'No phone shows a QR code.'
})

// ---- The next release ----

const releaseNotes: Translations<[note: string, text: string]> = {
  fr: ['Quelques minutes suffisent.', 'Cette version rend l’application plus rapide et plus sûre.'],
  ar: ['لن يستغرق ذلك سوى دقائق.', 'هذا الإصدار يجعل التطبيق أسرع وأكثر أمانا.'],
  en: ['It only takes a few minutes.', 'This version makes the app faster and safer.'],
}

registerHandler(fetchNewestReleaseRequest, publicAccess, ({ language }, { world }) => {
  const [note, text] = pickTranslation(releaseNotes, language)
  return {
    // The install code of the next release. It differs from the code of the running app, so the app offers an update.
    installCode: 'next',
    version: '2.0',
    mustRepeatInstallation: world.wipeOnUpdate,
    link: '/site/play_store_download.html',
    note,
    text,
  }
})
