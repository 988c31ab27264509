// Asks a user for their PIN, and signs them in if it is correct.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { redrawScreen } from '../core/screen'
import { type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { focusField, pinLockedNotice, requestPinCheck, userWithPinInput } from './pinInput'
import { pageHasElement, reloadIfElementRemains } from './stillOnScreen'
import { signIn } from './userSignIn'

interface PinEntry {
  user: DeviceUser
  state: 'typing' | 'checking' | 'wrong' | 'locked'
  /** Says how long no PIN is accepted. */
  lockMessage?: TemplateResult
}

const boxId = 'Page_virificationPIN'
export const pinFieldId = 'input_virificationPIN_pass'

/** The user who was last asked for their PIN. Responses about other users are ignored. */
let currentUser: DeviceUser

const checkPin = async (entry: PinEntry, pin: string) => {
  const { user } = entry
  const isStillWanted = () => pageHasElement(boxId) && currentUser === user
  const { code, wait } = await requestPinCheck(user.id, pin, isStillWanted)
  if (!isStillWanted()) return
  if (code === pinCodes.correct) return signIn(user.id)
  if (code === pinCodes.wrong) {
    entry.state = 'wrong'
  } else {
    entry.state = 'locked'
    entry.lockMessage = pinLockedNotice(code, wait)
    // The reloaded screen shows the list of users again.
    reloadIfElementRemains(boxId, 5000)
  }
  redrawScreen()
  focusField(pinFieldId)
}

const onPinEntered = (entry: PinEntry, pin: string) => {
  entry.state = 'checking'
  redrawScreen()
  // Even if the server responds at once, the user sees that the PIN is being checked.
  setTimeout(checkPin, 200, entry, pin)
}

const wrongPinError = () =>
  html`${Lang_txt_G[txtG.error]}<br><strong>${Lang_txt_G[txtG.wrongCode]}</strong><br>${Lang_txt_G[txtG.retryPin]}`

export const createPinSignInView = (user: DeviceUser): (() => TemplateResult) => {
  currentUser = user
  const entry: PinEntry = { user, state: 'typing' }
  return () => html`
    <section id=${boxId} class="pin_box">
      <h2 id="txt_13">${Lang_txt_G[txtG.logInAsUser]}</h2>
      ${userWithPinInput({
        id: pinFieldId,
        user,
        isChecking: entry.state === 'checking',
        error: entry.state === 'wrong' && wrongPinError(),
        lockMessage: entry.lockMessage,
        onComplete: pin => onPinEntered(entry, pin),
      })}
    </section>`
}

// Exported under the name that the platform's documentation uses.
export { checkPin as function_VerificationPIN }
