// The world: all data of the local platform, such as its sample users. It is plain data, so that it can be saved to a file.
// Each feature, such as the store, creates its own part.
import { md5Hex } from '../src/core/wire/envelope'
import { sampleSignInData } from './accounts'
import { sampleAds } from './ads'
import { sampleAppointments } from './appointmentSamples'
import { sampleDeviceUsers } from './deviceUsers'
import { sampleLaboratoryDetails } from './laboratories'
import { sampleLaboratoryCatalogues } from './laboratoryMenus'
import { samplePatients } from './patients'
import { samplePeople } from './people'
import { sampleHomeScreenData } from './shell'
import { sampleInstallationData } from './startup'
import { sampleProductsAndOrders } from './store'
import { sampleSuppliers } from './suppliers'
import { sampleTradespeople } from './trades'
import { sampleUnionNewsAndMembers } from './unions'
// These files create no data. They are imported because they register their verbs.
import './appointments'
import './director'
import './guide'
import './settings'

/** The data that belongs to no feature in particular. */
interface GeneralData {
  /** The change token of the whole app. When it changes, every phone signs in again. */
  token: string
  /**
   * True if the next release can't read the data that older releases have stored, so that users have to set up the app again.
   */
  wipeOnUpdate: boolean
  /** The id that `newId` returned last. */
  lastId: number
}

const sampleGeneralData: GeneralData = { token: 'g1', wipeOnUpdate: false, lastId: 1000 }

/**
 * Creates new sample data for the whole platform. `shell` belongs to the home screens, and `menus` contains the catalogues of
 * the laboratories.
 */
const createWorld = () => ({
  ...sampleGeneralData,
  ...samplePeople(),
  startup: sampleInstallationData(),
  deviceUsers: sampleDeviceUsers(),
  signIn: sampleSignInData(),
  shell: sampleHomeScreenData(),
  menus: sampleLaboratoryCatalogues(),
  suppliers: sampleSuppliers(),
  laboratories: sampleLaboratoryDetails(),
  appointments: sampleAppointments(),
  patients: samplePatients(),
  store: sampleProductsAndOrders(),
  ads: sampleAds(),
  trades: sampleTradespeople(),
  unions: sampleUnionNewsAndMembers(),
})

/** Whether the keys of an object are ids or dates instead of field names. Only ids and dates begin with a digit. */
const isTable = (value: object) => /^\d/.test(Object.keys(value)[0] ?? '')

/**
 * Returns the names and types of all fields, without their values, so that changes to the format can be detected. For example,
 * `{ id: '7', open: true }` has the format `[['id', 'string'], ['open', 'boolean']]`.
 */
const formatOf = (value: unknown): unknown => {
  // A list is described by its first item. For an empty list, the type of the items is "undefined".
  if (Array.isArray(value)) return [formatOf(value[0])]
  if (typeof value !== 'object' || value === null) return typeof value
  // A table maps ids or dates to items. Its keys are data, so it's also described by its first item.
  if (isTable(value)) return [formatOf(Object.values(value)[0])]
  return Object.entries(value).map(([name, part]) => [name, formatOf(part)])
}

/** Identifies the format of the data. If a saved world has a different hash, it is replaced by a new one. */
export const formatHash = md5Hex(JSON.stringify(formatOf(createWorld())))

/** Creates a new world with sample data. `shape` says in which format it is saved. */
export const sampleWorld = () => ({ shape: formatHash, ...createWorld() })

export type World = ReturnType<typeof sampleWorld>
