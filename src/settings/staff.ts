// The account's staff, without its administrator.
import { html } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { accountPictureUrl, currentAccount, currentAccountIdAndRole } from '../core/account/currentAccount'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { lazyCardList } from '../core/lists/longList'
import { openScreen, pressEffectMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { avatar, button, card, emptyState, labelWithScreenReaderText, loadingMessage, row, tabBar } from '../core/ui'
import { nothingFoundCode } from '../core/wire/responseCodes'
import { listStaffRequest, type StaffMember, settingsFoundCode } from '../core/wire/settings'
import { memberCard, memberCardState } from './memberCard'
import {
  defineSettingsScreen,
  redirectToSettingsMenu,
  reloadWithFirstTab,
  requireAdmin,
  settingsGroupHeading,
  settingsHeader,
} from './settingsScreen'
import { createAndWatchInvitation, invitationCard } from './staffInvitation'

let members: StaffMember[] | undefined
let isInviting = false

// ---- The tabs ----

const showInvitation = () => {
  // Tapping the tab again shows the same invitation, instead of creating another one.
  if (!isInviting) void createAndWatchInvitation()
  isInviting = true
  redrawScreen()
}

const removeFromList = (removedMember: StaffMember) => {
  members = members?.filter(member => member !== removedMember)
  redrawScreen()
}

const memberList = () => {
  if (!members) return loadingMessage()
  if (!members.length) {
    const addButton = button(Lang_txt_G[txtG.addNew], showInvitation, { icon: 'user-plus' })
    return emptyState(Lang_txt_G[txtG.noSupervisors], undefined, addButton)
  }
  // Otherwise, lit-html would reuse the elements of a deleted card for the next member, whose delete button would still show the
  // outcome of the deletion.
  const keyedMemberCard = (member: StaffMember) => keyed(member.link, memberCard(member, removeFromList))
  return lazyCardList(members, keyedMemberCard, { rerenderOnChangeOf: memberCardState })
}

const accountWithStaff = () => html`
  ${card(
    row({
      leading: avatar(currentAccount().name, accountPictureUrl(persistent.accountIcon)),
      title: currentAccountIdAndRole().account,
      text: Lang_txt_G[txtG.accountNumber],
    }),
  )}
  ${settingsGroupHeading(Lang_txt_G[txtG.supervisorList])}
  <div id="id_ListeAdminCOPMTEGENERAL">${memberList()}</div>`

/** Displayed instead of the full names of the tabs, which only screen readers read. */
const shortTabLabels = {
  fr: { add: 'Ajouter', transfer: 'Transférer' },
  ar: { add: 'إضافة', transfer: 'نقل' },
  en: { add: 'Add', transfer: 'Transfer' },
}

const tabs = () =>
  tabBar(
    [
      {
        id: 'idgoto_p1',
        icon: 'users',
        label: Lang_txt_G[txtG.list],
        active: !isInviting,
        onTap: reloadWithFirstTab,
      },
      {
        id: 'idgoto_p2',
        icon: 'user-plus',
        label: labelWithScreenReaderText(localized(shortTabLabels).add, Lang_txt_G[txtG.addSupervisorByQr]),
        active: isInviting,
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

// ---- The screen ----

const requireStaffFeature = () => {
  // The setting is "n" or missing if the account can't have staff.
  const canHaveStaff = !['', 'n'].includes(persistent.canHaveStaff)
  if (!canHaveStaff) redirectToSettingsMenu()
  return canHaveStaff
}

export default defineSettingsScreen({
  guards: [requireStaffFeature, requireAdmin],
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
    ${isInviting ? invitationCard() : accountWithStaff()}`,
})
