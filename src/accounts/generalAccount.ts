// Entering an account: what the phone stores, and the message for an account that the user can't enter.
import { html, nothing } from 'lit-html'
import './generalAccounts.css'
import { accountPicture } from '../core/account'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, waitForNextScreen } from '../core/navigation'
import { discardInput } from '../core/request/unsavedInput'
import { prepareStorageForAccount } from '../core/storage/resets'
import { persistent } from '../core/storage/stores'
import { accountAccess, accountSummary } from '../core/wire/enteredAccount'

interface EnteredAccount {
  account: string
  role: string
  accountToken: string
  linkToken: string
  /** The encoded summary, or "vide". */
  summary: string
}

export const storeAccount = ({ account, role, accountToken, linkToken, summary }: EnteredAccount) => {
  persistent.accountAccess = accountAccess.write({ account, role })
  persistent.accountChangeToken = accountToken
  persistent.linkChangeToken = linkToken
  persistent.accountSummary = summary
  const { icon, logo } = accountSummary.read(summary)
  persistent.accountIcon = icon || 'vide'
  persistent.accountLogo = logo || 'vide'
}

/** Opens the home screen of the account that `storeAccount` has stored. */
export const enterAndOpenHome = () => {
  const hasSwitchedAccount = prepareStorageForAccount()
  persistent.startScreen = 'Home'
  // The stored shell belongs to the previous account.
  persistent.shellScreen = ''
  // The form for a new account isn't needed any more: the account may exist, although the response was lost.
  discardInput()
  // Don't say that the user was led out of the account if the same account opens again.
  if (!hasSwitchedAccount && persistent.flashMessage === 'account') persistent.flashMessage = ''
  openScreen('Home', { delayMs: 500 })
  return waitForNextScreen()
}

interface AccountNotice {
  /** A line above the text. */
  heading?: string
  icon?: string
}

/** Tells the user why they can't enter an account. */
export const accountNotice = (accountId: string, text: string, { heading = '', icon = '' }: AccountNotice = {}) => html`
  <section id="Page_COPMTEGENERAL_MSG" class="account_message" role="alert">
    <img class="avatar" src=${accountPicture(icon)} alt="">
    <small>${Lang_txt_G[txtG.identificationCode]}</small>
    <strong>${accountId}</strong>
    ${heading ? html`<p>${heading}</p>` : nothing}
    <p class="account_state">${text}</p>
  </section>`
