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
  retryDelayMs,
  sendAndRepeatIfSlow,
  sendToRandomServer,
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
  return isAnotherScreenOpening() ? waitUntilScreenCloses() : value
}

// ---- One attempt ----

/**
 * Returns the values to send. Some forms have to fetch the servers' values first. If the user leaves the screen in the
 * meantime, the next screen says that nothing was changed.
 */
const fetchValues = async <V extends Fields>(
  getValues: GetRequestValues<V>,
  mayBeDone: boolean,
  screenToCheck = screenContext.screenToCheck,
) => {
  const values = getValues(mayBeDone)
  const isFetching = values instanceof Promise
  if (!isFetching) return values
  // An earlier attempt may have been carried out, so don't say that nothing was changed.
  if (mayBeDone) return values

  // Stored in advance and deleted afterwards, because the screen can't store anything once the user has left it.
  persistent.flashMessage = `failed,${screenToCheck},${Date.now()}`
  const fetchedValues = await values
  if (!isAnotherScreenOpening()) persistent.flashMessage = ''
  return fetchedValues
}

/** Returns the values for the next attempt. Never resolves if the user has left or no longer wants the response. */
const prepareAttempt = async <V extends Fields>(
  getValues: GetRequestValues<V>,
  mayBeDone: boolean,
  { isStillWanted, onAttempt, screenToCheck }: AttemptOptions<never>,
) => {
  if (isAnotherScreenOpening() || isStillWanted?.() === false) return waitUntilScreenCloses()
  onAttempt?.()
  return whileOnScreen(fetchValues(getValues, mayBeDone, screenToCheck))
}

/** Returns the result of a write that isn't sent, because the servers already have its values. It counts as saved. */
const resultWithoutRequest = <V extends Verb>(verb: V, { codes }: ExpectedResponse<ResponseOf<V>>) => {
  // The first of the accepted codes is the one for success.
  const code = Array.isArray(codes) ? codes[0] : ''
  const response = { ...decodeResponse(verb, [], {}), code, outcome: outcomes.done }
  return { status: 'answered', carriedOut: 'yes', response } as const
}

/**
 * Sends a request once, and checks the response. If there is none, the result says whether the server may have carried
 * out the request anyway.
 */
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
  const text = buildRequestText(verb.family, verb.name, encodeRequestValues(verb, values, sessionValues))
  const servers = verb.transport.servers === 'install' ? installationServerUrls() : currentCountryServerUrls()
  // `sendAndRepeatIfSlow` also sends the text on a second connection if the first one is slow.
  const sendText = verb.retry === 'inParallel' ? sendAndRepeatIfSlow : sendToRandomServer
  const hadNetwork = navigator.onLine
  try {
    const response = await whileOnScreen(sendText(servers, text, { keepalive: verb.writes, idleTimeoutMs }))
    return await checkResponse(verb, response, expected)
  } catch (error) {
    // Without a network, the request can't have arrived.
    return { status: 'failed', carriedOut: hadNetwork ? 'unknown' : 'no', reason: String(error) }
  }
}

/** Returns a description of an attempt's result for the developers' log. */
const describeResult = (result: AttemptResult<{ code: string }>) => {
  if (result.status === 'answered') return `answered by code ${result.response.code || 'none'}`
  if (result.status === 'redirected') return `leads elsewhere: ${result.code || 'no code'}`
  return result.reason
}

// ---- All attempts ----

/**
 * Returns the time in milliseconds, to measure how long attempts take. Writes don't use the clock of `performance`,
 * because it stops while the phone sleeps: a change from the evening could then be repeated in the morning.
 */
const currentTime = ({ writes }: Verb) => (writes ? Date.now() : performance.now())

/**
 * Returns how long to wait for servers that don't respond, in milliseconds: in the first attempt, and in all attempts
 * together.
 */
const timeLimits = ({ retry }: Verb) => {
  if (retry !== 'replaceFirst') return { firstAttempt: maxSilenceMs, allAttempts: maxSilenceMs }
  // The connection of the first attempt may be dead, so it ends early. The next attempts still have the full time.
  return { firstAttempt: retryDelayMs, allAttempts: retryDelayMs + maxSilenceMs }
}

/** Makes one attempt, writes its result to the developers' log, and measures how long it took. */
const measureAttempt = async <V extends Verb>(
  verb: V,
  values: ValuesOf<V['requestFields']>,
  options: AttemptOptions<ResponseOf<V>>,
  { attempt, idleTimeoutMs }: { attempt: number; idleTimeoutMs: number },
) => {
  const startedAt = currentTime(verb)
  const result = await whileOnScreen(makeAttempt(verb, values, options, idleTimeoutMs))
  writeLog(screenContext.logSection, `${verb.name} : ${describeResult(result)} (${attempt})`)
  // The difference is negative if the phone's clock was set back.
  const durationMs = Math.abs(currentTime(verb) - startedAt)
  return { result, durationMs }
}

/**
 * Sends a request until there is a usable response, at most five times. Returns the result of the last attempt.
 * `mayBeDone` is true if the servers may have carried out an attempt to which there was no clear response.
 */
