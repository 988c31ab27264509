// Signs the user in, and usually opens their default account. Otherwise, users select or create an account.
import { isGuest } from '../core/account/currentAccount'
import { openCurrentAccountHome, storeCurrentAccount, userOnThisPhone } from '../core/account/signInState'
import { isWebAddress } from '../core/formats/isWebAddress'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { type AccountRow, configurationParts, signInCodes, signInRequest } from '../core/wire/accounts'
import { accountAccess, activation } from '../core/wire/enteredAccount'
import { noInformationCode, unknownUserCode } from '../core/wire/responseCodes'
import type { ResponseOf } from '../core/wire/verb'
import { automaticAccount, canCreateWithForm, createAndOpenAccount, maxOwnAccounts } from './newAccount'
import { accountRefusal, type Refusal, signInRefusal } from './refusals'

type SignInResponse = ResponseOf<typeof signInRequest>

const refusalCodes = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]

/** Opens the default account, or creates one for new users, unless they do this themselves. Only resolves if none opens. */
export const signInAndOpenAccount = async (): Promise<Refusal | AccountChoices> => {
  const { hasLeftAccount, guestMode } = persistent
  const response = await sendRequest(signInRequest, () => ({ ...userOnThisPhone(), hasLeftAccount, guestMode }), {
    codes: [...Object.values(signInCodes), unknownUserCode],
  })
  const { code } = response
  storeSignInSettings(response)
  if (refusalCodes.includes(code)) return signInRefusal(code)

  session.sessionToken = response.token
  if (code === signInCodes.entered) return openDefaultAccount(response)

  if (code === signInCodes.noAccounts) {
    // The servers send "vide" as the default account.
    persistent.accountAccess = accountAccess.write(response.defaultAccount)
    const firstAccount = automaticAccount()
    if (firstAccount) return createAndOpenAccount(firstAccount)
  }
  return readAccountChoices(response)
}

// ---- The steps, in their order ----

const storeSignInSettings = (response: SignInResponse) => {
  // This sign-in has told the servers if the user had left their account. The next one may open it again.
  persistent.hasLeftAccount = false
  const { configuration, city, upload } = response
  for (const part of configurationParts) persistent[part] = configuration?.[part] ?? ''
  if (configuration && city) {
    persistent.city = city.key
    persistent.cityName = city.label
  }
  persistent.uploadServer = isWebAddress(upload.address) ? upload.address : ''
  persistent.canHaveStaff = response.canHaveStaff
  if (response.needsPosition) {
    session.needsPosition = true
    session.sentPosition = ''
  }
}

/** Returns undefined if the list of accounts doesn't contain the default account. */
const findDefaultAccount = ({ accounts, defaultAccount }: SignInResponse) => {
  // A user's only account counts as the default account.
  if (accounts.length === 1) return accounts[0]
  // Without a default account, the last account in the list takes its place.
  if (!defaultAccount.account) return accounts.at(-1)
  // If the account is listed several times, the last row counts.
  return accounts.filter(({ account }) => account === defaultAccount.account).at(-1)
}

/**
 * Returns why the default account doesn't open, or undefined if it opens. This is stricter than the list of accounts, where
 * administrators can't be suspended, and accounts in an unknown state can be selected.
 */
const reasonAgainstOpening = ({ hasAccess, state }: AccountRow) => {
  if (!hasAccess) return Lang_txt_G[txtG.suspendedByAdministrator]
  if (state === activation.active) return undefined
  return Lang_txt_G[state === activation.closed ? txtG.accountClosed : txtG.awaitingActivation]
}

const openDefaultAccount = (response: SignInResponse): Refusal | Promise<never> => {
  const { defaultAccount, accountToken, linkToken, summary } = response
  // Stored even if the user can't open the account. The app then forgets it when the message closes.
  storeCurrentAccount({ ...defaultAccount, accountToken, linkToken, summary })
  const listedAccount = findDefaultAccount(response)
  if (!listedAccount) return signInRefusal(noInformationCode)
  const reason = reasonAgainstOpening(listedAccount)
  if (reason) {
    const { account, summary } = listedAccount
    return accountRefusal(account, reason, { heading: Lang_txt_G[txtG.pleaseWait], icon: summary?.icon })
  }
  return openCurrentAccountHome()
}

/** The user selects or creates an account. */
export type AccountChoices = ReturnType<typeof readAccountChoices>

const readAccountChoices = (response: SignInResponse) => {
  const isNewUser = response.code === signInCodes.noAccounts
  const accounts = isNewUser ? [] : response.accounts
  const ownsMaximum = accounts.filter(({ role }) => role === 'admin').length >= maxOwnAccounts()
  const canCreate = !ownsMaximum && canCreateWithForm()
  return {
    accounts,
    // The servers want a new sign-in before the user opens one of these accounts.
    mustSignInAgain: response.code === signInCodes.accountChanged,
    canCreate,
    canJoinAsStaff: (canCreate || ownsMaximum) && response.canHaveStaff && !isGuest(),
    canEnterPatientCode: canCreate && isNewUser,
    /** The user has fewer accounts than they may own, but the servers offer no kind of account. */
    lacksKinds: !canCreate && !ownsMaximum,
  }
}

// Exported under the name that the platform's documentation uses.
export { signInAndOpenAccount as function_AutoLoding }
