// A screen is told what it is about by the one that opens it: a word for what that is, its id, and whatever else belongs
// to it.
import type { Guard } from './screen'
import { session } from './storage/stores'

export const setScreenParams = (kind: string, ...more: string[]) => {
  session.screenParams = [kind, ...more].join('<@@>')
}

/** What was handed over behind the word. */
export const readScreenParams = () => session.screenParams.split('<@@>').slice(1)

/** Which of many the screen is about. What is typed for one never shows for another. */
export let currentItemKey = ''

export const setCurrentItemKey = (value: string) => {
  currentItemKey = value.split(/<@@?>/, 2).join()
}

/** The hand-over value must be of one of these kinds; otherwise it is emptied and the person is sent away. */
export const requireScreenParams =
  (kinds: readonly string[], sendAway: () => void): Guard =>
  () => {
    if (kinds.includes(session.screenParams.split(/<@@?>/, 1)[0] ?? '')) {
      setCurrentItemKey(session.screenParams)
      return true
    }
    session.screenParams = ''
    sendAway()
    return false
  }
