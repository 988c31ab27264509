// A practice's public profile, as the user edits it. Colleagues can edit it at the same time.
import { buildWeekFromHalfDays, halfDaysOfWeek } from '../../core/formats/openingHours'
import { reloadScreen, waitUntilScreenCloses } from '../../core/navigation'
import { createEditMerger } from '../../core/request/mergingForm'
import type { Fields } from '../../core/wire/codec'
import {
  fetchPracticeProfileRequest,
  type PracticeProfile,
  practiceProfileRequests,
} from '../../core/wire/practiceProfile'
import { nothingFoundCode } from '../../core/wire/responseCodes'
import type { Verb } from '../../core/wire/verb'
import { encodeRequestValues } from '../../core/wire/verbEncoding'
import { changeOptions, fetchFromAppointmentService } from './appointmentService'
import { fullWeek } from './openingHours'
import type { SectionName } from './profileSections'
import { accountIdAtAppointmentService } from './screenParams'

/** The values in the form. Undefined until they are loaded. */
export let editedProfile: PracticeProfile | undefined
/** The values that the form had before the user edited them. */
let originalProfile: PracticeProfile | undefined

/** If the service has no profile for the practice yet, reloads the screen until there is one. */
const fetchProfile = async () => {
  const { code, content } = await fetchFromAppointmentService(fetchPracticeProfileRequest)
  if (code !== nothingFoundCode) return content
  reloadScreen(1000)
  return waitUntilScreenCloses()
}

/** Splits the profile into parts, so that changes by two users can be merged. */
const toMergeableParts = ({ hours, care, diplomas, ...otherParts }: PracticeProfile) => ({
  ...otherParts,
  // The form always has hours: default ones if none are stored. Only this part then differs, so that the user can save the
  // default hours without editing them.
  hasHours: hours.length > 0,
  care: care.filter(Boolean),
  diplomas: diplomas.filter(Boolean),
  ...halfDaysOfWeek(fullWeek(hours)),
})

const sharedForm = createEditMerger({
  fetchStoredValues: async () => toMergeableParts(await fetchProfile()),
  getFormValues: () => toMergeableParts(editedProfile as PracticeProfile),
})

/** The form shows a field for each item, so empty items are added until the list has this length. */
const padWithEmptyItems = (items: string[], length: number): string[] => [
  ...items,
  ...Array(Math.max(0, length - items.length)).fill(''),
]

export const loadProfile = async (): Promise<void> => {
  const storedProfile = await fetchProfile()
  // Remember the stored profile, so that saving only changes what the user has edited.
  sharedForm.setBaseline(toMergeableParts(storedProfile))
  editedProfile = {
    ...storedProfile,
    hours: fullWeek(storedProfile.hours),
    // The form has 26 fields for treatments, and 5 for diplomas.
    care: padWithEmptyItems(storedProfile.care, 26),
    diplomas: padWithEmptyItems(storedProfile.diplomas, 5),
  }
  originalProfile = structuredClone(editedProfile)
}

/** The request for saving a section only sends the values of this section. */
const saveRequestFor = (section: SectionName) => practiceProfileRequests[section] as Verb<Fields>

export const hasUnsavedChanges = (section: SectionName): boolean => {
  const textToSend = (profile?: PracticeProfile) =>
    encodeRequestValues(saveRequestFor(section), { ...profile, account: '' })
  return textToSend(editedProfile) !== textToSend(originalProfile)
}

const toRequestValues = (profileParts: Record<string, unknown>) => ({
  ...profileParts,
  // The default week only says which half-days there are. Its hours aren't used.
  hours: buildWeekFromHalfDays(fullWeek([]), profileParts),
  account: accountIdAtAppointmentService,
})

/** Merges the user's changes with those that colleagues have saved meanwhile. */
export const saveProfileSection = (section: SectionName) =>
  sharedForm.save(saveRequestFor(section), toRequestValues, changeOptions)
