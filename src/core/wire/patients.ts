// The requests for a practice's patients: those it has invited, and those who use the patient area.
import {
  type Decoded,
  list,
  optionalText,
  pageOfLongList,
  separatedFields,
  text,
  textOrVide,
  writeOutcome,
} from './codec'
import { reads, writes, writesOnce } from './verb'

const verbName = <Name extends string>(name: Name) => `Apps_DL__DentistePatient=DENTISTEPATIENT_${name}` as const

/**
 * An invitation for a patient. In the list of invitations, `name` is the colleague who invited the patient. In search
 * results, `name` is the patient.
 */
export const invitation = separatedFields('<_>', {
  id: text,
  phone: optionalText,
  code: text,
  date: text,
  name: optionalText,
})
export type Invitation = Decoded<typeof invitation>

export const linkedPatient = separatedFields('<_>', {
  id: text,
  user: text,
  account: text,
  name: text,
  phone: optionalText,
  photo: textOrVide,
  time: text,
})

export const DENTISTEPATIENT_listPatient = reads(
  'RD3',
  verbName('listPatient'),
  { offset: text, anchor: text },
  { patients: pageOfLongList(linkedPatient) },
)

export const DENTISTEPATIENT_listNotinstalle = reads(
  'RD3',
  verbName('listNotinstalle'),
  {},
  { invitations: list('<__>', invitation) },
)

/** The response code if the phone number has already been invited. */
export const alreadyInvitedCode = '1191'

export const DENTISTEPATIENT_addnew = writesOnce(
  'RD3',
  verbName('addnew'),
  { phone: text, code: text },
  { outcome: writeOutcome },
)

export const DENTISTEPATIENT_dell = writes('RD3', verbName('dell'), { id: text }, { outcome: writeOutcome })

export const DENTISTEPATIENT_listRecherche = reads(
  'RD3',
  verbName('listRecherche'),
  { name: text },
  { patients: list('<__>', invitation) },
)
