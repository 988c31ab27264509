// The formats in which the phone stores the current account. This file declares no verbs, because every screen loads
// it.
import { list, separatedTexts } from './codec'

/** The account's id, and the user's role in it: "admin" or "user". Both are "vide" if the user is in no account. */
export const accountAccess = separatedTexts('<_>', 'account', 'role')

/** What the app shows of an account. If the user has just created the account, only the first three fields are set. */
export const accountSummary = separatedTexts('<_>', 'id', 'name', 'kind', 'icon', 'logo')

/** The kinds of accounts with their labels. `shown` is "n" if users can't create accounts of this kind. */
export const accountKindListCodec = list('<@@>', separatedTexts(',', 'kind', 'label', 'shown', 'class'))

/** The state of an account or a user: the values of `ActiveCompte`. */
export const activation = { pending: '0', active: '1', closed: '2' } as const
