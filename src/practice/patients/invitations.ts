// The screen on which a practice invites patients to its patient area, and sees the invitations that they haven't accepted yet.
import { html, nothing } from 'lit-html'
import { cache } from 'lit-html/directives/cache.js'
import { currentCountry } from '../../core/account/currentAccount'
import { goBack } from '../../core/back'
import { isCompleteNumber, toNationalNumber } from '../../core/formats/phoneNumbers'
import { Lang_txt, Lang_txt_G, localized } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { cardList } from '../../core/lists/cardList'
import { openScreen, reloadScreen } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { deleteUnsavedInput } from '../../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../../core/screen'
import { joinScreenParams, readScreenParams } from '../../core/screenParams'
import { session } from '../../core/storage/stores'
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
import { foreignNumberError } from '../../core/ui/texts/foreignNumberError'
import { outcomes } from '../../core/wire/codec'
import {
  alreadyInvitedCode,
  createPatientInvitationRequest,
  deletePatientInvitationRequest,
  type Invitation,
  listPatientInvitationsRequest,
} from '../../core/wire/patients'
import { itemGoneCode, successCode } from '../../core/wire/responseCodes'
import { patientCodeCard, requirePatientsSection } from './patientsSection'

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

// The parameter of this screen says which panel opens. `PAGE_` tells `unsavedInput.ts` that this isn't an item, so that what the
// user has typed is restored whichever panel opens.
const formPanel = 'PAGE_home'
const listPanel = 'PAGE_list'
type Panel = typeof formPanel | typeof listPanel

let panel: Panel = readScreenParams()[0] === listPanel ? listPanel : formPanel

const showPanel = (newPanel: Panel) => {
  panel = newPanel
  // If the screen reloads, the same panel opens again.
  session.screenParams = joinScreenParams('PATIENT', panel)
  redrawScreen()
}

const reopenWithPanel = (newPanel: Panel, reload: () => void = reloadScreen) => {
  session.screenParams = joinScreenParams('PATIENT', newPanel)
  reload()
}

// ---- Inviting a patient ----
// The practice chooses a code, and the patient enters it in the app on their own phone: see `src/accounts/patientCode.ts`.

let typedPhone = ''
let typedCode = ''

const phoneControl = () => {
  const isIncomplete = typedPhone !== '' && !isCompleteNumber(typedPhone)
  return field({
    id: 'idtele',
    label: Lang_txt_G[txtG.phoneNumber],
    type: 'tel',
    inputmode: 'numeric',
    icon: 'phone',
    placeholder: currentCountry().example,
    value: typedPhone,
    error: isIncomplete && foreignNumberError(typedPhone),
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
  const isComplete = isCompleteNumber(typedPhone) && typedCode.length === codeLength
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
      [outcomes.done]: () => reopenWithPanel(listPanel),
      [outcomes.refused]: () => reopenWithPanel(formPanel, reloadScreen),
      [outcomes.nothingToDo]: () => reopenWithPanel(formPanel, reloadScreen),
      // The patient is already invited.
      [errorOutcome]: () => showExistingInvitationOrPatient(phone),
    },
  })

const invitePatient = async (phone: string, code: string): Promise<Outcome> => {
  const response = await sendRequest(createPatientInvitationRequest, () => ({ phone, code }), {
    codes: [successCode, alreadyInvitedCode],
    unexpectedCodeAction: 'openShell',
  })
  return response.code === alreadyInvitedCode ? errorOutcome : response.outcome
}

const showExistingInvitationOrPatient = async (phone: string) => {
  await loadInvitations()
  deleteUnsavedInput()
  if (isInvited(phone)) return reopenWithPanel(listPanel)
  // The search screen looks for the phone number at once.
  const params = joinScreenParams('PATIENT', phone)
  openScreen('HomeAplication_p11-fichepatient_recherche', { target: 'content', params })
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
        [outcomes.done]: () => reopenWithPanel(listPanel),
        // Opens the form, as after a refused invitation.
        [outcomes.refused]: () => reopenWithPanel(formPanel, reloadScreen),
        [outcomes.nothingToDo]: () => reopenWithPanel(formPanel, reloadScreen),
        // A colleague has already deleted the invitation. The button shows this for a second longer than other outcomes.
        [errorOutcome]: () => reopenWithPanel(listPanel, () => reloadScreen(1000)),
      },
    }),
  })
}

const deleteInvitation = async (id: string): Promise<Outcome> => {
  const { code, outcome } = await sendRequest(deletePatientInvitationRequest, () => ({ id }), {
    codes: [successCode, itemGoneCode],
    unexpectedCodeAction: 'openShell',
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
  return html`<div id="PAGE_list">${cardList(pendingInvitations, pendingInvitationCard)}</div>`
}

// ---- The screen ----

const tabs = () => {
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
  load: loadInvitations,
  // While the user looks at the list, `cache` keeps what they have typed, and the button, which may still be busy. If they
  // delete an invitation meanwhile, the first response reloads the screen, and they can check the other change in the list.
  view: () => html`
    ${tabs()}
    ${pageHeader(panel === formPanel ? Lang_txt_G[txtG.addPatient] : Lang_txt[txt.addPatients], { back: goBack })}
    ${cache(panel === formPanel ? invitationForm() : nothing)}
    ${panel === listPanel ? invitationList() : nothing}`,
})

// Exported under the names that the platform's documentation uses.
export { deleteInvitation as function_dell, invitePatient as function_addnew }
