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
 * Waits for a value. Never resolves if the user leaves the screen in the meantime, because nobody needs the value then.
 */
const whileOnScreen = async <T>(value: T | Promise<T>) => {
  const result = await value
  return isAnotherScreenOpening() ? waitUntilScreenCloses() : result
}

// ---- The values ----

/**
 * Waits for the values of a change. If the user leaves the screen before the values are ready, the change isn't sent,
 * and the next screen says that it failed. This message links to `screenToCheck`, if there is one.
 */
const waitWithMessageForNextScreen = async <Values>(
  fetchedValues: Promise<Values>,
  screenToCheck = screenContext.screenToCheck,
) => {
  const failureMessage = `failed,${screenToCheck},${Date.now()}`
  persistent.flashMessage = failureMessage
  const values = await fetchedValues
  if (!isAnotherScreenOpening()) persistent.flashMessage = ''
  return values
}

/**
 * Returns the values to send, or undefined if the servers already have them. If the user leaves the screen while the
 * values are being fetched, the next screen says that nothing was changed. It doesn't say so if an earlier attempt may
 * have saved the change.
 */
const fetchValues = <V extends Verb>({ getValues, options }: PendingRequest<V>, failures: FailedAttempt[]) => {
  const mayBeSaved = mayBeCarriedOut(failures)
  const values = getValues(mayBeSaved)
  const isStillFetching = values instanceof Promise
  return isStillFetching && !mayBeSaved ? waitWithMessageForNextScreen(values, options.screenToCheck) : values
}

/**
 * Returns the values for the next attempt, or undefined if there is nothing to send, because the servers already have
 * these values. Never resolves if the user has left the screen or no longer wants the response.
 */
export const prepareValues = async <V extends Verb>(
  request: PendingRequest<V>,
  failures: FailedAttempt[] = [],
): Promise<RequestValues<V> | undefined> => {
  const { isStillWanted, onAttempt } = request.options
  if (isAnotherScreenOpening() || isStillWanted?.() === false) return waitUntilScreenCloses()
  onAttempt?.()
  return whileOnScreen(fetchValues(request, failures))
}

/** Returns the result of a change that needs no further request, because the servers already have its values. */
export const alreadySavedResult = <V extends Verb>({ verb, options }: PendingRequest<V>): Answer<ResponseOf<V>> => {
  const codeForSuccess = Array.isArray(options.codes) ? options.codes[0] : ''
  const response = { ...decodeResponse(verb, [], {}), code: codeForSuccess, outcome: outcomes.done }
  return { status: 'answered', carriedOut: 'yes', response }
}

// ---- One attempt ----

/**
 * Sends a request to a random server, and returns the raw response. Throws an error if there is no response. If the
 * user leaves the screen, `keepalive` makes the browser finish sending a change.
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
 * network before sending, the servers certainly haven't processed the request. Never resolves if the user has left the
 * screen when the response arrives.
 */
const sendAndCheck = async <V extends Verb>(
  request: PendingRequest<V>,
  values: RequestValues<V>,
  idleTimeoutMs: number,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const hadNetwork = navigator.onLine
  const response = sendValues(request.verb, values, idleTimeoutMs)
  try {
    return await checkResponse(request, await whileOnScreen(response))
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
 * Sends a request once, and returns the result and how long it took. For changes, this includes the time while the
 * phone sleeps, which `performance` may leave out. Otherwise, the app could send a change again hours later.
 */
const makeAttempt = async <V extends Verb>(
  request: PendingRequest<V>,
  values: RequestValues<V>,
  failures: FailedAttempt[],
) => {
  const { verb } = request
  const clock = verb.writes ? Date : performance
  const startedAt = clock.now()
  const result = await whileOnScreen(sendAndCheck(request, values, nextTimeoutMs(verb, failures)))
  writeLog(screenContext.logSection, `${verb.name} : ${describeResult(result)} (${failures.length})`)
  return { ...result, durationMs: millisecondsSince(startedAt, clock) }
}

// ---- All attempts ----

/**
 * Sends a request, and repeats it after each failure, until there is a usable response or no further attempt is allowed.
 * Prepares the values again each time. If they are undefined, the servers already have them, so nothing more is sent.
 */
export const sendWithRetries = async <V extends Verb>(
  request: PendingRequest<V>,
  firstValues: RequestValues<V>,
): Promise<RequestResult<ResponseOf<V>>> => {
  const failures: FailedAttempt[] = []
  let values: RequestValues<V> | undefined = firstValues
  while (values) {
    const result = await makeAttempt(request, values, failures)
    if (result.status !== 'failed') return resultAfterResponse(request, result, failures)
    failures.push(result)
    if (result.unexpectedCode) await request.options.onUnexpectedCode?.()
    if (!maySendAgain(request.verb, failures)) return resultAfterLastFailure(request, failures)
    values = await prepareValues(request, failures)
  }
  return alreadySavedResult(request)
}
