// The card on which patients enter the code that their practice has chosen in `src/practice/patients/invitations.ts`. With the
// right code, the app creates a patient area for them, which is an account of its own, and opens it.
import { html, type TemplateResult } from 'lit-html'
import { userOnThisPhone } from '../core/account/signInState'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import {
  button,
  card,
  codeInput,
  iconForRequestState,
  lineBreaksToHtml,
  notice,
  row,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { checkPatientCodeRequest, patientInvitationCodes } from '../core/wire/accounts'
import { notAllowedCode, unknownUserCode } from '../core/wire/responseCodes'
import { requestSignIn } from './accountSignIn'
import { selectAccountAndReload } from './enterAccount'
import { createAccount } from './newAccount'
import type { Refusal } from './refusals'

const codeLength = 4
const cardId = 'Page_BtnPatientdentisteCOPMTEGENERAL'
const confirmationId = 'id_CODPatientdentiste_click'

let typedCode = ''
/**
 * `untouched` means that the user has typed nothing since they last returned to the app. After a correct code, `checking` lasts
 * until the next screen opens.
 */
let state: 'untouched' | 'typing' | 'checking' | 'refused' = 'untouched'
let errorMessage = ''

export const isPatientCodeBeingChecked = (): boolean => state === 'checking'

/** The list of accounts isn't refreshed meanwhile, because this could open an account. */
export const isPatientCodeInUse = (): boolean => state !== 'untouched'

/** Called when the user returns to the app. */
export const stopWaitingForPatientCode = (): void => {
  if (state === 'typing') state = 'untouched'
}

/** Checked after a request, because the user may have opened another part of the screen meanwhile. */
const isCardVisible = () => document.getElementById(cardId) !== null

const checkPatientCode = async (showRefusal: (refusal: Refusal) => void): Promise<void> => {
  // The patient may change the code before the request is sent again.
  const code = typedCode
  state = 'checking'
  redrawScreen()
  const response = await sendRequest(
    checkPatientCodeRequest,
    () => ({ ...userOnThisPhone(), phone: persistent.phoneNumber, code }),
    {
      codes: [...Object.values(patientInvitationCodes), unknownUserCode, notAllowedCode],
    },
  )
  if (!isCardVisible()) return
  if (response.code === patientInvitationCodes.accepted) return createPatientArea(response.patient, showRefusal)
  state = 'refused'
  errorMessage = messageForCode(response.code)
  redrawScreen()
  setTimeout(() => {
    if (isCardVisible()) reloadScreen()
  }, 2000)
}

const createPatientArea = async (patientId: string, showRefusal: (refusal: Refusal) => void) => {
  const result = await createAccount({ name: 'Patient', kind: 'patientdentiste', patientId })
  if (result.status === 'refused') return showRefusal(result)
  // Only the list of accounts contains the area's name, which is that of the practice. So open it like a tapped account.
  const { accounts } = await requestSignIn()
  const area = accounts.find(({ account }) => account === result.id)
  if (area) selectAccountAndReload(area)
  else reloadScreen()
}

export const patientCodeInputCard = (showRefusal: (refusal: Refusal) => void): TemplateResult => {
  if (state === 'refused') return notice(errorMessage, 'red', { id: cardId })
  const onInput = (typed: string) => {
    if (state !== 'checking') state = 'typing'
    typedCode = typed
    redrawScreen()
    // The keyboard may cover the button.
    if (typed.length === codeLength) document.getElementById(confirmationId)?.scrollIntoView({ block: 'nearest' })
  }
  const confirmButton = () =>
    button(
      Lang_txt_G[txtG.confirm],
      tapHandlerWithPressEffect(() => checkPatientCode(showRefusal)),
      { id: 'id_CODPatientdentiste_clickGo' },
    )
  return card(
    html`
      ${row({ leading: 'tooth', tone: 'pink', title: lineBreaksToHtml(Lang_txt_G[txtG.patientArea]) })}
      ${codeInput({ id: 'id_CODPatientdentiste', length: codeLength, label: Lang_txt_G[txtG.secretCode], onInput })}
      <div id=${confirmationId} ?hidden=${typedCode.length < codeLength}>
        ${state === 'checking' ? iconForRequestState('busy') : confirmButton()}
      </div>`,
    { id: cardId },
  )
}

// Exported under the name that the platform's documentation uses.
export { checkPatientCode as function_VerificationCODPatientdentiste }
