// The account that the person is signed in to, and what its staff may do in it.
import { persistent } from './stores'
import { accountSummary } from './wire/accountSummary'
import { list, record } from './wire/forms'

export const currentAccount = () => accountSummary.read(persistent.LS_COPMTEGENERAL_infomini)

const kinds = list('<@@>', record(',', 'kind', 'label'))

/** What an account of this kind is called; the sign-in brings the words. */
export const kindLabel = (kind: string) =>
  kinds.read(persistent.LSL_GISTION__optionlistCompteGeneralcat).find(item => item.kind === kind)?.label

export const practiceKinds: readonly string[] = ['dentiste', 'chirurgien_dentiste', 'orthodontiste']

/** A country: its key, dial code, longest phone number and an example. A guest has the key alone. */
export const countryRecord = record(',', 'country', 'dialCode', 'digits', 'example')

export const isGuest = () => persistent.LS_GUEST_MODE === '2'
