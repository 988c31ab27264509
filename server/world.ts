// The world: all data of the local platform, such as its sample users. It is plain data, so that it can be saved to a file.
import { md5Hex } from '../src/core/wire/envelope'
import type { Advertisement } from './answers/advertisements'
import { sampleDeviceUsers } from './answers/deviceUsers'
import { sampleHomeConfiguration } from './answers/home'
import { sampleInstallationData } from './answers/install'
import type { Notification } from './answers/notifications'
import { sampleLoyaltyBalances } from './answers/orders'
import { sampleSignInData } from './answers/signIn'
import { sampleCountries } from './countries'
import { sampleAds } from './samples/ads'
import { sampleAppointments } from './samples/appointments'
import { sampleLaboratoryCatalogues, sampleLaboratoryDetails } from './samples/laboratories'
import { samplePatients } from './samples/patients'
import { samplePeople } from './samples/people'
import { sampleStore } from './samples/store'
import { sampleSuppliers } from './samples/suppliers'
import { sampleTradespeople } from './samples/trades'
import { sampleUnionNewsAndMembers } from './samples/unions'
import type { WrongCodes } from './wrongCodes'

const createWorld = () => ({
  /** The change token of the whole app. When it changes, every phone signs in again. */
  token: 'g1',
  /** True if the next release can't read what older releases have stored, so that users have to set up the app again. */
  wipeOnUpdate: false,
  /** The id that `newId` returned last. */
  lastId: 1000,
  ...samplePeople(),
  countries: sampleCountries(),
  installation: sampleInstallationData(),
  deviceUsers: sampleDeviceUsers(),
  wrongCodes: {} as WrongCodes,
  signIn: sampleSignInData(),
  home: sampleHomeConfiguration(),
  loyalty: sampleLoyaltyBalances(),
  notifications: [] as Notification[],
  advertisements: [] as Advertisement[],
  /** The pages of full-page advertisements, by the advertisement's id. */
  advertisedPages: {} as Record<string, { title: string; message: string }>,
  catalogues: sampleLaboratoryCatalogues(),
  suppliers: sampleSuppliers(),
  laboratories: sampleLaboratoryDetails(),
  appointments: sampleAppointments(),
  patients: samplePatients(),
  store: sampleStore(),
  ads: sampleAds(),
  trades: sampleTradespeople(),
  unions: sampleUnionNewsAndMembers(),
})

/**
 * The names and types of all fields, without their values, so that changes to the format can be detected. For example,
 * `{ id: '7', open: true }` has the format `[['id', 'string'], ['open', 'boolean']]`.
 */
const formatOf = (value: unknown): unknown => {
  if (Array.isArray(value)) return [formatOf(value[0])]
  if (typeof value !== 'object' || value === null) return typeof value
  // Keys that begin with a digit are ids or dates, not names of fields, so the first item describes all others.
  if (/^\d/.test(Object.keys(value)[0] ?? '')) return [formatOf(Object.values(value)[0])]
  return Object.entries(value).map(([name, part]) => [name, formatOf(part)])
}

/** Identifies the format of the data. If a saved world has a different hash, it is replaced by a new one. */
export const formatHash = md5Hex(JSON.stringify(formatOf(createWorld())))

/** `shape` says in which format the world is saved. */
export const sampleWorld = () => ({ shape: formatHash, ...createWorld() })

export type World = ReturnType<typeof sampleWorld>
