// Invites patients to the practice's patient area. The practice chooses a code, and the patient enters it in the app on their
// own phone.
import { html, nothing } from 'lit-html'
import { currentCountry } from '../../core/account'
import { goBack, openShell } from '../../core/back'
import { isCompleteNumber, phoneDigitCountHint, toNationalNumber } from '../../core/formats/phoneNumbers'
import { Lang_txt, Lang_txt_G, localized } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { lazyCardList } from '../../core/lists/longList'
import { openScreen, reloadScreen } from '../../core/navigation'
import { reloadWithMessage } from '../../core/reloadWithMessage'
import type { RequestOptions } from '../../core/request/requestOptions'
import { sendRequest } from '../../core/request/sendRequest'
import { discardUnsavedInput } from '../../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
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
import { patientCodeCard, requirePatientsSection } from './shared'

const formPanel = 'PAGE_home'
const listPanel = 'PAGE_list'
type Panel = typeof formPanel | typeof listPanel

/** These texts are followed by the name of the card on which the patient enters the code. */
const codeInstructions = {
  fr: 'Choisissez un code et donnez-le à votre patient. Il le saisit sur son téléphone, sous\u00a0:',
  ar: 'اختر رمزا وأعطه لمريضك. سيدخله في هاتفه ضمن:',
  en: 'Choose a code and give it to your patient. They enter it on their own phone, under:',
}

const codeLength = 4
const { example: exampleNumber } = currentCountry()

/** What the screen displays: the form for a new invitation, or the list of pending ones. */
let panel: Panel = readScreenParams()[0] === listPanel ? listPanel : formPanel
/** The invitations that patients haven't accepted yet. Undefined while they are loading. */
let pendingInvitations: Invitation[] | undefined
let typedPhone = ''
/** The typed code. Cleared when another panel opens, because the boxes for the code are empty when the form reappears. */
let typedCode = ''

/** Requests the invitations that patients haven't accepted yet. */
const fetchInvitations = async () => {
  const response = await sendRequest(listPatientInvitationsRequest, () => ({}), {
    unexpectedCodeAction: 'leaveAccount',
  })
  pendingInvitations = response.invitations
}

/** Whether there is a pending invitation for the phone number. */
const hasPendingInvitation = (number = '') =>
  pendingInvitations?.some(invitation => toNationalNumber(invitation.phone) === toNationalNumber(number))

// ---- Inviting a patient, or deleting an invitation ----

/** Returns a function that stores which panel to open next, and reloads the screen by calling `reload`. */
const reloadPanel = (panelToOpen: Panel, reload: () => void) => () => {
  setScreenParams('PATIENT', panelToOpen)
  reload()
}

/** How much longer the button displays an error than other outcomes. */
const errorDisplayMs = 1000

/** After inviting a patient or deleting an invitation, the screen reloads. The outcome decides which panel is then open. */
const reloadAfterOutcome: Partial<Record<Outcome, () => void>> = {
  [outcomes.done]: reloadPanel(listPanel, reloadScreen),
  [outcomes.refused]: reloadPanel(formPanel, reloadWithMessage),
  [outcomes.nothingToDo]: reloadPanel(formPanel, reloadWithMessage),
  [errorOutcome]: reloadPanel(listPanel, () => reloadWithMessage(errorDisplayMs)),
}

/** Returns the outcome of inviting a patient or deleting an invitation. */
const outcomeOf = ({ code, outcome }: { code: string; outcome: Outcome }) => {
  // It's an error if the patient was already invited, or the invitation already deleted. But if an earlier attempt to send this
  // request has done that, the outcome is `done`.
  const wasAlreadyDone = code !== successCode && outcome !== outcomes.done
  return wasAlreadyDone ? errorOutcome : outcome
}

/** If the servers keep responding with an unexpected code or state, the shell opens this screen again. */
const reopenScreenAfterFailure = {
  unexpectedCodeFallback: openShell,
  unexpectedStateFallback: openShell,
} satisfies RequestOptions

/** Invites the patient, and returns the outcome. */
const invitePatient = async () =>
  outcomeOf(
    await sendRequest(createPatientInvitationRequest, () => ({ phone: typedPhone, code: typedCode }), {
      codes: [successCode, alreadyInvitedCode],
      ...reopenScreenAfterFailure,
    }),
  )

/** Tells `sendRequest` that a request saves none of the form's fields, so that the user's unsaved input is kept. */
const keepUnsavedInput = { savedFields: [] }

/** Deletes an invitation, and returns the outcome. What the user has typed for a new invitation is kept. */
const deleteInvitation = async (id: string) =>
  outcomeOf(
    await sendRequest(deletePatientInvitationRequest, () => ({ id }), {
      codes: [successCode, itemGoneCode],
      ...reopenScreenAfterFailure,
      ...keepUnsavedInput,
    }),
  )

const noDelay = undefined

/** Opens the list of pending invitations, with a message saying that the phone number has already been invited. */
const openListWithInvitedMessage = reloadPanel(listPanel, () => reloadWithMessage(noDelay, 'invited'))

/** Opens the screen for searching patients, which searches for the phone number at once. */
const searchPatient = (phone: string) => {
  setScreenParams('PATIENT', phone)
  openScreen('HomeAplication_p11-fichepatient_recherche', { target: 'content' })
}

