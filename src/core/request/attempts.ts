// Sends a request, again after each failure, until there is a usable response. Each attempt reads the values again and
// picks a random server.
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

/** Waits for a value. Never resolves if the user has left the screen in the meantime, because nobody needs it then. */
const whileOnScreen = async <T>(value: T | Promise<T>) => {
  const result = await value
  return isAnotherScreenOpening() ? waitUntilScreenCloses() : result
}

// ---- The values ----

/**
 * Waits for the values of a change. Meanwhile, a stored message says that the change has failed: if the user leaves, the
 * change is dropped, and the next screen shows this message, with a link to `screenToCheck` if there is one.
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
 * Returns the values to send. The screen's `getValues` provides them, or undefined if the servers already have them. If
 * the user leaves while it is fetching, the next screen says that nothing was changed, unless an earlier attempt may
 * have saved the change.
 */
const fetchValues = <V extends Verb>({ getValues, options }: PendingRequest<V>, failures: FailedAttempt[]) => {
  const mayBeSaved = mayBeCarriedOut(failures)
  const values = getValues(mayBeSaved)
  const isStillFetching = values instanceof Promise
  return isStillFetching && !mayBeSaved ? waitWithMessageForNextScreen(values, options.screenToCheck) : values
}

/**
 * Called before each attempt. Returns the values to send, or undefined if the servers already have them: a form may find
 * this when it fetches the stored values to merge them. Never resolves if the user has left the screen or no longer
 * wants the response.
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

/** Returns the result if the servers already have the values. Then no request is sent, and the change counts as saved. */
export const alreadySavedResult = <V extends Verb>({ verb, options }: PendingRequest<V>): Answer<ResponseOf<V>> => {
  const codeForSuccess = Array.isArray(options.codes) ? options.codes[0] : ''
  const response = { ...decodeResponse(verb, [], {}), code: codeForSuccess, outcome: outcomes.done }
  return { status: 'answered', carriedOut: 'yes', response }
}

// ---- One attempt ----

/**
 * Sends a request to a random server, and returns the raw response, or throws an error if there is none. Most requests
 * for data are sent again while the first server is slow. If the user leaves the screen, the browser still sends a
 * change (`keepalive`).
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
 * network before sending, the request certainly wasn't carried out. Never resolves if the user leaves the screen.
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
 * Sends a request once, after these `failures`. Returns the result and how long it took. For a change, that includes the
 * time while the phone sleeps, which `performance` may leave out: a change from the evening isn't sent again in the
 * morning.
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
