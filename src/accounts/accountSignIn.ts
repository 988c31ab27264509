// Signs the user in to their default account.
import { html, nothing } from 'lit-html'
import { deviceField, deviceInfo } from '../core/device/info'
import { isWebAddress } from '../core/formats/isWebAddress'
import { Lang_txt_G, localized } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { logOutUser } from '../core/request/logouts'
import type { RequestOptions } from '../core/request/requestOptions'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { notice } from '../core/ui'
import { type AccountRow, signInCodes, signInRequest } from '../core/wire/accounts'
import { accountAccess, activation } from '../core/wire/enteredAccount'
import { noInformationCode, unknownUserCode } from '../core/wire/responseCodes'
import type { ResponseOf } from '../core/wire/verb'
import { leaveAfterReading, openCurrentAccountHome, refuseAccount, storeCurrentAccount } from './enterAccount'

export type SignInResponse = ResponseOf<typeof signInRequest>

/** Identifies the user in requests that are sent before an account is open. */
export const userOnThisPhone = () => ({
  device: deviceInfo(deviceField.id),
  user: persistent.userId,
  language: persistent.language,
})

export const requestSignIn = (options: Pick<RequestOptions, 'fallback' | 'isStillWanted' | 'showBusy'>) =>
  sendRequest(
    signInRequest,
    () => ({
      ...userOnThisPhone(),
      loggedOut: persistent.hasLeftAccount || 'OFF',
      guestMode: persistent.guestMode,
    }),
    { codes: [...Object.values(signInCodes), unknownUserCode], ...options },
  )

const storeSettings = (response: SignInResponse) => {
  const { configuration: settings, city, upload } = response
  persistent.accountFormConfig = settings?.accountFormConfig || 'vide'
  persistent.realTimeSettings = settings?.realTimeSettings || 'vide'
  persistent.menuSwitches = settings?.menuSwitches || 'vide'
  persistent.accountKinds = settings?.accountKinds || 'vide'
  persistent.accountClasses = settings?.accountClasses || 'vide'
  persistent.newAccountConfig = settings?.newAccountConfig || 'vide'
  if (settings && city) {
    persistent.city = city.key
    persistent.cityName = city.label
  }
  persistent.uploadServer = isWebAddress(upload.address) ? upload.address : ''
  persistent.canHaveStaff = response.canHaveStaff
  if (response.position === '1') {
    session.needsPosition = 'y'
    session.sentPosition = ''
  }
}

/** Shown if the user has to enter their PIN on this phone again, for example because they have changed it on another phone. */
const signInAgain = {
  fr: 'Reconnectez-vous avec votre code PIN.',
  ar: 'سجّل الدخول من جديد برمز PIN الخاص بك.',
  en: 'Sign in again with your PIN.',
}

const refuseSignIn = (code: string) => {
  leaveAfterReading(logOutUser)
  const mustSignInAgain = code === signInCodes.unknownDevice
  const text = [messageForCode(code), mustSignInAgain ? html`<br>${localized(signInAgain)}` : nothing]
  const title = `${Lang_txt_G[txtG.errorNumber]} : ${code}`
  return html`<div id="Page_MSG">${notice(text, 'red', { title, id: 'txt_msg' })}</div>`
}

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

const enterDefaultAccount = (response: SignInResponse) => {
  const { defaultAccount, accountToken, linkToken, summary } = response
  // Stored even if the user can't open the account. The app then forgets it when the message closes.
  storeCurrentAccount({ ...defaultAccount, accountToken, linkToken, summary })
  const listedAccount = findDefaultAccount(response)
  if (!listedAccount) return refuseSignIn(noInformationCode)
  const obstacle = findObstacle(listedAccount)
  if (obstacle) {
    const { account, summary } = listedAccount
    return refuseAccount(account, obstacle, { heading: Lang_txt_G[txtG.pleaseWait], icon: summary?.icon })
  }
  return openCurrentAccountHome()
}

/** Whether the user has lost access to the account that was open on this phone. */
const hasLostOpenAccount = ({ accounts }: SignInResponse) => {
  const { accountSummary, dataOwner, userId } = persistent
  // The summary of the open account is stored until the user leaves the account.
  const wasAccountOpen = accountSummary !== ''
  // `dataOwner` is a string such as "7 4<_>admin": the last user's id, the account's id and the user's role.
  const isSameUser = dataOwner.startsWith(`${userId} `)
  const isStillListed = accounts.some(({ account }) => dataOwner.startsWith(`${userId} ${account}<_>`))
  return wasAccountOpen && isSameUser && !isStillListed
}

const refusalCodes = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]

/**
 * Opens the default account, and then never resolves. Returns a message if the user can't sign in or open this account, or
 * undefined if they have to select or create an account.
 */
export const processSignIn = async (response: SignInResponse) => {
  const { code } = response
  // This sign-in has told the servers if the user had left their account. The next one may open it again.
  persistent.hasLeftAccount = 'OFF'
  storeSettings(response)
  if (refusalCodes.includes(code)) return refuseSignIn(code)

  session.sessionToken = response.token
  if (code === signInCodes.entered) return enterDefaultAccount(response)
  if (hasLostOpenAccount(response)) {
    // Without its summary, the account no longer counts as open, so the message about the lost access is only stored once.
    persistent.accountSummary = ''
    persistent.flashMessage ||= 'link'
  }
  // For users without accounts, the servers send "vide" as the default account.
  if (code === signInCodes.noAccounts) persistent.accountAccess = accountAccess.write(response.defaultAccount)
  return undefined
}
