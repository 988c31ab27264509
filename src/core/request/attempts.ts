// Repeats a request until there is a clear response: up to five attempts, each with the current values and a random server.
// After the last failed one, a fallback takes over.
import { Function_console } from '../console'
import { Divor_CodInstallID } from '../constants'
import { isLeaving, untilNextScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { Fields, ValuesOf } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import { type Reply, readReply, requestText, type Verb, writeValues } from '../wire/verb'
import {
  type AttemptResult,
  type CarriedOut,
  checkResponse,
  type ExpectedResponse,
  isSentOnce,
  writeFailedCode,
} from './checkResponse'
import { type Fallback, openScreenToCheck, usualFallback } from './fallbacks'
import { screenContext } from './screenContext'
import { retryDelay, send, sendHedged, serversForCountry, serversForInstall } from './servers'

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
type FinalResult<Response> =
  | { status: 'answered'; response: Response }
  /** Another screen or a message takes over. */
  | { status: 'redirected'; carriedOut: CarriedOut; openNext: () => unknown }
  /** An attempt got no clear response, so nobody knows whether the request was carried out. */
  | { status: 'unanswered'; openNext: () => unknown }

const maxAttempts = 5
/** How long to wait for servers that don't respond, in all attempts together. */
const maxSilenceMs = 60_000

// ---- One attempt ----

const makeAttempt = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  values: ValuesOf<V>,
  expected: ExpectedResponse<Reply<R, P>>,
  idleTimeout: number,
): Promise<AttemptResult<Reply<R, P>>> => {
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
    return isLeaving() ? untilNextScreen() : await checkResponse(verb, response, expected)
  } catch (error) {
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
  { codes }: AttemptOptions<Reply<R, P>>,
) => {
  const code = Array.isArray(codes) ? codes[0] : ''
  return { ...readReply(verb, [], {}), code, outcome: 'on' }
}

/** Returns how a write ended: "on" (done), "off" (refused), or "vide" (there was nothing left to do). */
const outcomeOf = ({ code, outcome = 'on' }: { code: string; outcome?: unknown }) =>
  code === writeFailedCode ? 'off' : outcome

/** Whether the servers have carried out a write. */
export const isCarriedOut = (result: FinalResult<{ code: string }>): CarriedOut => {
  if (result.status === 'unanswered') return 'unknown'
  if (result.status === 'redirected') return result.carriedOut
  return outcomeOf(result.response) === 'on' ? 'yes' : 'no'
}

/** Corrects the result of a write if an earlier attempt without a response may have been carried out. */
const considerEarlierAttempt = <Response extends { code: string }>(
  result: FinalResult<Response>,
  screenToCheck?: ScreenName,
): FinalResult<Response> => {
  if (result.status !== 'answered') return { status: 'unanswered', openNext: result.openNext }
  const outcome = outcomeOf(result.response)
  // The servers may have refused this attempt just because the earlier one was carried out.
  if (outcome === 'off') return { status: 'unanswered', openNext: () => openScreenToCheck(screenToCheck) }
  // If there was nothing left to do, the earlier attempt was carried out.
  if (outcome === 'vide') return { status: 'answered', response: { ...result.response, outcome: 'on' } }
  return result
}

/** Makes up to five attempts. Never resolves if the user leaves the screen. `onFirstSend` runs before the first one. */
export const sendWithRetries = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  getValues: GetRequestValues<V>,
  options: AttemptOptions<Reply<R, P>>,
  onFirstSend?: () => void,
): Promise<FinalResult<Reply<R, P>>> => {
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
  const finish = (result: FinalResult<Reply<R, P>>) =>
    writes && mayBeDone ? considerEarlierAttempt(result, screenToCheck) : result

  for (let attempt = 0; attempt < maxAttempts && timeLeft > 0; attempt++) {
    if (isLeaving() || isStillWanted?.() === false) return untilNextScreen()
    onAttempt?.()
    const values = await fetchValues(getValues, mayBeDone, screenToCheck)
    if (isLeaving()) return untilNextScreen()
    if (!values) return { status: 'answered', response: responseWithoutRequest(verb, options) }

    const isFirst = attempt === 0
    if (isFirst) onFirstSend?.()
    const startedAt = clock.now()
    const result = await makeAttempt(verb, values, options, (isFirst && firstTimeout) || timeLeft)
    if (isLeaving()) return untilNextScreen()
    Function_console(screenContext.section, `${verb.name} : ${describeResult(result)} (${attempt})`)
    if (result.status === 'answered' || result.status === 'redirected') return finish(result)

    if (result.carriedOut === 'unknown') {
      if (isSentOnce(verb)) return { status: 'unanswered', openNext: () => openScreenToCheck(screenToCheck) }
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
  return finish({ status: 'redirected', openNext: runFallback, carriedOut: 'no' })
}
