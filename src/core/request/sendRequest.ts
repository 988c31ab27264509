// Sends requests. This file follows a request from the call to the response. Without a usable one, `failures.ts` takes over.
import { writeLog } from '../console'
import { installCode, installServers, releaseSettings } from '../constants'
import { currentScreen } from '../currentScreen'
import { loadOrReloadScreen, resolveIfUserStays, waitUntilScreenCloses } from '../navigation'
import { clearListCache } from '../storage/listCache'
import { persistent, session } from '../storage/stores'
import { outcomes, type ValuesOf } from '../wire/codec'
import { decrypt, decryptResponse, ERROR_DECRYPTED } from '../wire/envelope'
import { notAllowedCode, successCode, successState, writeFailedCode } from '../wire/responseCodes'
import type { ResponseOf, Verb } from '../wire/verb'
import { buildRequestText, decodeResponse, encodeRequestValues, responsePassphrase } from '../wire/verbEncoding'
import { checkAndStoreTokens, handleTokenChange } from './changeTokens'
import { currentCountryServerUrls, type RawResponse, sendToRandomServer } from './servers'
import { expectConfirmation, forgetUnconfirmedChange } from './unconfirmedChange'
import { deleteSavedInput } from './unsavedInput'

export interface RequestOptions<Response = unknown> {
  /** The response codes that the screen handles. By default, this is only the one for success. */
  codes?: readonly string[] | ((response: Response) => boolean)
  /** After any other code, the app usually sends the request again. With 'openShell', it opens the shell after the last attempt. */
  unexpectedCodeAction?: 'leaveAccount' | 'openShell'
  /** Called when all attempts have failed. By default, the app tests the connection. */
  fallback?: () => unknown
}

const maxAttempts = 5

/**
 * Sends a request, and returns the response. Callers needn't handle errors: without a usable response, the app opens another
 * screen, and the returned promise never resolves. `getValues` is called before each attempt.
 */
export const sendRequest = async <V extends Verb>(
  verb: V,
  getValues: () => ValuesOf<V['requestFields']> | Promise<ValuesOf<V['requestFields']>>,
  options: RequestOptions<ResponseOf<V>> = {},
): Promise<ResponseOf<V>> => {
  const isSentOnce = verb.writes === 'once'
  // The change may affect the cached lists, even if its response never arrives.
  if (verb.writes && !verb.keepsCachedLists) clearListCache()
  const sentInput = session.unsavedInput
  /** Whether the servers may have processed an earlier attempt. */
  let mayBeDone = false
  for (let attempt = 1; ; attempt++) {
    const values = await resolveIfUserStays(getValues())
    if (isSentOnce) expectConfirmation()
    const result = await resolveIfUserStays(makeAttempt(verb, values, options))

    if ('response' in result) {
      if (isSentOnce) forgetUnconfirmedChange()
      const response = mayBeDone ? withNothingToDoAsDone(result.response) : result.response
      if (verb.writes && !verb.keepsUnsavedInput && isSaved(response)) deleteSavedInput(sentInput)
      return response
    }
    writeLog(currentScreen.section, `${verb.name} : ${result.problem} (${attempt - 1})`)
    // The response to another change may have cleared the notice.
    if (isSentOnce) expectConfirmation()
    mayBeDone ||= result.mayBeDone === true
    // A second attempt could place an order twice, for example.
    const mustNotRepeat = isSentOnce && result.mayBeDone
    if (result.isFinal || mustNotRepeat || attempt === maxAttempts) return openNextScreen(verb, result, options)
  }
}

/** If the response to an earlier attempt was lost, that attempt may have deleted the item, for example. */
const withNothingToDoAsDone = <Response extends { code: string; outcome?: unknown }>(response: Response): Response =>
  response.outcome === outcomes.nothingToDo ? { ...response, outcome: outcomes.done } : response

const isSaved = ({ code, outcome = outcomes.done }: { code: string; outcome?: unknown }) =>
  code !== writeFailedCode && outcome === outcomes.done

// ---- An attempt ----