/**
 * Called if the phone number was already invited. Shows the pending invitation or, if the patient has accepted it, searches
 * for the patient.
 */
const showExistingPatient = async () => {
  await fetchInvitations()
  const phone = typedPhone
  discardUnsavedInput()
  if (hasPendingInvitation(phone)) openListWithInvitedMessage()
  else searchPatient(phone)
}

// ---- The view ----

/** Shows the form or the list of invitations, and stores which of them to open if the screen reloads. */
const showPanel = (newPanel: Panel) => {
  const isOtherPanel = newPanel !== panel
  if (isOtherPanel) typedCode = ''
  panel = newPanel
  setScreenParams('PATIENT', panel)
  redrawScreen()
}

/** Returns the button that sends the invitation. */
const inviteButton = () =>
  buttonWithStatus(Lang_txt_G[txtG.addNew], invitePatient, {
    id: 'idbtnCLICK',
    icon: 'user-plus',
    // The outcome is an error if the phone number was already invited.
    afterOutcome: { ...reloadAfterOutcome, [errorOutcome]: showExistingPatient },
  })

const phoneControl = () => {
  const isIncomplete = typedPhone !== '' && !isCompleteNumber(typedPhone)
  return field({
    id: 'idtele',
    label: Lang_txt_G[txtG.phoneNumber],
    type: 'tel',
    inputmode: 'numeric',
    icon: 'phone',
    placeholder: exampleNumber,
    value: typedPhone,
    hint: isIncomplete && phoneDigitCountHint(),
    onInput: typed => {
      typedPhone = toNationalNumber(typed)
      redrawScreen()
    },
  })
}

const codeControl = () =>
  codeInput({
    id: 'idcode',
    length: codeLength,
    label: Lang_txt_G[txtG.secretCode],
    onInput: typed => {
      typedCode = typed
      redrawScreen()
    },
  })

/** Returns the title of the card on which patients enter their code: the first line of the card's text. */
const patientCardName = () => Lang_txt_G[txtG.patientArea].split('\n')[0]

/**
 * Returns the form for inviting a patient by phone number and code, with instructions for the patient. The button appears
 * when the number and the code are complete.
 */
const invitationForm = () => {
  const isComplete = isCompleteNumber(typedPhone) && typedCode.length === codeLength
  return html`
  ${card(
    [
      phoneControl(),
      html`<p class="code_label">${Lang_txt_G[txtG.secretCode]}</p>`,
      codeControl(),
      html`<p class="code_where">${localized(codeInstructions)} <strong>${patientCardName()}</strong></p>`,
    ],
    { id: 'PAGE_home' },
  )}
  ${isComplete ? pageFooter(inviteButton()) : nothing}`
}

/** Returns a card for an invitation that the patient hasn't accepted yet, with a button that deletes the invitation. */
const pendingInvitationCard = (invitation: Invitation) => {
  const { id, phone, name, date } = invitation
  return patientCodeCard(invitation, {
    title: phone || '—',
    text: html`<strong>${name}</strong><br>${date}`,
    controls: buttonWithStatus(labelWithScreenReaderText(Lang_txt_G[txtG.remove], phone), () => deleteInvitation(id), {
      kind: 'secondary',
      icon: 'trash',
      afterOutcome: reloadAfterOutcome,
    }),
  })
}

/** Renders the list of pending invitations. If there are none, shows a button that opens the form for inviting a patient. */
const invitationList = () => {
  if (!pendingInvitations) return loadingMessage()
  if (!pendingInvitations.length) {
    return emptyState(
      Lang_txt_G[txtG.nothingToDisplay],
      undefined,
      button(Lang_txt_G[txtG.addNew], () => showPanel(formPanel), { icon: 'user-plus' }),
    )
  }
  return html`<div id="PAGE_list">${lazyCardList(pendingInvitations, pendingInvitationCard)}</div>`
}

/** Returns the tabs for the form and the list of invitations. */
const tabs = () =>
  tabBar(
    [
      {
        id: 'idgoto_padd',
        icon: 'plus',
        label: Lang_txt_G[txtG.addNew],
        active: panel === formPanel,
        onTap: () => showPanel(formPanel),
      },
      {
        id: 'idgoto_plist',
        icon: 'list',
        label: Lang_txt_G[txtG.list],
        active: panel === listPanel,
        onTap: () => showPanel(listPanel),
      },
    ],
    { id: 'invitation_tabs', label: Lang_txt_G[txtG.addPatient], labelsBelow: true },
  )

export default defineScreen({
  window: 'framed',
  guards: [requirePatientsSection],
  load: fetchInvitations,
  reopenForm: ({ idtele: phoneField }) => {
    // If the phone number in the form is the one that was sent, the invitation may exist although there was no response.
    const mayBeInvited = phoneField !== undefined && phoneField.sent === phoneField.now
    if (!mayBeInvited) return
    // Show the list, so that the user sees whether the invitation was created.
    panel = listPanel
    if (hasPendingInvitation(phoneField.now)) discardUnsavedInput()
  },
  view: () => html`
    ${tabs()}
    ${pageHeader(panel === formPanel ? Lang_txt_G[txtG.addPatient] : Lang_txt[txt.addPatients], { back: goBack })}
    ${panel === formPanel ? invitationForm() : invitationList()}`,
})

// Exported under the names that the platform's documentation uses.
export { deleteInvitation as function_dell, invitePatient as function_addnew }
