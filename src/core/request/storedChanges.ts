// Stores changes that may or may not have been saved, because there was no clear response. `unconfirmedChanges.ts` says
// which screens show a notice about them.
import { persistent } from '../storage/stores'
import { currentUserAndAccount } from '../storage/userStorage'
import { type Codec, list, rawText, separatedFields, yesNo } from '../wire/codec'
import { toScreenName } from '../wire/knownScreens'
import type { ScreenName } from '../wire/screenNames'
import { millisecondsSince } from './millisecondsSince'

export interface UnconfirmedChange {
  /** The user who sent the change, and their account. Nobody else sees the notice. */
  sender: string
  /** The screen where the user can check whether the change was saved. Without it, the notice appears only once. */
  screenToCheck?: ScreenName
  /** In milliseconds. This time also identifies the change. */
  sentAt: string
  /** Whether a screen has already shown the notice. */
  wasShown: boolean
}

const optionalScreenName: Codec<ScreenName | undefined> = { read: toScreenName, write: name => name ?? '' }

const changesCodec = list(
  '\n',
  separatedFields('<@>', { sender: rawText, screenToCheck: optionalScreenName, sentAt: rawText, wasShown: yesNo }),
)

/** A message about an older change would only confuse the user. */
export const isLessThanWeekOld = (time: string): boolean => millisecondsSince(Number(time)) < 7 * 24 * 3600_000

/** Returns the stored changes of the last week. They aren't cached, because several open screens can change them. */
export const readUnconfirmedChanges = (): UnconfirmedChange[] =>
  changesCodec.read(persistent.unconfirmedChanges).filter(({ sentAt }) => isLessThanWeekOld(sentAt))

const storeChanges = (changes: UnconfirmedChange[]) => {
  persistent.unconfirmedChanges = changesCodec.write(changes)
}

const isOwn = ({ sender }: UnconfirmedChange) => sender === currentUserAndAccount()

export const readOwnChanges = (): UnconfirmedChange[] => readUnconfirmedChanges().filter(isOwn)

/** Replaces each of the current user's changes with the result of `update`. Removes it if the result is undefined. */
export const updateOwnChanges = (update: (change: UnconfirmedChange) => UnconfirmedChange | undefined): void =>
  storeChanges(
    readUnconfirmedChanges()
      .map(change => (isOwn(change) ? update(change) : change))
      .filter(change => change !== undefined),
  )

/** The next screen tells the user about this change, unless `removeUnconfirmedChange` is called before. */
export const recordUnconfirmedChange = (screenToCheck?: ScreenName): UnconfirmedChange => {
  const change = { sender: currentUserAndAccount(), screenToCheck, sentAt: `${Date.now()}`, wasShown: false }
  storeChanges([...readUnconfirmedChanges(), change])
  return change
}

/** Called when it is clear whether the change was saved. */
export const removeUnconfirmedChange = ({ sentAt }: UnconfirmedChange): void =>
  storeChanges(readUnconfirmedChanges().filter(change => change.sentAt !== sentAt))
