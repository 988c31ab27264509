// Sends a request, and retries it after a failure. Each attempt reads the values again and picks a random server.
import { writeLog } from '../console'
import { installCode } from '../constants'
import { isAnotherScreenOpening, waitUntilScreenCloses } from '../navigation'
import { persistent, session } from '../storage/stores'
import { outcomes, type ValuesOf } from '../wire/codec'
import { buildRequestText, decodeResponse, encodeRequestValues, type ResponseOf, type Verb } from '../wire/verb'
import { type Answer, type AttemptResult, checkResponse } from './checkResponse'
import { millisecondsSince } from './millisecondsSince'
import type { PendingRequest } from './requestOptions'
import { type RequestResult, resultAfterLastFailure, resultAfterResponse } from './requestResult'
import { type FailedAttempt, mayBeCarriedOut, maySendAgain, nextTimeoutMs } from './retryRules'
import { screenContext } from './screenContext'
import { currentCountryServerUrls, installationServerUrls, sendAndRepeatIfSlow, sendToRandomServer } from './servers'

type RequestValues<V extends Verb> = ValuesOf<V['requestFields']>

/** Waits for a value, and returns it. If another screen opens in the meantime, the promise never resolves. */
const resolveIfUserStays = async <T>(value: T | Promise<T>) => {
  const result = await value
  // `waitUntilScreenCloses` never resolves, so the calling function stops there.
  return isAnotherScreenOpening() ? waitUntilScreenCloses() : result
}

// ---- The values ----

/**
 * Waits for the values of a change, and returns them. If the user leaves the screen before that, the change is never
 * sent, and the next screen says that it has failed.
 */
const waitForValuesOfChange = async <Values>(
  fetchedValues: Promise<Values>,
  screenToCheck = screenContext.screenToCheck,
) => {
  // Store the message now, because the user can leave at any time. The message links to `screenToCheck`.
  const messageForNextScreen = `failed,${screenToCheck},${Date.now()}`
  persistent.flashMessage = messageForNextScreen
  const values = await resolveIfUserStays(fetchedValues)
  // The user is still on the screen, so the message isn't needed.
  persistent.flashMessage = ''
  return values
}

/**
 * Returns the values to send, or 'alreadySaved' if the servers already have them. `mayBeSaved` is true if an earlier
 * attempt may have saved them.
 */
const fetchValues = <V extends Verb>({ getValues, options }: PendingRequest<V>, mayBeSaved: boolean) => {
  const values = getValues(mayBeSaved)
  const isStillFetching = values instanceof Promise
  // If the user leaves now, nothing has been saved, and the next screen says so. After an attempt that may have saved the
  // change, this would be wrong.
  if (isStillFetching && !mayBeSaved) return waitForValuesOfChange(values, options.screenToCheck)
  return resolveIfUserStays(values)
}

/**
 * Called before each attempt to send a request. Returns the values to send, or 'alreadySaved' if the servers already
 * have them. `mayBeSaved` is true if an earlier attempt may have saved them.
 */
const prepareValues = async <V extends Verb>(
  request: PendingRequest<V>,
  mayBeSaved: boolean,
): Promise<RequestValues<V> | 'alreadySaved'> => {
  const { isStillWanted, showBusy } = request.options
  const isCancelled = isAnotherScreenOpening() || isStillWanted?.() === false
  // Never resolve if the request is no longer needed, so that nothing is sent.
  if (isCancelled) return waitUntilScreenCloses()
  showBusy?.()
  return fetchValues(request, mayBeSaved)
}

/** Returns a successful result for a change that needn't be sent, because the servers already have its values. */
const alreadySavedResult = <V extends Verb>({ verb, options }: PendingRequest<V>): Answer<ResponseOf<V>> => {
  // There is no response, so create one without data.
  const emptyResponse = decodeResponse(verb, [], {})
  // The list of accepted codes begins with the code for success. Screens without such a list don't need the code.
  const code = Array.isArray(options.codes) ? options.codes[0] : ''
  return { status: 'answered', carriedOut: 'yes', response: { ...emptyResponse, code, outcome: outcomes.done } }
}

/**
 * Gets the values of a request, and calls `send` with them. If the servers already have the values, sends nothing, and
 * returns a successful result. `mayBeSaved` is true if an earlier attempt may have saved the values.
 */
