// Sends requests. This file follows a request from the call to the response or, without a usable one, to the next screen.
//
// The user may leave the screen at any time, so what the next screen has to say about a change is stored:
//
//   when it is sent             that the user has to check it, and that the typed text was sent
//   after a clear response      nothing. If the change was saved, the typed text is deleted, too
//   without a clear response    the same as when it was sent
//
// `unconfirmedChanges.ts` continues there.
import { openShell } from '../back'
import { writeLog } from '../console'
import { installCode, installServers } from '../constants'
import { isAnotherScreenOpening, reloadWithBackoff, waitUntilScreenCloses } from '../navigation'
import { clearListCache } from '../storage/listCache'
import { persistent, session } from '../storage/stores'
import { type Fields, outcomes, type ValuesOf } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import type { ResponseOf, Verb } from '../wire/verb'
import { buildRequestText, decodeResponse, encodeRequestValues } from '../wire/verbEncoding'
import { handleTokenChange } from './changeTokens'
import { type AttemptResult, changeOutcome, checkResponse, type Failure, type Problem } from './checkResponse'
import { resolveIfUserStays, screenContext } from './screenContext'
import { currentCountryServerUrls, sendAndRepeatIfSlow, sendToRandomServer, slowResponseMs } from './servers'
import { openScreenToCheckChange, recordUnconfirmedChange } from './unconfirmedChanges'
import { type FormControl, markInput, markInputAsSaved, recordInputToSave } from './unsavedInput'

/**
 * Sends a request, and returns the response. Callers needn't handle errors: without a usable response, the app opens
 * another screen or shows a message, for example, and the returned promise never resolves. `mayBeSaved` says whether an earlier
 * attempt may have saved the change, so that a refusal doesn't prove that nothing was changed.
 */
export const sendRequest = async <V extends Verb>(
  verb: V,
  getValues: GetRequestValues<V['requestFields']>,
  options: RequestOptions<ResponseOf<V>> = {},
): Promise<ResponseOf<V> & { mayBeSaved: boolean }> => {
  const request = { verb, options }
  // The change may affect these lists, even if the response never arrives.
  if (verb.writes && !verb.keepsCachedLists) clearListCache()
  const change = verb.writes && !verb.hasVisibleResult ? trackChange(options) : undefined
  const failures: FailedAttempt[] = []
  /** Whether the servers may have saved the change at an earlier attempt. */
  let { mayBeSaved = false } = options
  while (true) {
    if (isAnotherScreenOpening() || options.isStillWanted?.() === false) return waitUntilScreenCloses()
    options.showBusy?.()
    change?.markAs(mayBeSaved ? 'sent' : 'notSaved')
    // Get the values again for each attempt: they may have changed, or the last attempt may have saved them. Some forms
    // first fetch the stored values. If that fails, another screen opens, and this request ends here.
    const values = await resolveIfUserStays(getValues(mayBeSaved))
    if (values === 'alreadySaved') {
      change?.settle('yes')
      return { ...alreadySavedResponse(request), mayBeSaved }
    }
    if (values === 'unclear') {
      letUserCheckChange(request)
      return waitUntilScreenCloses()
    }
    change?.markAs('sent')

    const attempt = await makeAttempt(request, values, failures, mayBeSaved)
    if (!attempt.problem) {
      change?.settle(changeOutcome(attempt.response) === outcomes.done ? 'yes' : 'no')
      return { ...attempt.response, mayBeSaved }
    }
    failures.push(attempt)
    mayBeSaved = verb.writes !== undefined && attempt.saved === 'maybe'
    if (attempt.saved === 'no') change?.markAs('notSaved')
    // Let the screen react to the unexpected code, for example show for a moment that the change was refused.
    if (attempt.problem === 'unexpectedCode') await options.onUnexpectedCode?.()
    const failedRequest = { verb, options, ...attempt }
    const step = nextStep(failedRequest, failures)
    if (step === 'sendAgain') continue
    change?.settle(attempt.saved)
    // The tapped button shows whether this change was saved, so it's only recorded now that this stays unclear.
    if (attempt.saved === 'maybe' && verb.hasVisibleResult) recordUnconfirmedChange()
    await step(failedRequest)
    return waitUntilScreenCloses()
  }
}

