// The install servers. They tell a new phone which countries and languages there are, send the codes that verify its user,
// and announce the next release.
import { randomInt } from 'node:crypto'
import { cityListCodec, countryList, languageListCodec } from '../src/core/wire/choices'
import {
  codeResentCode,
  InstallDivor_CodActivationCompte_mail,
  InstallDivor_CodActivationCompte_mail_RenvoyerEmail,
  InstallDivor_CodActivationCompte_QR,
  InstallDivor_CodActivationCompte_telephonne,
  InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS,
  InstallDivor_list,
  InstallDivor_Reglement_Serverpays,
  installQrCodes,
  mailVerificationCodes,
  phoneVerificationCodes,
  qrTimeCodec,
  verificationSettingsCodec,
} from '../src/core/wire/install'
import { MiseAjour } from '../src/core/wire/update'
import { terminalCommands } from './commands'
import { type Context, handle, publicAccess, type Requester, writeFailedResponse } from './platform'
import type { World } from './world'

/** Numbers the cities of a country, beginning with `firstKey`. */
const cities = (firstKey: number, ...labels: string[]) =>
  labels.map((label, index) => ({ key: String(firstKey + index), label }))

/** Requires users of a country to verify their phone number, e-mail address, phone and position, or nothing at all. */
const verification = (isRequired: boolean) => ({
  state_TELE: isRequired,
  verifi_TELE: isRequired,
  state_MAIL: isRequired,
  verifi_MAIL: isRequired,
  state_QR: isRequired,
  NbrRefrcheQR_QR: '10',
  state_GPS: isRequired,
})

/** A QR code on a new phone. The phone can be used when the code has been activated. */
interface PhoneQrCode {
  id: string
  device: string
  active: boolean
}

/** The countries and the rules for installing the app on a new phone. */
export const sampleStartup = () => ({
  version: '1.0.0',
  countries: [
    {
      country: 'Maroc',
      phone: '+212,10,0612345678',
      currency: 'DH-MAD',
      cities: cities(1, 'Casablanca', 'Rabat', 'Marrakech', 'Fès', 'Tanger', 'Agadir', 'Oujda'),
      verification: verification(false),
    },
    {
      country: 'Tunisie',
      phone: '+216,8,20123456',
      currency: 'DT-TND',
      cities: cities(21, 'Tunis', 'Sfax', 'Sousse', 'Bizerte', 'Gabès'),
      verification: verification(true),
    },
  ],
  /** Whether the app may be tried without an account, and the user that all guests share. */
  guest: { offered: true, user: '100' },
  /** True if a new phone has to send its position before anything else. */
  positionFirst: false,
  blockedDevices: [] as string[],
  /** Until when no new phone can be set up, in Unix seconds. 0 means that there is no such block. */
  stoppedUntil: 0,
  /** Phone numbers and e-mail addresses that get no code, each with the end of the block. A permanent block has ''. */
  refused: {} as Record<string, string>,
  /** The code of each phone number and e-mail address. */
  codes: {} as Record<string, string>,
  qr: [] as PhoneQrCode[],
})

/** Finds a city of any country by its key. */
export const findCity = ({ startup }: World, key = '') =>
  startup.countries.flatMap(({ cities }) => cities).find(city => city.key === key)

/** The name of the country in which a city is. */
export const countryOfCity = ({ startup }: World, cityKey = '') =>
  startup.countries.find(({ cities }) => cities.some(({ key }) => key === cityKey))?.country

const languages = languageListCodec.write([
  { key: 'fr', label: 'Français' },
  { key: 'ar', label: 'العربية' },
  { key: 'en', label: 'English' },
])

// Returns what a new phone needs for the installation: the countries and languages, the guests' account, and blocks.
handle(InstallDivor_list, publicAccess, ({ device }, { world, installCode }) => {
  const { countries, guest, version, stoppedUntil, blockedDevices, positionFirst } = world.startup
  const defaultCountry = countries[0]!
  const guestUser = world.users.find(({ id }) => id === guest.user)
  return {
    STOPINSTALL: `${stoppedUntil ? 'y' : 'n'}@_@${stoppedUntil}`,
    CODINSTALLVERSIONID: { id: installCode, version },
    // "1" lets the user select a language, a country and a city. The default language follows.
    GENERALLANGE: '1,fr',
    GENERALPAYVILLE: '1,1',
    GENERALPAYVILLEDIFOO: `${defaultCountry.country},TousVilles`,
    GENERALPAYVILLEDIFOOTELE: defaultCountry.phone,
    LANGE: languages,
    PAYS: countryList.write(
      countries.map(({ country, phone, cities }) => ({
        record: `${country},${phone}`,
        cities: cityListCodec.write(cities),
      })),
    ),
    BlackListIMIE: blockedDevices.includes(device) ? 'y' : 'n',
    CodActivationComptestateGPS: positionFirst,
    GPS_countryXcityX: 'not_found@_@@_@',
    appsfonctionalert: 'n,n,1',
    appsGistionCCU4_HideAccount: 'y',
    guest: {
      offered: guest.offered ? '1' : '0',
      automatic: true,
      account: {
        country: defaultCountry.country,
        city: guestUser?.city ?? '',
        district: guestUser?.district ?? '',
        user: guest.user,
        state: guestUser?.state ?? '0',
        // The phone only needs to know whether there is a PIN.
        pin: guestUser?.pin ? '******' : '',
      },
    },
  }
})

