// The countries in which the app can be installed, with their cities.
import { everywhere } from '../src/core/wire/ads'
import type { World } from './world'

/** The cities of a country have consecutive keys. */
const numberCities = (firstKey: number, names: string[]) =>
  names.map((label, index) => ({ key: String(firstKey + index), label }))

/** The steps for verifying a new phone in a country. Either all of them are required, or none. */
const verificationSteps = ({ areRequired }: { areRequired: boolean }) => ({
  // The user's phone number. With `verifiesPhone`, the user also enters a code that is sent to this number.
  requestsPhone: areRequired,
  verifiesPhone: areRequired,
  // The e-mail address, verified in the same way.
  requestsMail: areRequired,
  verifiesMail: areRequired,
  // The phone itself, verified by a QR code. If the version of this step (`qrVersion`) has changed since the phone's last
  // installation, the next installation repeats the step.
  requestsQr: areRequired,
  qrVersion: '10',
  // The phone's location.
  requestsPosition: areRequired,
})

export const sampleCountries = () => [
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

/** The keys of cities are unique across all countries. */
export const findCity = ({ countries }: World, key = '') =>
  countries.flatMap(({ cities }) => cities).find(city => city.key === key)

/** The value that means "all cities" stays unchanged, because the app translates it. */
export const cityName = (world: World, key?: string): string =>
  key === everywhere ? key : (findCity(world, key)?.label ?? '')

export const countryOfCity = ({ countries }: World, cityKey = ''): string | undefined =>
  countries.find(({ cities }) => cities.some(({ key }) => key === cityKey))?.country