/** Stores what the next screen says about the change if the user leaves now. */
const trackChange = ({ screenToCheck, savedFields }: RequestOptions<never>) => {
  const input = recordInputToSave(savedFields)
  let state: 'notSaved' | 'sent' | undefined
  /** Removes what is stored at the moment. */
  let removeMessage = () => {}
  return {
    markAs: (newState: 'notSaved' | 'sent') => {
      if (newState === state) return
      state = newState
      removeMessage()
      if (newState === 'notSaved') return
      const removeNotice = recordUnconfirmedChange(screenToCheck)
      markInput('sent', input)
      removeMessage = () => {
        removeNotice()
        markInput('notSaved', input)
      }
    },
    settle: (saved: Failure['saved']) => {
      // The next screen then says that the change may not be saved, and the typed text stays marked as sent.
      if (saved === 'maybe') return
      removeMessage()
      if (saved === 'yes') markInputAsSaved(input)
    },
  }
}

/** The response to a change that needn't be sent, because the servers already have its values. */
const alreadySavedResponse = <V extends Verb>({ verb, options }: PendingRequest<V>): ResponseOf<V> => {
  const emptyResponse = decodeResponse(verb, [], {})
  // The list of accepted codes begins with the code for success. Screens without such a list don't need the code.
  const code = Array.isArray(options.codes) ? options.codes[0] : ''
  return { ...emptyResponse, code, outcome: outcomes.done }
}

// ---- An attempt ----

/** `saved` also covers earlier attempts. `waitedMs` is how long the app has waited without a clear result. */
type FailedAttempt = Failure & { waitedMs: number }

const makeAttempt = async <V extends Verb>(
  request: PendingRequest<V>,
  values: ValuesOf<V['requestFields']>,
  earlierFailures: FailedAttempt[],
  mayBeSaved: boolean,
): Promise<AttemptResult<ResponseOf<V>> & { waitedMs: number }> => {
  const { verb } = request
  const wasOffline = !navigator.onLine
  // `performance` may stop while the phone sleeps, and the app could then send a change again hours later.
  const clock = verb.writes ? Date : performance
  const startedAt = clock.now()
  // The difference is negative if the phone's clock was set back.
  const passedMs = () => Math.abs(clock.now() - startedAt)
  const response = sendValues(verb, values, timeLeftMs(verb, earlierFailures))
  let result: AttemptResult<ResponseOf<V>>
  try {
    // If the user has left, ignore the response: checking it would store its change tokens.
    result = await checkResponse(request, await resolveIfUserStays(response))
  } catch (error) {
    // Without a network, a request fails at once. After a longer wait, the phone may have found one and sent the request.
    const wasNeverSent = wasOffline && passedMs() < 1000
    result = { problem: 'noResponse', saved: wasNeverSent ? 'no' : 'maybe', reason: String(error) }
  }
  if (isAnotherScreenOpening()) return waitUntilScreenCloses()
  const description = result.problem ? result.reason : `answered by code ${result.response.code || 'none'}`
  writeLog(screenContext.logSection, `${verb.name} : ${description} (${earlierFailures.length})`)
  const waitedMs = result.problem && result.saved === 'maybe' ? passedMs() : 0
  return { ...(mayBeSaved ? resultAfterUnclearAttempt(verb, result) : result), waitedMs }
}

const sendValues = <V extends Verb>(verb: V, values: ValuesOf<V['requestFields']>, idleTimeoutMs: number) => {
  const sender = { token: session.sessionToken, language: persistent.language, installCode }
  const text = buildRequestText(verb.family, verb.name, encodeRequestValues(verb, values, sender))
  const servers = verb.transport.servers === 'install' ? installServers : currentCountryServerUrls()
  const send = verb.retry === 'inParallel' ? sendAndRepeatIfSlow : sendToRandomServer
  // `keepalive` makes the browser finish sending a change if the user leaves the screen.
  return send(servers, text, { keepalive: verb.writes !== undefined, idleTimeoutMs })
}

