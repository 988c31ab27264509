// The patients of a practice: whom it invited, and who came into the space that it keeps for them.
import { type Decoded, list, listPage, optionalText, record, text, textOrVide, writeOutcome } from './codec'
import { reads, writes, writesOnce } from './verb'

const named = <Name extends string>(name: Name) => `Apps_DL__DentistePatient=DENTISTEPATIENT_${name}` as const

/** `name` is whoever the platform says the invitation belongs to. */
export const invitation = record('<_>', { id: text, phone: optionalText, code: text, date: text, name: optionalText })
export type Invitation = Decoded<typeof invitation>

export const linkedPatient = record('<_>', {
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
  named('listPatient'),
  { offset: text, anchor: text },
  { patients: listPage(linkedPatient) },
)

export const DENTISTEPATIENT_listNotinstalle = reads(
  'RD3',
  named('listNotinstalle'),
  {},
  { invitations: list('<__>', invitation) },
)

/** The phone number has been invited already. */
export const alreadyInvitedCode = '1191'

export const DENTISTEPATIENT_addnew = writesOnce(
  'RD3',
  named('addnew'),
  { phone: text, code: text },
  { outcome: writeOutcome },
)

export const DENTISTEPATIENT_dell = writes('RD3', named('dell'), { id: text }, { outcome: writeOutcome })

export const DENTISTEPATIENT_listRecherche = reads(
  'RD3',
  named('listRecherche'),
  { name: text },
  { patients: list('<__>', invitation) },
)
