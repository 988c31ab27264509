// Stores the unsaved input of all screens while the app is running.
import { currentAccountIdAndRole } from '../account/currentAccount'
import { persistent, session } from '../storage/stores'
import { textOrVide } from '../wire/codec'

/**
 * How the user has changed a field, until the change is saved. Don't rename these properties: they are stored, and a
 * browser tab that is open during an update of the app still has to read them afterwards.
 */
export interface FieldChange {
  /** What the user has typed. */
  now: string
  /** The value before the user changed it. */
  before?: string
  /** The value that was sent, until it is clear whether it was saved. */
  sent?: string
}
/** The user's changes on a screen. The keys come from `fieldKey`. */
export type FieldChanges = Readonly<Record<string, FieldChange>>

/** Whether the user's input was sent, but it's unclear whether it was saved. */
export const wasSent = ({ now: typedValue, sent: sentValue }: FieldChange): boolean => sentValue === typedValue

const readAll = (): Record<string, FieldChanges> => JSON.parse(session.unsavedInput || '{}')
const storeAll = (input: Record<string, FieldChanges>) => {
  session.unsavedInput = JSON.stringify(input)
}

/** The displayed item follows, so that the whole key is "7,12,?Gistion,5", for example. */
const keyBeforeItem = (screenAddress: string) => {
  const accountId = textOrVide.read(currentAccountIdAndRole().account)
  return `${persistent.userId},${accountId},${screenAddress},`
}

/** Returns the key for the current screen. */
export const inputKey = (displayedItemKey: string): string => {
  // Values such as `PAGE_list` name a part of the screen instead of an item.
  const isPartOfScreen = /\bPAGE_/.test(displayedItemKey)
  return keyBeforeItem(window.location.search) + (isPartOfScreen ? '' : displayedItemKey)
}

export const readInput = (key: string): FieldChanges | undefined => readAll()[key]

/** Replaces what is stored for this key, or deletes it if there are no changes. */
export const storeInput = (key: string, changes?: FieldChanges): void => {
  const { [key]: _, ...others } = readAll()
  storeAll(changes ? { ...others, [key]: changes } : others)
}

export const hasUnsavedInput = (screenAddress: string): boolean =>
  Object.keys(readAll()).some(key => key.startsWith(keyBeforeItem(screenAddress)))

/** If a user is signed in, deletes what was typed before they signed in, because somebody else may have typed it. */
export const deleteInputFromBeforeSignIn = (): void => {
  if (!persistent.userId) return
  // Each key begins with the user's id and a comma. Before the sign-in, the id is empty.
  const ownEntries = Object.entries(readAll()).filter(([key]) => !key.startsWith(','))
  storeAll(Object.fromEntries(ownEntries))
}