/**
 * Returns what the result means if an earlier attempt may already have saved the change. If the response has no outcome, but
 * only a code, the screen decides, with the help of `mayBeSaved`.
 */
const resultAfterUnclearAttempt = <Response extends { code: string }>(
  { nothingToDoMeansDone, hasVisibleResult }: Verb,
  result: AttemptResult<Response>,
): AttemptResult<Response> => {
  if (result.problem) return result.saved === 'yes' ? result : { ...result, saved: 'maybe' as const }
  const outcome = changeOutcome(result.response)
  const isNothingToDo = outcome === outcomes.nothingToDo
  // The earlier attempt has already deleted the item, for example.
  if (isNothingToDo && nothingToDoMeansDone) return { response: { ...result.response, outcome: outcomes.done } }
  // The tapped control shows this itself, so the user needn't leave the screen.
  if (isNothingToDo && hasVisibleResult) return result
  // The earlier attempt may have saved the change before the item was deleted, for example, so the user has to check it.
  const isUnclear = isNothingToDo || outcome === outcomes.refused
  return isUnclear ? { problem: 'notSavedNow', saved: 'maybe', reason: 'not saved now' } : result
}

/** Returns how long the next attempt may wait for data from the servers. */
const timeLeftMs = ({ retry }: Verb, failures: FailedAttempt[]) => {
  const cancelsSlowFirstAttempt = retry === 'replaceFirst'
  // The first connection may be dead, so try another one soon.
  if (cancelsSlowFirstAttempt && failures.length === 0) return slowResponseMs
  // All attempts together may wait for a minute, without the time of a first attempt that was cancelled early.
  const maxTimeMs = cancelsSlowFirstAttempt ? slowResponseMs + 60_000 : 60_000
  return failures.reduce((timeMs, { waitedMs }) => timeMs - waitedMs, maxTimeMs)
}

// ---- If the screen gets no response ----
//
//   The response                          Then the app usually         If a change must only be sent `once`
//   reports a failed server or database   sends the request again      the same
//   is missing or incomplete              sends the request again      lets the user check the change
//   has an unexpected state or code       sends the request again      lets the user check the change
//   can't be decrypted                    opens the update screen      lets the user check the change
//   shows that the user has no access     leaves the account           the same
//   shows that the user lacks a right     says so                      the same
//   shows that data has changed           says what has changed        the same
//
// If there was no clear response to a change, and it's then refused or finds nothing to do, the user has to check it, too.
// After five attempts, or a minute without a clear response, the app gives up.

type FailedRequest = Failure & { verb: Verb; options: RequestOptions<never> }

const maxAttempts = 5

/** Returns what follows a failed attempt. The first rule that applies counts. */
const nextStep = ({ verb, problem, saved }: FailedRequest, failures: FailedAttempt[]) => {
  if (problem === 'missingRight') return showMissingRights
  if (problem === 'dataChanged') return showWhatHasChanged
  if (problem === 'noAccess') return leaveAccount
  // A second attempt could place an order twice, for example.
  if (saved === 'maybe' && verb.writes === 'once') return letUserCheckChange
  // Sending the change again wouldn't show whether an earlier attempt has saved it.
  if (problem === 'notSavedNow') return letUserCheckChange
  // Nobody waits for requests that fail silently, so they needn't open the update screen.
  if (problem === 'unreadable') return verb.failsSilently ? giveUp : updateOrTestConnection
  return failures.length < maxAttempts && timeLeftMs(verb, failures) > 0 ? 'sendAgain' : giveUp
}

// Most of these steps load a module on demand, because they are seldom needed.
const showMissingRights = ({ verb }: FailedRequest) =>
  import('./showMissingRights').then(message => message.showMissingRights(verb)).catch(reloadWithBackoff)

const showWhatHasChanged = async ({ changedToken }: FailedRequest) => {
  if (changedToken) await handleTokenChange(changedToken, screenContext.placement)
}

