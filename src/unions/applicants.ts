// Lists the people who have asked to join the union, with a button to accept each of them.
import { html } from 'lit-html'
import { goBack } from '../core/back'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import {
  buttonWithStatus,
  card,
  emptyState,
  errorOutcome,
  labelWithScreenReaderText,
  loadingMessage,
  type Outcome,
  oneAtATime,
  pageHeader,
  row,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { itemGoneCode, successCode } from '../core/wire/responseCodes'
import { acceptUnionApplicantRequest, listUnionApplicantsRequest } from '../core/wire/unions'
import type { ResponseOf } from '../core/wire/verb'
import { memberListTabs, requireUnionScreenParams } from './navigation'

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

export default defineScreen({
  window: 'framed',
  guards: [requireUnionScreenParams('ABONNE')],
  load: async () => {
    const response = await sendRequest(listUnionApplicantsRequest, () => ({}), {
      unexpectedCodeAction: 'leaveAccount',
    })
    applicants = response.applicants
  },
  view: () => [
    memberListTabs('Waiting'),
    pageHeader(Lang_txt[txt.membershipRequests], { id: 'txt_top', back: goBack }),
    applicantList(),
  ],
})

// Exported under the name that the platform's documentation uses.
export { acceptApplicant as function_active }
