// The install servers: countries and their rules, the codes that a new phone has to show, and the next release.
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
import { writeFailedCode } from '../src/core/wire/responseCodes'
import { MiseAjour } from '../src/core/wire/update'
import { terminalCommands } from './commands'
import { type Asker, type Context, handle, publicAccess } from './platform'
import type { World } from './world'

const cities = (first: number, ...labels: string[]) =>
  labels.map((label, index) => ({ key: String(first + index), label }))

const asked = (all: boolean) => ({
  state_TELE: all,
  verifi_TELE: all,
  state_MAIL: all,
  verifi_MAIL: all,
  state_QR: all,
  NbrRefrcheQR_QR: '10',
  state_GPS: all,
})

interface QR {
  id: string
  device: string
  active: boolean
}

export const sampleStartup = () => ({
  version: '1.0.0',
  /** The first country lets everybody in, the second wants to know the person and the phone. */
  countries: [
    {
      country: 'Maroc',
      phone: '+212,10,0612345678',
      currency: 'DH-MAD',
      cities: cities(1, 'Casablanca', 'Rabat', 'Marrakech', 'Fès', 'Tanger', 'Agadir', 'Oujda'),
      verification: asked(false),
    },
    {
      country: 'Tunisie',
      phone: '+216,8,20123456',
      currency: 'DT-TND',
      cities: cities(21, 'Tunis', 'Sfax', 'Sousse', 'Bizerte', 'Gabès'),
      verification: asked(true),
    },
  ],
  guest: { offered: true, user: '100' },
  /** Asks a phone for its position before anything else. */
  positionFirst: false,
  blockedDevices: [] as string[],
  /** When installations open again, in Unix seconds; 0 while they are open. */
  stoppedUntil: 0,
  /** Numbers and addresses that get no code: until a time, or for good (""). */
  refused: {} as Record<string, string>,
  /** The last code that each number or address got. */
  codes: {} as Record<string, string>,
  qr: [] as QR[],
})

/** A city of any country, as it is kept and as it is shown. */
export const cityOf = ({ startup }: World, key = '') =>
  startup.countries.flatMap(({ cities }) => cities).find(city => city.key === key)

/** The country that a city lies in. */
export const countryOfCity = ({ startup }: World, city = '') =>
  startup.countries.find(({ cities }) => cities.some(({ key }) => key === city))?.country

const languages = languageListCodec.write([
  { key: 'fr', label: 'Français' },
  { key: 'ar', label: 'العربية' },
  { key: 'en', label: 'English' },
])

handle(InstallDivor_list, publicAccess, ({ device }, { world, installCode }) => {
  const { countries, guest, version, stoppedUntil, blockedDevices, positionFirst } = world.startup
  const first = countries[0]!
  const user = world.users.find(({ id }) => id === guest.user)
  return {
    STOPINSTALL: `${stoppedUntil ? 'y' : 'n'}@_@${stoppedUntil}`,
    CODINSTALLVERSIONID: { id: installCode, version },
    GENERALLANGE: '1,fr',
    GENERALPAYVILLE: '1,1',
    GENERALPAYVILLEDIFOO: `${first.country},TousVilles`,
    GENERALPAYVILLEDIFOOTELE: first.phone,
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
        country: first.country,
        city: user?.city ?? '',
        district: user?.district ?? '',
        user: guest.user,
        state: user?.state ?? '0',
        // The phone only wants to know whether there is one.
        pin: user?.pin ? '******' : '',
      },
    },
  }
})

handle(InstallDivor_Reglement_Serverpays, publicAccess, ({ country }, { world, host, installCode }) => {
  const { verification, currency } =
    world.startup.countries.find(one => one.country === country) ?? world.startup.countries[0] ?? {}
  return {
    servers: '/',
    sockets: host,
    privacy: '1',
    INFOCODEACTIVATION: verification && verificationSettingsCodec.write(verification),
    currency,
    infodata: '',
    CIID: installCode,
  }
})

// ---- Codes ----

/** Seconds until a person may ask for a code again. */
const wait = '30'

/** Four digits. */
export const newCode = () => String(randomInt(10_000)).padStart(4, '0')

const send =
  (replies: { sent: string; refused: string; later: string }) =>
  ({ contact }: { contact: string }, { world, tell }: Context<Asker>) => {
    const { refused, codes } = world.startup
    const until = Object.hasOwn(refused, contact) ? refused[contact] : undefined
    if (until !== undefined) return { code: until ? replies.later : replies.refused, sentCode: until, wait: '' }
    // Whoever asks again because the reply was lost gets the same one.
    const sentCode = codes[contact] ?? newCode()
    codes[contact] = sentCode
    tell(`Code for ${contact}: ${sentCode}`)
    return { code: replies.sent, sentCode, wait }
  }

const resend = ({ contact }: { contact: string }, { world, tell }: Context<Asker>) => {
  const { codes } = world.startup
  if (!Object.hasOwn(codes, contact)) return { code: writeFailedCode }
  tell(`Code for ${contact}: ${codes[contact]}`)
  return { code: codeResentCode, wait }
}

handle(
  InstallDivor_CodActivationCompte_telephonne,
  publicAccess,
  send({
    sent: phoneVerificationCodes.sent,
    refused: phoneVerificationCodes.blocked,
    later: phoneVerificationCodes.blockedForNow,
  }),
)
handle(
  InstallDivor_CodActivationCompte_mail,
  publicAccess,
  send({
    sent: mailVerificationCodes.sent,
    refused: mailVerificationCodes.blocked,
    later: mailVerificationCodes.blockedForNow,
  }),
)
handle(InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS, publicAccess, resend)
handle(InstallDivor_CodActivationCompte_mail_RenvoyerEmail, publicAccess, resend)

handle(InstallDivor_CodActivationCompte_QR, publicAccess, ({ device }, { world, tell }) => {
  const { qr } = world.startup
  const known = qr.find(one => one.device === device)
  const shown = known ?? { device, id: String(qr.length + 1), active: false }
  if (!known) {
    qr.push(shown)
    tell('A phone shows its QR code. Type "qr" to activate it.')
  }
  return {
    code: shown.active ? installQrCodes.activated : known ? installQrCodes.renewed : installQrCodes.created,
    id: shown.id,
    key: newCode(),
    time: qrTimeCodec.write({ made: String(Math.floor(Date.now() / 1000)), refresh: '10' }),
  }
})

terminalCommands.add('qr', 'activates the QR codes that new phones show', ({ world }) => {
  const waiting = world.startup.qr.filter(({ active }) => !active)
  for (const shown of waiting) shown.active = true
  return waiting.length ? 'Activated.' : 'No phone shows a QR code.'
})

// ---- The next release ----

const words: Record<string, [note: string, text: string]> = {
  fr: ['Quelques minutes suffisent.', 'Cette version rend l’application plus rapide et plus sûre.'],
  ar: ['لن يستغرق ذلك سوى دقائق.', 'هذا الإصدار يجعل التطبيق أسرع وأكثر أمانا.'],
  en: ['It only takes a few minutes.', 'This version makes the app faster and safer.'],
}

handle(MiseAjour, publicAccess, ({ language }, { world }) => {
  const [note = '', text = ''] = words[language] ?? words.fr ?? []
  return {
    installId: 'next',
    version: '2.0',
    wipe: world.wipeOnUpdate,
    link: '/site/play_store_download.html',
    note,
    text,
  }
})
