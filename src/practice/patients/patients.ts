// A practice's patients, on four screens: the start screen, the invitations to the patient area, a search by name, and the list of
// all patients who have accepted an invitation.
import { html, nothing } from 'lit-html'
import './patients.css'
import { currentCountry } from '../../core/account/currentAccount'
import { menuTab, sectionMenu } from '../../core/account/sectionMenu'
import { goBack } from '../../core/back'
import { isCompleteNumber, toNationalNumber } from '../../core/formats/phoneNumbers'
import { requireSectionAccess } from '../../core/guards'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { cardList } from '../../core/lists/cardList'
import { nameSearchFieldAndResults } from '../../core/lists/nameSearch'
import { pagedList } from '../../core/lists/pagedList'
import { openScreen, pressEffectMs, redirectDelayMs, reloadScreen } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../../core/screen'
import { joinScreenParams, readScreenParams, requireScreenParams } from '../../core/screenParams'
import { persistent, session } from '../../core/storage/stores'
import {
  avatar,
  buttonWithStatus,
  card,
  codeInput,
  emptyState,
  errorOutcome,
  field,
  iconButton,
  labelWithScreenReaderText,
  loadingMessage,
  type Outcome,
  oneAtATime,
  pageFooter,
  pageHeader,
  row,
  tabBar,
  tile,
  tileGrid,
  uiText,
} from '../../core/ui'
import { outcomes } from '../../core/wire/codec'
import {
  alreadyInvitedCode,
  createPatientInvitationRequest,
  deletePatientInvitationRequest,
  type Invitation,
  linkedPatient,
  listPatientInvitationsRequest,
  listPatientsRequest,
  searchPatientsRequest,
} from '../../core/wire/patients'
import { itemGoneCode, successCode } from '../../core/wire/responseCodes'

// The parameter of the screen for invitations says whether it opens with the form or the list.
const formPanel = 'PAGE_home'
const listPanel = 'PAGE_list'
type Panel = typeof formPanel | typeof listPanel

// ---- The start screen ----

type PatientsScreen = 'fichepatient_plus' | 'fichepatient_recherche' | 'fichepatient_list'

const openPatientsScreen = (name: PatientsScreen): void =>
  openScreen(`HomeAplication_p11-${name}`, {
    target: 'content',
    delayMs: pressEffectMs,
    params: joinScreenParams('PATIENT', formPanel),
  })

/** A service without `onTap` doesn't exist yet. */
const serviceTile = (name: string, label: string, onTap?: () => void) =>
  tile({
    id: `pageclick_${name}`,
    icon: `photo/patientdentiste/${name}.png`,
    label,
    labelId: `txt_${name}`,
    unavailable: !onTap,
    onTap: onTap ?? (() => {}),
  })

export const patientsHome = defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.more),
  guards: [requireSectionAccess(() => persistent.hasAppointments)],
  view: () => [
    pageHeader(Lang_txt[txt.patientFiles], { back: goBack }),
    tileGrid([
      serviceTile('fichepatient_plus', Lang_txt[txt.addPatients], () => openPatientsScreen('fichepatient_plus')),
      serviceTile('fichepatient_recherche', Lang_txt[txt.patientFilesTile], () =>
        openPatientsScreen('fichepatient_recherche'),
      ),
      serviceTile('bill', Lang_txt[txt.billing]),
      serviceTile('actualitespublicites', Lang_txt[txt.newsAndAnnouncements]),
      serviceTile('settings', Lang_txt[txt.patientSettings]),
    ]),
  ],
})

/** The other screens only open from the start screen. */
const requirePatientsSection = requireScreenParams(['PATIENT'], () =>
  openScreen('HomeAplication_p11', { target: 'content', delayMs: redirectDelayMs }),
)

/** Shows the code that the practice has given to a patient. */
const cardWithCode = (
  { id, code }: Invitation,
  { title, text, controls }: Record<'title' | 'text' | 'controls', unknown>,
) =>
  card(
    html`
      ${row({ leading: 'user', title, text })}
      <div class="invitation_foot"><strong class="invitation_code"><span>${uiText('code')}</span> ${code}</strong> ${controls}</div>`,
    { id: `Listafiche_${id}` },
  )

// ---- Inviting a patient ----
// The practice chooses a code, and the patient enters it in the app on their own phone: see `src/accounts/patientCode.ts`.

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
          buttonWithStatus(Lang_txt_G[txtG.addNew], invitePatient, {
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

// ---- The invitations that no patient has accepted yet ----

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

export const invitations = defineScreen({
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

// ---- Searching for a patient ----

const patientTabs = (active: 'recherche' | 'list') => {
  const tabFor = (screen: 'recherche' | 'list') => ({
    id: `idgoto_p${screen}`,
    active: screen === active,
    onTap: () => openPatientsScreen(`fichepatient_${screen}`),
  })
  return tabBar(
    [
      { ...tabFor('recherche'), icon: 'search', label: Lang_txt_G[txtG.searchByName] },
      { ...tabFor('list'), icon: 'list', label: Lang_txt[txt.allPatients] },
    ],
    { id: 'patients_tabs', label: Lang_txt[txt.patientFiles], labelsBelow: true },
  )
}

const foundPatients = nameSearchFieldAndResults({
  request: async name => (await sendRequest(searchPatientsRequest, () => ({ name }))).patients,
  card: patient =>
    cardWithCode(patient, {
      title: patient.name,
      text: html`${patient.phone}<br>${patient.date}`,
      controls: [
        iconButton('info', Lang_txt[txt.generalInformation], () => {}, { unavailable: true }),
        iconButton('receipt', Lang_txt[txt.billing], () => {}, { unavailable: true }),
      ],
    }),
})

export const patientSearch = defineScreen({
  window: 'framed',
  guards: [requirePatientsSection],
  view: () => html`
    ${patientTabs('recherche')}
    ${pageHeader(Lang_txt[txt.searchPatients], { back: goBack, actions: foundPatients.statusIcon() })}
    ${foundPatients.view(Lang_txt[txt.patientName])}`,
})

// ---- All patients ----

const allPatients = pagedList({
  owner: 'HomeAplication_p11-fichepatient_list',
  rowCodec: linkedPatient,
  request: (offset, anchor) => sendRequest(listPatientsRequest, () => ({ offset, anchor })),
  anchor: ({ time }) => time,
})

export const patientList = defineScreen({
  window: 'framed',
  guards: [requirePatientsSection],
  load: allPatients.load,
  view: () => [
    patientTabs('list'),
    pageHeader(Lang_txt[txt.allPatients], { back: goBack }),
    allPatients.view(
      ({ name, phone, photo }) => card(row({ leading: avatar(photo), title: name, text: phone })),
      emptyState(Lang_txt_G[txtG.nothingToDisplay]),
    ),
  ],
})

// Exported under the names that the platform's documentation uses.
export { deleteInvitation as function_dell, invitePatient as function_addnew, openPatientsScreen as fonction_gotopage }
