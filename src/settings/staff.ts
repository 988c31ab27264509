// The people who work in an account beside its administrator: who they are, whether they may enter, and what they may do.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { accountPicture, currentAccess, currentAccount } from '../core/account'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { longList } from '../core/lists/longList'
import { openScreen, reloadScreen, runAfterTapFeedback } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import {
  avatar,
  badge,
  button,
  card,
  emptyState,
  icon,
  labelWithContext,
  loadingState,
  type Outcome,
  outcomeButton,
  outcomeSwitch,
  row,
  scrollToOpenedPart,
  tabBar,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { isLaboratory, isPractice } from '../core/wire/professions'
import { nothingFoundCode, unknownUserCode, writeFailedCode } from '../core/wire/responseCodes'
import {
  Gistion_Supervisors_AutoLoding,
  Gistion_Supervisors_DellUser,
  Gistion_Supervisors_onoffUser,
  type StaffMember,
  settingsFoundCode,
  staffAccessChangedCode,
  staffDeletedCode,
} from '../core/wire/settings'
import { Function_SupervisorsPermissions } from './screenParams'
import { heading, requireAdmin, settingsHead, settingsScreen, toMenu } from './settingsScreen'
import { staffInvitationCard } from './staffInvitationCard'

const { kind } = currentAccount()
/** The layout of the rights; an account of another kind knows none. */
const rights = isLaboratory(kind) ? 'laboratoire' : isPractice(kind) ? 'dentiste' : ''

let members: StaffMember[] | undefined
const opened = new Set<string>()
let invite: ReturnType<typeof staffInvitationCard> | undefined

const outcomeOf = async (request: Promise<{ code: string }>, ...done: string[]): Promise<Outcome> =>
  done.includes((await request).code) ? outcomes.done : outcomes.refused

const isActive = ({ state }: StaffMember) => state === 'ON'

const access = (member: StaffMember) =>
  outcomeSwitch({
    id: `Btn_ONOFF_${member.link}`,
    stateId: `STATE_Btn_ONOFF_${member.link}`,
    label: html`<strong>${labelWithContext(Lang_txt_G[txtG.activeAccount], member.name)}</strong>`,
    isOn: isActive(member),
    action: () => {
      const { link, user, state } = member
      const values = () => ({ member: { link, user, state } })
      const codes = [staffAccessChangedCode, unknownUserCode]
      return outcomeOf(
        ask(Gistion_Supervisors_onoffUser, values, { codes, otherCode: 'leaveAccount' }),
        staffAccessChangedCode,
      )
    },
    onDone: outcome => {
      if (outcome !== outcomes.done) return reloadWithMessage()
      member.state = isActive(member) ? 'OFF' : 'ON'
      draw()
    },
  })

const removal = ({ link, user, name }: StaffMember) =>
  outcomeButton(
    labelWithContext(Lang_txt_G[txtG.remove], name),
    () => {
      const values = () => ({ member: { link, user } })
      const codes = [staffDeletedCode, unknownUserCode, writeFailedCode]
      // Whoever is gone by now is removed, too.
      return outcomeOf(
        ask(Gistion_Supervisors_DellUser, values, { codes, otherCode: 'leaveAccount' }),
        staffDeletedCode,
        unknownUserCode,
      )
    },
    {
      id: `Btn_DELL_${link}`,
      stateId: `STATE_Btn_DELL_${link}`,
      kind: 'danger',
      icon: 'trash',
      afterOutcome: {
        [outcomes.done]: () => {
          members = members?.filter(other => other.link !== link)
          draw()
        },
        [outcomes.refused]: reloadWithMessage,
      },
    },
  )

const memberCard = (member: StaffMember) => {
  const { link, name, joined, avatar: picture } = member
  const isOpen = opened.has(link)
  const open = () => {
    opened.add(link)
    draw()
    scrollToOpenedPart(document.getElementById(`AficheID_${link}`))
  }
  const state = badge(
    Lang_txt_G[isActive(member) ? txtG.activeAccount : txtG.suspendedAccount],
    isActive(member) ? 'green' : 'red',
  )
  return card(
    [
      row({
        leading: avatar(name, picture),
        title: name,
        text: joined,
        trailing: isOpen ? undefined : [state, icon('chevron-down', 20)],
        onTap: isOpen ? undefined : open,
      }),
      isOpen
        ? html`
            <div id="Btn_${link}" class="member_actions">
              ${
                rights
                  ? button(
                      labelWithContext(Lang_txt_G[txtG.permissions], name),
                      () => Function_SupervisorsPermissions(rights, name, link),
                      {
                        id: `BtnSP_${link}`,
                        kind: 'secondary',
                        icon: 'sliders',
                      },
                    )
                  : nothing
              }
              ${access(member)}
              ${removal(member)}
            </div>`
        : nothing,
    ],
    { id: `AficheID_${link}` },
  )
}

const startInvitation = () => {
  // One invitation is enough, however often the tab is tapped.
  invite ??= staffInvitationCard()
  draw()
}

/** The next colleague has buttons of their own, not those that removed this one. */
const ownCard = (member: StaffMember) => keyed(member.link, memberCard(member))

const colleagues = () => {
  if (!members) return loadingState()
  if (!members.length) {
    const add = button(Lang_txt_G[txtG.addNew], startInvitation, { icon: 'user-plus' })
    return emptyState(Lang_txt_G[txtG.noSupervisors], undefined, add)
  }
  return longList(members, ownCard, { dependsOn: ({ link, state }) => `${opened.has(link)} ${state}` })
}

const list = () => html`
  ${card(
    row({
      leading: avatar('', accountPicture(persistent.accountIcon)),
      title: currentAccess().account,
      text: Lang_txt_G[txtG.accountNumber],
    }),
  )}
  ${heading(Lang_txt_G[txtG.supervisorList])}
  <div id="id_ListeAdminCOPMTEGENERAL">${colleagues()}</div>`

const words = {
  fr: { add: 'Ajouter', transfer: 'Transférer' },
  ar: { add: 'إضافة', transfer: 'نقل' },
  en: { add: 'Add', transfer: 'Transfer' },
}

export default settingsScreen({
  guards: [
    () => {
      if (!['', 'n'].includes(persistent.canHaveStaff)) return true
      persistent.startScreen = ''
      toMenu()
      return false
    },
    requireAdmin,
  ],
  load: async () => {
    const codes = [settingsFoundCode, nothingFoundCode]
    members = (await ask(Gistion_Supervisors_AutoLoding, () => ({}), { codes, otherCode: 'leaveAccount' })).members
  },
  view: () => html`
    ${settingsHead(Lang_txt_G[txtG.supervisors])}
    ${tabBar(
      [
        {
          id: 'idgoto_p1',
          icon: 'users',
          label: Lang_txt_G[txtG.list],
          active: !invite,
          onTap: () => runAfterTapFeedback(reloadScreen),
        },
        {
          id: 'idgoto_p2',
          icon: 'user-plus',
          label: labelWithContext(localized(words).add, Lang_txt_G[txtG.addSupervisorByQr]),
          active: invite !== undefined,
          onTap: startInvitation,
        },
        {
          id: 'idgoto_p3',
          icon: 'smartphone',
          label: labelWithContext(localized(words).transfer, Lang_txt_G[txtG.transferAccount]),
          onTap: () => openScreen('Gistion_page_G2_Relocate', { target: 'content', delayMs: 400 }),
        },
      ],
      { label: Lang_txt_G[txtG.supervisors], labelsBelow: true },
    )}
    ${invite ? invite() : list()}`,
})
