// A person proves by a PIN of six digits who they are. Only the server knows it.
import { html, nothing } from 'lit-html'
import { Divor_maxpin } from '../core/constants'
import { formatHours } from '../core/formats/counts'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { codeInput, notice } from '../core/ui'
import { CompteUser_VerificationPIN, type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { unknownUserCode } from '../core/wire/responseCodes'
import { function_goto_UserLogin, keepProfile, portrait, thisPhone } from './deviceUser'
import { isStillOnScreen, reopenIfOnScreen } from './isStillOnScreen'

interface PinEntry {
  /** The id of the entry itself. */
  id: string
  person: Pick<DeviceUser, 'avatar' | 'name' | 'created'>
  checking: boolean
  error?: unknown
  /** Takes the place of the entry when no PIN will do for now. */
  refusal?: unknown
  onComplete: (pin: string) => void
}

/** Whose PIN is asked for, and the entry; the digits stay in their boxes while they are checked. */
export const pinEntry = ({ id, person, checking, error, refusal, onComplete }: PinEntry) => html`
  <div class="pin_person">
    ${portrait(person)}
    <strong>${person.name}</strong>
    <small>${person.created}</small>
  </div>
  ${
    refusal ||
    html`
      <p class="pin_status">${Lang_txt_G[checking ? txtG.checkingPin : txtG.enterPin]}</p>
      <div ?inert=${checking}>
        ${codeInput({
          id,
          length: Divor_maxpin,
          secret: true,
          label: Lang_txt_G[txtG.enterPin],
          error,
          // Older WebViews let people type into what is inert.
          onComplete: pin => checking || onComplete(pin),
        })}
      </div>
      ${checking ? html`<span class="ring large"></span>` : nothing}`
  }`

/** Right, wrong, nobody's, and locked. */
export const pinReplyCodes = [pinCodes.correct, pinCodes.wrong, unknownUserCode, pinCodes.locked]

/** Why no PIN will do for now, and for how long. */
export const lockedNotice = (code: string, wait: string) =>
  notice(html`${Function_Lang_CODEERROR(code)}<br>${Lang_txt_G[txtG.tryAgainIn]} ${formatHours(wait)}`, 'red', {
    title: Lang_txt_G[txtG.error],
  })

export const focusOn = (id: string) => document.getElementById(id)?.focus()

const box = 'Page_virificationPIN'
export const pinFieldId = 'input_virificationPIN_pass'

/** Whose PIN is asked for now. */
let currentPerson: DeviceUser

export const pinBox = (person: DeviceUser) => {
  currentPerson = person
  let checking = false
  let wrong = false
  let refusal: unknown
  keepProfile(person)

  const isHere = () => isStillOnScreen(box) && currentPerson === person

  const function_VerificationPIN = async (pin: string) => {
    const values = () => ({ ...thisPhone(), user: person.id, pin })
    const { code, wait } = await ask(CompteUser_VerificationPIN, values, {
      codes: pinReplyCodes,
      isStillWanted: isHere,
    })
    if (!isHere()) return
    if (code === pinCodes.correct) return function_goto_UserLogin(person.id)
    checking = false
    wrong = code === pinCodes.wrong
    if (!wrong) {
      refusal = lockedNotice(code, wait)
      reopenIfOnScreen(box, 5000)
    }
    draw()
    focusOn(pinFieldId)
  }

  const check = (pin: string) => {
    checking = true
    wrong = false
    draw()
    setTimeout(function_VerificationPIN, 200, pin)
  }

  const error = () =>
    html`${Lang_txt_G[txtG.error]}<br><strong>${Lang_txt_G[txtG.wrongCode]}</strong><br>${Lang_txt_G[txtG.retryPin]}`

  return () => html`
    <section id=${box} class="pin_box">
      <h2 id="txt_13">${Lang_txt_G[txtG.logInAsUser]}</h2>
      ${pinEntry({ id: pinFieldId, person, checking, error: wrong && error(), refusal, onComplete: check })}
    </section>`
}
