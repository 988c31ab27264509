// Loads and saves settings.
import { nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { type RequestOptions, sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { buttonWithStatus, pageFooter, showStateIconById } from '../core/ui'
import { type Codec, outcomes } from '../core/wire/codec'
import { changedCode, nothingFoundCode } from '../core/wire/responseCodes'
import { settingsFoundCode } from '../core/wire/settings'
import type { Verb } from '../core/wire/verb'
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

interface ChangeOptions {
  /** The response codes that the screen handles itself, besides `changedCode`. */
  otherCodes?: string[]
  /** By default, the screen reloads with the stored settings. */
  onFailure?: () => void
}

/**
 * For a change to the settings. Shows the progress on the save button, if there is one. The request only resolves in the first
 * case:
 *
 *   The response code              What happens
 *   `changedCode`, `otherCodes`    the screen gets the code
 *   `writeFailedCode`              the user sees for a moment that the change was refused, and the app sends it again;
 *                                  after the last attempt, `onFailure` is called
 *   any other code                 the app leaves the account, because the user may no longer have access to it
 */
export const settingsChangeOptions = ({
  otherCodes = [],
  onFailure = reloadScreen,
}: ChangeOptions = {}): RequestOptions => ({
  codes: [changedCode, ...otherCodes],
  unexpectedCodeAction: 'leaveAccount',
  showBusy: () => showOnSaveButton('ajax'),
  // These two functions are only called after `writeFailedCode`.
  onUnexpectedCode: async () => {
    showOnSaveButton('off2')
    await new Promise(resolve => setTimeout(resolve, 200))
  },
  fallback: onFailure,
  fallbackAfter: ['unexpectedCode'],
})

// Exported under the name that the platform's documentation uses.
export { saveAndChangeLabel as function_edit_info }
