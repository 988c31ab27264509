// Enters the account that the user has tapped in the list of accounts:
//
//   1. `selectAccountAndReload` stores the account, and reloads the list.
//   2. The reloaded screen calls `enterSelectedAccount`, which asks the servers whether the user may enter the account. If there is
//      no response, this begins again when the list next opens.
//   3. `Home` fetches what the account can do (`loadConfiguration.ts`), and opens the shell.
import { accountKindLabel } from '../core/account/currentAccount'
import {
  forgetSelectedAccount,
  logOutUser,
  openCurrentAccountHome,
  storeCurrentAccount,
  userOnThisPhone,
} from '../core/account/signInState'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { redirectDelayMs, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { type AccountRow, accountEnteredCode, enterAccountRequest } from '../core/wire/accounts'
import { optional, rawText, separatedFields } from '../core/wire/codec'
import { accountSummary } from '../core/wire/enteredAccount'
import { unknownUserCode } from '../core/wire/responseCodes'
import { accountRefusal, type Refusal } from './refusals'

const selectedAccount = separatedFields('<@>', {
  account: rawText,
  role: rawText,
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
export const enterSelectedAccount = async (): Promise<Refusal | undefined> => {
  if (!persistent.isAccountSelected) return undefined
  // The session store is empty if the app was closed after the selection.
  if (!session.selectedAccount) {
    logOutUser()
    return waitUntilScreenCloses()
  }
  const selected = selectedAccount.read(session.selectedAccount)
  const { account, role, link, sessionToken } = selected
  const { code } = await sendRequest(enterAccountRequest, () => ({ ...userOnThisPhone(), account, role, link }), {
    codes: [accountEnteredCode, unknownUserCode],
  })
  if (code === unknownUserCode)
    return accountRefusal(account, messageForCode(code), { heading: Lang_txt_G[txtG.error], leave: logOutUser })
  forgetSelectedAccount()
  session.sessionToken = sessionToken
  storeCurrentAccount(selected)
  return openCurrentAccountHome()
}

// Exported under the name that the platform's documentation uses.
export { enterSelectedAccount as function_Select_COPMTEGENERAL }
