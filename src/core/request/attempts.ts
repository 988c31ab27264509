// Repeats a request until there is a usable response. Each attempt reads the values again and picks a random server.
// After the last failed attempt, a fallback takes over.
import { Function_console as writeLog } from '../console'
import { Divor_CodInstallID as installCode } from '../constants'
import { isAnotherScreenOpening, waitUntilScreenCloses } from '../navigation'
import { persistent, session } from '../storage/stores'
import { type Fields, outcomes, type ValuesOf } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import { buildRequestText, decodeResponse, encodeRequestValues, type ResponseOf, type Verb } from '../wire/verb'
import {
  type AttemptResult,
  changeOutcomeFromResponse,
  checkResponse,
  type ExpectedResponse,
  isSafeToRepeat,
} from './checkResponse'
import { actionAfterFailedRequest, type Fallback, openScreenToCheckChange } from './fallbacks'
import { screenContext } from './screenContext'
import {
  currentCountryServerUrls,
  installationServerUrls,
  sendAndRepeatIfSlow,
  sendToRandomServer,
  slowResponseMs,
} from './servers'

export interface AttemptOptions<Response = unknown> extends ExpectedResponse<Response> {
  /** Runs after the last failed attempt, in place of the usual fallback. */
  fallback?: Fallback
  /** Called before each attempt, and before the fallback of a read. Returning false drops the request silently. */
  isStillWanted?: () => boolean
  /** Runs before each attempt, and before the fallback of a read. */
  onAttempt?: () => void
  /** Runs when an attempt has failed because of the response's code. The next attempt waits for it. */
  onUnexpectedCode?: () => Promise<unknown>
}

/**
 * Returns the values to send, or undefined if the servers already have them. `mayBeSaved` is true if the servers may
 * have saved the values of an earlier attempt.
 */
export type GetRequestValues<V extends Fields> = (mayBeSaved: boolean) => ValuesOf<V> | Promise<ValuesOf<V> | undefined>

/** The result of an attempt that hasn't failed. The request isn't sent again. */
type ConclusiveResult<Response> = Exclude<AttemptResult<Response>, { status: 'failed' }>

/** The result of a request after all attempts. */
export type FinalResult<Response> =
  | ConclusiveResult<Response>
  /** An attempt got no clear response, so nobody knows whether a write was carried out. */
  | { status: 'unanswered'; carriedOut: 'unknown'; openNext: () => unknown }

const maxAttempts = 5
/** How long to wait for servers that don't respond, in all attempts together. */
const maxSilenceMs = 60_000

/** Resolves like the promise, but never if the user has left the screen in the meantime. */
const whileOnScreen = async <T>(promise: Promise<T>) => {
  const value = await promise
  return isAnotherScreenOpening() ? waitUntilScreenCloses() : value
}

// ---- One attempt ----

/**
 * Waits for the values of a request that are still being fetched. If the user leaves the screen in the meantime, the
 * request isn't sent, and the next screen says that nothing was changed.
 */
const waitForValues = async <Values>(fetchedValues: Promise<Values>, screenToCheck = screenContext.screenToCheck) => {
  // The message's key, the screen where the user can check the change, and the time. Stored in advance, because this
  // screen can't store anything once the user has left it.
  persistent.flashMessage = `failed,${screenToCheck},${Date.now()}`
  const values = await fetchedValues
  // The user is still here, so the next screen has nothing to say.
  if (!isAnotherScreenOpening()) persistent.flashMessage = ''
  return values
}

/**
 * Returns the values for the next attempt. Never resolves if the user has left the screen or no longer wants the
 * response. `mayBeSaved` is true if the servers may have saved the values of an earlier attempt.
 */
const prepareAttempt = async <V extends Fields>(
  getValues: GetRequestValues<V>,
  mayBeSaved: boolean,
  { isStillWanted, onAttempt, screenToCheck }: AttemptOptions<never>,
) => {
  if (isAnotherScreenOpening() || isStillWanted?.() === false) return waitUntilScreenCloses()
  onAttempt?.()
  // Some forms first fetch the servers' current values, because colleagues may have changed them.
  const values = getValues(mayBeSaved)
  // The message of `waitForValues`, that nothing was changed, would be wrong if an earlier attempt was saved.
  const needsMessage = values instanceof Promise && !mayBeSaved
  return whileOnScreen(needsMessage ? waitForValues(values, screenToCheck) : Promise.resolve(values))
}

