// The list of the user's accounts. Tapping an account stores it and reloads the screen, which then opens the account.
import { html, nothing, type TemplateResult } from 'lit-html'
import { accountKindLabel, accountPictureUrl } from '../core/account'
import { logSection, writeLog } from '../core/console'
import { deviceField, deviceInfo } from '../core/device/info'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs, redirectDelayMs, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { logOutUser } from '../core/request/logouts'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { avatar, card, icon, row, tapHandlerWithPressEffect } from '../core/ui'
import { type AccountRow, accountEnteredCode, enterAccountRequest } from '../core/wire/accounts'
import { rawText, separatedFields } from '../core/wire/codec'
import { accountSummary as accountSummaryCodec } from '../core/wire/enteredAccount'
import { unknownUserCode } from '../core/wire/responseCodes'
import { cannotEnterAccountMessage, openCurrentAccountHome, readingTimeMs, storeCurrentAccount } from './enterAccount'
import { inactiveReasons } from './inactiveReasons'

/** The format in which the selected account is stored while the screen reloads. */
const selectedAccountCodec = separatedFields('<@>', {
  account: rawText,
  role: rawText,
  /** The session token from when the user selected the account. Stored, because opening the account returns no new token. */
  token: rawText,
  accountToken: rawText,
  link: rawText,
  linkToken: rawText,
  summary: rawText,
})

/** Whether the user selected an account before the screen reloaded. False if the app was closed after the selection. */
export const hasSelectedAccount = (): boolean =>
  session.chosenAccount !== '' && !['', 'OFF'].includes(persistent.isEnteringAccount)

/** Clears the selection when the account is opened, so that this screen doesn't open it again the next time. */
const forgetSelectedAccount = () => {
  persistent.isEnteringAccount = 'OFF'
}

/** Encodes an account's summary for storage, with the label of the account's kind. */
const encodeSummary = (summary: AccountRow['summary']) => {
  // "vide" stands for a missing summary.
  if (!summary) return 'vide'
  const kindLabel = accountKindLabel(summary.kind) ?? ''
  return `${accountSummaryCodec.write(summary)}<_>${kindLabel}`
}

/** Stores the selected account and reloads the screen, which then opens the account. */
const enterAfterReload = ({ summary, ...account }: AccountRow, token: string) => {
  session.chosenAccount = selectedAccountCodec.write({ ...account, token, summary: encodeSummary(summary) })
  persistent.isEnteringAccount = 'ON'
  reloadScreen(redirectDelayMs)
}

/** Opens the selected account when the press effect of the tapped card has ended. */
export const storeSelectedAccount = (account: AccountRow): void => {
  writeLog(logSection.signIn, `Account : ${account.account}`)
  setTimeout(enterAfterReload, pressEffectMs, account, session.sessionToken)
}

/** Sends the request to open an account. `link` is the id of the user's access to the account. */
const requestEntry = ({ account, role, link }: Pick<AccountRow, 'account' | 'role' | 'link'>) =>
  sendRequest(
    enterAccountRequest,
    () => ({
      device: deviceInfo(deviceField.id),
      user: persistent.userId,
      account,
      role,
      link,
      language: persistent.language,
    }),
    { codes: [accountEnteredCode, unknownUserCode] },
  )

const unknownUserMessage = (accountId: string) =>
  cannotEnterAccountMessage(accountId, messageForCode(unknownUserCode), { heading: Lang_txt_G[txtG.error] })

/**
 * Opens the account that the user selected before the screen reloaded. Returns a message if the servers no longer know the
 * user.
 */
export const enterSelectedAccount = async () => {
  const { token, ...selectedAccount } = selectedAccountCodec.read(session.chosenAccount)
  const { code } = await requestEntry(selectedAccount)
  if (code === unknownUserCode) {
    // Log the user out once they have had time to read the message.
    setTimeout(logOutUser, readingTimeMs)
    return unknownUserMessage(selectedAccount.account)
  }

  session.sessionToken = token
  storeCurrentAccount(selectedAccount)
  forgetSelectedAccount()
  openCurrentAccountHome()
  // Never resolves, so that this screen stays as it is until the home screen opens.
  return waitUntilScreenCloses()
}

const suspended = { text: () => Lang_txt_G[txtG.suspendedByAdministrator], icon: 'lock' } as const

/**
 * Returns the reason why the user can't open an account, or undefined if they can open it. Only staff can be suspended.
 */
const findObstacle = ({ role, access, ActiveCompte }: AccountRow) => {
  const isSuspended = access !== 'ON' && role !== 'admin'
  return isSuspended ? suspended : inactiveReasons[ActiveCompte]
}

/**
 * Returns the account's name, which is the title of its card, and the user's role, which is displayed below the title. If there
 * is no summary with the name, the role is the title.
 */
const titleAndRole = ({ role, summary }: AccountRow) => {
  const roleLabel = Lang_txt_G[role === 'admin' ? txtG.mainAccount : txtG.secondaryAccount]
  if (!summary) return { title: roleLabel, roleBelowTitle: nothing }
  return { title: summary.name, roleBelowTitle: `${roleLabel} · ` }
}

/**
 * Returns a card for an account in the list. If the user can't open the account, the card shows the reason instead of the
 * account's kind, and a tap does nothing.
 */
export const accountCard = (account: AccountRow, onTap: () => void): TemplateResult => {
  const { account: accountId, link, summary } = account
  const obstacle = findObstacle(account)
  const reasonOrKind = obstacle ? obstacle.text() : accountKindLabel(summary?.kind ?? '')
  const { title, roleBelowTitle } = titleAndRole(account)
  return card(
    row({
      id: `Connectez_${link}`,
      leading: avatar('', accountPictureUrl(summary?.icon)),
      title,
      text: html`${reasonOrKind}<small>${roleBelowTitle}<bdi>${accountId}</bdi></small>`,
      trailing: icon(obstacle?.icon ?? 'chevron-right'),
      onTap: obstacle ? undefined : tapHandlerWithPressEffect(onTap),
    }),
    { class: 'account' },
  )
}

// Exported under the names that the platform's documentation uses.
export { enterSelectedAccount as function_Select_COPMTEGENERAL, storeSelectedAccount as function_Login_CompteGeneral }
