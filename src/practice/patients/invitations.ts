// The screen where a practice invites patients to the app, with a form and a list of the invitations that no patient has accepted
// yet. The practice chooses a code, and the patient enters it on their own phone: see `src/accounts/patientCode.ts`.
import { html, nothing } from 'lit-html'
import './patients.css'
import { currentCountry } from '../../core/account/currentAccount'
import { goBack } from '../../core/back'
import { isCompleteNumber, toNationalNumber } from '../../core/formats/phoneNumbers'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { cardList } from '../../core/lists/cardList'
import { reloadScreen } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../../core/screen'
import { joinScreenParams, readScreenParams } from '../../core/screenParams'
import { session } from '../../core/storage/stores'
import {
  buttonWithStatus,
  card,
  codeInput,
  emptyState,
  errorOutcome,
  field,
  labelWithScreenReaderText,
  loadingMessage,
  type Outcome,
  oneAtATime,
  pageFooter,
  pageHeader,
  tabBar,
} from '../../core/ui'
import { outcomes } from '../../core/wire/codec'
import {
  alreadyInvitedCode,
  createPatientInvitationRequest,
  deletePatientInvitationRequest,
  type Invitation,
  listPatientInvitationsRequest,
} from '../../core/wire/patients'
import { itemGoneCode, successCode } from '../../core/wire/responseCodes'
import { cardWithCode, requirePatientsSection } from './patients'

// ---- The panels. The screen's parameter says which one opens. ----

const formPanel = 'PAGE_home'
const listPanel = 'PAGE_list'
type Panel = typeof formPanel | typeof listPanel

let panel: Panel = readScreenParams()[0] === listPanel ? listPanel : formPanel

const showPanel = (newPanel: Panel) => {
  panel = newPanel
  redrawScreen()
}

const reloadWithPanel = (newPanel: Panel, delayMs?: number) => {
  session.screenParams = joinScreenParams('PATIENT', newPanel)
  reloadScreen(delayMs)
}

/** What happens after an invitation or a deletion. The button has already shown the outcome for half a second. */
const afterOutcome = {
  [outcomes.done]: () => reloadWithPanel(listPanel),
  [outcomes.refused]: () => reloadWithPanel(formPanel),
  [outcomes.nothingToDo]: () => reloadWithPanel(formPanel),
  // The patient is already invited, or the invitation is already deleted.
  [errorOutcome]: () => reloadWithPanel(listPanel, 1000),
}

// ---- The form ----

let typedPhone = ''
let typedCode = ''

const invitationForm = () => html`
  ${card([
    field({
      id: 'idtele',
      label: Lang_txt_G[txtG.phoneNumber],
      type: 'tel',
      inputmode: 'numeric',
      icon: 'phone',
      placeholder: currentCountry().example,
      value: typedPhone,
      onInput: typed => {
        typedPhone = toNationalNumber(typed)
        redrawScreen()
      },
    }),
    html`<p class="code_label">${Lang_txt_G[txtG.secretCode]}</p>`,
    codeInput({
      id: 'idcode',
      length: 4,
      label: Lang_txt_G[txtG.secretCode],
      autocomplete: 'off',
      onInput: typed => {
        typedCode = typed
      },
    }),
  ])}
  ${
    isCompleteNumber(typedPhone)
      ? pageFooter(
          buttonWithStatus(Lang_txt_G[txtG.addNew], oneAtATime(invitePatient), {
            id: 'idbtnCLICK',
            icon: 'user-plus',
            afterOutcome,
          }),
        )
      : nothing
  }`

const invitePatient = async (): Promise<Outcome> => {
  const { code, outcome } = await sendRequest(
    createPatientInvitationRequest,
    () => ({ phone: typedPhone, code: typedCode }),
    { codes: [successCode, alreadyInvitedCode], unexpectedCodeAction: 'openShell' },
  )
  return code === alreadyInvitedCode ? errorOutcome : outcome
}

// ---- The list ----

let pendingInvitations: Invitation[] | undefined

const pendingInvitationCard = (invitation: Invitation) => {
  const { id, phone, name, date } = invitation
  return cardWithCode(invitation, {
    title: phone,
    text: html`<strong>${name}</strong><br>${date}`,
    controls: buttonWithStatus(
      labelWithScreenReaderText(Lang_txt_G[txtG.remove], phone),
      oneAtATime(() => deleteInvitation(id)),
      { kind: 'secondary', icon: 'trash', afterOutcome },
    ),
  })
}

const deleteInvitation = async (id: string): Promise<Outcome> => {
  const { code, outcome } = await sendRequest(deletePatientInvitationRequest, () => ({ id }), {
    codes: [successCode, itemGoneCode],
    unexpectedCodeAction: 'openShell',
  })
  // After a lost response, the outcome is `done`: an earlier attempt has probably deleted the invitation.
  return code === itemGoneCode && outcome !== outcomes.done ? errorOutcome : outcome
}

const invitationList = () => {
  if (!pendingInvitations) return loadingMessage()
  if (!pendingInvitations.length) return emptyState(Lang_txt_G[txtG.nothingToDisplay])
  return cardList(pendingInvitations, pendingInvitationCard)
}

// ---- The screen ----

const invitationTabs = () => {
  const tabFor = (tabPanel: Panel) => ({ active: tabPanel === panel, onTap: () => showPanel(tabPanel) })
  return tabBar(
    [
      { ...tabFor(formPanel), id: 'idgoto_padd', icon: 'plus', label: Lang_txt_G[txtG.addNew] },
      { ...tabFor(listPanel), id: 'idgoto_plist', icon: 'list', label: Lang_txt_G[txtG.list] },
    ],
    { id: 'invitation_tabs', label: Lang_txt_G[txtG.addPatient], labelsBelow: true },
  )
}

export default defineScreen({
  window: 'framed',
  guards: [requirePatientsSection],
  load: async () => {
    const response = await sendRequest(listPatientInvitationsRequest, () => ({}), {
      unexpectedCodeAction: 'leaveAccount',
    })
    pendingInvitations = response.invitations
  },
  // The other panel is only hidden, so that an unsent invitation stays in its fields.
  view: () => html`
    ${invitationTabs()}
    ${pageHeader(panel === formPanel ? Lang_txt_G[txtG.addPatient] : Lang_txt[txt.addPatients], { back: goBack })}
    <div id=${formPanel} ?hidden=${panel !== formPanel}>${invitationForm()}</div>
    <div id=${listPanel} ?hidden=${panel !== listPanel}>${invitationList()}</div>`,
})

// Exported under the names that the platform's documentation uses.
export { deleteInvitation as function_dell, invitePatient as function_addnew }