/** The user stays signed in. */
const leaveAccount = () => import('../account/signInState').then(signIn => signIn.leaveAccount(), reloadWithBackoff)

const letUserCheckChange = ({ options }: Pick<FailedRequest, 'options'>) => {
  if (options.unconfirmedChangeFallback) options.unconfirmedChangeFallback()
  else openScreenToCheckChange(options.screenToCheck)
}

const updateOrTestConnection = ({ verb }: FailedRequest) =>
  import('./connectivity').then(tests => tests.updateOrTestConnection(verb), reloadWithBackoff)

const giveUp = ({ verb, options, problem }: FailedRequest) => {
  const { isStillWanted, showBusy, fallback, fallbackAfter } = options
  if (!verb.writes) {
    // If the screen no longer needs the data, the user needn't know about the failure.
    if (isStillWanted?.() === false) return
    // Testing the connection takes a while.
    showBusy?.()
  }
  if (fallback && (!fallbackAfter || fallbackAfter.includes(problem))) return fallback()
  if (problem === 'unexpectedCode' && verb.family === 'RDcom') {
    // After a refusal by the appointment service, the shell reopens this screen. The second time, it opens its start screen,
    // because the request may fail every time.
    if (screenContext.isReopened) session.contentScreen = ''
    return openShell()
  }
  if (verb.failsSilently) return
  return import('./connectivity').then(tests => tests.testConnection(verb), reloadWithBackoff)
}

// ---- The options of a request ----

/**
 * Called before each attempt. `mayBeSaved` says whether an earlier attempt may have saved its values. Returns the values to send,
 * 'alreadySaved' if the servers already have them, or 'unclear' if the user has to check what was saved.
 */
export type GetRequestValues<V extends Fields> = (
  mayBeSaved: boolean,
) => ValuesOf<V> | Promise<ValuesOf<V> | 'alreadySaved' | 'unclear'>

export interface RequestOptions<Response = unknown> {
  /** The accepted response codes, beginning with the one for success, or a function that checks the whole response. */
  codes?: readonly string[] | 'any' | ((response: Response) => boolean)
  /** True if the screen displays refusals itself, and so also accepts responses whose first field, the state, isn't "on". */
  acceptsAnyState?: boolean

  /**
   * Return false to cancel the request without a message. Called before each attempt. If all attempts to load data have
   * failed, also called before `fallback` or its default.
   */
  isStillWanted?: () => boolean
  /** Shows that the app is busy. Called at the same times as `isStillWanted`. */
  showBusy?: () => void
  /** True if an earlier request may have saved the same change. The app then never says that nothing was changed. */
  mayBeSaved?: boolean
  /** Called after each unexpected code, for example to show the refusal for a moment. The next attempt waits for this. */
  onUnexpectedCode?: () => Promise<unknown>

  /**
   * What the app does if the response has an unexpected code. By default, it usually repeats the request. Even with
   * 'leaveAccount', it repeats a change that the database has refused (`writeFailedCode`).
   */
  unexpectedCodeAction?: 'leaveAccount'
  /**
   * What the app does when all attempts have failed. By default, it usually tests the connection. This function needn't
   * tell the user that a change has failed, because the next screen does. Not called if the user has to continue on another
   * screen, for example because an order may have been placed, or because the account has changed.
   */
  fallback?: () => unknown
  /** If set, `fallback` is only called if the last attempt failed because of one of these problems. */
  fallbackAfter?: readonly Problem[]
  /** Opens what shows whether an unconfirmed change was saved. By default, this is `screenToCheck` or the current screen. */
  unconfirmedChangeFallback?: () => void

  /** The screen where the user can check whether the change was saved. The notice about the change links to it. */
  screenToCheck?: ScreenName
  /** The fields that the change saves. Only needed if other fields on the screen are saved separately. */
  savedFields?: FormControl[]
}

export interface PendingRequest<V extends Verb> {
  verb: V
  options: RequestOptions<ResponseOf<V>>
}
