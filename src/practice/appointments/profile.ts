// The practice's public profile. It has seven sections, and each is edited and saved separately.
import { html, nothing } from 'lit-html'
import { Lang_txt_G, localized } from '../../core/langjs'
import * as txtG from '../../core/langjs/txtG'
import { reloadScreen } from '../../core/navigation'
import { restoredInputNotice } from '../../core/request/unsavedInput'
import { redrawScreen } from '../../core/screen'
import { button, buttonWithStatus, card, notice, pageFooter, row, tapHandlerWithPressEffect } from '../../core/ui'
import { outcomes } from '../../core/wire/codec'
import type { PracticeProfile } from '../../core/wire/practiceProfile'
import { closeSection, currentSection, currentSectionField, reopenSection, showSection } from './currentSection'
import { editedProfile, hasUnsavedChanges, loadProfile, saveProfileSection } from './editedProfile'
import { type SectionName, sections } from './profileSections'
import { defineAppointmentsScreen } from './sectionScreen'

const unsavedChangesTexts = {
  fr: 'Ce que vous aviez saisi ici n’est pas encore enregistré.',
  ar: 'ما كتبته هنا لم يُحفظ بعد.',
  en: 'What you typed here isn’t saved yet.',
}

/** Whether the open section already had unsaved changes when the user opened it. */
let hadUnsavedChanges = false
/** Invalid fields are only marked once the user has tried to save them. */
let showsErrors = false
/** True until the screen reloads. */
let isSaving = false

const editSection = (name: SectionName) => {
  hadUnsavedChanges = hasUnsavedChanges(name)
  showSection(name)
}

const cancelEditing = (): void => {
  if (!isSaving) closeSection()
}

/** Returns undefined if the section is invalid. */
const saveIfValid = async (profile: PracticeProfile, name: SectionName) => {
  const isValid = sections[name].isValid?.(profile) ?? true
  showsErrors = !isValid
  isSaving = isValid
  redrawScreen()
  return isValid ? saveProfileSection(name) : undefined
}

const unsavedChangesNotice = () => {
  // After a reload, `defineScreen` already shows a notice that unsaved input was restored.
  const hasOtherNotice = restoredInputNotice !== undefined
  return hadUnsavedChanges && !isSaving && !hasOtherNotice ? notice(localized(unsavedChangesTexts)) : nothing
}

const sectionButtons = (profile: PracticeProfile, name: SectionName) => {
  // The button first shows the outcome for a moment. Reload even if the servers refuse to save: saving has disabled
  // "Cancel", and the reload enables it again.
  const reload = () => reloadScreen(500)
  return html`<div class="pair" id="btnclick_${name}">
        ${button(Lang_txt_G[txtG.cancel], cancelEditing, { id: `anull_btn_${name}`, kind: 'secondary', disabled: isSaving })}
        ${buttonWithStatus(Lang_txt_G[txtG.save], () => saveIfValid(profile, name), {
          id: `save_btn_${name}`,
          icon: 'check',
          afterOutcome: { [outcomes.done]: reload, [outcomes.refused]: reload },
        })}
      </div>`
}

const sectionForm = (profile: PracticeProfile, name: SectionName) => html`
    ${currentSectionField()}
    ${unsavedChangesNotice()}
    <div id="Page${name}">${sections[name].form(profile, showsErrors)}</div>
    ${pageFooter(sectionButtons(profile, name))}`

const sectionList = () =>
  card(
    (Object.keys(sections) as SectionName[]).map(name =>
      row({
        id: `btn_${name}`,
        leading: sections[name].icon,
        tone: sections[name].tone,
        title: sections[name].title(),
        onTap: tapHandlerWithPressEffect(() => editSection(name)),
      }),
    ),
    { id: 'PageHome' },
  )

export default defineAppointmentsScreen({
  name: 'information',
  load: loadProfile,
  getOpenPanel: () => currentSection && { title: sections[currentSection].title(), close: cancelEditing },
  reopenForm: reopenSection,
  view: () => editedProfile && (currentSection ? sectionForm(editedProfile, currentSection) : sectionList()),
})

// Exported under the name that the platform's documentation uses.
export { cancelEditing as function_anullbtn }
