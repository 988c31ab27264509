// The account that a person enters: what the phone keeps of it, and how it looks.
import { html, nothing } from 'lit-html'
import './generalAccounts.css'
import { accountPicture } from '../core/account'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, waitForNextScreen } from '../core/navigation'
import { discardInput } from '../core/request/unsavedInput'
import { enterAccount } from '../core/storage/resets'
import { persistent } from '../core/storage/stores'
import { accountAccess, accountSummary } from '../core/wire/enteredAccount'

interface Entered {
  account: string
  role: string
  accountToken: string
  linkToken: string
  /** As it travels, or "vide". */
  summary: string
}

export const keepAccount = ({ account, role, accountToken, linkToken, summary }: Entered) => {
  persistent.accountAccess = accountAccess.write({ account, role })
  persistent.accountChangeToken = accountToken
  persistent.linkChangeToken = linkToken
  persistent.accountSummary = summary
  const { icon, logo } = accountSummary.read(summary)
  persistent.accountIcon = icon || 'vide'
  persistent.accountLogo = logo || 'vide'
}

export const enterAndOpenHome = () => {
  const isOther = enterAccount()
  persistent.startScreen = 'Home'
  // A shell that is on record belongs to the account before.
  persistent.shellScreen = ''
  // An account that was asked for may have been opened although no answer told so.
  discardInput()
  // One that opens again needs no word.
  if (!isOther && persistent.flashMessage === 'account') persistent.flashMessage = ''
  openScreen('Home', { after: 500 })
  return waitForNextScreen()
}

/** Why an account can't be entered. */
export const accountNotice = (account: string, text: string, { lead = '', icon = '' } = {}) => html`
  <section id="Page_COPMTEGENERAL_MSG" class="account_message" role="alert">
    <img class="avatar" src=${accountPicture(icon)} alt="">
    <small>${Lang_txt_G[txtG.identificationCode]}</small>
    <strong>${account}</strong>
    ${lead ? html`<p>${lead}</p>` : nothing}
    <p class="account_state">${text}</p>
  </section>`
