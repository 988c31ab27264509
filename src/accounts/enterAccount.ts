// Opens an account, or shows why the user can't open it.
import { html, nothing, type TemplateResult } from 'lit-html'
import './generalAccounts.css'
import { accountPictureUrl, isGuest } from '../core/account'
import { restartInstallation } from '../core/installTimeout'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { leaveAccount } from '../core/request/logouts'
import { discardUnsavedInput } from '../core/request/unsavedInput'
import { clearPreviousAccountData } from '../core/storage/resets'
import { persistent } from '../core/storage/stores'
import { accountAccess, accountSummary } from '../core/wire/enteredAccount'

interface AccountToEnter {
  account: string
  role: string
  accountToken: string
  linkToken: string
  /** The encoded summary of the account, or "vide" if there is none. */
  summary: string
}

export const storeCurrentAccount = (account: AccountToEnter): void => {
  persistent.accountAccess = accountAccess.write(account)
  persistent.accountChangeToken = account.accountToken
  persistent.linkChangeToken = account.linkToken
  persistent.accountSummary = account.summary
  // Stored separately, because the user can replace them. "vide" stands for a missing picture.
  const { icon, logo } = accountSummary.read(account.summary)
  persistent.accountIcon = icon || 'vide'
  persistent.accountLogo = logo || 'vide'
}

export const openCurrentAccountHome = (): Promise<never> => {
  // True if the phone still had data of another account or user, which is now deleted.
  const hasSwitchedAccount = clearPreviousAccountData()
  // `Home` has to load the settings of the account before the shell opens.
  persistent.startScreen = 'Home'
  persistent.shellScreen = ''
  // Otherwise, the form for a new account would open again.
  discardUnsavedInput()
  // The user has just opened the account again, so don't tell them that it has changed.
  if (!hasSwitchedAccount && persistent.flashMessage === 'account') persistent.flashMessage = ''
  openScreen('Home', { delayMs: 500 })
  return waitUntilScreenCloses()
}

/** How long users can read why they can't sign in or open an account. */
const readingTimeMs = 7000

/** Guests return to the first-run setup, because the app would only repeat their sign-in. */
export const leaveAfterReading = (leave: () => void) =>
  setTimeout(isGuest() ? restartInstallation : leave, readingTimeMs)

/** Returns a message that says why the user can't open the account. The list of accounts then opens again. */
export const refuseAccount = (
  accountId: string,
  reason: string,
  { heading = '', icon = '' }: { heading?: string; icon?: string } = {},
): TemplateResult => {
  leaveAfterReading(leaveAccount)
  return html`
  <section id="Page_COPMTEGENERAL_MSG" class="account_message" role="alert">
    <img class="avatar" src=${accountPictureUrl(icon)} alt="">
    <small>${Lang_txt_G[txtG.identificationCode]}</small>
    <strong>${accountId}</strong>
    ${heading ? html`<p>${heading}</p>` : nothing}
    <p class="account_state">${reason}</p>
  </section>`
}
