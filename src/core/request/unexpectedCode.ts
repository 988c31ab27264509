// Decides what happens if the screen doesn't accept the code of a response:
//
//   If                                          the app
//   the option `unexpectedCodeAction` is set    leaves the account, unless the database has refused a change
//   the user lacks the necessary right          tells them
//   anything else is wrong                      sends the request again, and only runs a fallback after the last attempt
import { reloadWithBackoff } from '../navigation'
import { persistent } from '../storage/stores'
import { notAllowedCode, writeFailedCode } from '../wire/responseCodes'
import type { Verb } from '../wire/verb'
import type { Failure, NeedsFallback } from './attemptResult'
import { reopenScreenWithShell } from './reopenScreen'
import type { PendingRequest } from './requestOptions'
import { carriedOutDespiteError } from './saveConfirmation'
import { placements, screenContext } from './screenContext'

/** The user stays signed in. */
const leaveAccount = async ({ writes }: Verb, mayBeSaved: boolean) => {
  await import('./logouts').then(logouts => logouts.leaveAccount(), reloadWithBackoff)
  // Store this message last, because leaving the account deletes earlier messages.
  if (writes && !mayBeSaved) persistent.flashMessage = 'failed'
}

const isMissingRight = ({ family, writes }: Verb, code: string) => {
  // Requests of the family `RD` contain no session. They may be sign-ins, and so may those of screens outside the shell.
  const isSignedIn = family !== 'RD' && screenContext.placement === placements.framed
  // After a sign-in, this code can also mean that the user is unknown.
  return code === notAllowedCode && (writes || isSignedIn)
}

const showMissingRights = (verb: Verb) =>
  import('./showMissingRights')
    .then(message => message.showMissingRights(verb))
    .catch(() => {
      // The user only learns the reason when they try again.
      if (verb.writes) persistent.flashMessage = 'failed'
      reloadWithBackoff()
    })

export const resultOfUnexpectedCode = <V extends Verb>(
  { verb, options }: PendingRequest<V>,
  code: string,
): Failure | NeedsFallback => {
  const carriedOut = carriedOutDespiteError(verb, code)
  // With `writeFailedCode`, the same request may succeed a moment later, so stay in the account.
  if (options.unexpectedCodeAction === 'leaveAccount' && code !== writeFailedCode) {
    return {
      status: 'needsFallback',
      carriedOut,
      reason: code,
      fallback: mayBeSaved => leaveAccount(verb, mayBeSaved),
    }
  }
  if (isMissingRight(verb, code)) {
    // Without the right, the servers haven't saved anything, not even an order.
    return { status: 'needsFallback', carriedOut: 'no', reason: code, fallback: () => showMissingRights(verb) }
  }
  const isForAppointmentService = verb.family === 'RDcom'
  const fallbackAfterRetries =
    options.unexpectedCodeFallback ?? (isForAppointmentService ? reopenScreenWithShell : undefined)
  return { status: 'failed', carriedOut, reason: `code ${code}`, unexpectedCode: code, fallbackAfterRetries }
}
