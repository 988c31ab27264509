// The card on which patients enter the code that their practice has chosen in `src/practice/patients/patients.ts`. With the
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
import { createAndOpenAccount } from './newAccount'

const codeLength = 4
const cardId = 'Page_BtnPatientdentisteCOPMTEGENERAL'

let typedCode = ''
let isChecking = false
let errorMessage = ''

const checkPatientCode = async (): Promise<void> => {
  isChecking = true
  redrawScreen()
  const { code, patient } = await sendRequest(
    checkPatientCodeRequest,
    () => ({ ...userOnThisPhone(), phone: persistent.phoneNumber, code: typedCode }),
    { codes: [...Object.values(patientInvitationCodes), unknownUserCode, notAllowedCode] },
  )
  if (code === patientInvitationCodes.accepted) {
    return createAndOpenAccount({ name: 'Patient', kind: 'patientdentiste', patientId: patient })
  }
  errorMessage = messageForCode(code)
  redrawScreen()
  reloadScreen(1000)
}

export const patientCodeCard = (): TemplateResult => {
  if (errorMessage) return notice(errorMessage, 'red', { id: cardId })
  const onInput = (typed: string) => {
    typedCode = typed
    redrawScreen()
  }
  const confirmButton = () =>
    button(Lang_txt_G[txtG.confirm], tapHandlerWithPressEffect(checkPatientCode), {
      id: 'id_CODPatientdentiste_clickGo',
    })
  return card(
    html`
      ${row({ leading: 'tooth', tone: 'pink', title: lineBreaksToHtml(Lang_txt_G[txtG.patientArea]) })}
      ${codeInput({ id: 'id_CODPatientdentiste', length: codeLength, label: Lang_txt_G[txtG.secretCode], onInput })}
      <div id="id_CODPatientdentiste_click" ?hidden=${typedCode.length < codeLength}>
        ${isChecking ? iconForRequestState('busy') : confirmButton()}
      </div>`,
    { id: cardId },
  )
}

// Exported under the name that the platform's documentation uses.
export { checkPatientCode as function_VerificationCODPatientdentiste }
