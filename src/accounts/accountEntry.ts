// Opens the user's default account, or one that they have selected or created. Otherwise, says why it can't open.
import type { TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { restartInstallation } from '../core/installTimeout'
import { setPageVisible } from '../core/loadingOverlay'
import { redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { type AccountRow, signInCodes } from '../core/wire/accounts'
import { accountAccess } from '../core/wire/enteredAccount'
import { unknownUserCode } from '../core/wire/responseCodes'
import { type AccountChoices, automaticAccount, readAccountChoices } from './accountChoices'
import { type SignInResponse, storeSignInSettings } from './accountSignIn'
import { enterDefaultAccount } from './defaultAccount'
import { noticeLostAccount } from './enterAccount'
import { createAccount, type NewAccount } from './newAccount'
import { type Refusal, signInRefusal } from './refusals'
import { enterSelectedAccount, reloadToEnterAccount } from './selectedAccount'

let state: 'choosing' | 'opening' | 'refused' = 'choosing'
/** Says why the user can't sign in or open an account. */
let refusalMessage: TemplateResult | undefined

export const accountEntry = () => ({ state, refusalMessage })

const showRefusal = ({ message, leave }: Refusal) => {
  state = 'refused'
  refusalMessage = message
  // Don't also show a stored message, such as "The account has changed". The new message explains the reason better.
  persistent.flashMessage = ''
  const readingTimeMs = 7000
  // Guests return to the first-run setup, because the app would only repeat their sign-in.
  setTimeout(isGuest() ? restartInstallation : leave, readingTimeMs)
  redrawScreen()
  setPageVisible(true)
}

export const selectAccount = (account: AccountRow): void => {
  // The user has already selected another one.
  if (state === 'opening') return
  state = 'opening'
  reloadToEnterAccount(account)
}

/** Opens the account that was selected before the screen was reloaded, if any. */
export const openSelectedAccount = async (): Promise<void> => {
  if (await enterSelectedAccount()) state = 'opening'
}

const openOrRefuse = async (open: () => Refusal | undefined | Promise<Refusal | undefined>) => {
  state = 'opening'
  const refusal = await open()
  if (refusal) showRefusal(refusal)
}

export const createAndOpenAccount = (account: NewAccount): Promise<void> => openOrRefuse(() => createAccount(account))

const refusalCodes = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]

/** Returns what the user can choose. Returns undefined if there is no choice, because the state is now `opening` or `refused`. */
export const processSignIn = async (response: SignInResponse): Promise<AccountChoices | undefined> => {
  const { code } = response
  storeSignInSettings(response)
  if (refusalCodes.includes(code)) {
    showRefusal(signInRefusal(code))
    return undefined
  }

  session.sessionToken = response.token
  if (code === signInCodes.entered) {
    await openOrRefuse(() => enterDefaultAccount(response))
    return undefined
  }

  noticeLostAccount(response.accounts)
  if (code === signInCodes.noAccounts) {
    // The servers send "vide" as the default account.
    persistent.accountAccess = accountAccess.write(response.defaultAccount)
    const firstAccount = automaticAccount()
    if (firstAccount) {
      await createAndOpenAccount(firstAccount)
      return undefined
    }
  }
  return readAccountChoices(response)
}
