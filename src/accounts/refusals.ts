// Why the user can't sign in or open an account: the reasons in the lists, and the messages that replace the screen.
import { html, type TemplateResult } from 'lit-html'
import { accountPictureUrl, isGuest } from '../core/account/currentAccount'
import { leaveAccount, logOutUser } from '../core/account/signInState'
import { restartInstallation } from '../core/installSteps'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { waitUntilScreenCloses } from '../core/navigation'
import { replaceScreenContent } from '../core/screen'
import { type IconName, notice, pageHeader } from '../core/ui'
import type { AccountRow } from '../core/wire/accounts'
import { activation } from '../core/wire/enteredAccount'

interface Obstacle {
  text: () => string
  icon: IconName
}

/** Why a user or an account can't be selected, by its state. Undefined if they can be selected. */
export const inactiveReasons: Record<string, Obstacle | undefined> = {
  [activation.pending]: { text: () => Lang_txt_G[txtG.awaitingActivation], icon: 'clock' },
  [activation.closed]: { text: () => Lang_txt_G[txtG.accountClosed], icon: 'ban' },
}

/** Returns undefined if the user can open the account. */
export const findObstacle = ({ role, hasAccess, state }: AccountRow): Obstacle | undefined => {
  // Only staff can be suspended.
  const isSuspended = !hasAccess && role !== 'admin'
  return isSuspended ? { text: () => Lang_txt_G[txtG.suspendedByAdministrator], icon: 'lock' } : inactiveReasons[state]
}

/** Calls `leave` when the user has had time to read the message. Never resolves. */
const showMessageAndLeave = (message: TemplateResult, leave: () => void): Promise<never> => {
  replaceScreenContent([pageHeader(Lang_txt_G[txtG.userLogin]), message])
  setPageVisible(true)
  setTimeout(leave, 7000)
  return waitUntilScreenCloses()
}

export const refuseSignIn = (code: string): Promise<never> =>
  showMessageAndLeave(
    html`
      <div id="Page_MSG">
        ${notice(messageForCode(code), 'red', { title: `${Lang_txt_G[txtG.errorNumber]} : ${code}`, id: 'txt_msg' })}
      </div>`,
    // The list of users would only sign a guest in again.
    isGuest() ? restartInstallation : logOutUser,
  )

/** Then opens the list of accounts again. */
export const refuseAccount = (account: string, obstacle: Obstacle, icon?: string): Promise<never> =>
  showMessageAndLeave(
    html`
      <section id="Page_COPMTEGENERAL_MSG" class="account_message portrait" role="alert">
        <img class="avatar" src=${accountPictureUrl(icon)} alt="">
        <small>${Lang_txt_G[txtG.identificationCode]}</small>
        <strong>${account}</strong>
        <p>${Lang_txt_G[txtG.pleaseWait]}</p>
        <p class="account_state">${obstacle.text()}</p>
      </section>`,
    leaveAccount,
  )
