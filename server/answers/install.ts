// The install servers. They tell a new phone which countries and languages there are.
import { cityListCodec, countryList, languageListCodec } from '../../src/core/wire/choices'
import { activation } from '../../src/core/wire/enteredAccount'
import {
  defaultPlaceCodec,
  fetchCountrySettingsRequest,
  fetchInstallDataRequest,
  maintenanceCodec,
  placeChoiceCodec,
  verificationSettingsCodec,
} from '../../src/core/wire/install'
import { publicAccess, registerHandler } from '../handlers'
import { guestId, maskPin } from '../people'
import type { World } from '../world'
import type { VerificationData } from './verificationCodes'

interface InstallationData extends VerificationData {
  /** True if a new phone has to send its location before anything else. */
  positionFirst: boolean
  blockedDevices: string[]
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
  // `offered` lets users try the app without an account. `automatic` signs them in at once, without showing the list of users.
  return { offered: true, automatic: true, account }
}

registerHandler(fetchInstallDataRequest, publicAccess, ({ device }, { world, installCode }) => {
  const { countries, installation } = world
  const defaultCountry = countries[0]!
  return {
    // There is no maintenance work at the moment.
    maintenance: maintenanceCodec.write({ state: 'n', end: '0' }),
    latestRelease: { installCode, version: '1.0.0' },
    // "1" lets the user select the language. The default is French.
    languageChoice: '1,fr',
    placeChoice: placeChoiceCodec.write({ canSelectCountry: true, canSelectCity: true }),
    // "TousVilles" stands for all cities.
    defaultPlace: defaultPlaceCodec.write({ country: defaultCountry.country, city: 'TousVilles' }),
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
    canHideUsers: 'y',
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
    content: '',
    installCode,
  }
})
