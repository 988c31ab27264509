// The one road of a request: values are read anew at every attempt, a server is drawn, the reply is judged, and after five
// failures something else takes over.
import { Divor_CodInstallID } from '../constants'
import { forgetList } from '../lists/listCache'
import { isLeaving, openScreen, reopen, untilNextScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import type { Fields, ValuesOf } from '../wire/notation'
import type { ScreenName } from '../wire/screenNames'
import { type Reply, readReply, requestText, type Verb, writeValues } from '../wire/verb'
import { caller } from './caller'
import { Function_console } from './console'
import { type FallBack, fallBacks, installs } from './instead'
import { type Expected, type Judgement, judge, notChanged } from './judge'
import { countryServers, installServers, send } from './servers'
import { type Control, forgetSaved, markSent } from './typed'
import { noteOnItsWay } from './unanswered'

export interface AskOptions<Answer = unknown> extends Expected<Answer> {
  /** What follows the fifth failure, where the screen differs from its family. */
  fallBack?: FallBack
  /** Runs before each attempt, and before a reading one falls back; false gives the request up in silence. */
  before?: () => boolean | undefined
  /** Runs after a code that means another attempt, which waits for it. */
  between?: () => Promise<unknown>
  /** False for a reply that holds what must not be logged. */
  logged?: boolean
  /** Where the person can see what a write has left, when the screen that stands there afterwards doesn't show it. */
  seenOn?: ScreenName
  /** The fields that a write saves, when others on the screen have a save of their own. */
  saves?: Control[]
}

/**
 * They may have to be fetched first; without any, all is already as the person wants it. Told whether an attempt may have
 * been carried out before.
 */
export type Values<V extends Fields> = (again: boolean) => ValuesOf<V> | Promise<ValuesOf<V> | undefined>

const attempts = 5
/** Nobody waits longer than this for servers that say nothing, however many attempts are left. */
const longestSilence = 60_000

/** Whether it says more than which thing it means. What does no more, like a heart, shows by itself how it went. */
const tells = ({ writes, values }: Verb) => writes && Object.keys(values).join() !== 'id'

/** How a write ended, as far as its answer says so. */
const outcomeOf = ({ code, outcome = 'on' }: { code: string; outcome?: unknown }) =>
  code === notChanged ? 'off' : outcome

/** One attempt; undefined when the screen is left meanwhile. */
const attempt = async <R extends Fields, P extends Fields>(
  verb: Verb<Fields, R, P>,
  text: string,
  patience: number,
  expected: Expected<Reply<R, P>>,
): Promise<Judgement<Reply<R, P>> | undefined> => {
  const servers = verb.road.servers === 'install' ? installServers() : countryServers()
  const hadNetwork = navigator.onLine
  try {
    const reply = await send(servers, text, { keepalive: verb.writes, patience })
    if (isLeaving()) return
    return await judge(verb, reply, expected)
  } catch (reason) {
    return { is: hadNetwork ? 'lost' : 'failed', why: String(reason) }
  }
}

/**
 * Sends a verb and gives its reply. Never answers when something else took over: a changed token, a fall-back, a screen
 * that is being left.
 */
export const ask = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  values: Values<V>,
  options: AskOptions<Reply<R, P>> = {},
): Promise<Reply<R, P>> => {
  const { road, writes, once } = verb
  const { logged = true, seenOn } = options
  const never = untilNextScreen()
  const log = (text: string) => Function_console(caller.section, `${verb.name} : ${text}`)
  const usual = road.silent ? 'silence' : installs(road) ? 'general' : 'country'
  let next: FallBack | (() => void) = options.fallBack ?? usual
  let patience = longestSilence
  /** Whether an attempt may have been carried out although no answer said so, and whether only the person can find out. */
  let mayBeDone = false
  let isOpen = false
  let settle = () => {}
  if (writes && !verb.unlisted) forgetList()

  for (let tried = 0; tried < attempts && patience > 0 && !isOpen; tried++) {
    // Leaving a screen ends its requests.
    if (isLeaving() || options.before?.() === false) return never
    const fetched = values(mayBeDone)
    // Whoever leaves before the change went out has changed nothing.
    const isFirst = fetched instanceof Promise && !mayBeDone
    if (isFirst) session.news = 'failed'
    const given = await fetched
    if (isLeaving()) return never
    if (isFirst) session.news = ''
    if (!given) {
      settle()
      forgetSaved(options.saves)
      const code = Array.isArray(options.codes) ? options.codes[0] : ''
      return Object.assign(readReply(verb, [], {}), { code, outcome: 'on' })
    }

    const own = {
      token: session.LS_CompteUser_TokenData,
      language: persistent.LSL_CG_lang,
      install: Divor_CodInstallID,
    }
    const text = requestText(verb.family, verb.name, writeValues(verb, given, own))
    settle()
    // Whoever taps a heart and goes on needs no word about it.
    if (seenOn || tells(verb)) settle = noteOnItsWay(seenOn)
    if (tells(verb)) markSent(true)
    const began = Date.now()
    const judged = await attempt(verb, text, patience, options)
    if (!judged || isLeaving()) return never

    if (judged.is === 'over') {
      if (judged.settled) settle()
      await judged.next()
      return never
    }
    if (judged.is === 'answered') {
      const { answer } = judged
      log(logged ? `code ${answer.code || 'none'}` : 'answered')
      const outcome = outcomeOf(answer)
      // There is nothing left to do, because an attempt whose answer got lost has done it.
      if (mayBeDone && outcome === 'vide') Object.assign(answer, { outcome: 'on' })
      // It may be refused for the same reason.
      isOpen = mayBeDone && writes && outcome === 'off'
      if (isOpen) break
      settle()
      if (tells(verb)) outcome === 'on' ? forgetSaved(options.saves) : markSent(false)
      return answer
    }
    log(`${judged.why} (${tried})`)
    if (judged.is === 'lost') {
      mayBeDone = true
      isOpen = once
      patience -= Date.now() - began
    }
    next = options.fallBack ?? judged.fallBack ?? usual
    if (judged.code && !isOpen) await options.between?.()
  }
  settle()
  if (writes && mayBeDone) noteOnItsWay(seenOn)
  else if (tells(verb)) markSent(false)
  if (isOpen) {
    if (seenOn) openScreen(seenOn, { in: caller.mode === 'y' ? 'content' : 'here' })
    else reopen()
    return never
  }
  if (!writes && options.before?.() === false) return never
  if (writes && !mayBeDone && next !== 'silence') session.news = 'failed'
  if (typeof next === 'function') next()
  else fallBacks[next]()
  return never
}
