// The members of a union, on three screens: a search by name, the list of all members, and the people who have asked to join.
import { html } from 'lit-html'
import './unions.css'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { nameSearchFieldAndResults } from '../core/lists/nameSearch'
import { pagedList } from '../core/lists/pagedList'
import { openScreen, pressEffectMs, redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { requireScreenParams } from '../core/screenParams'
import {
  avatar,
  buttonWithStatus,
  card,
  emptyState,
  errorOutcome,
  type IconName,
  iconButton,
  labelWithScreenReaderText,
  loadingMessage,
  type Outcome,
  oneAtATime,
  pageHeader,
  row,
  tabBar,
} from '../core/ui'
import { openAlert } from '../core/ui/popup'
import { outcomes } from '../core/wire/codec'
import { itemGoneCode, successCode } from '../core/wire/responseCodes'
import {
  acceptUnionApplicantRequest,
  listUnionApplicantsRequest,
  listUnionMembersRequest,
  memberRow,
  searchUnionMembersRequest,
} from '../core/wire/unions'
import type { ResponseOf } from '../core/wire/verb'

const requireMembersSection = requireScreenParams(['ABONNE'], () =>
  openScreen('HomeAplication_SyndicatsDL_p1', { target: 'content', delayMs: redirectDelayMs }),
)

type MembersScreen = 'Abonne' | 'List' | 'Waiting'

const tabs = (active: MembersScreen) => {
  const tab = (name: MembersScreen, id: string, icon: IconName, label: string) => ({
    id,
    icon,
    label,
    active: name === active,
    onTap: () => openScreen(`HomeAplication_SyndicatsDL_p3-${name}`, { target: 'content', delayMs: pressEffectMs }),
  })
  return tabBar(
    [
      tab('Abonne', 'idgoto_precherche', 'search', Lang_txt_G[txtG.searchByName]),
      tab('List', 'idgoto_prlist', 'list', Lang_txt[txt.allMembers]),
      tab('Waiting', 'idgoto_prwaiting', 'clock', Lang_txt[txt.membershipRequests]),
    ],
    { id: 'members_tabs', label: Lang_txt[txt.members], labelsBelow: true },
  )
}

// ---- Searching for a member ----

const foundMembers = nameSearchFieldAndResults({
  request: async text => (await sendRequest(searchUnionMembersRequest, () => ({ text }))).members,
  card: ({ id, name, phone, place, date, avatar: picture }) =>
    card(
      row({
        leading: avatar(picture),
        title: name,
        text: html`<bdi>${phone}</bdi><br>${place}<br><small>${date}</small>`,
        trailing: iconButton('info', `N° ${id}`, () => openAlert(id)),
      }),
      { id: `afichePro_${id}` },
    ),
})

export const memberSearch = defineScreen({
  window: 'framed',
  guards: [requireMembersSection],
  view: () => html`
    ${tabs('Abonne')}
    ${pageHeader(Lang_txt_G[txtG.searchByName], { id: 'txt_top', back: goBack, actions: foundMembers.statusIcon() })}
    ${foundMembers.view(Lang_txt[txt.memberName])}`,
})

// ---- All members ----

const allMembers = pagedList({
  owner: 'HomeAplication_SyndicatsDL_p3-List',
  rowCodec: memberRow,
  request: (offset, anchor) => sendRequest(listUnionMembersRequest, () => ({ offset, anchor })),
  anchor: ({ time }) => time,
})

export const memberList = defineScreen({
  window: 'framed',
  guards: [requireMembersSection],
  load: allMembers.load,
  view: () => [
    tabs('List'),
    pageHeader(Lang_txt[txt.allMembers], { id: 'txt_top1', back: goBack }),
    allMembers.view(
      ({ id, name, place, avatar: picture }) =>
        card(row({ leading: avatar(picture), title: name, text: place }), { id: `afichelistx_${id}` }),
      emptyState(Lang_txt_G[txtG.nothingToDisplay]),
    ),
  ],
})

// ---- The people who have asked to join ----

type Applicant = ResponseOf<typeof listUnionApplicantsRequest>['applicants'][number]

let applicants: Applicant[] | undefined

const applicantCard = ({ id, name, city, date }: Applicant) =>
  card(
    [
      row({ leading: 'img/svg/user-commntes.svg', title: name, text: html`${city}<br><small>${date}</small>` }),
      buttonWithStatus(
        labelWithScreenReaderText(Lang_txt[txt.accept], name),
        oneAtATime(() => acceptApplicant(id)),
        {
          id: `btn_click_${id}`,
          stateId: `afiche_action_${id}`,
          icon: 'check',
          afterOutcome: {
            [outcomes.done]: reloadScreen,
            [outcomes.refused]: reloadScreen,
            // Errors are displayed for a second longer.
            [errorOutcome]: () => reloadScreen(1000),
          },
        },
      ),
    ],
    { id: `afichePro_${id}`, class: 'request' },
  )

const acceptApplicant = async (id: string): Promise<Outcome> => {
  const { code, outcome } = await sendRequest(acceptUnionApplicantRequest, () => ({ id }), {
    codes: [successCode, itemGoneCode],
    unexpectedCodeAction: 'openShell',
  })
  if (outcome === outcomes.done) return outcomes.done
  return code === itemGoneCode ? errorOutcome : outcomes.refused
}

const applicantList = () => {
  if (!applicants) return loadingMessage()
  return applicants.length ? applicants.map(applicantCard) : emptyState(Lang_txt[txt.noRequests], 'img/svg/waiting.svg')
}

export const membershipRequests = defineScreen({
  window: 'framed',
  guards: [requireMembersSection],
  load: async () => {
    const response = await sendRequest(listUnionApplicantsRequest, () => ({}), { unexpectedCodeAction: 'leaveAccount' })
    applicants = response.applicants
  },
  view: () => [
    tabs('Waiting'),
    pageHeader(Lang_txt[txt.membershipRequests], { id: 'txt_top', back: goBack }),
    applicantList(),
  ],
})

// Exported under the name that the platform's documentation uses.
export { acceptApplicant as function_active }
