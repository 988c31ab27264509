// The card of a staff member, with their access to the account.
import { html, nothing } from 'lit-html'
import { currentAccount } from '../core/account/currentAccount'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadWithMessage } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import {
  avatar,
  badge,
  button,
  buttonWithStatus,
  card,
  icon,
  labelWithScreenReaderText,
  type Outcome,
  row,
  scrollToExpandedElement,
  switchWithStatus,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { isPracticeOrLaboratory } from '../core/wire/professions'
import { unknownUserCode, writeFailedCode } from '../core/wire/responseCodes'
import {
  removeStaffMemberRequest,
  type StaffMember,
  staffAccessChangedCode,
  staffDeletedCode,
  switchStaffAccessRequest,
} from '../core/wire/settings'
import { openRightsEditor } from './openRightsEditor'

type OnDeleted = (member: StaffMember) => void

const isActive = ({ state }: StaffMember) => state === 'ON'

// ---- Requests ----
// After a response code that isn't listed in `codes`, the app leaves the account, because the user may no longer have access
// to it. The only exception is `writeFailedCode`: `toggleAccess` doesn't list it, so `sendRequest` sends the change again.

const alreadyDeletedCode = unknownUserCode

const toggleAccess = async ({ link, user, state }: StaffMember): Promise<Outcome> => {
  // The servers switch to the opposite of the state in the request.
  const { code } = await sendRequest(switchStaffAccessRequest, () => ({ member: { link, user, state } }), {
    codes: [staffAccessChangedCode, alreadyDeletedCode],
    unexpectedCodeAction: 'leaveAccount',
  })
  return code === staffAccessChangedCode ? outcomes.done : outcomes.refused
}

const deleteMember = async ({ link, user }: StaffMember): Promise<Outcome> => {
  const { code } = await sendRequest(removeStaffMemberRequest, () => ({ member: { link, user } }), {
    codes: [staffDeletedCode, alreadyDeletedCode, writeFailedCode],
    unexpectedCodeAction: 'leaveAccount',
  })
  const isDeleted = code === staffDeletedCode || code === alreadyDeletedCode
  return isDeleted ? outcomes.done : outcomes.refused
}

// ---- A member ----

const accessSwitch = (member: StaffMember) =>
  switchWithStatus({
    id: `Btn_ONOFF_${member.link}`,
    stateId: `STATE_Btn_ONOFF_${member.link}`,
    label: html`<strong>${labelWithScreenReaderText(Lang_txt_G[txtG.activeAccount], member.name)}</strong>`,
    isOn: isActive(member),
    action: () => toggleAccess(member),
    onDone: outcome => {
      if (outcome !== outcomes.done) return reloadWithMessage()
      member.state = isActive(member) ? 'OFF' : 'ON'
      redrawScreen()
    },
  })

const deleteButton = (member: StaffMember, onDeleted: OnDeleted) =>
  buttonWithStatus(labelWithScreenReaderText(Lang_txt_G[txtG.remove], member.name), () => deleteMember(member), {
    id: `Btn_DELL_${member.link}`,
    stateId: `STATE_Btn_DELL_${member.link}`,
    kind: 'danger',
    icon: 'trash',
    afterOutcome: {
      [outcomes.done]: () => onDeleted(member),
      [outcomes.refused]: reloadWithMessage,
    },
  })

const rightsButton = (member: StaffMember) =>
  button(
    labelWithScreenReaderText(Lang_txt_G[txtG.permissions], member.name),
    tapHandlerWithPressEffect(() => openRightsEditor(member)),
    { id: `BtnSP_${member.link}`, kind: 'secondary', icon: 'sliders' },
  )

const memberActions = (member: StaffMember, onDeleted: OnDeleted) => html`
  <div id="Btn_${member.link}" class="member_actions">
    ${isPracticeOrLaboratory(currentAccount().kind) ? rightsButton(member) : nothing}
    ${accessSwitch(member)}
    ${deleteButton(member, onDeleted)}
  </div>`

const accessBadge = (member: StaffMember) =>
  isActive(member) ? badge(Lang_txt_G[txtG.activeAccount], 'green') : badge(Lang_txt_G[txtG.suspendedAccount], 'red')

const openMemberIds = new Set<string>()

/** Changes whenever the card has to be rendered again. */
export const memberCardState = ({ link, state }: StaffMember) => `${openMemberIds.has(link)} ${state}`

/** Shows the buttons after a tap on the card. `onDeleted` is called when the member no longer has access to the account. */
export const memberCard = (member: StaffMember, onDeleted: OnDeleted) => {
  const { link, name, joined, avatar: picture } = member
  const cardId = `AficheID_${link}`
  const isOpen = openMemberIds.has(link)
  const open = () => {
    openMemberIds.add(link)
    redrawScreen()
    scrollToExpandedElement(document.getElementById(cardId))
  }
  return card(
    [
      row({
        leading: avatar(name, picture),
        title: name,
        text: joined,
        trailing: isOpen ? undefined : [accessBadge(member), icon('chevron-down', 20)],
        onTap: isOpen ? undefined : open,
      }),
      isOpen ? memberActions(member, onDeleted) : nothing,
    ],
    { id: cardId },
  )
}
