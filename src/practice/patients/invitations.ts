// Invites patients to the practice's patient area. The practice chooses a code, and the patient enters it in the app on their
// own phone.
import { html, nothing } from 'lit-html'
import { currentCountry } from '../../core/account'
import { goBack } from '../../core/back'
import { isCompleteNumber, phoneDigitCountHint, toNationalNumber } from '../../core/formats/phoneNumbers'
import { Lang_txt, Lang_txt_G, localized } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { lazyCardList } from '../../core/lists/longList'
import { openScreen, reloadScreen } from '../../core/navigation'
import { reloadWithMessage } from '../../core/reloadWithMessage'
import { discardUnsavedInput } from '../../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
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
  pageFooter,
  pageHeader,
  tabBar,
} from '../../core/ui'
import { outcomes } from '../../core/wire/codec'
import type { Invitation } from '../../core/wire/patients'
import { deleteInvitation, fetchInvitations, invitePatient } from './invitationRequests'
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

let panel: Panel = readScreenParams()[0] === listPanel ? listPanel : formPanel
let pendingInvitations: Invitation[] | undefined
let typedPhone = ''
let typedCode = ''

const loadInvitations = async () => {
  pendingInvitations = await fetchInvitations()
}

const hasPendingInvitation = (number: string) =>
  pendingInvitations?.some(invitation => toNationalNumber(invitation.phone) === toNationalNumber(number))

// ---- After a change ----

/** The screen opens with this panel when it reloads. */
const storePanel = (panelToOpen: Panel) => setScreenParams('PATIENT', panelToOpen)

const reloadWithList = () => {
  storePanel(listPanel)
  reloadScreen()
}

const reloadWithFormAndMessage = () => {
  storePanel(formPanel)
  reloadWithMessage()
}

const afterChange = {
  [outcomes.done]: reloadWithList,
  [outcomes.refused]: reloadWithFormAndMessage,
  [outcomes.nothingToDo]: reloadWithFormAndMessage,
}

const showExistingInvitationOrPatient = async () => {
  await loadInvitations()
  discardUnsavedInput()
  if (hasPendingInvitation(typedPhone)) {
    persistent.flashMessage = 'invited'
    reloadWithList()
    return
  }
  // The patient has accepted the invitation. The search screen looks for the phone number at once.
  setScreenParams('PATIENT', typedPhone)
  openScreen('HomeAplication_p11-fichepatient_recherche', { target: 'content' })
}

// ---- The view ----

const showPanel = (newPanel: Panel) => {
  // When the form reappears, the boxes for the code are empty.
  if (newPanel !== panel) typedCode = ''
  panel = newPanel
  storePanel(panel)
  redrawScreen()
}

const inviteButton = () =>
  buttonWithStatus(Lang_txt_G[txtG.addNew], () => invitePatient(() => ({ phone: typedPhone, code: typedCode })), {
    id: 'idbtnCLICK',
    icon: 'user-plus',
    // An error means that the patient was already invited.
    afterOutcome: { ...afterChange, [errorOutcome]: showExistingInvitationOrPatient },
  })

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
    autocomplete: 'off',
    onInput: typed => {
      typedCode = typed
      redrawScreen()
    },
  })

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
  ${isComplete ? pageFooter(inviteButton()) : nothing}`
}

const pendingInvitationCard = (invitation: Invitation) => {
  const { id, phone, name, date } = invitation
  return patientCodeCard(invitation, {
    title: phone || '—',
    text: html`<strong>${name}</strong><br>${date}`,
    controls: buttonWithStatus(labelWithScreenReaderText(Lang_txt_G[txtG.remove], phone), () => deleteInvitation(id), {
      kind: 'secondary',
      icon: 'trash',
      afterOutcome: {
        ...afterChange,
        // The invitation was already deleted. The button displays this for a second longer than other outcomes.
        [errorOutcome]: () => {
          storePanel(listPanel)
          reloadWithMessage(1000)
        },
      },
    }),
  })
}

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
