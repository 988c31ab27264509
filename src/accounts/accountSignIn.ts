// Signs the user in, and usually opens their default account. Otherwise, users select or create an account.
import { isGuest } from '../core/account/currentAccount'
import { openAccount, userOnThisPhone } from '../core/account/signInState'
import { isWebAddress } from '../core/formats/isWebAddress'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { signInCodes, signInRequest } from '../core/wire/accounts'
import { noInformationCode, unknownUserCode } from '../core/wire/responseCodes'
import type { ResponseOf } from '../core/wire/verb'
import { automaticAccount, canCreateWithForm, createAndOpenAccount, maxOwnAccounts } from './newAccount'
import { findObstacle, refuseAccount, refuseSignIn } from './refusals'

type SignInResponse = ResponseOf<typeof signInRequest>

const refusalCodes = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]

/** Only resolves if users have to select or create an account themselves. */
export const signInAndOpenAccount = async (): Promise<AccountChoices> => {
  const response = await sendRequest(
    signInRequest,
    () => ({ ...userOnThisPhone(), hasLeftAccount: persistent.hasLeftAccount, guestMode: persistent.guestMode }),
    { codes: [...Object.values(signInCodes), unknownUserCode] },
  )
  const { code } = response
  storeSignInSettings(response)
  if (refusalCodes.includes(code)) return refuseSignIn(code)
  session.sessionToken = response.token
  if (code === signInCodes.entered) return openDefaultAccount(response)
  const firstAccount = code === signInCodes.noAccounts && automaticAccount()
  return firstAccount ? createAndOpenAccount(firstAccount) : readAccountChoices(response)
}

const storeSignInSettings = ({ configuration, city, upload, canHaveStaff, needsPosition }: SignInResponse) => {
  // This sign-in has told the servers if the user had left their account. The next one may open it again.
  persistent.hasLeftAccount = false
  Object.assign(persistent, configuration)
  if (city) {
    persistent.city = city.key
    persistent.cityName = city.label
  }
  persistent.uploadServer = isWebAddress(upload.address) ? upload.address : ''
  persistent.canHaveStaff = canHaveStaff
  session.needsPosition = needsPosition
}

const openDefaultAccount = ({ accounts, defaultAccount, accountToken, linkToken, summary }: SignInResponse) => {
  const listed = accounts.find(({ account }) => account === defaultAccount.account) ?? accounts.at(-1)
  if (!listed) return refuseSignIn(noInformationCode)
  const obstacle = findObstacle(listed)
  if (obstacle) return refuseAccount({ account: listed.account, icon: listed.icon, reason: obstacle.text() })
  return openAccount({ ...defaultAccount, accountToken, linkToken, summary })
}

export type AccountChoices = ReturnType<typeof readAccountChoices>

const readAccountChoices = ({ code, accounts, canHaveStaff }: SignInResponse) => {
  const ownsMaximum = accounts.filter(({ role }) => role === 'admin').length >= maxOwnAccounts()
  const canCreate = !ownsMaximum && canCreateWithForm()
  return {
    accounts,
    // The servers want a new sign-in before the user opens one of these accounts.
    mustSignInAgain: code === signInCodes.accountChanged,
    canCreate,
    canJoinAsStaff: (canCreate || ownsMaximum) && canHaveStaff && !isGuest(),
    canEnterPatientCode: canCreate && code === signInCodes.noAccounts,
    /** The user has fewer accounts than they may own, but the servers offer no kind of account. */
    lacksKinds: !canCreate && !ownsMaximum,
  }
}

// Exported under the name that the platform's documentation uses.
export { signInAndOpenAccount as function_AutoLoding }
