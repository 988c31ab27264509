// What happens when the user taps one of their accounts: the app stores which one, reloads the screen, and opens the account
// there. The sign-in and new accounts share the last two steps.
import { accountKindLabel } from '../core/account/currentAccount'
import { logSection, writeLog } from '../core/console'
import { deviceField, deviceInfo } from '../core/device/info'
import { openScreen, pressEffectMs, redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { discardUnsavedInput } from '../core/request/unsavedInput'
import { clearPreviousAccountData } from '../core/storage/resets'
import { persistent, session } from '../core/storage/stores'
import { type AccountRow, accountEnteredCode, enterAccountRequest } from '../core/wire/accounts'
import { rawText, separatedFields } from '../core/wire/codec'
import { accountAccess, accountSummary } from '../core/wire/enteredAccount'
import { unknownUserCode } from '../core/wire/responseCodes'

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

/** The reloaded screen opens the stored account. If the connection is lost, it therefore tries again when it next opens. */
export const storeSelectedAccountAndReload = ({ summary, ...account }: AccountRow): void => {
  writeLog(logSection.signIn, `Account : ${account.account}`)
  const { sessionToken } = session
  const selectedAccount = selectedAccountCodec.write({ ...account, sessionToken, summary: encodeSummary(summary) })
  setTimeout(() => {
    session.chosenAccount = selectedAccount
    persistent.isEnteringAccount = 'ON'
    reloadScreen(redirectDelayMs)
  }, pressEffectMs)
}

/** Identifies the user in requests that are sent before an account is open. */
export const userOnThisPhone = () => ({
  device: deviceInfo(deviceField.id),
  user: persistent.userId,
  language: persistent.language,
})

/** Called when the screen has reloaded. Returns whether an account is opening. */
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
  // The servers also return this code if the account was closed, or the user suspended, after the list had loaded.
  if (code === unknownUserCode) {
    persistent.flashMessage = 'notDone'
    return false
  }
  session.sessionToken = sessionToken
  storeCurrentAccount(selectedAccount)
  openCurrentAccountHome()
  return true
}

interface AccountToStore {
  account: string
  role: string
  accountToken: string
  linkToken: string
  /** The encoded summary of the account, or "vide" if there is none. */
  summary: string
}

export const storeCurrentAccount = (account: AccountToStore): void => {
  persistent.accountAccess = accountAccess.write(account)
  persistent.accountChangeToken = account.accountToken
  persistent.linkChangeToken = account.linkToken
  persistent.accountSummary = account.summary
  // Stored separately, because the user can replace them. "vide" stands for a missing picture.
  const { icon, logo } = accountSummary.read(account.summary)
  persistent.accountIcon = icon || 'vide'
  persistent.accountLogo = logo || 'vide'
}

export const openCurrentAccountHome = (): void => {
  // True if the phone still had data of another account or user, which is now deleted.
  const hasSwitchedAccount = clearPreviousAccountData()
  // `Home` has to load the settings of the account before the shell opens.
  persistent.startScreen = 'Home'
  persistent.shellScreen = ''
  // Otherwise, the form for a new account would open again.
  discardUnsavedInput()
  // The user has just opened the account again, so only tell them whether a change has failed, not that the account changed.
  if (!hasSwitchedAccount) persistent.flashMessage = persistent.flashMessage.replace(/(,,,)?account$/, '')
  openScreen('Home', { delayMs: 500 })
}

// Exported under the names that the platform's documentation uses.
export {
  enterSelectedAccount as function_Select_COPMTEGENERAL,
  storeSelectedAccountAndReload as function_Login_CompteGeneral,
}
