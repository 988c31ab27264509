// The accounts that a person can enter. One tap chooses; the choice is sent when the screen has loaded anew.
import { html, nothing } from 'lit-html'
import { accountKindLabel, accountPicture } from '../core/account'
import { Function_console, logSection } from '../core/console'
import { function_deviceinfox } from '../core/device/info'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { Logout_user } from '../core/request/logouts'
import { persistent, session } from '../core/storage/stores'
import { avatar, card, icon, row, showPressedThen } from '../core/ui'
import { type AccountRow, accountEnteredCode, CompteUser_SelectCOPMTEGENERAL } from '../core/wire/accounts'
import { rawText, record } from '../core/wire/codec'
import { accountSummary } from '../core/wire/enteredAccount'
import { unknownUserCode } from '../core/wire/responseCodes'
import { closedReasons } from './closed'
import { accountNotice, enterAndOpenHome, keepAccount } from './generalAccount'

const pick = record('<@>', {
  account: rawText,
  role: rawText,
  token: rawText,
  accountToken: rawText,
  link: rawText,
  linkToken: rawText,
  summary: rawText,
})

/** What was chosen ends with the app, which the phone may have ended right behind the tap: then nothing is. */
export const hasChosenAccount = () =>
  session.chosenAccount !== '' && !['', 'OFF'].includes(persistent.isEnteringAccount)

export const function_Login_CompteGeneral = ({ summary, ...of }: AccountRow) => {
  Function_console(logSection.signIn, `Account : ${of.account}`)
  const token = session.sessionToken
  setTimeout(() => {
    session.chosenAccount = pick.write({
      ...of,
      token,
      summary: summary ? `${accountSummary.write(summary)}<_>${accountKindLabel(summary.kind) ?? ''}` : 'vide',
    })
    persistent.isEnteringAccount = 'ON'
    reloadScreen(100)
  }, 400)
}

/** Enters the chosen account; comes back only with the reason why not. */
export const function_Select_COPMTEGENERAL = async () => {
  const { token, ...entered } = pick.read(session.chosenAccount)
  const { account, role, link } = entered
  const { code } = await ask(
    CompteUser_SelectCOPMTEGENERAL,
    () => ({
      device: function_deviceinfox(4),
      user: persistent.userId,
      account,
      role,
      link,
      language: persistent.language,
    }),
    { codes: [accountEnteredCode, unknownUserCode] },
  )
  if (code === unknownUserCode) {
    setTimeout(Logout_user, 7000, 'a')
    return accountNotice(account, Function_Lang_CODEERROR(code), { lead: Lang_txt_G[txtG.error] })
  }
  session.sessionToken = token
  keepAccount(entered)
  persistent.isEnteringAccount = 'OFF'
  return enterAndOpenHome()
}

const suspended = { text: () => Lang_txt_G[txtG.suspendedByAdministrator], icon: 'lock' } as const

/** Why an account can't be entered, if so. Its administrator can't be suspended. */
const refusal = ({ role, access, ActiveCompte }: AccountRow) =>
  access !== 'ON' && role !== 'admin' ? suspended : closedReasons[ActiveCompte]

export const accountCard = (of: AccountRow, onTap: () => void) => {
  const refused = refusal(of)
  const role = Lang_txt_G[of.role === 'admin' ? txtG.mainAccount : txtG.secondaryAccount]
  return card(
    row({
      id: `Connectez_${of.link}`,
      lead: avatar('', accountPicture(of.summary?.icon)),
      title: of.summary?.name ?? role,
      text: html`${refused ? refused.text() : accountKindLabel(of.summary?.kind ?? '')}<small>${of.summary ? `${role} · ` : nothing}<bdi>${of.account}</bdi></small>`,
      trail: icon(refused?.icon ?? 'chevron-right'),
      onTap: refused ? undefined : showPressedThen(onTap),
    }),
    { class: 'account' },
  )
}
