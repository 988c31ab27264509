// The screen on which a practice invites patients to its patient area, and sees the invitations that they haven't accepted yet.
import { html, nothing } from 'lit-html'
import { cache } from 'lit-html/directives/cache.js'
import { currentCountry } from '../../core/account/currentAccount'
import { goBack, openShell } from '../../core/back'
import { isCompleteNumber, phoneDigitCountHint, toNationalNumber } from '../../core/formats/phoneNumbers'
import { Lang_txt, Lang_txt_G, localized } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { lazyCardList } from '../../core/lists/longList'
import { openScreen, reloadScreen, reloadWithMessage } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { discardUnsavedInput, type FieldChanges } from '../../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../../core/screen'
import { joinScreenParams, readScreenParams } from '../../core/screenParams'
import { persistent, session } from '../../core/storage/stores'
import {
  button,
  buttonWithStatus,
  card,
  codeInput,
  emptyState,
  errorOutcome,
  field,
  labelWithScreenReaderText,
  loadingMessage,
  type Outcome,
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
import {
  formPanel,
  type InvitationPanel,
  listPanel,
  panelParams,
  patientCodeCard,
  requirePatientsSection,
} from './patientsSection'

/** Undefined until they are loaded. */
let pendingInvitations: Invitation[] | undefined

const loadInvitations = async () => {
  const response = await sendRequest(listPatientInvitationsRequest, () => ({}), {
    unexpectedCodeAction: 'leaveAccount',
  })
  pendingInvitations = response.invitations
}

const isInvited = (phone: string) =>
  pendingInvitations?.some(invitation => toNationalNumber(invitation.phone) === toNationalNumber(phone)) ?? false

// ---- The panels: a form for inviting patients, and the list of pending invitations ----

let panel: InvitationPanel = readScreenParams()[0] === listPanel ? listPanel : formPanel

const showPanel = (newPanel: InvitationPanel) => {
  panel = newPanel
  // If the screen reloads, the same panel opens again.
  session.screenParams = panelParams(panel)
  redrawScreen()
}

const reloadWithList = () => {
  session.screenParams = panelParams(listPanel)
  reloadScreen()
}

/** Called after a refusal, even if the user wanted to delete an invitation. */
const reloadWithFormAndMessage = () => {
  session.screenParams = panelParams(formPanel)
  reloadWithMessage()
}

/** If the servers have refused all five attempts, opens the shell, which then shows this screen again. */
const afterLastAttempt = { unexpectedCodeFallback: openShell, unexpectedStateFallback: openShell }

// ---- Inviting a patient ----
// The practice chooses a code, and the patient enters it in the app on their own phone.
//
//   The servers                        The button shows    Then the app opens
//   invite the patient                 done                the list
//   refuse                             refused             the form, with a message
//   have already invited the patient   an error            the list, or the search if the patient has accepted
//   may have invited the patient                           the list, with a notice that the practice has to check it
//   can't save the invitation                              the form, with a message that nothing was changed
//
// If a response is lost, the app doesn't send the invitation again, because the patient may already be invited.

let typedPhone = ''
let typedCode = ''

/** If the number of digits isn't known for the practice's country, the practice can invite any number. */
const isPhoneComplete = () => (Number(currentCountry().digits) ? isCompleteNumber(typedPhone) : typedPhone !== '')

const phoneControl = () => {
  const isIncomplete = typedPhone !== '' && !isPhoneComplete()
  return field({
    id: 'idtele',
    label: Lang_txt_G[txtG.phoneNumber],
    type: 'tel',
    inputmode: 'numeric',
    icon: 'phone',
    placeholder: currentCountry().example,
    value: typedPhone,
    hint: isIncomplete && phoneDigitCountHint(),
    onInput: typed => {
      typedPhone = toNationalNumber(typed)
      redrawScreen()
    },
  })
}

const codeLength = 4

const codeControl = () =>
  codeInput({
    id: 'idcode',
    length: codeLength,
    label: Lang_txt_G[txtG.secretCode],
    autocomplete: 'off',
    onInput: typed => {
      typedCode = typed
      redrawScreen()
    },
  })

/** These texts are followed by the name of the card on which the patient enters the code. */
const codeInstructions = {
  fr: 'Choisissez un code et donnez-le à votre patient. Il le saisit sur son téléphone, sous\u00a0:',
  ar: 'اختر رمزا وأعطه لمريضك. سيدخله في هاتفه ضمن:',
  en: 'Choose a code and give it to your patient. They enter it on their own phone, under:',
}

const invitationForm = () => {
  const isComplete = isPhoneComplete() && typedCode.length === codeLength
  // The first line of the text is the title of the card.
  const [patientCardName] = Lang_txt_G[txtG.patientArea].split('\n')
  return html`
  ${card(
    [
      phoneControl(),
      html`<p class="code_label">${Lang_txt_G[txtG.secretCode]}</p>`,
      codeControl(),
      html`<p class="code_where">${localized(codeInstructions)} <strong>${patientCardName}</strong></p>`,
    ],
    { id: 'PAGE_home' },
  )}
  ${isComplete ? pageFooter(inviteButton(typedPhone, typedCode)) : nothing}`
}

const inviteButton = (phone: string, code: string) =>
  buttonWithStatus(Lang_txt_G[txtG.addNew], () => invitePatient(phone, code), {
    id: 'idbtnCLICK',
    icon: 'user-plus',
    afterOutcome: {
      [outcomes.done]: reloadWithList,
      [outcomes.refused]: reloadWithFormAndMessage,
      [outcomes.nothingToDo]: reloadWithFormAndMessage,
      [errorOutcome]: () => showExistingInvitationOrPatient(phone),
    },
  })

const invitePatient = async (phone: string, code: string): Promise<Outcome> => {
  const response = await sendRequest(createPatientInvitationRequest, () => ({ phone, code }), {
    codes: [successCode, alreadyInvitedCode],
    unconfirmedChangeFallback: reloadWithList,
    ...afterLastAttempt,
  })
  return response.code === alreadyInvitedCode ? errorOutcome : response.outcome
}

const showExistingInvitationOrPatient = async (phone: string) => {
  await loadInvitations()
  discardUnsavedInput()
  if (isInvited(phone)) {
    persistent.flashMessage = 'invited'
    reloadWithList()
    return
  }
  // The search screen looks for the phone number at once.
  const params = joinScreenParams('PATIENT', phone)
  openScreen('HomeAplication_p11-fichepatient_recherche', { target: 'content', params })
}

/** If the user left before it was clear whether a patient was invited, the phone number is still marked as sent. */
const showListIfMayBeInvited = ({ idtele: phoneField }: FieldChanges) => {
  if (!phoneField || phoneField.sent !== phoneField.now) return
  panel = listPanel
  if (isInvited(phoneField.now)) discardUnsavedInput()
}

// ---- The pending invitations ----

const pendingInvitationCard = (invitation: Invitation) => {
  const { id, phone, name, date } = invitation
  return patientCodeCard(invitation, {
    title: phone || '—',
    text: html`<strong>${name}</strong><br>${date}`,
    controls: buttonWithStatus(labelWithScreenReaderText(Lang_txt_G[txtG.remove], phone), () => deleteInvitation(id), {
      kind: 'secondary',
      icon: 'trash',
      afterOutcome: {
        [outcomes.done]: reloadWithList,
        [outcomes.refused]: reloadWithFormAndMessage,
        [outcomes.nothingToDo]: reloadWithFormAndMessage,
        [errorOutcome]: () => {
          session.screenParams = panelParams(listPanel)
          // The button displays errors for a second longer than other outcomes.
          reloadWithMessage(1000)
        },
      },
    }),
  })
}

const deleteInvitation = async (id: string): Promise<Outcome> => {
  const { code, outcome } = await sendRequest(deletePatientInvitationRequest, () => ({ id }), {
    codes: [successCode, itemGoneCode],
    // A deletion saves none of the fields, so the app keeps what the user has typed for a new invitation.
    savedFields: [],
    ...afterLastAttempt,
  })
  // If the outcome is `done`, an earlier attempt has probably deleted the invitation. Otherwise, it was a colleague.
  return code === itemGoneCode && outcome !== outcomes.done ? errorOutcome : outcome
}

const invitationList = () => {
  if (!pendingInvitations) return loadingMessage()
  if (!pendingInvitations.length) {
    const addButton = button(Lang_txt_G[txtG.addNew], () => showPanel(formPanel), { icon: 'user-plus' })
    return emptyState(Lang_txt_G[txtG.nothingToDisplay], undefined, addButton)
  }
  return html`<div id="PAGE_list">${lazyCardList(pendingInvitations, pendingInvitationCard)}</div>`
}

// ---- The screen ----

const tabs = () => {
  const tabFor = (tabPanel: InvitationPanel) => ({ active: tabPanel === panel, onTap: () => showPanel(tabPanel) })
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
  load: loadInvitations,
  beforeRestoringInput: showListIfMayBeInvited,
  // While the user looks at the list, `cache` keeps what they have typed, and the button, which may still be busy.
  view: () => html`
    ${tabs()}
    ${pageHeader(panel === formPanel ? Lang_txt_G[txtG.addPatient] : Lang_txt[txt.addPatients], { back: goBack })}
    ${cache(panel === formPanel ? invitationForm() : nothing)}
    ${panel === listPanel ? invitationList() : nothing}`,
})

// Exported under the names that the platform's documentation uses.
export { deleteInvitation as function_dell, invitePatient as function_addnew }
