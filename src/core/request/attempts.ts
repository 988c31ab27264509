// Repeats a request until there is a usable response. Each attempt reads the values again and picks a random server.
// After the last failed attempt, a fallback takes over.
import { Function_console as writeLog } from '../console'
import { Divor_CodInstallID as installCode } from '../constants'
import { isLeaving, waitForNextScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { type Fields, outcomes, type ValuesOf } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import { type ResponseOf, readResponse, requestText, type Verb, writeValues } from '../wire/verb'
import { type AttemptResult, checkResponse, type ExpectedResponse, isSafeToRepeat, outcomeOf } from './checkResponse'
import { type Fallback, openScreenToCheck, usualFallback } from './fallbacks'
import { screenContext } from './screenContext'
import { retryDelayMs, send, sendHedged, serversForCountry, serversForInstall } from './servers'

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
 * Returns the values to send, or undefined if the servers already have them. `mayBeDone` is true if an earlier attempt
 * may have been carried out.
 */
export type GetRequestValues<V extends Fields> = (mayBeDone: boolean) => ValuesOf<V> | Promise<ValuesOf<V> | undefined>

/** The result of a request after all attempts. */
export type FinalResult<Response> =
  | Exclude<AttemptResult<Response>, { status: 'failed' }>
  /** An attempt got no clear response, so nobody knows whether a write was carried out. */
  | { status: 'unanswered'; carriedOut: 'unknown'; openNext: () => unknown }

const maxAttempts = 5
/** How long to wait for servers that don't respond, in all attempts together. */
const maxSilenceMs = 60_000

/** Resolves like the promise, but never if the user has left the screen in the meantime. */
const whileOnScreen = async <T>(promise: Promise<T>) => {
  const value = await promise
  return isLeaving() ? waitForNextScreen() : value
}

// ---- One attempt ----

/** Returns the values to send. If the user leaves before that, the next screen says that nothing was changed. */
const fetchValues = async <V extends Fields>(
  getValues: GetRequestValues<V>,
  mayBeDone: boolean,
  screenToCheck = screenContext.screenToCheck,
) => {
  const values = getValues(mayBeDone)
  if (!(values instanceof Promise)) return values
  // The message says that nothing was changed, which isn't certain after an unanswered attempt.
  if (mayBeDone) return values
  persistent.flashMessage = `failed,${screenToCheck},${Date.now()}`
  const fetchedValues = await values
  if (!isLeaving()) persistent.flashMessage = ''
  return fetchedValues
}

/** Returns the values for the next attempt. Never resolves if the user has left or no longer wants the response. */
const prepareAttempt = async <V extends Fields>(
  getValues: GetRequestValues<V>,
  mayBeDone: boolean,
  { isStillWanted, onAttempt, screenToCheck }: AttemptOptions<never>,
) => {
  if (isLeaving() || isStillWanted?.() === false) return waitForNextScreen()
  onAttempt?.()
  return whileOnScreen(fetchValues(getValues, mayBeDone, screenToCheck))
}

/** The result that a write would have if the servers already have its values. */
const resultWithoutRequest = <V extends Verb>(verb: V, { codes }: ExpectedResponse<ResponseOf<V>>) => {
  const code = Array.isArray(codes) ? codes[0] : ''
  const response = { ...readResponse(verb, [], {}), code, outcome: outcomes.done }
  return { status: 'answered', carriedOut: 'yes', response } as const
}

/** Sends these values to a server, and checks the response. */
const makeAttempt = async <V extends Verb>(
  verb: V,
  values: ValuesOf<V['requestFields']>,
  expected: ExpectedResponse<ResponseOf<V>>,
  idleTimeoutMs: number,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const sessionValues = {
    token: session.sessionToken,
    language: persistent.language,
    install: installCode,
  }
  const text = requestText(verb.family, verb.name, writeValues(verb, values, sessionValues))
  const servers = verb.transport.servers === 'install' ? serversForInstall() : serversForCountry()
  const sendText = verb.retry === 'inParallel' ? sendHedged : send
  const hadNetwork = navigator.onLine
  try {
    const response = await whileOnScreen(sendText(servers, text, { keepalive: verb.writes, idleTimeoutMs }))
    return await checkResponse(verb, response, expected)
  } catch (error) {
    // Without a network, the request can't have arrived.
    return { status: 'failed', carriedOut: hadNetwork ? 'unknown' : 'no', reason: String(error) }
  }
}

/** Describes the result of an attempt in the developers' log. */
const describeResult = (result: AttemptResult<{ code: string }>) => {
  if (result.status === 'answered') return `answered by code ${result.response.code || 'none'}`
  if (result.status === 'redirected') return `leads elsewhere: ${result.code || 'no code'}`
  return result.reason
}

// ---- All attempts ----

/** The time by which attempts are measured, in milliseconds. */
const currentTime = ({ writes }: Verb) => {
  // `performance` stops while the phone sleeps. With it, a change from the evening would be repeated in the morning.
  return writes ? Date.now() : performance.now()
}

/**
 * Makes attempts until there is a usable response. Returns the last result, and whether an attempt without a clear
 * response may have been carried out.
 */
const repeatAttempts = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: AttemptOptions<ResponseOf<V>>,
  onFirstSend?: () => void,
): Promise<{ result: AttemptResult<ResponseOf<V>>; mayBeDone: boolean }> => {
  // If the second attempt replaces the first one, the first ends early. Then a slow server still has the full time.
  const isFirstReplaced = verb.retry === 'replaceFirst'
  let timeLeft = isFirstReplaced ? retryDelayMs + maxSilenceMs : maxSilenceMs
  let mayBeDone = false

  for (let attempt = 0; ; attempt++) {
    const values = await prepareAttempt(getValues, mayBeDone, options)
    if (!values) return { result: resultWithoutRequest(verb, options), mayBeDone }

    const isFirst = attempt === 0
    if (isFirst) onFirstSend?.()
    const idleTimeoutMs = isFirst && isFirstReplaced ? retryDelayMs : timeLeft
    const startedAt = currentTime(verb)
    const result = await whileOnScreen(makeAttempt(verb, values, options, idleTimeoutMs))
    writeLog(screenContext.logSection, `${verb.name} : ${describeResult(result)} (${attempt})`)
    if (result.status !== 'failed') return { result, mayBeDone }

    if (result.carriedOut === 'unknown') {
      mayBeDone = true
      // The difference is negative if the phone's clock was set back.
      timeLeft -= Math.abs(currentTime(verb) - startedAt)
    }
    if (result.code) await options.onUnexpectedCode?.()
    const isLast = attempt + 1 === maxAttempts || timeLeft <= 0
    const canRepeat = isSafeToRepeat(verb) || !mayBeDone
    if (isLast || !canRepeat) return { result, mayBeDone }
  }
}

