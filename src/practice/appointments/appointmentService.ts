// Sends requests to the appointment service. Never log the responses, because they may contain patients' data.
import { openShell } from '../../core/back'
import { reloadScreen, reloadWithMessage } from '../../core/navigation'
import { type GetRequestValues, type RequestOptions, sendRequest } from '../../core/request/sendRequest'
import { readScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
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

/** The codes mean that the change was saved, or refused. After any other code, the app sends the change again. */
export const changeOptions: RequestOptions = {
  codes: [changedCode, writeFailedCode],
  // If all attempts fail, the shell opens the current screen again. There, a message says so, and the user sees whether the
  // change was saved.
  fallback: openShell,
}

/** Returns whether the service has saved the change or refused it. Never resolves if all attempts fail. */
export const saveChange = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
): Promise<typeof outcomes.done | typeof outcomes.refused> => {
  const { code } = await sendRequest(verb, getValues, changeOptions)
  return code === changedCode ? outcomes.done : outcomes.refused
}

/** The screen then shows the current data and, after a refusal, a message. */
export const reloadAfterOutcome = {
  [outcomes.done]: reloadScreen,
  [outcomes.refused]: reloadWithMessage,
}