export const sendUnlessAlreadySaved = async <V extends Verb>(
  request: PendingRequest<V>,
  send: (values: RequestValues<V>) => Promise<RequestResult<ResponseOf<V>>>,
  mayBeSaved = false,
): Promise<RequestResult<ResponseOf<V>>> => {
  const values = await prepareValues(request, mayBeSaved)
  return values === 'alreadySaved' ? alreadySavedResult(request) : send(values)
}

// ---- One attempt ----

/** Sends the values of a request to a random server, and returns the response without checking it. */
const sendValues = <V extends Verb>(verb: V, values: RequestValues<V>, idleTimeoutMs: number) => {
  const sender = { token: session.sessionToken, language: persistent.language, installCode }
  const text = buildRequestText(verb.family, verb.name, encodeRequestValues(verb, values, sender))
  // During the installation, for example, the app may not know the servers of the user's country yet.
  const servers = verb.transport.servers === 'install' ? installationServerUrls() : currentCountryServerUrls()
  // If the response is slow, most requests for data are also sent on another connection.
  const send = verb.retry === 'inParallel' ? sendAndRepeatIfSlow : sendToRandomServer
  // `keepalive` makes the browser finish sending a change if the user leaves the screen.
  return send(servers, text, { keepalive: verb.writes, idleTimeoutMs })
}

/** Sends a request, and checks the response. If an error occurs, returns a failure instead of throwing the error. */
const sendAndCheck = async <V extends Verb>(
  request: PendingRequest<V>,
  values: RequestValues<V>,
  idleTimeoutMs: number,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const hadNetwork = navigator.onLine
  const response = sendValues(request.verb, values, idleTimeoutMs)
  try {
    return await checkResponse(request, await resolveIfUserStays(response))
  } catch (error) {
    // If the phone was already offline, the servers certainly haven't received the request.
    return { status: 'failed', carriedOut: hadNetwork ? 'maybe' : 'no', reason: String(error) }
  }
}

/** Returns a description of an attempt's result for the developers' log. */
const describeResult = (result: AttemptResult<{ code: string }>) => {
  if (result.status === 'answered') return `answered by code ${result.response.code || 'none'}`
  if (result.status === 'needsFallback') return `leads elsewhere: ${result.reason || 'no code'}`
  return result.reason
}

/**
 * Returns the clock that measures how long an attempt takes. Changes use `Date`, because `performance` may stop while
 * the phone sleeps, and the app could then send a change again hours later.
 */
const clockFor = ({ writes }: Verb) => (writes ? Date : performance)

/** Makes one attempt to send a request. Returns the result and its duration. `failures` are the earlier attempts. */
const makeAttempt = async <V extends Verb>(
  request: PendingRequest<V>,
  values: RequestValues<V>,
  failures: FailedAttempt[],
) => {
  const { verb } = request
  // For changes, this clock also counts the time while the phone sleeps, so that they aren't sent again hours later.
  const clock = clockFor(verb)
  const startedAt = clock.now()
  const result = await resolveIfUserStays(sendAndCheck(request, values, nextTimeoutMs(verb, failures)))
  writeLog(screenContext.logSection, `${verb.name} : ${describeResult(result)} (${failures.length})`)
  return { ...result, durationMs: millisecondsSince(startedAt, clock) }
}

// ---- All attempts ----

/**
 * Sends a request, and sends it again after each failure, as long as another attempt is allowed. `earlierFailures` are
 * the attempts that have already failed.
 */
export const sendWithRetries = async <V extends Verb>(
  request: PendingRequest<V>,
  values: RequestValues<V>,
  earlierFailures: FailedAttempt[] = [],
): Promise<RequestResult<ResponseOf<V>>> => {
  const result = await makeAttempt(request, values, earlierFailures)
  if (result.status !== 'failed') return resultAfterResponse(request, result, earlierFailures)

  // Let the screen react to the unexpected code, for example show for a moment that the change was refused.
  if (result.unexpectedCode) await request.options.onUnexpectedCode?.()
  const failures = [...earlierFailures, result]
  if (!maySendAgain(request.verb, failures)) return resultAfterLastFailure(request, failures)
  // Get the values again: they may have changed since the last attempt, or that attempt may have saved them.
  const sendAgain = (newValues: RequestValues<V>) => sendWithRetries(request, newValues, failures)
  return sendUnlessAlreadySaved(request, sendAgain, mayBeCarriedOut(failures))
}
