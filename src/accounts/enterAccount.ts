// Enters the account that the user has tapped in the list of accounts:
//
//   1. `selectAccountAndReload` stores the account, and reloads the list, because step 2 also has to work after a lost connection.
//   2. The reloaded screen calls `enterSelectedAccount`, which asks the servers whether the user may enter the account.
//   3. If they may, `Home` opens. It fetches what the account can do (`loadConfiguration.ts`), and opens the shell.
//      If they may not, the list signs the user in again, and shows what has changed. The servers don't open another account
//      by themselves, because the user had none open.
//      If there is no response, the account stays selected, so that this begins again with step 2 when the list next opens.
import { accountKindLabel } from '../core/account/currentAccount'
import {
  forgetSelectedAccount,
  openCurrentAccountHome,
  storeCurrentAccount,
  userOnThisPhone,
} from '../core/account/signInState'
import { redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { type AccountRow, accountEnteredCode, enterAccountRequest } from '../core/wire/accounts'
import { optional, rawText, separatedFields } from '../core/wire/codec'
import { accountSummary } from '../core/wire/enteredAccount'
import { unknownUserCode } from '../core/wire/responseCodes'

const selectedAccount = separatedFields('<@>', {
  account: rawText,
  role: rawText,
  /** Entering the account returns no new one, and `requireSignIn` may have cleared the one in the session. */
  sessionToken: rawText,
  accountToken: rawText,
  /** The id of the user's access to the account. */
  link: rawText,
  linkToken: rawText,
  summary: rawText,
})

/** The label of the account's kind is the last field. */
const encodeSummary = (summary: AccountRow['summary']) =>
  optional(rawText).write(summary && `${accountSummary.write(summary)}<_>${accountKindLabel(summary.kind) ?? ''}`)

export const selectAccountAndReload = ({ summary, ...account }: AccountRow): void => {
  const { sessionToken } = session
  session.selectedAccount = selectedAccount.write({ ...account, sessionToken, summary: encodeSummary(summary) })
  persistent.isAccountSelected = true
  reloadScreen(redirectDelayMs)
}

/** Only resolves if no account is selected, or if the user may not enter it. */
export const enterSelectedAccount = async (): Promise<void> => {
  // The session store is empty if the app was closed after the selection.
  if (!persistent.isAccountSelected || !session.selectedAccount) return
  const selected = selectedAccount.read(session.selectedAccount)
  const { account, role, link, sessionToken } = selected
  const { code } = await sendRequest(enterAccountRequest, () => ({ ...userOnThisPhone(), account, role, link }), {
    codes: [accountEnteredCode, unknownUserCode],
  })
  // Otherwise, the list would enter the account again the next time.
  forgetSelectedAccount()
  // The account was closed, or the user suspended, after the list had loaded.
  if (code === unknownUserCode) return
  session.sessionToken = sessionToken
  storeCurrentAccount(selected)
  return openCurrentAccountHome()
}

// Exported under the name that the platform's documentation uses.
export { enterSelectedAccount as function_Select_COPMTEGENERAL }
