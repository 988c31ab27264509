// The account that the person is signed in to, and what its staff may do in it.
import { persistent } from './stores'
import { record } from './wire/forms'

/** The summary of a general account; a creation stores only the first three fields. */
export const accountSummary = record('<_>', 'id', 'name', 'kind', 'icon', 'logo')

export const currentAccount = () => accountSummary.read(persistent.LS_COPMTEGENERAL_infomini)

export const practiceKinds: readonly string[] = ['dentiste', 'chirurgien_dentiste', 'orthodontiste']

/** A country: its key, dial code, longest phone number and an example. A guest has the key alone. */
export const countryRecord = record(',', 'country', 'dialCode', 'digits', 'example')

export const isGuest = () => persistent.LS_GUEST_MODE === '2'
