// The install servers. They tell a new phone which countries and languages there are, verify the phone, and announce the next
// release.
import { randomInt } from 'node:crypto'
import { allCitiesKey, cityListCodec, countryList, languageListCodec } from '../../src/core/wire/choices'
import { activation } from '../../src/core/wire/enteredAccount'
import {
  codeResentCode,
  defaultPlaceCodec,
  fetchCountrySettingsRequest,
  fetchInstallDataRequest,
  fetchInstallQrCodeRequest,
  installQrCodes,
  mailVerificationCodes,
  maintenanceCodec,
  phoneVerificationCodes,
  placeChoiceCodec,
  qrTimeCodec,
  resendEmailCodeRequest,
  resendSmsCodeRequest,
  sendEmailCodeRequest,
  sendSmsCodeRequest,
  verificationSettingsCodec,
} from '../../src/core/wire/install'
import { fetchNewestReleaseRequest } from '../../src/core/wire/update'
import { type Context, publicAccess, registerHandler, writeFailedResponse } from '../handlers'
import { guestId, maskPin } from '../people'
import type { Requester } from '../requesters'
import { terminalCommands } from '../terminal'
import { pickTranslation, type Translations } from '../translations'
import type { World } from '../world'

/** The QR code that a new phone displays. The phone can be used once the code has been activated. */
interface PhoneQrCode {
  id: string
  device: string
  active: boolean
}

interface InstallationData {
  /** True if a new phone has to send its location before anything else. */
  positionFirst: boolean
  blockedDevices: string[]
  /** When each blocked phone number or e-mail address can be used again, or '' if the block is permanent. */
  blockEnds: Record<string, string>
  /** The verification code that was sent to each phone number and e-mail address. */
  codes: Record<string, string>
  /** The QR codes that new phones display. */
  qrCodes: PhoneQrCode[]
}

export const sampleInstallationData = (): InstallationData => ({
  positionFirst: false,
  blockedDevices: [],
  blockEnds: {},
  codes: {},
  qrCodes: [],
})

const languages = languageListCodec.write([
  { key: 'fr', label: 'Français' },
  { key: 'ar', label: 'العربية' },
  { key: 'en', label: 'English' },
])

const guestAccess = ({ countries, users }: World) => {
  const user = users.find(({ id }) => id === guestId)
  const account = {
    // Guests get the default country, which is the first one in the list.
    country: countries[0]!.country,
    city: user?.city ?? '',
    district: user?.district ?? '',
    user: guestId,
    state: user?.state ?? activation.pending,
    pin: maskPin(user?.pin),
  }
  // `offered` lets users try the app without an account. `automatic` signs them in at once, without asking for a PIN.
  return { offered: true, automatic: !user?.pin, account }
}

registerHandler(fetchInstallDataRequest, publicAccess, ({ device }, { world, installCode }) => {
  const { countries, installation } = world
  const defaultCountry = countries[0]!
  return {
    // There is no maintenance work at the moment.
    maintenance: maintenanceCodec.write({ isOngoing: false, end: '0' }),
    latestRelease: { installCode, version: '1.0.0' },
    // "1" lets the user select the language. The default is French.
    languageChoice: '1,fr',
    placeChoice: placeChoiceCodec.write({ canSelectCountry: true, canSelectCity: true }),
    defaultPlace: defaultPlaceCodec.write({ country: defaultCountry.country, city: allCitiesKey }),
    defaultPhoneFormat: defaultCountry.phone,
    languages,
    countries: countryList.write(
      countries.map(({ country, phone, cities }) => ({
        record: `${country},${phone}`,
        cities: cityListCodec.write(cities),
      })),
    ),
    isPhoneBlocked: installation.blockedDevices.includes(device),
    requiresPosition: installation.positionFirst,
    // The phone's country and city. The local platform doesn't look them up.
    detectedPlace: 'not_found@_@@_@',
    // The app's log for developers is off.
    logSettings: 'n,n,1',
    // Users may hide themselves from the phone's list of users.
    canHideUsers: true,
    guest: guestAccess(world),
  }
})

registerHandler(fetchCountrySettingsRequest, publicAccess, ({ country: name }, { world, host, installCode }) => {
  const country = world.countries.find(({ country }) => country === name) ?? world.countries[0]!
  return {
    // The local platform takes the place of all servers.
    servers: '/',
    sockets: host,
    // The id of the privacy policy that the user accepts.
    privacy: '1',
    verificationSettings: verificationSettingsCodec.write(country.verification),
    currency: country.currency,
    installCode,
  }
})

// ---- The phone number, the e-mail address and the phone itself ----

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
    const { blockEnds, codes } = world.installation
    if (Object.hasOwn(blockEnds, contact)) {
      const blockEnd = blockEnds[contact]!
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
  const { codes } = world.installation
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
  const { qrCodes } = world.installation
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
    // Makes each QR code different.
    key: createVerificationCode(),
    time: qrTimeCodec.write({ made: String(Math.floor(Date.now() / 1000)), refresh: '10' }),
  }
})

terminalCommands.add('qr', 'activates the QR codes that new phones show', ({ world }) => {
  const inactive = world.installation.qrCodes.filter(({ active }) => !active)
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
