// Everything that the local platform knows. It is plain data, so that it can be kept in a file between runs.
// Each area seeds its own part, beside the verbs that live on it.
import { seedSignIn } from './accounts'
import { seedAds } from './ads'
import { seedAppointments } from './appointments'
import { seedDeviceUsers } from './deviceUsers'
import './director'
import { seedLaboratory } from './laboratory'
import { seedPatients } from './patients'
import { seedPeople } from './people'
import { seedShell } from './shell'
import { seedStartup } from './startup'
import { seedStore } from './store'
import { seedSuppliers } from './suppliers'
// They answer from what the others know.
import './guide'
import './settings'

/** Raise it when the shape of the world changes: a kept world of another shape is started anew. */
export const shape = 11

export const seedWorld = () => ({
  shape,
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
  laboratory: seedLaboratory(),
  suppliers: seedSuppliers(),
  appointments: seedAppointments(),
  patients: seedPatients(),
  store: seedStore(),
  ads: seedAds(),
})

export type World = ReturnType<typeof seedWorld>
