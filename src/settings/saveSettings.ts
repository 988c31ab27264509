// The button that saves a form of the settings, and how it saves.
import { nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { buttonWithStatus, pageFooter, type StateIconKind, showRequestStateIcon } from '../core/ui'
import { outcomes, type ValuesOf } from '../core/wire/codec'
import { changedCode, writeFailedCode } from '../core/wire/responseCodes'
import type { ResponseOf, Verb } from '../core/wire/verb'

let isSaved = false

/** `save` only returns if the form was saved: see `saveSettings`. Guests get no button, because they can't change settings. */
export const saveButton = (save: () => Promise<unknown>, label: string = Lang_txt_G[txtG.saveChanges]) => {
  if (isGuest()) return nothing
  const saveAndShowOutcome = async () => {
    await save()
    // The button first shows the outcome for half a second.
    setTimeout(() => {
      isSaved = true
      redrawScreen()
    }, 500)
    return outcomes.done
  }
  // The platform's documentation requires the label "Edit" after saving, although the button still saves the form.
  const currentLabel = isSaved ? Lang_txt_G[txtG.edit] : label
  const button = buttonWithStatus(currentLabel, saveAndShowOutcome, { id: 'btn_edit', stateId, icon: 'check' })
  return pageFooter(button, { id: 'PAGE_edit' })
}

/**
 * Tries five times, and shows each refusal on the button. If all are refused, reloads the screen, which keeps what the user has
 * typed, and never resolves.
 */
export const saveSettings = async <V extends Verb>(
  verb: V,
  getValues: () => ValuesOf<V['requestFields']>,
  otherCodes: string[] = [],
): Promise<ResponseOf<V>> => {
  const codes = [changedCode, writeFailedCode, ...otherCodes]
  for (let attempt = 1; attempt <= 5; attempt++) {
    const response = await sendRequest(verb, getValues, { codes, unexpectedCodeAction: 'leaveAccount' })
    if (response.code !== writeFailedCode) return response
    showState(outcomes.refused)
    await new Promise(resolve => setTimeout(resolve, 200))
    showState('busy')
  }
  reloadScreen()
  return waitUntilScreenCloses()
}

const stateId = 'STATE_btn_edit'

const showState = (state: StateIconKind) => {
  // The button is missing if the user has opened another tab of the screen in the meantime.
  const slot = document.getElementById(stateId)
  if (slot) showRequestStateIcon(slot, state)
}

// Exported under the name that the platform's documentation uses.
export { saveSettings as function_edit_info }
