// Patients enter the area that their practice has created for them, with a code from the practice.
import { html } from 'lit-html'
import { deviceField, function_deviceinfox as deviceInfo } from '../core/device/info'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR as messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, card, codeInput, notice, row, showPressedThen, stateIcon, withLineBreaks } from '../core/ui'
import { Patientdentiste_VerificationCOD, patientInvitationCodes } from '../core/wire/accounts'
import { notAllowedCode, unknownUserCode } from '../core/wire/responseCodes'
import { isStillOnScreen, reloadIfStillOnScreen } from './stillOnScreen'

const codeLength = 4
const cardId = 'Page_BtnPatientdentisteCOPMTEGENERAL'
const confirmationId = 'id_CODPatientdentiste_click'

let typedCode = ''
/** `checking` also lasts until the next screen opens after a correct code. */
let state: 'typing' | 'checking' | 'rejected' = 'typing'
/** Why the code was rejected. */
let errorMessage = ''

/** Whether a code is being checked. Then other taps are ignored, because a correct code opens another screen. */
export const isCheckingCode = () => state === 'checking'

interface PatientCodeEntry {
  /** Called when the user types. */
  onInput: () => void
  /** Called when the code is correct. `patient` identifies the patient in the request for the new account. */
  onAccepted: (patient: string) => void
}

/** Checks the code. If it isn't accepted, shows the reason for two seconds, and then an empty field again. */
const function_VerificationCODPatientdentiste = async (onAccepted: PatientCodeEntry['onAccepted']) => {
  state = 'checking'
  draw()
  const response = await ask(
    Patientdentiste_VerificationCOD,
    () => ({
      language: persistent.language,
      device: deviceInfo(deviceField.id),
      phone: persistent.phoneNumber,
      user: persistent.userId,
      code: typedCode,
    }),
    {
      codes: [
        patientInvitationCodes.accepted,
        patientInvitationCodes.wrong,
        patientInvitationCodes.locked,
        unknownUserCode,
        notAllowedCode,
      ],
      isStillWanted: () => isStillOnScreen(cardId),
    },
  )
  if (!isStillOnScreen(cardId)) return
  if (response.code === patientInvitationCodes.accepted) return onAccepted(response.patient)
  state = 'rejected'
  errorMessage = messageForCode(response.code)
  draw()
  reloadIfStillOnScreen(cardId, 2000)
}

/** A card with a field for the code. The button to confirm it appears when the code is complete. */
export const patientCodeEntry = ({ onInput, onAccepted }: PatientCodeEntry) => {
  if (state === 'rejected') return notice(errorMessage, 'red', { id: cardId })
  const onCodeInput = (typed: string) => {
    onInput()
    typedCode = typed
    draw()
    // The keyboard may cover the button.
    if (typedCode.length === codeLength) document.getElementById(confirmationId)?.scrollIntoView({ block: 'nearest' })
  }
  return card(
    html`
      ${row({ leading: 'tooth', tone: 'pink', title: withLineBreaks(Lang_txt_G[txtG.patientArea]) })}
      ${codeInput({ id: 'id_CODPatientdentiste', length: codeLength, label: Lang_txt_G[txtG.secretCode], onInput: onCodeInput })}
      <div id=${confirmationId} ?hidden=${typedCode.length < codeLength}>
        ${
          isCheckingCode()
            ? stateIcon('ajax2')
            : button(
                Lang_txt_G[txtG.confirm],
                showPressedThen(() => function_VerificationCODPatientdentiste(onAccepted)),
                { id: 'id_CODPatientdentiste_clickGo' },
              )
        }
      </div>`,
    { id: cardId },
  )
}