/** Returns the result of a write that isn't sent, because the servers already have its values. It counts as saved. */
const resultWithoutRequest = <V extends Verb>(verb: V, { codes }: ExpectedResponse<ResponseOf<V>>) => {
  // The first of the accepted codes is the one for success.
  const code = Array.isArray(codes) ? codes[0] : ''
  const response = { ...decodeResponse(verb, [], {}), code, outcome: outcomes.done }
  return { status: 'answered', carriedOut: 'yes', response } as const
}

/** Sends a request to one of the servers, and returns the raw response. Throws an error if there is none. */
const sendValues = <V extends Verb>(verb: V, values: ValuesOf<V['requestFields']>, idleTimeoutMs: number) => {
  const sessionValues = {
    token: session.sessionToken,
    language: persistent.language,
    install: installCode,
  }
  const text = buildRequestText(verb.family, verb.name, encodeRequestValues(verb, values, sessionValues))
  const servers = verb.transport.servers === 'install' ? installationServerUrls() : currentCountryServerUrls()
  // If the response is slow, some requests are also sent on new connections, while the first one stays open.
  const send = verb.retry === 'inParallel' ? sendAndRepeatIfSlow : sendToRandomServer
  return send(servers, text, { keepalive: verb.writes, idleTimeoutMs })
}

/**
 * Sends a request once, and checks the response. Ignores a response that arrives after the user has left the screen.
 */
const makeAttempt = async <V extends Verb>(
  verb: V,
  values: ValuesOf<V['requestFields']>,
  expected: ExpectedResponse<ResponseOf<V>>,
  idleTimeoutMs: number,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const hadNetwork = navigator.onLine
  const response = sendValues(verb, values, idleTimeoutMs)
  try {
    return await checkResponse(verb, await whileOnScreen(response), expected)
  } catch (error) {
    // There was no response, or the app can't process it. Without a network, the request can't even have arrived.
    return { status: 'failed', carriedOut: hadNetwork ? 'unknown' : 'no', reason: String(error) }
  }
}

/** Returns a description of an attempt's result for the developers' log. */
const describeResult = (result: AttemptResult<{ code: string }>) => {
  if (result.status === 'answered') return `answered by code ${result.response.code || 'none'}`
  if (result.status === 'redirected') return `leads elsewhere: ${result.reason || 'no code'}`
  return result.reason
}

/** Makes one attempt, writes its result to the developers' log, and measures how long it took. */
const measureAttempt = async <V extends Verb>(
  verb: V,
  values: ValuesOf<V['requestFields']>,
  options: AttemptOptions<ResponseOf<V>>,
  { attempt, idleTimeoutMs }: { attempt: number; idleTimeoutMs: number },
) => {
  // While the phone sleeps, the clock of `performance` can stop, but `Date` goes on. So a change from the evening isn't
  // repeated in the morning.
  const clock = verb.writes ? Date : performance
  const startedAt = clock.now()
  const result = await whileOnScreen(makeAttempt(verb, values, options, idleTimeoutMs))
  writeLog(screenContext.logSection, `${verb.name} : ${describeResult(result)} (${attempt})`)
  // The difference is negative if the phone's clock was set back.
  const durationMs = Math.abs(clock.now() - startedAt)
  return { result, durationMs }
}

// ---- All attempts ----

/**
 * Returns how long to wait for servers that don't respond, in milliseconds: in the first attempt, and in all attempts
 * together.
 */
const timeLimits = ({ retry }: Verb) => {
  // Some requests must not run twice at the same time. If the response is slow, the first attempt is cancelled early,
  // because its connection may be dead. The next attempts still have the full time.
  const cancelsSlowAttempt = retry === 'replaceFirst'
  return cancelsSlowAttempt
    ? { firstAttempt: slowResponseMs, allAttempts: slowResponseMs + maxSilenceMs }
    : { firstAttempt: maxSilenceMs, allAttempts: maxSilenceMs }
}

/**
 * Sends a request until there is a usable response, at most five times. Returns the result of the last attempt.
 * `mayBeSaved` is true if there was no clear response to an attempt, so that the servers may have carried it out.
 */
