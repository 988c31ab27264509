// The account's staff, without its administrator. The administrator invites colleagues, and decides what each of them may do.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { accountPictureUrl, currentAccount, currentAccountIdAndRole } from '../core/account/currentAccount'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { cardList } from '../core/lists/cardList'
import { openScreen, pressEffectMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import {
  avatar,
  badge,
  button,
  buttonWithStatus,
  card,
  emptyState,
  icon,
  labelWithScreenReaderText,
  loadingMessage,
  markNumbersAsLtr,
  type Outcome,
  oneAtATime,
  row,
  switchWithStatus,
  tabBar,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { isLaboratory, isPracticeOrLaboratory } from '../core/wire/professions'
import { nothingFoundCode, unknownUserCode, writeFailedCode } from '../core/wire/responseCodes'
import {
  listStaffRequest,
  removeStaffMemberRequest,
  type StaffMember,
  settingsFoundCode,
  staffAccessChangedCode,
  staffDeletedCode,
  switchStaffAccessRequest,
} from '../core/wire/settings'
import {
  defineSettingsScreen,
  firstTab,
  requireAccess,
  requireAdmin,
  settingsGroupHeading,
  settingsHeader,
} from './settingsScreen'
import { invitationCard, isInviting, showInvitation } from './staffInvitation'

let members: StaffMember[] | undefined

// ---- Changing a member's access ----
// After a response code that isn't listed in `codes`, the app leaves the account, because the user may no longer have access
// to it. Only after `writeFailedCode`, it sends the request again instead.

const toggleAccess = async ({ link, user, hasAccess }: StaffMember): Promise<Outcome> => {
  const { code } = await sendRequest(switchStaffAccessRequest, () => ({ member: { link, user, hasAccess } }), {
    codes: [staffAccessChangedCode, unknownUserCode],
    unexpectedCodeAction: 'leaveAccount',
  })
  return code === staffAccessChangedCode ? outcomes.done : outcomes.refused
}

const deleteMember = async ({ link, user }: StaffMember): Promise<Outcome> => {
  const { code } = await sendRequest(removeStaffMemberRequest, () => ({ member: { link, user } }), {
    codes: [staffDeletedCode, unknownUserCode, writeFailedCode],
    unexpectedCodeAction: 'leaveAccount',
  })
  if (code === unknownUserCode) return outcomes.nothingToDo
  return code === staffDeletedCode ? outcomes.done : outcomes.refused
}

const accessSwitch = (member: StaffMember) =>
  switchWithStatus({
    id: `Btn_ONOFF_${member.link}`,
    stateId: `STATE_Btn_ONOFF_${member.link}`,
    label: html`<strong>${labelWithScreenReaderText(Lang_txt_G[txtG.activeAccount], member.name)}</strong>`,
    isOn: member.hasAccess,
    action: oneAtATime(() => toggleAccess(member)),
    onDone: outcome => {
      if (outcome !== outcomes.done) return reloadScreen()
      member.hasAccess = !member.hasAccess
      redrawScreen()
    },
  })

const deleteButton = (member: StaffMember) =>
  buttonWithStatus(
    labelWithScreenReaderText(Lang_txt_G[txtG.remove], member.name),
    oneAtATime(() => deleteMember(member)),
    {
      id: `Btn_DELL_${member.link}`,
      stateId: `STATE_Btn_DELL_${member.link}`,
      kind: 'danger',
      icon: 'trash',
      afterOutcome: {
        [outcomes.done]: () => {
          members = members?.filter(otherMember => otherMember !== member)
          redrawScreen()
        },
        [outcomes.nothingToDo]: reloadScreen,
      },
    },
  )

const openRightsEditor = ({ name, link }: StaffMember) => {
  // Both names stand for the same screen.
  const editorScreen = isLaboratory(currentAccount().kind)
    ? 'HomeAplication_laboratoire_dentaire_p-Supervisors'
    : 'HomeAplication_p-Supervisors'
  const params = ['SUPERVISORSPERMISSIONS', name, link].join('<@>')
  openScreen(editorScreen, { target: 'content', delayMs: pressEffectMs, params })
}

const rightsButton = (member: StaffMember) =>
  button(
    labelWithScreenReaderText(Lang_txt_G[txtG.permissions], member.name),
    tapHandlerWithPressEffect(() => openRightsEditor(member)),
    { id: `BtnSP_${member.link}`, kind: 'secondary', icon: 'sliders' },
  )

const memberActions = (member: StaffMember) => html`
  <div id="Btn_${member.link}" class="member_actions">
    ${isPracticeOrLaboratory(currentAccount().kind) ? rightsButton(member) : nothing}
    ${accessSwitch(member)}
    ${deleteButton(member)}
  </div>`

// ---- The list ----

const accessBadge = (member: StaffMember) =>
  member.hasAccess ? badge(Lang_txt_G[txtG.activeAccount], 'green') : badge(Lang_txt_G[txtG.suspendedAccount], 'red')

const openMemberIds = new Set<string>()

/** Shows the buttons after a tap on the card. */
const memberCard = (member: StaffMember) => {
  const { link, name, joined, avatar: picture } = member
  const isOpen = openMemberIds.has(link)
  const open = () => {
    openMemberIds.add(link)
    redrawScreen()
  }
  return card(
    [
      row({
        leading: avatar(picture),
        title: name,
        text: isOpen ? undefined : html`${accessBadge(member)}<br>${markNumbersAsLtr(joined)}`,
        trailing: isOpen ? undefined : icon('chevron-down', 20),
        onTap: isOpen ? undefined : open,
      }),
      isOpen ? memberActions(member) : nothing,
    ],
    { id: `AficheID_${link}` },
  )
}

const memberList = () => {
  if (!members) return loadingMessage()
  if (!members.length) return emptyState(Lang_txt_G[txtG.noSupervisors])
  // Otherwise, lit-html would reuse the elements of a deleted card for the next member, whose delete button would still show the
  // outcome of the deletion.
  const keyedMemberCard = (member: StaffMember) => keyed(member.link, memberCard(member))
  return cardList(members, keyedMemberCard)
}

const accountWithStaff = () => html`
  ${card(
    row({
      leading: avatar(accountPictureUrl(persistent.accountIcon)),
      title: currentAccountIdAndRole().account,
      text: Lang_txt_G[txtG.accountNumber],
    }),
  )}
  ${settingsGroupHeading(Lang_txt_G[txtG.supervisorList])}
  <div id="id_ListeAdminCOPMTEGENERAL">${memberList()}</div>`

// ---- The screen ----

/** Displayed instead of the full names of the tabs, which only screen readers read. */
const shortTabLabels = {
  fr: { add: 'Ajouter', transfer: 'Transférer' },
  ar: { add: 'إضافة', transfer: 'نقل' },
  en: { add: 'Add', transfer: 'Transfer' },
}

const tabs = () =>
  tabBar(
    [
      firstTab({ icon: 'users', label: Lang_txt_G[txtG.list], active: !isInviting() }),
      {
        id: 'idgoto_p2',
        icon: 'user-plus',
        label: labelWithScreenReaderText(localized(shortTabLabels).add, Lang_txt_G[txtG.addSupervisorByQr]),
        active: isInviting(),
        onTap: showInvitation,
      },
      {
        id: 'idgoto_p3',
        icon: 'smartphone',
        label: labelWithScreenReaderText(localized(shortTabLabels).transfer, Lang_txt_G[txtG.transferAccount]),
        onTap: () => openScreen('Gistion_page_G2_Relocate', { target: 'content', delayMs: pressEffectMs }),
      },
    ],
    { label: Lang_txt_G[txtG.supervisors], labelsBelow: true },
  )

export default defineSettingsScreen({
  guards: [requireAccess(() => persistent.canHaveStaff), requireAdmin],
  load: async () => {
    const response = await sendRequest(listStaffRequest, () => ({}), {
      codes: [settingsFoundCode, nothingFoundCode],
      unexpectedCodeAction: 'leaveAccount',
    })
    members = response.members
  },
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.supervisors])}
    ${tabs()}
    ${isInviting() ? invitationCard() : accountWithStaff()}`,
})

// Exported under the name that the platform's documentation uses.
export { openRightsEditor as Function_SupervisorsPermissions }
