// Loads and saves settings.
import { nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import type { createEditMerger } from '../core/request/mergingForm'
import type { GetRequestValues } from '../core/request/requestOptions'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { buttonWithStatus, pageFooter, showStateIconById } from '../core/ui'
import { type Codec, type Fields, outcomes, type ValuesOf } from '../core/wire/codec'
import { changedCode, nothingFoundCode } from '../core/wire/responseCodes'
import { settingsFoundCode } from '../core/wire/settings'
import type { Verb } from '../core/wire/verb'
import { openSettingsMenu } from './settingsScreen'

export const fetchSettings = async <Settings>(
  verb: Verb<Record<never, never>, { record: Codec<Settings | undefined> }>,
  codes = [settingsFoundCode, nothingFoundCode],
): Promise<NonNullable<Settings>> => {
  // A response code that isn't in `codes` signs the user out of the account.
  const { record } = await sendRequest(verb, () => ({}), { codes, unexpectedCodeAction: 'leaveAccount' })
  return record ?? openSettingsMenu()
}

export const saveButtonIds = { id: 'btn_edit', stateId: 'STATE_btn_edit' }

interface ChangeOptions {
  /** The accepted response codes, beginning with the one for success. */
  codes?: string[]
  /** By default, the screen reloads with the stored settings. */
  onRefused?: () => void
}

const showRefusalBriefly = async () => {
  showStateIconById(saveButtonIds.stateId, 'off2')
  await new Promise(resolve => setTimeout(resolve, 200))
}

/**
 * Sends a change to the settings, and shows the progress on the save button, if there is one. Only resolves if the
 * response code is one of `codes`, and returns this code.
 */
export const sendSettingsChange = async <V extends Fields>(
  verb: Verb<V>,
  getValues: GetRequestValues<V>,
  { codes = [changedCode], onRefused = reloadScreen }: ChangeOptions = {},
): Promise<string> => {
  const { code } = await sendRequest(verb, getValues, {
    codes,
    showBusy: () => showStateIconById(saveButtonIds.stateId, 'ajax'),
    unexpectedCodeAction: 'leaveAccount',
    // Only after `writeFailedCode`, the app stays and tries again, because the servers may be able to save the change later.
    onUnexpectedCode: showRefusalBriefly,
    // Called if the last attempt was refused, too.
    unexpectedCodeFallback: onRefused,
  })
  return code
}

/**
 * Saves the user's changes to a form, merged with those from other phones. The form then also shows the other changes. Only
 * resolves if the form was saved.
 */
export const saveMergedForm = async <FormValues extends Record<string, unknown>, V extends Fields>(
  form: ReturnType<typeof createEditMerger<FormValues>>,
  toRequestValues: (mergedValues: FormValues) => ValuesOf<V>,
  verb: Verb<V>,
): Promise<void> => {
  await form.save(toRequestValues, async getMergedValues => {
    await sendSettingsChange(verb, getMergedValues)
    // If the servers don't save the form, `sendSettingsChange` never resolves.
    return { outcome: outcomes.done }
  })
}

/** Whether the user has saved the form since the screen opened. Each screen has only one form. */
let hasSavedForm = false

const saveAndMarkAsSaved = async (save: () => Promise<unknown>) => {
  await save()
  // The button first displays the outcome.
  setTimeout(() => {
    hasSavedForm = true
    redrawScreen()
  }, 500)
  return outcomes.done
}

/** Returns nothing for guests, who can't change settings. `save` must only resolve if the form was saved. */
export const settingsFooter = (save: () => Promise<unknown>, initialLabel: string = Lang_txt_G[txtG.saveChanges]) => {
  if (isGuest()) return nothing
  // The platform's documentation requires the label "Edit" after saving, although the button still saves the form.
  const label = hasSavedForm ? Lang_txt_G[txtG.edit] : initialLabel
  const saveButton = buttonWithStatus(label, () => saveAndMarkAsSaved(save), { ...saveButtonIds, icon: 'check' })
  return pageFooter(saveButton, { id: 'PAGE_edit' })
}

// Exported under the name that the platform's documentation uses.
export { saveAndMarkAsSaved as function_edit_info }
