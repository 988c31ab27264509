// The cards for the user's accounts, for a new account, for joining another user's account as staff, and for the patient area
// of a practice.
import { html, nothing, type TemplateResult } from 'lit-html'
import { accountKindLabel, accountPictureUrl, isGuest } from '../core/account/currentAccount'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { avatar, card, emptyState, icon, lineBreaksToHtml, row, tapHandlerWithPressEffect } from '../core/ui'
import type { AccountRow } from '../core/wire/accounts'
import { noInformationCode } from '../core/wire/responseCodes'
import type { AccountChoices } from './accountSignIn'
import { inactiveReasons } from './inactiveReasons'
import { isPatientCodeBeingChecked, patientCodeInputCard } from './patientCode'

/** Returns the reason why the user can't open an account, or undefined if they can open it. */
const findObstacle = ({ role, hasAccess, state }: AccountRow) => {
  // Only staff can be suspended.
  const isSuspended = !hasAccess && role !== 'admin'
  if (isSuspended) return { text: () => Lang_txt_G[txtG.suspendedByAdministrator], icon: 'lock' } as const
  return inactiveReasons[state]
}

const accountCard = (account: AccountRow, onTap: () => void) => {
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

const newAccountCard = (openForm: () => void) =>
  card(
    row({
      id: 'id_BtnCriationCOPMTEGENERAL_afichhe',
      leading: 'home',
      title: Lang_txt_G[txtG.newAccount],
      text: lineBreaksToHtml(Lang_txt_G[txtG.newAccountHint]),
      onTap: tapHandlerWithPressEffect(openForm),
    }),
    { id: 'Page_BtnCriationCOPMTEGENERAL_afichhe' },
  )

const staffInvitationCard = () =>
  card(
    row({
      id: 'id_BtnQRInvitationCOPMTEGENERAL',
      leading: 'qr',
      tone: 'violet',
      title: Lang_txt_G[txtG.qrInvitation],
      text: lineBreaksToHtml(Lang_txt_G[txtG.qrInvitationHint]),
      onTap: tapHandlerWithPressEffect(() => openScreen('Compte_UserLogin_QR', { delayMs: pressEffectMs })),
    }),
    { id: 'Page_BtnQRInvitationCOPMTEGENERAL' },
  )

interface Actions {
  onSelect: (account: AccountRow) => void
  onCreate: () => void
  onPatientCodeAccepted: (patientId: string) => void
}

export const accountCards = (
  { accounts, canCreate, canJoinAsStaff }: AccountChoices,
  { onSelect, onCreate, onPatientCodeAccepted }: Actions,
): TemplateResult => {
  if (!accounts.length && !canCreate) return emptyState(messageForCode(noInformationCode))
  const accountList = () => html`
    <section id="Page_ListeCOPMTEGENERAL">
      <h2>${Lang_txt_G[txtG.accountList]}</h2>
      <div id="id_ListeCOPMTEGENERAL">${accounts.map(account => accountCard(account, () => onSelect(account)))}</div>
    </section>`
  // Also offered to users with accounts: patients may have several practices, and dentists can be patients.
  const patientArea = isGuest() ? nothing : patientCodeInputCard(onPatientCodeAccepted)
  // While a patient code is being checked, everything but the card for this code is disabled, because a correct code opens
  // another account.
  return html`
    <div class="account_choices" ?inert=${isPatientCodeBeingChecked()}>
      ${accounts.length ? accountList() : nothing}
      ${canCreate ? newAccountCard(onCreate) : nothing}
      ${canJoinAsStaff ? staffInvitationCard() : nothing}
    </div>
    ${patientArea}`
}
