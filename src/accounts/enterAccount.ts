// Stores an account and opens its home screen, or shows a message if the user can't open the account.
import { html, nothing, type TemplateResult } from 'lit-html'
import './generalAccounts.css'
import { accountPictureUrl } from '../core/account'
import type { FlashMessageKey } from '../core/flashMessages'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { discardUnsavedInput } from '../core/request/unsavedInput'
import { clearPreviousAccountData } from '../core/storage/resets'
import { persistent } from '../core/storage/stores'
import { accountAccess, accountSummary as accountSummaryCodec } from '../core/wire/enteredAccount'

interface AccountToEnter {
  account: string
  role: string
  /** The servers replace this token when the account changes. */
  accountToken: string
  /** The servers replace this token when the user's access to the account changes. */
  linkToken: string
  /** The encoded summary of the account, or "vide" if there is none. */
  summary: string
}

/** Stores the tokens that later show whether the account, or the user's access to it, has changed. */
const storeChangeTokens = ({ accountToken, linkToken }: AccountToEnter) => {
  persistent.accountChangeToken = accountToken
  persistent.linkChangeToken = linkToken
}

/** Stores the account's icon and logo separately, because the user can replace them. "vide" stands for a missing picture. */
const storePictures = (summary: string) => {
  const { icon, logo } = accountSummaryCodec.read(summary)
  persistent.accountIcon = icon || 'vide'
  persistent.accountLogo = logo || 'vide'
}

/** Stores the account that the user is about to open. */
export const storeCurrentAccount = (account: AccountToEnter): void => {
  persistent.accountAccess = accountAccess.write(account)
  storeChangeTokens(account)
  persistent.accountSummary = account.summary
  storePictures(account.summary)
}

/** The key of the message that the account has changed, or that the user can no longer open it. */
const accountChangedMessage: FlashMessageKey = 'account'

/** Deletes the message that the account has changed, because the user has just opened the account again. */
const deleteAccountChangedMessage = () => {
  if (persistent.flashMessage === accountChangedMessage) persistent.flashMessage = ''
}

/** Makes the app start with `Home`, which has to load the settings of the account before the shell opens. */
const storeHomeAsStartScreen = () => {
  persistent.startScreen = 'Home'
  persistent.shellScreen = ''
}

/** Opens the home screen of the stored account. */
export const openCurrentAccountHome = (): void => {
  // True if the phone still had data of another account or user, which is now deleted.
  const hasSwitchedAccount = clearPreviousAccountData()
  storeHomeAsStartScreen()
  // Otherwise, the form for a new account would open again.
  discardUnsavedInput()
  if (!hasSwitchedAccount) deleteAccountChangedMessage()
  openScreen('Home', { delayMs: 500 })
}

/** How long a message is shown before the user leaves an account or is logged out. */
export const readingTimeMs = 7000

interface CannotEnterAccountOptions {
  /** A line above the text. */
  heading?: string
  icon?: string
}

/** Returns a message that says why the user can't open the account. */
export const cannotEnterAccountMessage = (
  accountId: string,
  text: string,
  { heading = '', icon = '' }: CannotEnterAccountOptions = {},
): TemplateResult => html`
  <section id="Page_COPMTEGENERAL_MSG" class="account_message" role="alert">
    <img class="avatar" src=${accountPictureUrl(icon)} alt="">
    <small>${Lang_txt_G[txtG.identificationCode]}</small>
    <strong>${accountId}</strong>
    ${heading ? html`<p>${heading}</p>` : nothing}
    <p class="account_state">${text}</p>
  </section>`
