// Sends requests to the appointment service. Never log the responses, because they may contain patients' data.
import { openShell } from '../../core/back'
import { reloadScreen, reloadWithMessage } from '../../core/navigation'
import { type GetRequestValues, type RequestOptions, sendRequest } from '../../core/request/sendRequest'
import { readScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import type { accountAndLanguage } from '../../core/wire/appointments'
import { type Fields, outcomes } from '../../core/wire/codec'
import { changedCode, nothingFoundCode, successCode, writeFailedCode } from '../../core/wire/responseCodes'
import type { ResponseOf, Verb, VerbResponse } from '../../core/wire/verb'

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

export const changeOptions: RequestOptions = {
  codes: [changedCode, writeFailedCode],
  // If all attempts fail, the shell opens the current screen again. There, the user sees whether the change was saved.
  fallback: openShell,
}

/** Sends a change, and also says whether it was saved. */
export const sendToAppointmentService = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
): Promise<ResponseOf<V> & { outcome: typeof outcomes.done | typeof outcomes.refused }> => {
  const response = await sendRequest(verb, getValues, changeOptions)
  return { ...response, outcome: response.code === changedCode ? outcomes.done : outcomes.refused }
}

/** After each change, the screen reloads and shows the current data. */
export const reloadAfterOutcome = {
  [outcomes.done]: reloadScreen,
  [outcomes.refused]: reloadWithMessage,
}
