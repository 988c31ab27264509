// Everything that the local platform knows. It is plain data, so that it can be kept in a file between runs.
// Each area seeds its own part, beside the verbs that live on it.
import { md5Hex } from '../src/core/wire/envelope'
import { seedSignIn } from './accounts'
import { seedAds } from './ads'
import { seedAppointments } from './appointmentSamples'
import { seedDeviceUsers } from './deviceUsers'
import { seedLaboratories } from './laboratories'
import { seedMenus } from './laboratoryMenus'
import { seedPatients } from './patients'
import { seedPeople } from './people'
import { seedShell } from './shell'
import { seedStartup } from './startup'
import { seedStore } from './store'
import { seedSuppliers } from './suppliers'
import { seedTradespeople } from './trades'
import { seedUnions } from './unions'
// They answer from what the others know.
import './appointments'
import './director'
import './guide'
import './settings'

const freshWorld = () => ({
  /** The app-wide change token. */
  token: 'g1',
  /** Whether the next release starts with an empty phone. */
  wipeOnUpdate: false,
  /** The last id that was given out. */
  lastId: 1000,
  ...seedPeople(),
  startup: seedStartup(),
  deviceUsers: seedDeviceUsers(),
  signIn: seedSignIn(),
  shell: seedShell(),
  menus: seedMenus(),
  suppliers: seedSuppliers(),
  laboratories: seedLaboratories(),
  appointments: seedAppointments(),
  patients: seedPatients(),
  store: seedStore(),
  ads: seedAds(),
  trades: seedTradespeople(),
  unions: seedUnions(),
})

/** What a world is made of, without what stands in it. */
const shapeOf = (value: unknown): unknown => {
  if (Array.isArray(value)) return [shapeOf(value[0])]
  if (typeof value !== 'object' || value === null) return typeof value
  const entries = Object.entries(value)
  // Ids and days are no names.
  if (/^\d/.test(entries[0]?.[0] ?? '')) return [shapeOf(entries[0]?.[1])]
  return entries.map(([name, part]) => [name, shapeOf(part)])
}

/** A kept world of another shape is started anew. */
export const schemaHash = md5Hex(JSON.stringify(shapeOf(freshWorld())))

export const seedWorld = () => ({ shape: schemaHash, ...freshWorld() })

export type World = ReturnType<typeof seedWorld>
