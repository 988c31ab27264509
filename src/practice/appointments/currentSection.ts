// Which section of the practice's profile the user is editing. Another screen can ask for a section, for example for the opening
// hours if they are missing. And if the screen reloads while a section has unsaved input, the same section opens again.
import { html } from 'lit-html'
import { deleteStoredInput, type FieldChanges, setRestoredInputNotice } from '../../core/request/unsavedInput'
import { redrawScreen } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
import { type SectionName, sections } from './profileSections'
import { accountIdAtAppointmentService } from './screenParams'

const toSectionName = (name = '') => (Object.hasOwn(sections, name) ? (name as SectionName) : undefined)

const [, requestedSection] = readScreenParams()
/** Undefined while the list of sections is displayed. */
export let currentSection = toSectionName(requestedSection)
// Remove the request from the parameters, so that the section doesn't open again when the screen reloads.
if (currentSection) setScreenParams('RENDEZVOUS', accountIdAtAppointmentService)

export const showSection = (name: SectionName | undefined): void => {
  currentSection = name
  // Hide the notice that unsaved input was restored after a reload. Each section has a notice of its own.
  setRestoredInputNotice()
  redrawScreen()
  window.scrollTo(0, 0)
}

// The section's name is in a hidden input, because the app stores all inputs of a form until the user saves them.

const fieldId = 'open_section'

export const currentSectionField = () => html`<input type="hidden" id=${fieldId} value=${currentSection}>`

export const reopenSection = (storedInput: FieldChanges): void => {
  currentSection = toSectionName(storedInput[fieldId]?.now)
}

export const closeSection = (): void => {
  // Only forget which section was open. What the user has typed there stays stored. While loading, there is no field yet.
  const field = document.querySelector<HTMLInputElement>(`#${fieldId}`)
  if (field) deleteStoredInput(field)
  showSection(undefined)
}
