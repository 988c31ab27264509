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

const toSectionName = (name = '') => (Object.hasOwn(sections, name) ? (name as SectionName) : undefined)

/** The screen's second parameter is the section to open right away, for example the opening hours if they are missing. */
const requestedSection = toSectionName(readScreenParams()[1])
// Open the section only once, not again when the screen reloads.
if (requestedSection) setScreenParams('RENDEZVOUS', accountIdAtAppointmentService)

/** Undefined while the list of sections is displayed. A closed section keeps its unsaved changes. */
let openSection = requestedSection
/** Whether the user has opened a section that already had unsaved changes. */
let hadUnsavedChanges = false
/** "invalid" if the user has tried to save invalid input. "saving" lasts until the screen reloads. */
let saveState: 'none' | 'invalid' | 'saving' = 'none'

/**
 * The id of a hidden input with the name of the open section. It is stored with the unsaved input, so the app can open the
 * same section again after a reload.
 */
const openSectionFieldId = 'open_section'

const redrawFromTop = () => {
  // Hide the notice that unsaved input was restored after a reload. Each section has a notice of its own.
  restoredState.inputNotice = undefined
  redrawScreen()
  window.scrollTo(0, 0)
}

const showSection = (name: SectionName) => {
  openSection = name
  hadUnsavedChanges = hasUnsavedChanges(name)
  redrawFromTop()
}

const closeSection = (): void => {
  if (saveState === 'saving') return
  const openSectionField = document.querySelector<HTMLInputElement>(`#${openSectionFieldId}`)
  // After a reload, the list of sections opens. The field is missing while the profile is still loading.
  if (openSectionField) deleteStoredInput(openSectionField)
  openSection = undefined
  redrawFromTop()
}

// ---- The view ----

/** Returns undefined if the section is invalid. The form then shows an error. */
const saveIfValid = async (profile: PracticeProfile, name: SectionName) => {
  const isValid = sections[name].isValid?.(profile) ?? true
  saveState = isValid ? 'saving' : 'invalid'
  redrawScreen()
  return isValid ? saveProfileSection(name) : undefined
}

const unsavedChangesNotice = () => {
  // After a reload, `defineScreen` already shows a notice that unsaved input was restored.
  const hasOtherNotice = restoredState.inputNotice !== undefined
  const isNeeded = hadUnsavedChanges && saveState !== 'saving' && !hasOtherNotice
  return isNeeded ? notice(localized(unsavedChangesTexts)) : nothing
}

const sectionButtons = (profile: PracticeProfile, name: SectionName) => {
  // The button first shows the outcome for a moment. Reload even if the servers refuse to save: saving has disabled
  // "Cancel", and the reload enables it again.
  const reload = () => reloadScreen(500)
  return html`<div class="pair" id="btnclick_${name}">
        ${button(Lang_txt_G[txtG.cancel], closeSection, { id: `anull_btn_${name}`, kind: 'secondary', disabled: saveState === 'saving' })}
        ${buttonWithStatus(Lang_txt_G[txtG.save], () => saveIfValid(profile, name), {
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
    openSection = toSectionName(typed[openSectionFieldId]?.now)
  },
  view: () => editedProfile && (openSection ? sectionForm(editedProfile, openSection) : sectionList()),
})

// Exported under the name that the platform's documentation uses.
export { closeSection as function_anullbtn }