const repeatAttempts = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: AttemptOptions<ResponseOf<V>>,
  onFirstSend?: () => void,
): Promise<{ result: AttemptResult<ResponseOf<V>>; mayBeSaved: boolean }> => {
  const limits = timeLimits(verb)
  let timeLeftMs = limits.allAttempts
  let mayBeSaved = false

  for (let attempt = 0; ; attempt++) {
    const values = await prepareAttempt(getValues, mayBeSaved, options)
    // `getValues` returns undefined if the servers already have the values. Then there is nothing to send.
    if (!values) return { result: resultWithoutRequest(verb, options), mayBeSaved }

    const isFirst = attempt === 0
    if (isFirst) onFirstSend?.()
    // A later attempt may use all the time that is left.
    const idleTimeoutMs = isFirst ? limits.firstAttempt : timeLeftMs
    const { result, durationMs } = await measureAttempt(verb, values, options, { attempt, idleTimeoutMs })
    if (result.status !== 'failed') return { result, mayBeSaved }

    if (result.carriedOut === 'unknown') {
      mayBeSaved = true
      // Other failures don't use up the time: the servers have responded with an error, or the phone had no network.
      timeLeftMs -= durationMs
    }
    // The result only has a code if that code is the reason for the failure.
    if (result.code) await options.onUnexpectedCode?.()

    // An order, for example, must not be placed twice.
    const mustNotRepeat = mayBeSaved && !isSafeToRepeat(verb)
    const isLast = attempt + 1 === maxAttempts || timeLeftMs <= 0
    if (mustNotRepeat || isLast) return { result, mayBeSaved }
  }
}

// ---- After the last attempt ----

/** Called when all attempts to fetch data have failed. Runs the fallback, unless the user no longer wants the data. */
const runReadFallback = (fallback: Fallback, { isStillWanted, onAttempt }: AttemptOptions<never>) => {
  // The user may have typed another search in the meantime, for example.
  if (isStillWanted?.() === false) return
  // The fallback usually tests the connection. That can take as long as an attempt, so the screen prepares for it, too.
  onAttempt?.()
  fallback()
}

/** Called when all attempts to save something have failed. The next screen says that nothing was changed. */
const runWriteFallback = (fallback: Fallback) => {
  persistent.flashMessage = 'failed'
  fallback()
}

/**
 * Returns the result of a request whose attempts have all failed. Its function `openNext` runs the fallback, which
 * usually opens another screen. `mayBeSaved` is true if the servers may have carried out one of the attempts.
 */
const resultAfterLastFailure = (
  verb: Verb,
  fallback: Fallback,
  mayBeSaved: boolean,
  options: AttemptOptions<never>,
): FinalResult<never> => {
  if (verb.writes && mayBeSaved) {
    // Before the user repeats an order, for example, they have to check whether it was placed.
    const openNext = isSafeToRepeat(verb) ? fallback : () => openScreenToCheckChange(options.screenToCheck)
    return { status: 'unanswered', carriedOut: 'unknown', openNext }
  }
  const runFallback = verb.writes ? runWriteFallback : runReadFallback
  return { status: 'redirected', carriedOut: 'no', openNext: () => runFallback(fallback, options) }
}

/**
 * Corrects the result of a write if the servers may already have saved an earlier attempt. The last response can be
 * misleading then: it may say that nothing was changed, because there was nothing left to change.
 */
const considerEarlierAttempt = <Response extends { code: string }>(
  result: ConclusiveResult<Response>,
  screenToCheck?: ScreenName,
): FinalResult<Response> => {
  // The app opens another screen, for example because the user lacks a right. The earlier attempt may still be saved.
  if (result.status === 'redirected') {
    return { status: 'unanswered', carriedOut: 'unknown', openNext: result.openNext }
  }
  switch (changeOutcomeFromResponse(result.response)) {
    // The servers may have refused the change only because it is already saved, so the user has to check it.
    case outcomes.refused:
      return { status: 'unanswered', carriedOut: 'unknown', openNext: () => openScreenToCheckChange(screenToCheck) }
    // The change is already saved, so the write was successful.
    case outcomes.nothingToDo:
      return { ...result, carriedOut: 'yes', response: { ...result.response, outcome: outcomes.done } }
    default:
      return result
  }
}

/**
 * Sends a request, several times if necessary. Returns the response, or the function that opens another screen if there
 * is no usable response. Never resolves if the user leaves the screen. `onFirstSend` runs right before the first
 * attempt, unless there is nothing to send.
 */
export const sendWithRetries = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: AttemptOptions<ResponseOf<V>>,
  onFirstSend?: () => void,
): Promise<FinalResult<ResponseOf<V>>> => {
  const { result, mayBeSaved } = await repeatAttempts(verb, getValues, options, onFirstSend)
  if (result.status === 'failed') {
    // The screen's own fallback comes first. Without any fallback, the app usually tests the connection.
    const fallback = options.fallback ?? result.fallback ?? actionAfterFailedRequest(verb)
    return resultAfterLastFailure(verb, fallback, mayBeSaved, options)
  }
  // If an earlier attempt may be saved, the last response doesn't tell the whole result.
  return verb.writes && mayBeSaved ? considerEarlierAttempt(result, options.screenToCheck) : result
}
