// Decides what follows a sign-in. Usually, the user's default account opens.
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { persistent, session } from '../core/storage/stores'
import { type AccountRow, signInCodes } from '../core/wire/accounts'
import { accountAccess, activation } from '../core/wire/enteredAccount'
import { noInformationCode, unknownUserCode } from '../core/wire/responseCodes'
import { type AccountChoices, automaticAccount, readAccountChoices } from './accountChoices'
import { type SignInResponse, storeSignInSettings } from './accountSignIn'
import { noticeLostAccount, openCurrentAccountHome, storeCurrentAccount } from './enterAccount'
import { createAccount } from './newAccount'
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
const openDefaultAccount = (response: SignInResponse): Refusal | undefined => {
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

const refusalCodes = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]

export type SignInResult =
  | { status: 'opening' }
  | { status: 'refused'; refusal: Refusal }
  /** The user selects or creates an account. */
  | { status: 'choosing'; choices: AccountChoices }

const openingOrRefused = (refusal?: Refusal): SignInResult =>
  refusal ? { status: 'refused', refusal } : { status: 'opening' }

/** Opens the default account. Creates one for new users, unless they do this themselves. */
export const openAccountAfterSignIn = async (response: SignInResponse): Promise<SignInResult> => {
  const { code } = response
  storeSignInSettings(response)
  if (refusalCodes.includes(code)) return { status: 'refused', refusal: signInRefusal(code) }

  session.sessionToken = response.token
  if (code === signInCodes.entered) return openingOrRefused(openDefaultAccount(response))

  noticeLostAccount(response.accounts)
  if (code === signInCodes.noAccounts) {
    // The servers send "vide" as the default account.
    persistent.accountAccess = accountAccess.write(response.defaultAccount)
    const firstAccount = automaticAccount()
    if (firstAccount) return openingOrRefused(await createAccount(firstAccount))
  }
  return { status: 'choosing', choices: readAccountChoices(response) }
}
