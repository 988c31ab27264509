// The messages that say why the user can't sign in or open an account.
import { html, nothing, type TemplateResult } from 'lit-html'
import './deviceUsers.css'
import './generalAccounts.css'
import { accountPictureUrl, isGuest } from '../core/account/currentAccount'
import { leaveAccount, logOutUser } from '../core/account/signInState'
import { restartInstallation } from '../core/installSteps'
import { Lang_txt_G, localized } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { notice } from '../core/ui'
import { signInCodes } from '../core/wire/accounts'

export interface Refusal {
  status: 'refused'
  message: TemplateResult
  /** Opens the list of users or accounts again. Called when the user has had time to read the message. */
  leave: () => void
}

/** Guests return to the first-run setup, because the app would only repeat their sign-in. */
const restartGuestOr = (leave: () => void) => (isGuest() ? restartInstallation : leave)

/** Shown if the user has to enter their PIN on this phone again, for example because they have changed it on another phone. */
const signInAgain = {
  fr: 'Reconnectez-vous avec votre code PIN.',
  ar: 'سجّل الدخول من جديد برمز PIN الخاص بك.',
  en: 'Sign in again with your PIN.',
}

export const signInRefusal = (code: string): Refusal => {
  const mustSignInAgain = code === signInCodes.unknownDevice
  const text = [messageForCode(code), mustSignInAgain ? html`<br>${localized(signInAgain)}` : nothing]
  const title = `${Lang_txt_G[txtG.errorNumber]} : ${code}`
  return {
    status: 'refused',
    message: html`<div id="Page_MSG">${notice(text, 'red', { title, id: 'txt_msg' })}</div>`,
    leave: restartGuestOr(logOutUser),
  }
}

export const accountRefusal = (
  accountId: string,
  reason: string,
  { heading = '', icon = '' }: { heading?: string; icon?: string } = {},
): Refusal => ({
  status: 'refused',
  message: html`
  <section id="Page_COPMTEGENERAL_MSG" class="account_message portrait" role="alert">
    <img class="avatar" src=${accountPictureUrl(icon)} alt="">
    <small>${Lang_txt_G[txtG.identificationCode]}</small>
    <strong>${accountId}</strong>
    ${heading ? html`<p>${heading}</p>` : nothing}
    <p class="account_state">${reason}</p>
  </section>`,
  leave: restartGuestOr(leaveAccount),
})