// ---- After the last attempt ----

const unansweredResult = (openNext: () => unknown): FinalResult<never> => ({
  status: 'unanswered',
  carriedOut: 'unknown',
  openNext,
})

/** Decides what follows if all attempts have failed. */
const giveUp = (
  verb: Verb,
  mayBeDone: boolean,
  fallback: Fallback,
  { isStillWanted, onAttempt, screenToCheck }: AttemptOptions<never>,
): FinalResult<never> => {
  if (verb.writes && mayBeDone) {
    // An order may have been placed, so the user has to check that first.
    return unansweredResult(isSafeToRepeat(verb) ? fallback : () => openScreenToCheck(screenToCheck))
  }
  const reportFailedWrite = () => {
    persistent.flashMessage = 'failed'
    fallback()
  }
  const runFallbackOfRead = () => {
    if (isStillWanted?.() === false) return
    // The fallback may take as long as another attempt, because it tests the connection.
    onAttempt?.()
    fallback()
  }
  return { status: 'redirected', carriedOut: 'no', openNext: verb.writes ? reportFailedWrite : runFallbackOfRead }
}

/** Corrects the result of a write if an earlier attempt without a clear response may have been carried out. */
const considerEarlierAttempt = <Response extends { code: string }>(
  result: FinalResult<Response>,
  screenToCheck?: ScreenName,
): FinalResult<Response> => {
  if (result.status !== 'answered') return unansweredResult(result.openNext)
  const outcome = outcomeOf(result.response)
  // The servers may have refused this attempt just because the earlier one was carried out.
  if (outcome === outcomes.refused) return unansweredResult(() => openScreenToCheck(screenToCheck))
  // If there was nothing left to do, the earlier attempt was carried out.
  if (outcome === outcomes.nothingToDo)
    return { ...result, carriedOut: 'yes', response: { ...result.response, outcome: outcomes.done } }
  return result
}

/**
 * Sends a request, if necessary several times, and decides what follows. Never resolves if the user leaves the screen.
 * `onFirstSend` runs before the first attempt, as soon as the values are known.
 */
export const sendWithRetries = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: AttemptOptions<ResponseOf<V>>,
  onFirstSend?: () => void,
): Promise<FinalResult<ResponseOf<V>>> => {
  const { result, mayBeDone } = await repeatAttempts(verb, getValues, options, onFirstSend)
  if (result.status === 'failed') {
    const fallback = options.fallback ?? result.fallback ?? usualFallback(verb)
    return giveUp(verb, mayBeDone, fallback, options)
  }
  return verb.writes && mayBeDone ? considerEarlierAttempt(result, options.screenToCheck) : result
}
