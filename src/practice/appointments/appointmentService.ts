// Sends requests to the appointment service. Never log the responses, because they may contain patients' data.
import type { TemplateResult } from 'lit-html'
import { openShell } from '../../core/back'
import { reloadScreen, reloadWithMessage } from '../../core/navigation'
import { type GetRequestValues, type RequestOptions, sendRequest } from '../../core/request/sendRequest'
import { readScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { type ButtonOptions, buttonWithStatus, labelWithScreenReaderText } from '../../core/ui'
import type { accountAndLanguage } from '../../core/wire/appointments'
import { type Fields, outcomes } from '../../core/wire/codec'
import { changedCode, nothingFoundCode, successCode, writeFailedCode } from '../../core/wire/responseCodes'
import type { Verb, VerbResponse } from '../../core/wire/verb'

/**
 * The id of the practice's account at the appointment service. `home.ts` passes this id to the other screens. Read only once,
 * because a tapped notification may select an item while this screen is still saving a change.
 */
export const [accountIdAtAppointmentService = ''] = readScreenParams()

/** If all attempts fail, `onFailure` replaces the usual error handling. The promise then never resolves. */
export const fetchFromAppointmentService = <Response extends Fields, Unencrypted extends Fields>(
  verb: Verb<typeof accountAndLanguage, Response, Unencrypted>,
  onFailure?: () => void,
): Promise<VerbResponse<Response, Unencrypted>> =>
  sendRequest(verb, () => ({ account: accountIdAtAppointmentService, language: persistent.language }), {
    codes: [successCode, nothingFoundCode],
    fallback: onFailure,
  })

/**
 * A button that accepts or deletes an entry of a list. From the tap until the screen closes, the list's other buttons ignore taps.
 * If the service saves or refuses the change, the screen reloads with the current list. After a refusal, a message says so.
 */
export const changeAndReloadButton = (
  label: string,
  entryName: string,
  change: () => ReturnType<typeof saveChange>,
  options?: ButtonOptions,
): TemplateResult =>
  buttonWithStatus(labelWithScreenReaderText(label, entryName), change, {
    ...options,
    afterOutcome: { [outcomes.done]: reloadScreen, [outcomes.refused]: reloadWithMessage },
  })

/** Returns whether the service has saved the change or refused it. Never resolves if all attempts fail. */
export const saveChange = async <V extends Verb>(verb: V, getValues: GetRequestValues<V['requestFields']>) => {
  const { code } = await sendRequest(verb, getValues, changeOptions)
  return code === changedCode ? outcomes.done : outcomes.refused
}

export const changeOptions: RequestOptions = {
  // After most other codes, the app sends the change again. But with `writeFailedCode`, this service also reports that a
  // booking, for example, no longer exists, so a refusal is final.
  codes: [changedCode, writeFailedCode],
  // If all attempts fail, the shell reopens the current screen, which says so and shows whether the change was saved.
  fallback: openShell,
}
