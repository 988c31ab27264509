// Opens the user's default account after a sign-in.
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import type { AccountRow } from '../core/wire/accounts'
import { activation } from '../core/wire/enteredAccount'
import { noInformationCode } from '../core/wire/responseCodes'
import type { SignInResponse } from './accountSignIn'
import { openCurrentAccountHome, storeCurrentAccount } from './enterAccount'
import { accountRefusal, type Refusal, signInRefusal } from './refusals'

/** Returns undefined if the list of accounts doesn't contain the default account. */
const findDefaultAccount = ({ accounts, defaultAccount }: SignInResponse) => {
  // A user's only account counts as the default account.
  if (accounts.length === 1) return accounts[0]
  // Without a default account, the last account in the list takes its place.
  if (defaultAccount.account === 'vide') return accounts.at(-1)
  // If the account is listed several times, the last row counts.
  return accounts.filter(({ account }) => account === defaultAccount.account).at(-1)
}

/** Returns the reason why the user can't open the account, or undefined if they can open it. */
const findObstacle = ({ access, state }: AccountRow) => {
  if (access !== 'ON') return Lang_txt_G[txtG.suspendedByAdministrator]
  if (state === activation.active) return undefined
  return Lang_txt_G[state === activation.closed ? txtG.accountClosed : txtG.awaitingActivation]
}

/** Returns a refusal if the user can't open the account. */
export const enterDefaultAccount = (response: SignInResponse): Refusal | undefined => {
  const { defaultAccount, accountToken, linkToken, summary } = response
  // Stored even if the user can't open the account. The app then forgets it when the message closes.
  storeCurrentAccount({ ...defaultAccount, accountToken, linkToken, summary })
  const listedAccount = findDefaultAccount(response)
  if (!listedAccount) return signInRefusal(noInformationCode)
  const obstacle = findObstacle(listedAccount)
  if (obstacle) {
    const { account, summary } = listedAccount
    return accountRefusal(account, obstacle, { heading: Lang_txt_G[txtG.pleaseWait], icon: summary?.icon })
  }
  openCurrentAccountHome()
  return undefined
}
