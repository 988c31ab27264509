// Links the practice to an account of the appointment service. The administrator selects an existing account or creates one.
import { html, nothing } from 'lit-html'
import { currentAccount, currentAccountIdAndRole } from '../../core/account/currentAccount'
import { openShell } from '../../core/back'
import { joinNonEmpty } from '../../core/formats/strings'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { reloadScreen } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { redrawScreen } from '../../core/screen'
import { persistent } from '../../core/storage/stores'
import { avatar, button, card, emptyState, lineBreaksToHtml, loadingMessage, notice, row, uiText } from '../../core/ui'
import { permanentChoiceHint } from '../../core/ui/texts/permanentChoiceHint'
import {
  detailsOfExistingAccount,
  type fetchAppointmentAccountRequest,
  linkAccountCodes,
  linkAppointmentAccountRequest,
} from '../../core/wire/appointments'
import type { ResponseOf } from '../../core/wire/verb'

/** An account of the appointment service that may belong to the practice. */
type Candidate = ResponseOf<typeof fetchAppointmentAccountRequest>['content'][number]

const { account: practiceId } = currentAccountIdAndRole()

let linkState: 'none' | 'sending' | 'linked' | 'failed' = 'none'
let canCreateAccount = false

const showNewAccountButton = () => {
  canCreateAccount = true
  redrawScreen()
}

/** If there are candidates, gives the administrator ten seconds to look for the practice among them. */
export const offerNewAccount = (candidates: Candidate[]): void => {
  if (candidates.length > 0) setTimeout(showNewAccountButton, 10_000)
  else showNewAccountButton()
}

/** Sent in place of an account's id to create a new account. */
const newAccountId = 'new'

/** The link is permanent. */
const linkPracticeToAccount = async (serviceAccountId: string): Promise<void> => {
  if (linkState !== 'none') return
  linkState = 'sending'
  redrawScreen()
  const { name, kind } = currentAccount()
  const isNew = serviceAccountId === newAccountId
  const details = isNew ? { name, kind, city: persistent.city } : detailsOfExistingAccount
  const { code } = await sendRequest(
    linkAppointmentAccountRequest,
    () => ({ practiceId, serviceAccountId, ...details }),
    {
      codes: [linkAccountCodes.linked, linkAccountCodes.failed],
      // The shell opens this screen again, so that the administrator sees whether the practice is linked.
      fallback: openShell,
    },
  )
  linkState = code === linkAccountCodes.linked ? 'linked' : 'failed'
  redrawScreen()
  // Show the result for two seconds.
  reloadScreen(2000)
}

const candidateCard = ({ id, name, city, district }: Candidate) =>
  card(
    row({
      leading: avatar(name),
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br><span class="candidate_choice">${Lang_txt[txt.pressToSelect]}</span>`,
      onTap: () => linkPracticeToAccount(id),
    }),
    { id: `afichePro_${id}` },
  )

/** Only shows the first line of the text, because the other lines ask the user to select an account. */
export const notLinkedNotice = () => notice(lineBreaksToHtml(Lang_txt[txt.noLinkedAccount])[0])

const newAccountButton = () =>
  button(Lang_txt[txt.createAndConnect], () => linkPracticeToAccount(newAccountId), {
    id: 'popupmsgRendezvous_btn',
    icon: 'plus',
  })

export const accountSelection = (candidates: Candidate[]) => {
  if (linkState === 'sending') return loadingMessage()
  if (linkState === 'linked') return emptyState(uiText('done'), 'img/svg/check3.svg')
  if (linkState === 'failed') return emptyState(uiText('refused'), 'img/svg/Close1.svg')
  if (candidates.length === 0) {
    return html`
      ${notLinkedNotice()}
      ${notice(Lang_txt[txt.noMatchingAccount], 'orange')}
      ${canCreateAccount ? newAccountButton() : nothing}`
  }
  return html`
    ${notice([lineBreaksToHtml(Lang_txt[txt.noLinkedAccount]), html`<br><strong>${permanentChoiceHint()}</strong>`])}
    ${candidates.map(candidateCard)}
    ${canCreateAccount ? html`<p class="new_account">${Lang_txt[txt.orCreateAccount]}</p> ${newAccountButton()}` : nothing}`
}

// Exported under the name that the platform's documentation uses.
export { linkPracticeToAccount as fonction_selectcompte }
