// The requests for a practice's patients: those it has invited, and those who use the patient area.
import { type Decoded, list, outcome, pageOfLongList, paging, separatedFields, text, textOrVide } from './codec'
import { reads, writes, writesOnce } from './verb'

/** In the list of invitations, `name` is the colleague who invited the patient. In search results, it is the patient. */
export const invitation = separatedFields('<_>', { id: text, phone: text, code: text, date: text, name: text })
export type Invitation = Decoded<typeof invitation>

export const linkedPatient = separatedFields('<_>', {
  id: text,
  user: text,
  account: text,
  name: text,
  phone: text,
  photo: textOrVide,
  time: text,
})

export const listPatientsRequest = reads('RD3', 'Apps_DL__DentistePatient=DENTISTEPATIENT_listPatient', paging, {
  rows: pageOfLongList(linkedPatient),
})

export const listPatientInvitationsRequest = reads(
  'RD3',
  'Apps_DL__DentistePatient=DENTISTEPATIENT_listNotinstalle',
  {},
  { invitations: list('<__>', invitation) },
)

/** The response code if the phone number has already been invited. */
export const alreadyInvitedCode = '1191'

export const createPatientInvitationRequest = writesOnce(
  'RD3',
  'Apps_DL__DentistePatient=DENTISTEPATIENT_addnew',
  { phone: text, code: text },
  outcome,
)

export const deletePatientInvitationRequest = writes(
  'RD3',
  'Apps_DL__DentistePatient=DENTISTEPATIENT_dell',
  { id: text },
  outcome,
  { keepsUnsavedInput: true },
)

export const searchPatientsRequest = reads(
  'RD3',
  'Apps_DL__DentistePatient=DENTISTEPATIENT_listRecherche',
  { name: text },
  { patients: list('<__>', invitation) },
)
