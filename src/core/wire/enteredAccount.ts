// What the phone keeps of the account that somebody works in. Every screen reads it, so no verb stands here.
import { list, record } from './codec'

/** An account, and what the person is in it: "admin" or "user". Both are "vide" when there is none. */
export const accountAccess = record('<_>', 'account', 'role')

/** The summary of a general account; a creation stores only the first three fields. */
export const accountSummary = record('<_>', 'id', 'name', 'kind', 'icon', 'logo')

/** The kinds of accounts that there are, and what they are called. "n" hides one from those who open an account. */
export const accountKindListCodec = list('<@@>', record(',', 'kind', 'label', 'shown', 'class'))

/** Whether an account, or a user, can be used. These are the values of `ActiveCompte`. */
export const activation = { pending: '0', active: '1', closed: '2' } as const
