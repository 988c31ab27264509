// Sends requests. Each attempt reads the values again, picks a random server and checks the response. After the last
// failed attempt, a fallback takes over. The state of each write is stored, because the user may leave the screen
// at any time:
//
//   while its values are fetched   `persistent.flashMessage` says that nothing was changed
//   when it is sent                `persistent.unansweredWrites` names the screen where the user can check it,
//                                  `session.unsavedInput` marks the typed text as sent, and
//                                  `userStorage.sentOrder` says which line of the cart was ordered
//   after the response             all of this is cleared, and so is the typed text if it was saved
//   without a response             all of this stays, and `flashMessages.ts` shows it on the next screen
//
// While a photo waits for the network, `userStorage.pendingPhoto` stores what the photo is for.

import { Function_console } from '../console'
import { Divor_CodInstallID } from '../constants'
import { clearListCache } from '../lists/listCache'
import { isLeaving, waitForNextScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { type Fields, outcomes, type ValuesOf, type WriteOutcome } from '../wire/codec'
import { writeFailedCode } from '../wire/responseCodes'
import type { ScreenName } from '../wire/screenNames'
import { readResponse, requestText, type Verb, type VerbResponse, writeValues } from '../wire/verb'
import { type AttemptResult, checkResponse, type ExpectedResponse, isSentOnce } from './checkResponse'
import { type Fallback, openScreenToCheck, usualFallback } from './fallbacks'
import { screenContext } from './screenContext'
import { retryDelay, send, sendHedged, serversForCountry, serversForInstall } from './servers'
import { noteUnanswered } from './unanswered'
import { type FormControl, markSaved, markSent } from './unsavedInput'

export interface AskOptions<Response = unknown> extends ExpectedResponse<Response> {
  /** Runs after the last failed attempt, in place of the usual fallback. */
  fallback?: Fallback
  /** Called before each attempt, and before the fallback of a read. Returning false drops the request silently. */
  isStillWanted?: () => boolean
  /** Runs before each attempt, and before the fallback of a read. */
  onAttempt?: () => void
  /** Runs when an attempt has failed because of the response's code. The next attempt waits for it. */
  onUnexpectedCode?: () => Promise<unknown>
  /** The fields that a write saves. Only needed if other fields on the screen are saved separately. */
  savedFields?: FormControl[]
}

/**
 * Returns the values to send, or undefined if the servers already have them. `mayBeDone` is true if an earlier attempt
 * may have been carried out.
 */
export type GetRequestValues<V extends Fields> = (mayBeDone: boolean) => ValuesOf<V> | Promise<ValuesOf<V> | undefined>

/** The result of a request after all attempts. `maybeDone` means that nobody knows whether a write was carried out. */
type FinalResult<Response> =
  | { status: 'answered'; response: Response }
  | { status: 'redirected'; openNext: () => unknown; outcome?: WriteOutcome }
  | { status: 'maybeDone'; openNext: () => unknown; outcome?: undefined }

const maxAttempts = 5
/** How long to wait for servers that don't respond, in all attempts together. */
const maxSilenceMs = 60_000

// ---- One attempt ----

const makeAttempt = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  values: ValuesOf<V>,
  expected: ExpectedResponse<VerbResponse<R, P>>,
  idleTimeout: number,
): Promise<AttemptResult<VerbResponse<R, P>>> => {
  const sessionValues = {
    token: session.sessionToken,
    language: persistent.language,
    install: Divor_CodInstallID,
  }
  const text = requestText(verb.family, verb.name, writeValues(verb, values, sessionValues))
  const servers = verb.transport.servers === 'install' ? serversForInstall() : serversForCountry()
  const sendText = verb.again === 'beside' ? sendHedged : send
  const hadNetwork = navigator.onLine
  try {
    const response = await sendText(servers, text, { keepalive: verb.writes, idleTimeout })
    return isLeaving() ? waitForNextScreen() : await checkResponse(verb, response, expected)
  } catch (error) {
    return { status: hadNetwork ? 'maybeDone' : 'notDone', reason: String(error) }
  }
}

/** Describes the result of an attempt in the developers' log. */
const describeResult = (result: AttemptResult<{ code: string }>) => {
  if (result.status === 'answered') return `answered by code ${result.response.code || 'none'}`
  if (result.status === 'redirected') return `leads elsewhere: ${result.code || 'no code'}`
  return result.reason
}

// ---- All attempts ----

/** Calls `getValues`. If the user leaves before the first attempt, the next screen says that nothing was changed. */
const fetchValues = async <V extends Fields>(
  getValues: GetRequestValues<V>,
  mayBeDone: boolean,
  screenToCheck = screenContext.foundOn,
) => {
  const values = getValues(mayBeDone)
  if (mayBeDone || !(values instanceof Promise)) return values
  persistent.flashMessage = `failed,${screenToCheck},${Date.now()}`
  const fetchedValues = await values
  if (!isLeaving()) persistent.flashMessage = ''
  return fetchedValues
}

/** The response that a write would get if the servers already have its values. */
const responseWithoutRequest = <R extends Fields, P extends Fields>(
  verb: Verb<Fields, R, P>,
  { codes }: AskOptions<VerbResponse<R, P>>,
) => {
  const code = Array.isArray(codes) ? codes[0] : ''
  return { ...readResponse(verb, [], {}), code, outcome: outcomes.done }
}

