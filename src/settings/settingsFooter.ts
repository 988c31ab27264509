// The save button below settings forms.
import { nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { redrawScreen } from '../core/screen'
import { buttonWithStatus, pageFooter } from '../core/ui'
import { outcomes } from '../core/wire/codec'

/** All save buttons of the settings have these ids, so that `sendSettingsChange` can show the progress on them. */
export const saveButtonIds = { id: 'btn_edit', stateId: 'STATE_btn_edit' }

/**
 * Whether the button has the label "Edit", which the platform's documentation requires after saving. The button still saves the
 * form. Each screen has only one form.
 */
let isLabelledEdit = false

/** `save` must only resolve if the form was saved. */
const saveAndChangeLabel = async (save: () => Promise<unknown>) => {
  await save()
  // The button first displays the outcome for half a second.
  setTimeout(() => {
    isLabelledEdit = true
    redrawScreen()
  }, 500)
  return outcomes.done
}

/** Returns nothing for guests, who can't change settings. */
export const settingsFooter = (save: () => Promise<unknown>, initialLabel: string = Lang_txt_G[txtG.saveChanges]) => {
  if (isGuest()) return nothing
  const label = isLabelledEdit ? Lang_txt_G[txtG.edit] : initialLabel
  const saveButton = buttonWithStatus(label, () => saveAndChangeLabel(save), { ...saveButtonIds, icon: 'check' })
  return pageFooter(saveButton, { id: 'PAGE_edit' })
}

// Exported under the name that the platform's documentation uses.
export { saveAndChangeLabel as function_edit_info }
