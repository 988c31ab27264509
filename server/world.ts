// Everything that the local platform knows. It is plain data, so that it can be kept in a file between runs.
// Each area seeds its own part, beside the verbs that live on it.
import { md5Hex } from '../src/core/wire/envelope'
import { signInRules } from './accounts'
import { sampleAds } from './ads'
import { sampleAppointments } from './appointmentSamples'
import { sampleDeviceUsers } from './deviceUsers'
import { sampleLaboratoryDetails } from './laboratories'
import { sampleMenus } from './laboratoryMenus'
import { samplePatients } from './patients'
import { samplePeople } from './people'
import { sampleShell } from './shell'
import { sampleStartup } from './startup'
import { sampleStore } from './store'
import { sampleSuppliers } from './suppliers'
import { sampleTradespeople } from './trades'
import { sampleUnions } from './unions'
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
  ...samplePeople(),
  startup: sampleStartup(),
  deviceUsers: sampleDeviceUsers(),
  signIn: signInRules(),
  shell: sampleShell(),
  menus: sampleMenus(),
  suppliers: sampleSuppliers(),
  laboratories: sampleLaboratoryDetails(),
  appointments: sampleAppointments(),
  patients: samplePatients(),
  store: sampleStore(),
  ads: sampleAds(),
  trades: sampleTradespeople(),
  unions: sampleUnions(),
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

export const sampleWorld = () => ({ shape: schemaHash, ...freshWorld() })

export type World = ReturnType<typeof sampleWorld>
