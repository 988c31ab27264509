// Creates an account, with the user as its administrator, and opens it.
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { accountCreatedCode, createAccountRequest } from '../core/wire/accounts'
import { escapeSeparators } from '../core/wire/codec'
import { activation } from '../core/wire/enteredAccount'
import { userOnThisPhone } from './accountSignIn'
import { openCurrentAccountHome, storeCurrentAccount } from './enterAccount'
import { accountRefusal, type Refusal } from './refusals'

/** The details of an account that is created without the form. "vide" stands for a missing value. */
export const defaultDetails = () => ({
  phone: 'vide',
  whatsapp: 'vide',
  legalForm: 'vide',
  companyRegister: 'vide',
  taxId: 'vide',
  icon: 'vide',
  logo: 'vide',
  paypal: 'vide',
  visa: 'vide',
  bank: 'vide',
  district: persistent.district,
  position: persistent.position,
})

export interface NewAccount {
  name: string
  kind: string
  details?: ReturnType<typeof defaultDetails>
  /** Only for the patient area of a practice. */
  patientId?: string
}

/** Hides the page, creates an account and opens it. Returns a refusal if the account isn't active yet. */
export const createAccount = async (newAccount: NewAccount): Promise<Refusal | undefined> => {
  setPageVisible(false)
  const { name, kind, details = defaultDetails(), patientId = '' } = newAccount
  const { account } = await sendRequest(
    createAccountRequest,
    () => ({
      ...userOnThisPhone(),
      description: { name, kind, ...details, city: persistent.city },
      patient: patientId,
    }),
    { codes: [accountCreatedCode] },
  )
  const { id, state, token } = account
  if (state === activation.pending)
    return accountRefusal(id, Lang_txt_G[txtG.awaitingActivation], { heading: Lang_txt_G[txtG.pleaseWait] })
  if (state !== activation.active) return accountRefusal(id, Lang_txt_G[txtG.accountClosed])
  if (patientId) {
    // Only a sign-in returns the name of a patient's account, so reload the screen to sign in again.
    reloadScreen()
  } else {
    // The summary begins with an id that only the next sign-in returns. Until then, "nullNew" takes its place.
    const summary = ['nullNew', escapeSeparators(name), kind].join('<_>')
    storeCurrentAccount({ account: id, role: 'admin', accountToken: token, linkToken: token, summary })
    openCurrentAccountHome()
  }
  return undefined
}

// Exported under the name that the platform's documentation uses.
export { createAccount as function_new_COPMTEGENERAL }