// Returns the servers, the currency and the required verifications of the country that the user has selected.
handle(InstallDivor_Reglement_Serverpays, publicAccess, ({ country: name }, { world, host, installCode }) => {
  const { countries } = world.startup
  const country = countries.find(({ country }) => country === name) ?? countries[0]
  return {
    servers: '/',
    sockets: host,
    privacy: '1',
    INFOCODEACTIVATION: country && verificationSettingsCodec.write(country.verification),
    currency: country?.currency,
    infodata: '',
    CIID: installCode,
  }
})

// ---- Verification codes ----

/** After how many seconds a user may request another code. */
const secondsToNextCode = '30'

/** A random code of four digits. */
export const newCode = () => String(randomInt(10_000)).padStart(4, '0')

/** Creates the handler that sends a code to a phone number or an e-mail address. The two have different response codes. */
const sendCode =
  (responseCodes: { sent: string; blocked: string; blockedForNow: string }) =>
  ({ contact }: { contact: string }, { world, showMessage }: Context<Requester>) => {
    const { refused, codes } = world.startup
    if (Object.hasOwn(refused, contact)) {
      const blockedUntil = refused[contact]
      const code = blockedUntil ? responseCodes.blockedForNow : responseCodes.blocked
      return { code, sentCode: blockedUntil, wait: '' }
    }
    // The app repeats the request if the response was lost. Then the user must not get a second code.
    const sentCode = codes[contact] ?? newCode()
    codes[contact] = sentCode
    showMessage(`Code for ${contact}: ${sentCode}`)
    return { code: responseCodes.sent, sentCode, wait: secondsToNextCode }
  }

/** Sends the last code again, or refuses if there is none. */
const resendCode = ({ contact }: { contact: string }, { world, showMessage }: Context<Requester>) => {
  const { codes } = world.startup
  if (!Object.hasOwn(codes, contact)) return writeFailedResponse
  showMessage(`Code for ${contact}: ${codes[contact]}`)
  return { code: codeResentCode, wait: secondsToNextCode }
}

handle(InstallDivor_CodActivationCompte_telephonne, publicAccess, sendCode(phoneVerificationCodes))
handle(InstallDivor_CodActivationCompte_mail, publicAccess, sendCode(mailVerificationCodes))
handle(InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS, publicAccess, resendCode)
handle(InstallDivor_CodActivationCompte_mail_RenvoyerEmail, publicAccess, resendCode)

// Returns the QR code that a new phone displays. The phone repeats this request until the code is activated.
handle(InstallDivor_CodActivationCompte_QR, publicAccess, ({ device }, { world, showMessage }) => {
  const { qr: qrCodes } = world.startup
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
    key: newCode(),
    time: qrTimeCodec.write({ made: String(Math.floor(Date.now() / 1000)), refresh: '10' }),
  }
})

terminalCommands.add('qr', 'activates the QR codes that new phones show', ({ world }) => {
  const inactive = world.startup.qr.filter(({ active }) => !active)
  for (const qrCode of inactive) qrCode.active = true
  return inactive.length ? 'Activated.' : 'No phone shows a QR code.'
})

// ---- The next release ----

const releaseNotes: Record<string, [note: string, text: string]> = {
  fr: ['Quelques minutes suffisent.', 'Cette version rend l’application plus rapide et plus sûre.'],
  ar: ['لن يستغرق ذلك سوى دقائق.', 'هذا الإصدار يجعل التطبيق أسرع وأكثر أمانا.'],
  en: ['It only takes a few minutes.', 'This version makes the app faster and safer.'],
}

// Describes the next release of the app.
handle(MiseAjour, publicAccess, ({ language }, { world }) => {
  const [note = '', text = ''] = releaseNotes[language] ?? releaseNotes.fr ?? []
  return {
    installId: 'next',
    version: '2.0',
    wipe: world.wipeOnUpdate,
    link: '/site/play_store_download.html',
    note,
    text,
  }
})
