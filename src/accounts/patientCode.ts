// Lets patients enter the area that their practice has created for them, with a code from the practice.
import { html, type TemplateResult } from 'lit-html'
import { deviceField, deviceInfo } from '../core/device/info'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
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
import { pageHasElement, reloadIfElementRemains } from './stillOnScreen'

const codeLength = 4
const cardId = 'Page_BtnPatientdentisteCOPMTEGENERAL'
const confirmationId = 'id_CODPatientdentiste_click'

let typedCode = ''
/** After a correct code, the state stays `checking` until the next screen opens. */
let state: 'typing' | 'checking' | 'rejected' = 'typing'
/** Why the code was rejected. */
let errorMessage = ''

/**
 * Whether a code is being checked. Meanwhile, the user can't select an account, because a correct code opens another screen.
 */
export const isPatientCodeBeingChecked = (): boolean => state === 'checking'

interface PatientCodeInputOptions {
  /** Called whenever the user changes the typed code. */
  onTyping: () => void
  /** Called when the code is correct. `patientId` is needed for the request that creates the patient's account. */
  onAccepted: (patientId: string) => void
}

/** Whether the card for the patient code is still visible. The user may leave it while the code is being checked. */
const isCardVisible = () => pageHasElement(cardId)

/**
 * Asks the servers whether the typed code is correct. Refusals also count as valid responses, because the screen shows the
 * reason. Drops the request if the user has left the card.
 */
const sendTypedCode = () =>
  sendRequest(
    checkPatientCodeRequest,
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
      isStillWanted: isCardVisible,
    },
  )

/**
 * Checks the code that the patient has typed. If it's wrong, shows the reason for two seconds. Then reloads the screen, which
 * shows an empty field for the code.
 */
const checkPatientCode = async (onAccepted: PatientCodeInputOptions['onAccepted']): Promise<void> => {
  state = 'checking'
  redrawScreen()
  const response = await sendTypedCode()
  if (!isCardVisible()) return
  if (response.code === patientInvitationCodes.accepted) return onAccepted(response.patient)
  state = 'rejected'
  errorMessage = messageForCode(response.code)
  redrawScreen()
  reloadIfElementRemains(cardId, 2000)
}

/** Stores the typed code, and redraws the card. When the code is complete, the card shows a button to confirm it. */
const storeCodeAndRedraw = (typed: string) => {
  typedCode = typed
  redrawScreen()
  // The keyboard may cover the button.
  if (typedCode.length === codeLength) document.getElementById(confirmationId)?.scrollIntoView({ block: 'nearest' })
}

/** Returns the button that sends the complete code. While the code is being checked, a spinner replaces the button. */
const confirmButton = (onAccepted: PatientCodeInputOptions['onAccepted']) => {
  const spinnerIcon = 'ajax2'
  if (state === 'checking') return iconForRequestState(spinnerIcon)
  const confirmCode = () => checkPatientCode(onAccepted)
  return button(Lang_txt_G[txtG.confirm], tapHandlerWithPressEffect(confirmCode), {
    id: 'id_CODPatientdentiste_clickGo',
  })
}

/**
 * Returns a card with a field for the patient's code, and a button to confirm the code once it's complete. `onTyping` is called
 * whenever the typed code changes.
 */
export const patientCodeInputCard = ({ onTyping, onAccepted }: PatientCodeInputOptions): TemplateResult => {
  if (state === 'rejected') return notice(errorMessage, 'red', { id: cardId })
  const onInput = (typed: string) => {
    onTyping()
    storeCodeAndRedraw(typed)
  }
  return card(
    html`
      ${row({ leading: 'tooth', tone: 'pink', title: lineBreaksToHtml(Lang_txt_G[txtG.patientArea]) })}
      ${codeInput({ id: 'id_CODPatientdentiste', length: codeLength, label: Lang_txt_G[txtG.secretCode], onInput })}
      <div id=${confirmationId} ?hidden=${typedCode.length < codeLength}>
        ${confirmButton(onAccepted)}
      </div>`,
    { id: cardId },
  )
}

// Exported under the name that the platform's documentation uses.
export { checkPatientCode as function_VerificationCODPatientdentiste }