/** Returns how a write ended: one of the `outcomes`. */
const outcomeOf = ({ code, outcome = outcomes.done }: { code: string; outcome?: unknown }) =>
  code === writeFailedCode ? outcomes.refused : outcome

/** Corrects the result of a write if an earlier attempt without a response may have been carried out. */
const considerEarlierAttempt = <Response extends { code: string }>(
  result: FinalResult<Response>,
  screenToCheck?: ScreenName,
): FinalResult<Response> => {
  if (result.status !== 'answered') return { status: 'maybeDone', openNext: result.openNext }
  const outcome = outcomeOf(result.response)
  // The servers may have refused this attempt just because the earlier one was carried out.
  if (outcome === outcomes.refused) return { status: 'maybeDone', openNext: () => openScreenToCheck(screenToCheck) }
  // If there was nothing left to do, the earlier attempt was carried out.
  if (outcome === outcomes.nothingToDo)
    return { status: 'answered', response: { ...result.response, outcome: outcomes.done } }
  return result
}

/** Makes up to five attempts. Never resolves if the user leaves the screen. `onFirstSend` runs before the first one. */
const sendWithRetries = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  getValues: GetRequestValues<V>,
  options: AskOptions<VerbResponse<R, P>>,
  onFirstSend?: () => void,
): Promise<FinalResult<VerbResponse<R, P>>> => {
  const { writes } = verb
  const { isStillWanted, onAttempt, onUnexpectedCode, screenToCheck } = options
  // A first attempt that the second one replaces ends early. Then a slow server still has the full time.
  const firstTimeout = verb.again === 'instead' ? retryDelay : 0
  let timeLeft = firstTimeout + maxSilenceMs
  // `performance` stops while the phone sleeps. With it, a change from the evening would be repeated in the morning.
  const clock = writes ? Date : performance
  /** Whether an attempt may have been carried out although there was no response. */
  let mayBeDone = false
  let responseFallback: Fallback | undefined
  const finish = (result: FinalResult<VerbResponse<R, P>>) =>
    writes && mayBeDone ? considerEarlierAttempt(result, screenToCheck) : result

  for (let attempt = 0; attempt < maxAttempts && timeLeft > 0; attempt++) {
    if (isLeaving() || isStillWanted?.() === false) return waitForNextScreen()
    onAttempt?.()
    const values = await fetchValues(getValues, mayBeDone, screenToCheck)
    if (isLeaving()) return waitForNextScreen()
    if (!values) return { status: 'answered', response: responseWithoutRequest(verb, options) }

    const isFirst = attempt === 0
    if (isFirst) onFirstSend?.()
    const startedAt = clock.now()
    const result = await makeAttempt(verb, values, options, (isFirst && firstTimeout) || timeLeft)
    if (isLeaving()) return waitForNextScreen()
    Function_console(screenContext.section, `${verb.name} : ${describeResult(result)} (${attempt})`)
    if (result.status === 'answered' || result.status === 'redirected') return finish(result)

    if (result.status === 'maybeDone') {
      if (isSentOnce(verb)) return { status: 'maybeDone', openNext: () => openScreenToCheck(screenToCheck) }
      mayBeDone = true
      // The difference is negative if the phone's clock was set back.
      timeLeft -= Math.abs(clock.now() - startedAt)
    }
    responseFallback = result.fallback
    if (result.code) await onUnexpectedCode?.()
  }

  const runFallback = () => {
    if (!writes) {
      if (isStillWanted?.() === false) return
      // The fallback may take as long as another attempt, because it tests the connection.
      onAttempt?.()
    }
    if (writes && !mayBeDone) persistent.flashMessage = 'failed'
    const fallback = options.fallback ?? responseFallback ?? usualFallback(verb)
    fallback()
  }
  return finish({ status: 'redirected', openNext: runFallback, outcome: outcomes.refused })
}

/**
 * Sends a write and keeps track of it. Until its outcome is known, a note says that there is no response yet, and the
 * typed text is marked as sent.
 */
const sendAndTrack: typeof sendWithRetries = async (verb, getValues, options) => {
  const { screenToCheck, savedFields } = options
  let removeNote = () => {}
  if (!verb.unlisted) clearListCache()
  const result = await sendWithRetries(verb, getValues, options, () => {
    removeNote = noteUnanswered(screenToCheck)
    markSent(true, savedFields)
  })
  const outcome = result.status === 'answered' ? outcomeOf(result.response) : result.outcome
  // Nobody knows whether the write was carried out, so the next screen shows the note.
  if (outcome === undefined) return result
  removeNote()
  if (outcome === outcomes.done) markSaved(savedFields)
  else markSent(false, savedFields)
  return result
}

/**
 * Sends a request and returns the response. Never resolves if something else takes over: the next screen, a fallback,
 * or the handling of a changed token.
 */
export const ask = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  getValues: GetRequestValues<V>,
  options: AskOptions<VerbResponse<R, P>> = {},
): Promise<VerbResponse<R, P>> => {
  // An `evident` write isn't tracked: the tapped control shows by itself whether the write was done.
  const sendRequest = verb.writes && !verb.evident ? sendAndTrack : sendWithRetries
  const result = await sendRequest(verb, getValues, options)
  if (verb.evident && result.status === 'maybeDone') noteUnanswered()
  if (result.status === 'answered') return result.response
  await result.openNext()
  return waitForNextScreen()
}
