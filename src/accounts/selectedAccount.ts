// Opens the account that the user has selected in the list. The account is stored first, and the reloaded screen opens it. If
// the connection is lost, the screen therefore tries again when it next opens.
import { accountKindLabel } from '../core/account/currentAccount'
import { logSection, writeLog } from '../core/console'
import { pressEffectMs, redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { type AccountRow, accountEnteredCode, enterAccountRequest } from '../core/wire/accounts'
import { rawText, separatedFields } from '../core/wire/codec'
import { accountSummary } from '../core/wire/enteredAccount'
import { unknownUserCode } from '../core/wire/responseCodes'
import { userOnThisPhone } from './accountSignIn'
import { openCurrentAccountHome, storeCurrentAccount } from './enterAccount'

const selectedAccountCodec = separatedFields('<@>', {
  account: rawText,
  role: rawText,
  /** From the sign-in that returned the list. Opening the account returns no new one. */
  sessionToken: rawText,
  /** The servers replace it when the account changes. */
  accountToken: rawText,
  /** The id of the user's access to the account. */
  link: rawText,
  /** The servers replace it when this access changes. */
  linkToken: rawText,
  summary: rawText,
})

/** Returns "vide" if there is no summary. Otherwise, the label of the account's kind is its last field. */
const encodeSummary = (summary: AccountRow['summary']) =>
  summary ? `${accountSummary.write(summary)}<_>${accountKindLabel(summary.kind) ?? ''}` : 'vide'

export const reloadToEnterAccount = ({ summary, ...account }: AccountRow): void => {
  writeLog(logSection.signIn, `Account : ${account.account}`)
  const { sessionToken } = session
  const selectedAccount = selectedAccountCodec.write({ ...account, sessionToken, summary: encodeSummary(summary) })
  setTimeout(() => {
    session.chosenAccount = selectedAccount
    persistent.isEnteringAccount = 'ON'
    reloadScreen(redirectDelayMs)
  }, pressEffectMs)
}

/** Returns whether an account is opening. */
export const enterSelectedAccount = async (): Promise<boolean> => {
  // The session store is empty if the app was closed after the selection.
  const isAccountSelected = persistent.isEnteringAccount === 'ON' && session.chosenAccount !== ''
  if (!isAccountSelected) return false
  const { sessionToken, ...selectedAccount } = selectedAccountCodec.read(session.chosenAccount)
  const { account, role, link } = selectedAccount
  const { code } = await sendRequest(enterAccountRequest, () => ({ ...userOnThisPhone(), account, role, link }), {
    codes: [accountEnteredCode, unknownUserCode],
  })
  // Otherwise, this screen would open the account again the next time.
  persistent.isEnteringAccount = 'OFF'
  if (code === unknownUserCode) {
    // The servers also return this code if the account was closed after the user had loaded the list.
    persistent.flashMessage = 'notDone'
    return false
  }
  session.sessionToken = sessionToken
  storeCurrentAccount(selectedAccount)
  openCurrentAccountHome()
  return true
}

// Exported under the names that the platform's documentation uses.
export { enterSelectedAccount as function_Select_COPMTEGENERAL, reloadToEnterAccount as function_Login_CompteGeneral }