const repeatAttempts = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: AttemptOptions<ResponseOf<V>>,
  onFirstSend?: () => void,
): Promise<{ result: AttemptResult<ResponseOf<V>>; mayBeDone: boolean }> => {
  const limits = timeLimits(verb)
  let timeLeftMs = limits.allAttempts
  let mayBeDone = false

  for (let attempt = 0; ; attempt++) {
    const values = await prepareAttempt(getValues, mayBeDone, options)
    // Without values, there is nothing to send, because the servers already have them.
    if (!values) return { result: resultWithoutRequest(verb, options), mayBeDone }

    const isFirst = attempt === 0
    if (isFirst) onFirstSend?.()
    const idleTimeoutMs = isFirst ? limits.firstAttempt : timeLeftMs
    const { result, durationMs } = await measureAttempt(verb, values, options, { attempt, idleTimeoutMs })
    if (result.status !== 'failed') return { result, mayBeDone }

    // Only attempts without a clear response use up the time. After an error, for example, the server isn't slow.
    if (result.carriedOut === 'unknown') {
      mayBeDone = true
      timeLeftMs -= durationMs
    }
    if (result.code) await options.onUnexpectedCode?.()

    // An order, for example, must not be placed twice.
    const wouldRepeatOrder = mayBeDone && !isSafeToRepeat(verb)
    const isLast = attempt + 1 === maxAttempts || timeLeftMs <= 0
    if (wouldRepeatOrder || isLast) return { result, mayBeDone }
  }
}

// ---- After the last attempt ----

/**
 * Returns the result of a write if nobody knows whether it was carried out. `openNext` then takes over from the screen.
 */
const unansweredResult = (openNext: () => unknown): FinalResult<never> => ({
  status: 'unanswered',
  carriedOut: 'unknown',
  openNext,
})

/** Returns the result of a write if all attempts have failed, and each of them counts as not carried out. */
const failedWriteResult = (fallback: Fallback): FinalResult<never> => {
  const openNext = () => {
    // The next screen says that nothing was changed.
    persistent.flashMessage = 'failed'
    fallback()
  }
  return { status: 'redirected', carriedOut: 'no', openNext }
}

/** Returns the result of a write if all attempts have failed, but the servers may have carried out one of them. */
const uncertainWriteResult = (verb: Verb, fallback: Fallback, screenToCheck?: ScreenName) => {
  if (isSafeToRepeat(verb)) return unansweredResult(fallback)
  // Before the user repeats an order, for example, they have to check whether it was placed.
  return unansweredResult(() => openScreenToCheckChange(screenToCheck))
}

/** Returns the result of a request that changes nothing, if all attempts have failed. */
const failedReadResult = (
  fallback: Fallback,
  { isStillWanted, onAttempt }: AttemptOptions<never>,
): FinalResult<never> => {
  const openNext = () => {
    // The user may have typed another search in the meantime, for example.
    if (isStillWanted?.() === false) return
    // The fallback may take as long as another attempt, because it tests the connection.
    onAttempt?.()
    fallback()
  }
  return { status: 'redirected', carriedOut: 'no', openNext }
}

/**
 * Corrects the result of a write if the servers may already have carried out an earlier attempt. The response to the
 * last attempt can be misleading then.
 */
const considerEarlierAttempt = <Response extends { code: string }>(
  result: FinalResult<Response>,
  screenToCheck?: ScreenName,
): FinalResult<Response> => {
  // Another screen takes over, but nobody knows what the earlier attempt has saved.
  if (result.status !== 'answered') return unansweredResult(result.openNext)

  switch (changeOutcomeFromResponse(result.response)) {
    // The servers may refuse a change that the earlier attempt has already made, so the user has to check it.
    case outcomes.refused:
      return unansweredResult(() => openScreenToCheckChange(screenToCheck))
    // The earlier attempt has already made the change, so the write was successful.
    case outcomes.nothingToDo:
      return { ...result, carriedOut: 'yes', response: { ...result.response, outcome: outcomes.done } }
    default:
      return result
  }
}

/**
 * Sends a request, if necessary several times. Returns the response, or what takes over from the screen if there is
 * none. Never resolves if the user leaves the screen. `onFirstSend` runs right before the first attempt, but not if
 * there is nothing to send.
 */
export const sendWithRetries = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: AttemptOptions<ResponseOf<V>>,
  onFirstSend?: () => void,
): Promise<FinalResult<ResponseOf<V>>> => {
  const { screenToCheck } = options
  const { result, mayBeDone } = await repeatAttempts(verb, getValues, options, onFirstSend)
  if (result.status !== 'failed') {
    const mayBeSavedAlready = verb.writes && mayBeDone
    return mayBeSavedAlready ? considerEarlierAttempt(result, screenToCheck) : result
  }

  const fallback = options.fallback ?? result.fallback ?? actionAfterFailedRequest(verb)
  if (!verb.writes) return failedReadResult(fallback, options)
  return mayBeDone ? uncertainWriteResult(verb, fallback, screenToCheck) : failedWriteResult(fallback)
}
