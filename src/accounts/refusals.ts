// Why the user can't sign in or open an account: the reasons in the lists, and the messages after a tap or at the sign-in.
import { html, nothing, type TemplateResult } from 'lit-html'
import './deviceUsers.css'
import './generalAccounts.css'
import { accountPictureUrl, isGuest } from '../core/account/currentAccount'
import { leaveAccount, logOutUser } from '../core/account/signInState'
import { restartInstallation } from '../core/installSteps'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { type IconName, notice } from '../core/ui'
import { activation } from '../core/wire/enteredAccount'

/** Why a user or an account can't be selected, by its state. Undefined if they can be selected. */
export const inactiveReasons: Record<string, { text: () => string; icon: IconName } | undefined> = {
  [activation.pending]: { text: () => Lang_txt_G[txtG.awaitingActivation], icon: 'clock' },
  [activation.closed]: { text: () => Lang_txt_G[txtG.accountClosed], icon: 'ban' },
}

export interface Refusal {
  message: TemplateResult
  /** Opens the list of users or accounts again. Called when the user has had time to read the message. */
  leave: () => void
}

export const signInRefusal = (code: string): Refusal => ({
  message: html`
    <div id="Page_MSG">
      ${notice(messageForCode(code), 'red', { title: `${Lang_txt_G[txtG.errorNumber]} : ${code}`, id: 'txt_msg' })}
    </div>`,
  // The list of users would only sign a guest in again.
  leave: isGuest() ? restartInstallation : logOutUser,
})

export const accountRefusal = (
  accountId: string,
  reason: string,
  { heading = '', icon = '', leave = leaveAccount }: { heading?: string; icon?: string; leave?: () => void } = {},
): Refusal => ({
  message: html`
  <section id="Page_COPMTEGENERAL_MSG" class="account_message portrait" role="alert">
    <img class="avatar" src=${accountPictureUrl(icon)} alt="">
    <small>${Lang_txt_G[txtG.identificationCode]}</small>
    <strong>${accountId}</strong>
    ${heading ? html`<p>${heading}</p>` : nothing}
    <p class="account_state">${reason}</p>
  </section>`,
  leave,
})
