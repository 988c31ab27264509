// The list of the user's accounts, and how a tapped account opens.
import { html, nothing, type TemplateResult } from 'lit-html'
import { accountKindLabel, accountPictureUrl } from '../core/account'
import { logSection, writeLog } from '../core/console'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs, redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { avatar, card, icon, row, tapHandlerWithPressEffect } from '../core/ui'
import { type AccountRow, accountEnteredCode, enterAccountRequest } from '../core/wire/accounts'
import { rawText, separatedFields } from '../core/wire/codec'
import { accountSummary } from '../core/wire/enteredAccount'
import { unknownUserCode } from '../core/wire/responseCodes'
import { userOnThisPhone } from './accountSignIn'
import { openCurrentAccountHome, storeCurrentAccount } from './enterAccount'
import { inactiveReasons } from './inactiveReasons'

/**
 * The format in which the selected account is stored while the screen reloads. `link` is the id of the user's access to the
 * account. The servers replace `accountToken` when the account changes, and `linkToken` when this access changes.
 */
const selectedAccountCodec = separatedFields('<@>', {
  account: rawText,
  role: rawText,
  /** Stored, because opening the account returns no new one. */
  sessionToken: rawText,
  accountToken: rawText,
  link: rawText,
  linkToken: rawText,
  summary: rawText,
})

const encodeSummary = (summary: AccountRow['summary']) => {
  // "vide" stands for a missing summary.
  if (!summary) return 'vide'
  const kindLabel = accountKindLabel(summary.kind) ?? ''
  return `${accountSummary.write(summary)}<_>${kindLabel}`
}

/** The reloaded screen opens the account. If the connection is lost, the screen tries again when it next opens. */
export const reloadToEnterAccount = ({ summary, ...account }: AccountRow): void => {
  writeLog(logSection.signIn, `Account : ${account.account}`)
  const { sessionToken } = session
  setTimeout(() => {
    session.chosenAccount = selectedAccountCodec.write({ ...account, sessionToken, summary: encodeSummary(summary) })
    persistent.isEnteringAccount = 'ON'
    reloadScreen(redirectDelayMs)
  }, pressEffectMs)
}

/** Opens the account that the user has selected, if any. Only resolves if no account opens. */
export const enterSelectedAccount = async () => {
  // The session store is empty if the app was closed after the selection.
  const isAccountSelected = persistent.isEnteringAccount === 'ON' && session.chosenAccount !== ''
  if (!isAccountSelected) return
  const { sessionToken, ...selectedAccount } = selectedAccountCodec.read(session.chosenAccount)
  const { account, role, link } = selectedAccount
  const { code } = await sendRequest(enterAccountRequest, () => ({ ...userOnThisPhone(), account, role, link }), {
    codes: [accountEnteredCode, unknownUserCode],
  })
  // Otherwise, this screen would open the account again the next time.
  persistent.isEnteringAccount = 'OFF'
  if (code === unknownUserCode) {
    // The servers also return this code if the account was closed after the user had loaded the list.
    persistent.flashMessage = 'notDone'
    return
  }
  session.sessionToken = sessionToken
  storeCurrentAccount(selectedAccount)
  await openCurrentAccountHome()
}

/** Returns the reason why the user can't open an account, or undefined if they can open it. */
const findObstacle = ({ role, access, state }: AccountRow) => {
  // Only staff can be suspended.
  const isSuspended = access !== 'ON' && role !== 'admin'
  if (isSuspended) return { text: () => Lang_txt_G[txtG.suspendedByAdministrator], icon: 'lock' } as const
  return inactiveReasons[state]
}

export const accountCard = (account: AccountRow, onTap: () => void): TemplateResult => {
  const { link, summary } = account
  const obstacle = findObstacle(account)
  const reasonOrKind = obstacle ? obstacle.text() : accountKindLabel(summary?.kind ?? '')
  const role = Lang_txt_G[account.role === 'admin' ? txtG.mainAccount : txtG.secondaryAccount]
  return card(
    row({
      id: `Connectez_${link}`,
      leading: avatar('', accountPictureUrl(summary?.icon)),
      // Without a summary, there is no name, so the role takes its place.
      title: summary ? summary.name : role,
      text: html`${reasonOrKind}<small>${summary ? `${role} · ` : nothing}<bdi>${account.account}</bdi></small>`,
      trailing: icon(obstacle?.icon ?? 'chevron-right'),
      onTap: obstacle ? undefined : tapHandlerWithPressEffect(onTap),
    }),
    { class: 'account' },
  )
}

// Exported under the names that the platform's documentation uses.
export { enterSelectedAccount as function_Select_COPMTEGENERAL, reloadToEnterAccount as function_Login_CompteGeneral }
