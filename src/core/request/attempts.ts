// Sends a request, and retries it after a failure. Each attempt reads the values again and picks a random server.
import { Function_console as writeLog } from '../console'
import { Divor_CodInstallID as installCode } from '../constants'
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

/**
 * Returns a promise for a value. If the user leaves the screen in the meantime, the promise never resolves. The
 * function that awaits it then stops there, because nobody needs the value any more.
 */
const resolveIfUserStays = async <T>(value: T | Promise<T>) => {
  const result = await value
  return isAnotherScreenOpening() ? waitUntilScreenCloses() : result
}

// ---- The values ----

/**
 * Waits for the values of a change, and returns them. If the user leaves the screen before that, the change is never
 * sent, and the next screen says that it has failed. The message for the next screen has to be stored in advance, and
 * is deleted when the values are ready. It links to `screenToCheck`, if there is one.
 */
const waitForValuesOfChange = async <Values>(
  fetchedValues: Promise<Values>,
  screenToCheck = screenContext.screenToCheck,
) => {
  const messageForNextScreen = `failed,${screenToCheck},${Date.now()}`
  persistent.flashMessage = messageForNextScreen
  const values = await resolveIfUserStays(fetchedValues)
  persistent.flashMessage = ''
  return values
}

/**
 * Returns the values to send, or 'alreadySaved' if the servers already have them. If the user leaves the screen while
 * the values are still being fetched, the next screen says that the change has failed, unless an earlier attempt may
 * have saved it (`mayBeSaved`).
 */
const fetchValues = <V extends Verb>({ getValues, options }: PendingRequest<V>, mayBeSaved: boolean) => {
  const values = getValues(mayBeSaved)
  const isStillFetching = values instanceof Promise
  if (isStillFetching && !mayBeSaved) return waitForValuesOfChange(values, options.screenToCheck)
  return resolveIfUserStays(values)
}

/**
 * Called before each attempt to send a request. Returns the values to send, or 'alreadySaved' if the servers already
 * have them. `mayBeSaved` is true if an earlier attempt may have saved them. If the request is no longer needed, the
 * returned promise never resolves, so that nothing is sent.
 */
export const prepareValues = async <V extends Verb>(
  request: PendingRequest<V>,
  mayBeSaved = false,
): Promise<RequestValues<V> | 'alreadySaved'> => {
  const { isStillWanted, onAttempt } = request.options
  const isCancelled = isAnotherScreenOpening() || isStillWanted?.() === false
  if (isCancelled) return waitUntilScreenCloses()
  onAttempt?.()
  return fetchValues(request, mayBeSaved)
}

/**
 * Returns the result of a change that isn't sent, because the servers already have its values. It looks like the
 * response to a saved change, but has no other data. `options.codes` begins with the code for success.
 */
export const alreadySavedResult = <V extends Verb>({ verb, options }: PendingRequest<V>): Answer<ResponseOf<V>> => {
  const codeForSuccess = Array.isArray(options.codes) ? options.codes[0] : ''
  const emptyResponse = decodeResponse(verb, [], {})
  const response = { ...emptyResponse, code: codeForSuccess, outcome: outcomes.done }
  return { status: 'answered', carriedOut: 'yes', response }
}

// ---- One attempt ----

/**
 * Sends the values of a request to a random server, and returns the response without checking it. Most requests for
 * data are sent again in parallel if the response is slow. `keepalive` makes the browser finish sending a change if the
 * user leaves the screen.
 */
const sendValues = <V extends Verb>(verb: V, values: RequestValues<V>, idleTimeoutMs: number) => {
  const sender = { token: session.sessionToken, language: persistent.language, installCode }
  const text = buildRequestText(verb.family, verb.name, encodeRequestValues(verb, values, sender))
  const servers = verb.transport.servers === 'install' ? installationServerUrls() : currentCountryServerUrls()
  const send = verb.retry === 'inParallel' ? sendAndRepeatIfSlow : sendToRandomServer
  return send(servers, text, { keepalive: verb.writes, idleTimeoutMs })
}

/**
 * Sends a request once, and checks the response. Returns a failure if there is no usable response. If the phone had no
 * network before sending, the servers certainly haven't received the request.
 */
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
 * Returns the clock that measures how long an attempt takes. `performance` may stop while the phone sleeps. For
 * changes, this time has to count, because the app could otherwise send a change again hours later.
 */
const clockFor = ({ writes }: Verb) => (writes ? Date : performance)

/**
 * Sends a request once, and returns the result and how long it took. For changes, this includes the time while the
 * phone sleeps (`clockFor`), so that the app doesn't send a change again hours later. `failures` are the earlier
 * attempts.
 */
const makeAttempt = async <V extends Verb>(
  request: PendingRequest<V>,
  values: RequestValues<V>,
  failures: FailedAttempt[],
) => {
  const { verb } = request
  const clock = clockFor(verb)
  const startedAt = clock.now()
  const result = await resolveIfUserStays(sendAndCheck(request, values, nextTimeoutMs(verb, failures)))
  writeLog(screenContext.logSection, `${verb.name} : ${describeResult(result)} (${failures.length})`)
  return { ...result, durationMs: millisecondsSince(startedAt, clock) }
}

// ---- All attempts ----

/**
 * Sends a request, unless its values are already saved. After a failure, sends it again with new values, until there is
 * a usable response or no further attempt is allowed. `earlierFailures` are the attempts that have already failed.
 */
export const sendWithRetries = async <V extends Verb>(
  request: PendingRequest<V>,
  values: RequestValues<V> | 'alreadySaved',
  earlierFailures: FailedAttempt[] = [],
): Promise<RequestResult<ResponseOf<V>>> => {
  if (values === 'alreadySaved') return alreadySavedResult(request)
  const result = await makeAttempt(request, values, earlierFailures)
  if (result.status !== 'failed') return resultAfterResponse(request, result, earlierFailures)

  if (result.unexpectedCode) await request.options.onUnexpectedCode?.()
  const failures = [...earlierFailures, result]
  if (!maySendAgain(request.verb, failures)) return resultAfterLastFailure(request, failures)
  const newValues = await prepareValues(request, mayBeCarriedOut(failures))
  return sendWithRetries(request, newValues, failures)
}
