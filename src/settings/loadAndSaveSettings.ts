// Loads and saves settings.
import { nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { buttonWithStatus, pageFooter, showStateIconById } from '../core/ui'
import { type Codec, outcomes, type ValuesOf } from '../core/wire/codec'
import { changedCode, nothingFoundCode, writeFailedCode } from '../core/wire/responseCodes'
import { settingsFoundCode } from '../core/wire/settings'
import type { ResponseOf, Verb } from '../core/wire/verb'
import { openSettingsMenu } from './settingsScreen'

/** If the servers have no such settings, opens the settings menu instead, and never resolves. */
export const fetchSettingsOrOpenMenu = async <Settings>(
  verb: Verb<Record<never, never>, { record: Codec<Settings | undefined> }>,
  codes = [settingsFoundCode, nothingFoundCode],
): Promise<NonNullable<Settings>> => {
  // After a response code that isn't in `codes`, the app leaves the account.
  const { record } = await sendRequest(verb, () => ({}), { codes, unexpectedCodeAction: 'leaveAccount' })
  if (!record) return openSettingsMenu()
  return record
}

// ---- The save button below a form ----

/** All save buttons of the settings have these ids, so that `showOnSaveButton` finds them. */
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

// ---- Sending a change ----

/** "ajax" is the spinner, and "off2" the icon for a refusal. */
const showOnSaveButton = (icon: 'ajax' | 'off2') => showStateIconById(saveButtonIds.stateId, icon)

/**
 * Saves a change, and shows on the save button that it is refused. If the servers fail to save it five times, calls
 * `onRefusal`, and never resolves.
 */
export const saveSettings = async <V extends Verb>(
  verb: V,
  getValues: () => ValuesOf<V['requestFields']> | Promise<ValuesOf<V['requestFields']>>,
  { otherCodes = [], onRefusal = reloadScreen }: { otherCodes?: string[]; onRefusal?: () => void } = {},
): Promise<ResponseOf<V>> => {
  const codes = [changedCode, writeFailedCode, ...otherCodes]
  for (let attempt = 1; attempt <= 5; attempt++) {
    const response = await sendRequest(verb, getValues, { codes, unexpectedCodeAction: 'leaveAccount' })
    if (response.code !== writeFailedCode) return response
    showOnSaveButton('off2')
    await new Promise(resolve => setTimeout(resolve, 200))
    showOnSaveButton('ajax')
  }
  onRefusal()
  return waitUntilScreenCloses()
}

// Exported under the name that the platform's documentation uses.
export { saveAndChangeLabel as function_edit_info }
