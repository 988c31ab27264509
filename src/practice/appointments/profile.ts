// The practice's public profile. It has seven sections, and each is edited and saved separately. Colleagues can edit the profile
// at the same time.
import { html } from 'lit-html'
import { buildWeekFromHalfDays, halfDaysOfWeek } from '../../core/formats/openingHours'
import { Lang_txt_G } from '../../core/langjs'
import * as txtG from '../../core/langjs/txtG'
import { reloadScreen, waitUntilScreenCloses } from '../../core/navigation'
import { mergeChanges } from '../../core/request/mergeChanges'
import { redrawScreen } from '../../core/screen'
import { button, buttonWithStatus, card, pageFooter, row, tapHandlerWithPressEffect } from '../../core/ui'
import { type Fields, outcomes } from '../../core/wire/codec'
import {
  fetchPracticeProfileRequest,
  type PracticeProfile,
  practiceProfileRequests,
} from '../../core/wire/practiceProfile'
import { nothingFoundCode } from '../../core/wire/responseCodes'
import type { Verb } from '../../core/wire/verb'
import { encodeRequestValues } from '../../core/wire/verbEncoding'
import {
  defineAppointmentsScreen,
  fetchFromAppointmentService,
  saveChange,
  serviceAccountId,
} from './appointmentsSection'
import { fullWeek, type SectionName, sections } from './profileSections'

// ---- Loading the profile ----

/** The values in the form. Undefined until they are loaded. */
let editedProfile: PracticeProfile | undefined
/** The values that the form had before the user edited them. */
let originalProfile: PracticeProfile | undefined

/** If the service has no profile for the practice yet, reloads the screen until there is one. */
const fetchProfileOrReload = async () => {
  const { code, content } = await fetchFromAppointmentService(fetchPracticeProfileRequest)
  if (code !== nothingFoundCode) return content
  reloadScreen(1000)
  return waitUntilScreenCloses()
}

/** The form shows a field for each item, so empty items are added until the list has this length. */
const padWithEmptyItems = (items: string[], length: number): string[] => [
  ...items,
  ...Array(Math.max(0, length - items.length)).fill(''),
]

const toFormValues = (storedProfile: PracticeProfile): PracticeProfile => ({
  ...storedProfile,
  hours: fullWeek(storedProfile.hours),
  // The form has 26 fields for treatments, and 5 for diplomas.
  care: padWithEmptyItems(storedProfile.care, 26),
  diplomas: padWithEmptyItems(storedProfile.diplomas, 5),
})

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

/** The profile as it was loaded, so that saving only changes what the user has edited. */
let loadedParts: ReturnType<typeof toMergeableParts>

const loadProfile = async () => {
  const storedProfile = await fetchProfileOrReload()
  loadedParts = toMergeableParts(storedProfile)
  originalProfile = toFormValues(storedProfile)
  editedProfile = toFormValues(storedProfile)
}

// ---- Opening and closing a section ----

interface OpenSection {
  name: SectionName
  /** Whether the section already had unsaved changes when the user opened it. */
  hadUnsavedChanges: boolean
  /** Invalid fields are only marked while the user is `correcting` them, after an attempt to save. `saving` ends with a reload. */
  step: 'editing' | 'correcting' | 'saving'
}

/** Undefined while the list of sections is displayed. */
let openSection: OpenSection | undefined

const showSection = (section: OpenSection | undefined) => {
  openSection = section
  redrawScreen()
  window.scrollTo(0, 0)
}

/** The request for saving a section only sends the values of this section. */
const saveRequestFor = (section: SectionName) => practiceProfileRequests[section] as Verb<Fields>

const hasUnsavedChanges = (section: SectionName) => {
  const textToSend = (profile?: PracticeProfile) =>
    encodeRequestValues(saveRequestFor(section), { ...profile, account: '' })
  return textToSend(editedProfile) !== textToSend(originalProfile)
}

const sectionList = () =>
  card(
    (Object.keys(sections) as SectionName[]).map(name =>
      row({
        id: `btn_${name}`,
        leading: sections[name].icon,
        tone: sections[name].tone,
        title: sections[name].title(),
        onTap: tapHandlerWithPressEffect(() =>
          showSection({ name, hadUnsavedChanges: hasUnsavedChanges(name), step: 'editing' }),
        ),
      }),
    ),
    { id: 'PageHome' },
  )

const cancelEditing = (): void => {
  if (openSection?.step === 'saving') return
  showSection(undefined)
}

// ---- Editing and saving a section ----
//
//   The service                           The button shows   Then the app opens
//   saves the section                     done               the list of sections
//   refuses to save it                    refused            the section, with what the user has typed
//   fails to save it five times                              the same. A notice says so, or that it may not be saved
//   doesn't respond at all                                   the server-error screen and, when the service works, the same
//
// Each attempt begins by fetching the profile, so the app doesn't send the section again if the last attempt has saved it. A
// section only opens again if the user has changed something in it. If they have saved the default opening hours unchanged, the
// list opens instead.

const toRequestValues = (profileParts: Record<string, unknown>) => ({
  ...profileParts,
  // The default week only says which half-days there are. Its hours aren't used.
  hours: buildWeekFromHalfDays(fullWeek([]), profileParts),
  account: serviceAccountId,
})

/** Returns undefined if the section is invalid. */
const saveIfValid = async (profile: PracticeProfile, section: OpenSection) => {
  const isValid = sections[section.name].isValid?.(profile) ?? true
  section.step = isValid ? 'saving' : 'correcting'
  redrawScreen()
  if (!isValid) return undefined
  return saveChange(saveRequestFor(section.name), async () => {
    const stored = toMergeableParts(await fetchProfileOrReload())
    return toRequestValues(mergeChanges({ stored, loaded: loadedParts, edited: toMergeableParts(profile) }))
  })
}

const sectionButtons = (profile: PracticeProfile, section: OpenSection) => {
  const { name, step } = section
  // The button first shows the outcome for a moment. Reload even if the servers refuse to save: saving has disabled
  // "Cancel", and the reload enables it again.
  const reload = () => reloadScreen(500)
  return html`<div class="pair" id="btnclick_${name}">
        ${button(Lang_txt_G[txtG.cancel], cancelEditing, { id: `anull_btn_${name}`, kind: 'secondary', disabled: step === 'saving' })}
        ${buttonWithStatus(Lang_txt_G[txtG.save], () => saveIfValid(profile, section), {
          id: `save_btn_${name}`,
          icon: 'check',
          afterOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload },
        })}
      </div>`
}

const sectionForm = (profile: PracticeProfile, section: OpenSection) => html`
    <div id="Page${section.name}">${sections[section.name].form(profile, section.step === 'correcting')}</div>
    ${pageFooter(sectionButtons(profile, section))}`

export default defineAppointmentsScreen({
  name: 'information',
  load: loadProfile,
  getOpenPanel: () => openSection && { title: sections[openSection.name].title(), close: cancelEditing },
  view: () => editedProfile && (openSection ? sectionForm(editedProfile, openSection) : sectionList()),
})

// Exported under the name that the platform's documentation uses.
export { cancelEditing as function_anullbtn }
