// A patient enters the space that their clinic keeps for them, by the code that the clinic gave them.
import { html } from 'lit-html'
import { function_deviceinfox } from '../core/device/info'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, card, codeInput, notice, requestStateIcon, row, showPressedThen, withLineBreaks } from '../core/ui'
import { Patientdentiste_VerificationCOD, patientInvitationCodes } from '../core/wire/accounts'
import { notAllowedCode, unknownUserCode } from '../core/wire/responseCodes'
import { isStillOnScreen, reopenIfOnScreen } from './isStillOnScreen'

const length = 4
const id = 'Page_BtnPatientdentisteCOPMTEGENERAL'
const confirmation = 'id_CODPatientdentiste_click'

let code = ''
let checking = false
let refusal = ''

/** A code that is accepted leads away: until it is known, nothing else begins. */
export const isCheckingCode = () => checking && !refusal

interface Steps {
  /** At the first digit. */
  begin: () => void
  /** Gets what opens the patient's space. */
  enter: (patient: string) => void
}

const function_VerificationCODPatientdentiste = async (enter: Steps['enter']) => {
  checking = true
  draw()
  const { code: answer, patient } = await ask(
    Patientdentiste_VerificationCOD,
    () => ({
      language: persistent.language,
      device: function_deviceinfox(4),
      phone: persistent.phoneNumber,
      user: persistent.userId,
      code,
    }),
    {
      codes: [
        patientInvitationCodes.accepted,
        patientInvitationCodes.wrong,
        patientInvitationCodes.locked,
        unknownUserCode,
        notAllowedCode,
      ],
      isStillWanted: () => isStillOnScreen(id),
    },
  )
  if (!isStillOnScreen(id)) return
  if (answer === patientInvitationCodes.accepted) return enter(patient)
  refusal = Function_Lang_CODEERROR(answer)
  draw()
  reopenIfOnScreen(id, 2000)
}

export const patientCodeEntry = ({ begin, enter }: Steps) => {
  if (refusal) return notice(refusal, 'red', { id })
  const type = (typed: string) => {
    begin()
    code = typed
    draw()
    // The keyboard may lie over what goes on.
    if (code.length === length) document.getElementById(confirmation)?.scrollIntoView({ block: 'nearest' })
  }
  return card(
    html`
      ${row({ lead: 'tooth', tone: 'pink', title: withLineBreaks(Lang_txt_G[txtG.patientArea]) })}
      ${codeInput({ id: 'id_CODPatientdentiste', length, label: Lang_txt_G[txtG.secretCode], onInput: type })}
      <div id=${confirmation} ?hidden=${code.length < length}>
        ${
          checking
            ? requestStateIcon('ajax2')
            : button(
                Lang_txt_G[txtG.confirm],
                showPressedThen(() => function_VerificationCODPatientdentiste(enter)),
                { id: 'id_CODPatientdentiste_clickGo' },
              )
        }
      </div>`,
    { id },
  )
}