interface Failure {
  /** For the developers' log. */
  problem: string
  /** Whether the servers may have processed the request. */
  mayBeDone?: boolean
  /** Whether another attempt would fail, too. Otherwise, the screen's `fallback` takes precedence over `nextStep`. */
  isFinal?: boolean
  /** What follows the last attempt: a function in `failures.ts`, or another one. By default, the app tests the connection. */
  nextStep?: FailureStep | (() => unknown)
}
type FailureStep = 'testConnection' | 'updateOrTestConnection' | 'showMissingRights' | 'leaveAccount' | 'reopenShell'
type Result<Response> = { response: Response } | Failure

const makeAttempt = async <V extends Verb>(
  verb: V,
  values: ValuesOf<V['requestFields']>,
  options: RequestOptions<ResponseOf<V>>,
): Promise<Result<ResponseOf<V>>> => {
  const { family, name, transport } = verb
  const sender = { token: session.sessionToken, language: persistent.language, installCode }
  const text = buildRequestText(family, name, encodeRequestValues(verb, values, sender))
  const servers = transport.servers === 'install' ? installServers : currentCountryServerUrls()
  const reply = await sendToRandomServer(servers, text).catch(String)
  if (typeof reply === 'string') return { problem: reply, mayBeDone: true }
  if (Object.keys(reply).length === 0) return { problem: 'no reply', mayBeDone: true }
  const content = await readContent(verb, reply)
  return typeof content === 'string' ? judgeContent(verb, reply, content, options) : content
}

const readContent = async (verb: Verb, reply: RawResponse): Promise<string | Failure> => {
  const { ajx: encryptedContent = '', ajxER: error = '' } = reply
  // With "vide", which means "empty", the servers say that they couldn't process the request.
  if (encryptedContent === 'vide' && verb.transport.passphrase !== 'update') {
    return { problem: `error ${decrypt(releaseSettings.passphrases.error, error).split('<@>')[1] ?? error}` }
  }
  const changedToken = checkAndStoreTokens(verb.transport, reply)
  if (changedToken) {
    const nextStep = () => handleTokenChange(changedToken)
    return { problem: changedToken.responseField, mayBeDone: true, isFinal: true, nextStep }
  }
  const content = await decryptResponse(responsePassphrase(verb, releaseSettings), encryptedContent)
  if (content !== ERROR_DECRYPTED) return content
  const failure = { problem: 'unreadable', mayBeDone: true }
  // If it was encrypted for this release, the response was only damaged.
  return reply.CIID === installCode ? failure : { ...failure, isFinal: true, nextStep: 'updateOrTestConnection' }
}

/** Returns the response if the screen accepts its code. */
const judgeContent = <V extends Verb>(
  verb: V,
  reply: RawResponse,
  content: string,
  { codes = [successCode], unexpectedCodeAction }: RequestOptions<ResponseOf<V>>,
): Result<ResponseOf<V>> => {
  // The state, the code and the values, such as ["on", "1174", "5"].
  const fields = content.split('<@>')
  if (fields.length < 2) return { problem: 'no data', mayBeDone: true }
  const nextStep = unexpectedCodeAction === 'openShell' || verb.family === 'RDcom' ? 'reopenShell' : undefined
  if (fields[0] !== successState) return { problem: 'unexpected state', nextStep }
  const response = decodeResponse(verb, fields, reply)
  const isExpected = typeof codes === 'function' ? codes(response) : !verb.hasCode || codes.includes(response.code)
  if (isExpected) return { response }

  const problem = `code ${response.code}`
  // The database may be able to save the change a moment later.
  const mayLeave = response.code !== writeFailedCode
  if (unexpectedCodeAction === 'leaveAccount' && mayLeave) return { problem, isFinal: true, nextStep: 'leaveAccount' }
  const lacksRight = response.code === notAllowedCode && currentScreen.window === 'framed'
  return lacksRight ? { problem, isFinal: true, nextStep: 'showMissingRights' } : { problem, nextStep }
}

// ---- Without a usable response ----

/** Never resolves. */
const openNextScreen = async <Response>(
  verb: Verb,
  { isFinal, nextStep }: Failure,
  { fallback }: RequestOptions<Response>,
): Promise<never> => {
  const step = (!isFinal && fallback) || nextStep || 'testConnection'
  if (typeof step === 'function') await step()
  // Most screens never need these functions, so load them on demand.
  else if (!verb.failsSilently) await (await loadOrReloadScreen(import('./failures')))[step](verb)
  return waitUntilScreenCloses()
}
