// The one road of a request: values are read anew at every attempt, a server is drawn, the reply is judged, and after five
// failures something else takes over. What becomes of a write is kept for the person, who may leave at any step:
//
//   its values are fetched   `persistent.flashMessage`: "nothing was changed", until it leaves
//   it leaves                `persistent.unansweredWrites`: that there is no answer, and where to look; `session.unsavedInput`: what
//                            stands in the fields counts as sent; `userStorage.sentOrder`: which line of the cart it is
//   it is answered           all of this is forgotten, and the typed text, too, once it is saved
//   it is lost               all of this stays, and `flashMessages.ts` tells it on the next screen
//
// A photo that waits for its network is kept apart, in `userStorage.pendingPhoto`.

import { Function_console } from '../console'
import { Divor_CodInstallID } from '../constants'
import { forgetList } from '../lists/listCache'
import { isLeaving, untilNextScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { Fields, ValuesOf } from '../wire/codec'
import type { ScreenName } from '../wire/screenNames'
import { type Reply, readReply, requestText, type Verb, writeValues } from '../wire/verb'
import { type Fallback, openScreenToCheck, usualFallback } from './fallbacks'
import { type Expected, type Judgement, judge, writeFailedCode } from './judge'
import { screenContext } from './screenContext'
import { retryDelay, send, sendHedged, serversForCountry, serversForInstall } from './servers'
import { noteOnItsWay } from './unanswered'
import { type FormControl, markSaved, markSent } from './unsavedInput'

export interface AskOptions<Answer = unknown> extends Expected<Answer> {
  /** What follows the fifth failure, where the screen differs from its family. */
  fallback?: Fallback
  /** Runs before each attempt, and before a reading one falls back; false gives the request up in silence. */
  before?: () => boolean | undefined
  /** Runs after a code that means another attempt, which waits for it. */
  between?: () => Promise<unknown>
  /** The fields that a write saves, when others on the screen have a save of their own. */
  saves?: FormControl[]
}

/**
 * They may have to be fetched first; without any, all is already as the person wants it. Told whether an attempt may have
 * been carried out before.
 */
export type GetRequestValues<V extends Fields> = (again: boolean) => ValuesOf<V> | Promise<ValuesOf<V> | undefined>

const attempts = 5
/** How long servers that say nothing are waited for, however many attempts are left. */
const longestSilence = 60_000

/** One attempt. */
const attempt = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  values: ValuesOf<V>,
  expected: Expected<Reply<R, P>>,
  idleTimeout: number,
): Promise<Judgement<Reply<R, P>>> => {
  const opening = {
    token: session.sessionToken,
    language: persistent.language,
    install: Divor_CodInstallID,
  }
  const text = requestText(verb.family, verb.name, writeValues(verb, values, opening))
  const servers = verb.transport.servers === 'install' ? serversForInstall() : serversForCountry()
  const transmit = verb.again === 'beside' ? sendHedged : send
  const hadNetwork = navigator.onLine
  try {
    const reply = await transmit(servers, text, { keepalive: verb.writes, idleTimeout })
    return isLeaving() ? untilNextScreen() : await judge(verb, reply, expected)
  } catch (reason) {
    return { is: hadNetwork ? 'lost' : 'failed', why: String(reason) }
  }
}

/** What the log for developers says of it. */
const summary = (judged: Judgement<{ code: string }>) => {
  if ('why' in judged) return judged.why
  return judged.is === 'answered'
    ? `answered by code ${judged.answer.code || 'none'}`
    : `leads elsewhere: ${judged.code || 'no code'}`
}

// ---- All attempts ----

/** With an answer, or with what takes the screen's place; `unknown` when no answer told whether it was done. */
type Ending<Answer> =
  Exclude<Judgement<Answer>, { why: string }> | { is: 'unknown'; next: () => unknown; outcome?: undefined }

/** How a write ended, as far as its answer says so. */
const outcomeOf = ({ code, outcome = 'on' }: { code: string; outcome?: unknown }) =>
  code === writeFailedCode ? 'off' : outcome

/** How a write ends when one of its requests may have been carried out although no answer said so. */
const inDoubt = <Answer extends { code: string }>(ending: Ending<Answer>, seenOn?: ScreenName): Ending<Answer> => {
  if (ending.is !== 'answered') return { is: 'unknown', next: ending.next }
  const outcome = outcomeOf(ending.answer)
  // It may be refused because it is done already, and then there is nothing left to do.
  if (outcome === 'off') return { is: 'unknown', next: () => openScreenToCheck(seenOn) }
  return outcome === 'vide' ? { is: 'answered', answer: { ...ending.answer, outcome: 'on' } } : ending
}

