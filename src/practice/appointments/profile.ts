// The practice's public profile. It has seven sections, and each is edited and saved separately.
import { html, nothing } from 'lit-html'
import { Lang_txt_G, localized } from '../../core/langjs'
import * as txtG from '../../core/langjs/txtG'
import { reloadScreen } from '../../core/navigation'
import { restoredState } from '../../core/request/restoredState'
import { deleteStoredInput } from '../../core/request/unsavedInput'
import { redrawScreen } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
import { button, buttonWithStatus, card, notice, pageFooter, row, tapHandlerWithPressEffect } from '../../core/ui'
import { outcomes } from '../../core/wire/codec'
import type { PracticeProfile } from '../../core/wire/practiceProfile'
import { editedProfile, hasUnsavedChanges, loadProfile, saveProfileSection } from './editedProfile'
import { type SectionName, sections } from './profileSections'
import { accountIdAtAppointmentService } from './screenParams'
import { defineAppointmentsScreen } from './sectionScreen'

const unsavedChangesTexts = {
  fr: 'Ce que vous aviez saisi ici n’est pas encore enregistré.',
  ar: 'ما كتبته هنا لم يُحفظ بعد.',
  en: 'What you typed here isn’t saved yet.',
}

// ---- Opening and closing a section ----

/** The id of a hidden input that stores which section is open, so that the same section opens again after a reload. */
const openSectionFieldId = 'open_section'

/** The screen's second parameter is the section to open right away, for example the opening hours if they are missing. */
const [, requestedSection = ''] = readScreenParams()
let openSection = Object.hasOwn(sections, requestedSection) ? (requestedSection as SectionName) : undefined
// Open the section only once, not again when the screen reloads.
if (openSection) setScreenParams('RENDEZVOUS', accountIdAtAppointmentService)

/** "invalid" if the user has tried to save invalid input. "saving" lasts until the screen reloads. */
let saveState: 'none' | 'invalid' | 'saving' = 'none'
/** Whether the open section already had unsaved changes when the user opened it. If so, the screen shows a notice. */
let needsUnsavedChangesNotice = false

/** Returns to the list of sections if `name` is missing. A closed section keeps its unsaved changes. */
const showSection = (name?: SectionName) => {
  openSection = name
  // Hide the notice that unsaved input was restored after a reload. Each section has a notice of its own.
  restoredState.inputNotice = undefined
  needsUnsavedChangesNotice = name !== undefined && hasUnsavedChanges(name)
  redrawScreen()
  window.scrollTo(0, 0)
}

const closeSection = (): void => {
  if (saveState === 'saving') return
  // Otherwise, this section would open again after a reload. The field is missing while the profile is still loading.
  deleteStoredInput(...document.querySelectorAll<HTMLInputElement>(`#${openSectionFieldId}`))
  showSection()
}

// ---- Saving ----

/** Returns undefined if the section is invalid. The form then shows an error. */
const saveSection = async (profile: PracticeProfile, name: SectionName) => {
  saveState = sections[name].isValid?.(profile) === false ? 'invalid' : 'saving'
  redrawScreen()
  if (saveState === 'invalid') return undefined
  return saveProfileSection(name)
}

// ---- The view ----

const unsavedChangesNotice = () => {
  // After a reload, `defineScreen` already shows a notice that unsaved input was restored.
  const hasOtherNotice = restoredState.inputNotice !== undefined
  return needsUnsavedChangesNotice && saveState !== 'saving' && !hasOtherNotice
    ? notice(localized(unsavedChangesTexts))
    : nothing
}

const sectionButtons = (profile: PracticeProfile, name: SectionName) => {
  // The button first shows the outcome for a moment. Reload even if the servers refuse to save: saving has disabled
  // "Cancel", and the reload enables it again.
  const reload = () => reloadScreen(500)
  return html`<div class="pair" id="btnclick_${name}">
        ${button(Lang_txt_G[txtG.cancel], closeSection, { id: `anull_btn_${name}`, kind: 'secondary', disabled: saveState === 'saving' })}
        ${buttonWithStatus(Lang_txt_G[txtG.save], () => saveSection(profile, name), {
          id: `save_btn_${name}`,
          icon: 'check',
          afterOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload },
        })}
      </div>`
}

const sectionForm = (profile: PracticeProfile, name: SectionName) => html`
    <input type="hidden" id=${openSectionFieldId} value=${name}>
    ${unsavedChangesNotice()}
    <div id="Page${name}">${sections[name].form(profile, saveState === 'invalid')}</div>
    ${pageFooter(sectionButtons(profile, name))}`

const sectionList = () =>
  card(
    (Object.keys(sections) as SectionName[]).map(name =>
      row({
        id: `btn_${name}`,
        leading: sections[name].icon,
        tone: sections[name].tone,
        title: sections[name].title(),
        onTap: tapHandlerWithPressEffect(() => showSection(name)),
      }),
    ),
    { id: 'PageHome' },
  )

export default defineAppointmentsScreen({
  name: 'information',
  load: loadProfile,
  getOpenPanel: () => openSection && { title: sections[openSection].title(), close: closeSection },
  reopenForm: typed => {
    openSection = typed[openSectionFieldId]?.now as SectionName | undefined
  },
  view: () => editedProfile && (openSection ? sectionForm(editedProfile, openSection) : sectionList()),
})

// Exported under the name that the platform's documentation uses.
export { closeSection as function_anullbtn }
