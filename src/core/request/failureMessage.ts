// Before the values of a change are fetched, stores a message that the change has failed, and removes it afterwards. If the
// user leaves in the meantime, the next screen shows the message.
import { persistent } from '../storage/stores'
import type { ScreenName } from '../wire/screenNames'

/**
 * All messages, oldest first, beginning with what `persistent.flashMessage` contained. Only the last one is stored. If the
 * user saves A and then B, for example, before the values of A have arrived:
 *
 *   A begins            ['', 'A failed']
 *   B begins            ['', 'A failed', 'B failed']
 *   A's values arrive   ['', 'B failed']
 *   B's values arrive   ['']
 */
const messages: string[] = []

/** Returns a function that removes the message again. */
export const storeFailureMessage = (screenToCheck: ScreenName | ''): (() => void) => {
  // An earlier screen or another change may already have stored a message, which the user mustn't miss.
  if (persistent.flashMessage !== messages.at(-1)) messages.push(persistent.flashMessage)
  // `flashMessages.ts` ignores the message if it is older than a week.
  const message = `failed,${screenToCheck},${Date.now()}`
  messages.push(message)
  persistent.flashMessage = message
  return () => {
    messages.splice(messages.indexOf(message), 1)
    // If a newer message has replaced this one, keep it.
    if (persistent.flashMessage === message) persistent.flashMessage = messages.at(-1) ?? ''
  }
}
