// The formats in which the phone stores the current account. Every screen loads this file, so requests are declared
// elsewhere to keep it small.
import { count, list, separatedFields, text, textOrVide, yesNo, yesUnlessNo } from './codec'

/** The account's id, and the user's role in the account: "admin" or "user". Both are '' if no account is open. */
export const accountAccess = separatedFields('<_>', { account: textOrVide, role: textOrVide })

/** All fields are '' if the account has no summary. For a newly created account, only the first three are set. */
export const accountSummaryFields = { id: text, name: text, kind: text, icon: textOrVide, logo: textOrVide }
export const accountSummary = separatedFields('<_>', accountSummaryFields)

export const accountKindListCodec = list(
  '<@@>',
  separatedFields(',', { kind: text, label: text, isOffered: yesUnlessNo, class: text }),
)

/** Whether the app connects to the real-time server, and after how many seconds it asks for the next message. */
export const realTimeSettingsCodec = separatedFields('<_>', { enabled: yesNo, intervalSeconds: count })

/** The states of an account or a user. */
export const activation = { pending: '0', active: '1', closed: '2' } as const
export type Activation = (typeof activation)[keyof typeof activation]
