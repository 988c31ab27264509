// Sends a request, and repeats it after failures. `retryRules.ts` says how often, and how long each attempt may take.
import { writeLog } from '../console'
import { installCode, installServers } from '../constants'
import { persistent, session } from '../storage/stores'
import type { ValuesOf } from '../wire/codec'
import type { ResponseOf, Verb } from '../wire/verb'
import { buildRequestText, encodeRequestValues } from '../wire/verbEncoding'
import type { AttemptResult } from './attemptResult'
import { checkResponse } from './checkResponse'
import { millisecondsSince } from './millisecondsSince'
import { prepareValues, resolveIfUserStays } from './prepareValues'
import type { PendingRequest } from './requestOptions'
import { alreadySavedResult, type RequestResult, resultAfterLastFailure, resultAfterResponse } from './requestResult'
import { type FailedAttempt, mayBeCarriedOut, maySendAgain, nextTimeoutMs } from './retryRules'
import { screenContext } from './screenContext'
import { currentCountryServerUrls, sendAndRepeatIfSlow, sendToRandomServer } from './servers'

const sendValues = <V extends Verb>(verb: V, values: ValuesOf<V['requestFields']>, idleTimeoutMs: number) => {
  const sender = { token: session.sessionToken, language: persistent.language, installCode }
  const text = buildRequestText(verb.family, verb.name, encodeRequestValues(verb, values, sender))
  const servers = verb.transport.servers === 'install' ? installServers : currentCountryServerUrls()
  const send = verb.retry === 'inParallel' ? sendAndRepeatIfSlow : sendToRandomServer
  // `keepalive` makes the browser finish sending a change if the user leaves the screen.
  return send(servers, text, { keepalive: verb.writes, idleTimeoutMs })
}

const sendAndCheck = async <V extends Verb>(
  request: PendingRequest<V>,
  values: ValuesOf<V['requestFields']>,
  idleTimeoutMs: number,
): Promise<AttemptResult<ResponseOf<V>>> => {
  const hadNetwork = navigator.onLine
  const response = sendValues(request.verb, values, idleTimeoutMs)
  try {
    // If the user has left, ignore the response: checking it would store its change tokens.
    return await checkResponse(request, await resolveIfUserStays(response))
  } catch (error) {
    // If the phone was already offline, the servers certainly haven't received the request.
    return { status: 'failed', carriedOut: hadNetwork ? 'maybe' : 'no', reason: String(error) }
  }
}

const describeResult = (result: AttemptResult<{ code: string }>) => {
  if (result.status === 'answered') return `answered by code ${result.response.code || 'none'}`
  if (result.status === 'needsFallback') return `leads elsewhere: ${result.reason || 'no code'}`
  return result.reason
}

const makeAttempt = async <V extends Verb>(
  request: PendingRequest<V>,
  values: ValuesOf<V['requestFields']>,
  earlierFailures: FailedAttempt[],
) => {
  const { verb } = request
  // `performance` may stop while the phone sleeps, and the app could then send a change again hours later.
  const clock = verb.writes ? Date : performance
  const startedAt = clock.now()
  const result = await resolveIfUserStays(sendAndCheck(request, values, nextTimeoutMs(verb, earlierFailures)))
  writeLog(screenContext.logSection, `${verb.name} : ${describeResult(result)} (${earlierFailures.length})`)
  return { ...result, durationMs: millisecondsSince(startedAt, clock) }
}

/**
 * Sends a request, and repeats it after each failure, as long as another attempt is allowed. Calls `onFirstAttempt`
 * when the values are ready to be sent, unless the servers already have them.
 */
export const sendWithRetries = async <V extends Verb>(
  request: PendingRequest<V>,
  onFirstAttempt = () => {},
): Promise<RequestResult<ResponseOf<V>>> => {
  const failures: FailedAttempt[] = []
  while (true) {
    // Get the values again for each attempt: they may have changed, or the last attempt may have saved them.
    const values = await prepareValues(request, mayBeCarriedOut(failures))
    if (values === 'alreadySaved') return alreadySavedResult(request)
    if (failures.length === 0) onFirstAttempt()
    const result = await makeAttempt(request, values, failures)
    if (result.status !== 'failed') return resultAfterResponse(request, result, failures)
    // Let the screen react to the unexpected code, for example show for a moment that the change was refused.
    if (result.unexpectedCode) await request.options.onUnexpectedCode?.()
    failures.push(result)
    if (!maySendAgain(request.verb, failures)) return resultAfterLastFailure(request, failures)
  }
}