/** The values as they are now. Whoever leaves while they are being fetched has changed nothing. */
const currentValues = async <V extends Fields>(
  values: GetRequestValues<V>,
  again: boolean,
  place = screenContext.foundOn,
) => {
  const fetched = values(again)
  if (again || !(fetched instanceof Promise)) return fetched
  persistent.flashMessage = `failed,${place},${Date.now()}`
  const given = await fetched
  if (!isLeaving()) persistent.flashMessage = ''
  return given
}

/** Tries until it ends, which it never does once the screen is being left. `leaves` is called when the first attempt does. */
const deliver = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  values: GetRequestValues<V>,
  options: AskOptions<Reply<R, P>>,
  leaves?: () => void,
): Promise<Ending<Reply<R, P>>> => {
  const { again, writes } = verb
  const { codes, fallback, before, between, seenOn } = options
  // Where another one leaves instead, the first has this long. It takes nothing from the time that a slow server needs.
  const headStart = again === 'instead' ? retryDelay : 0
  let timeLeft = headStart + longestSilence
  // `performance` stands still while a phone sleeps: what somebody did in the evening would leave again in the morning.
  const clock = writes ? Date : performance
  let next = fallback
  /** Whether a request may have been carried out although no answer said so. */
  let unanswered = false
  const end = (ending: Ending<Reply<R, P>>) => (writes && unanswered ? inDoubt(ending, seenOn) : ending)

  for (let tried = 0; tried < attempts && timeLeft > 0; tried++) {
    if (isLeaving() || before?.() === false) return untilNextScreen()
    const given = await currentValues(values, unanswered, seenOn)
    if (isLeaving()) return untilNextScreen()
    if (!given) {
      const code = Array.isArray(codes) ? codes[0] : ''
      return { is: 'answered', answer: { ...readReply(verb, [], {}), code, outcome: 'on' } }
    }

    if (!tried) leaves?.()
    const began = clock.now()
    const judged = await attempt(verb, given, options, (!tried && headStart) || timeLeft)
    if (isLeaving()) return untilNextScreen()
    Function_console(screenContext.section, `${verb.name} : ${summary(judged)} (${tried})`)
    if (!('why' in judged)) return end(judged)

    if (judged.is === 'lost') {
      if (again === 'never') return { is: 'unknown', next: () => openScreenToCheck(seenOn) }
      unanswered = true
      // A phone's clock may be set back meanwhile.
      timeLeft -= Math.abs(clock.now() - began)
    }
    next = fallback ?? judged.fallback
    if (judged.code) await between?.()
  }
  const fall = () => {
    if (!writes && before?.() === false) return
    if (writes && !unanswered) persistent.flashMessage = 'failed'
    ;(next ?? usualFallback(verb))()
  }
  return end({ is: 'over', next: fall, outcome: 'off' })
}

// ---- What is noted about a write ----

/** From the moment when it leaves until it is known how it ended, that is noted for the person, and on what they typed. */
const deliverNoted: typeof deliver = async (verb, values, options) => {
  const { seenOn, saves } = options
  let forgetNote = () => {}
  if (!verb.unlisted) forgetList()
  const ending = await deliver(verb, values, options, () => {
    forgetNote = noteOnItsWay(seenOn)
    markSent(true, saves)
  })
  const outcome = ending.is === 'answered' ? outcomeOf(ending.answer) : ending.outcome
  if (outcome === undefined) return ending
  forgetNote()
  if (outcome === 'on') markSaved(saves)
  else markSent(false, saves)
  return ending
}

/**
 * Sends a verb and gives its reply. Never answers when something else took over: a changed token, a fall-back, a screen
 * that is being left.
 */
export const ask = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  values: GetRequestValues<V>,
  options: AskOptions<Reply<R, P>> = {},
): Promise<Reply<R, P>> => {
  const isNoted = verb.writes && !verb.evident
  const ending = await (isNoted ? deliverNoted : deliver)(verb, values, options)
  if (verb.evident && ending.is === 'unknown') noteOnItsWay()
  if (ending.is === 'answered') return ending.answer
  await ending.next()
  return untilNextScreen()
}
