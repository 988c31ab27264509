// Asks users for their PIN before they sign in. Only the servers can check it.
import { html, nothing, type TemplateResult } from 'lit-html'
import { pinLength } from '../core/constants'
import { formatHourCount } from '../core/formats/counts'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { avatar, codeInput, notice } from '../core/ui'
import { checkPinRequest, type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { unknownUserCode } from '../core/wire/responseCodes'
import { pageHasElement, reloadIfElementRemains } from './stillOnScreen'
import { detailsOfThisPhone, signIn, storeUserProfile } from './userSignIn'

interface PinFieldOptions {
  id: string
  user: Pick<DeviceUser, 'avatar' | 'name' | 'created'>
  isChecking: boolean
  error?: unknown
  /** Shown in place of the input while no PIN is accepted. */
  lockMessage?: unknown
  onComplete: (pin: string) => void
}

const pinInput = ({ id, isChecking, error, onComplete }: PinFieldOptions) => html`
  <p class="pin_status">${Lang_txt_G[isChecking ? txtG.checkingPin : txtG.enterPin]}</p>
  <div ?inert=${isChecking}>
    ${codeInput({
      id,
      length: pinLength,
      secret: true,
      label: Lang_txt_G[txtG.enterPin],
      error,
      // Old WebViews don't support `inert`, so the user can still type.
      onComplete: isChecking ? undefined : onComplete,
    })}
  </div>
  ${isChecking ? html`<span class="ring large"></span>` : nothing}`

export const userWithPinInput = (options: PinFieldOptions): TemplateResult => html`
  <div class="pin_person">
    ${avatar(options.user.name, options.user.avatar)}
    <strong>${options.user.name}</strong>
    <small>${options.user.created}</small>
  </div>
  ${options.lockMessage || pinInput(options)}`

export const requestPinCheck = (user: string, pin: string, isStillWanted: () => boolean) =>
  sendRequest(checkPinRequest, () => ({ ...detailsOfThisPhone(), user, pin }), {
    codes: [pinCodes.correct, pinCodes.wrong, unknownUserCode, pinCodes.locked],
    isStillWanted,
  })

export const pinLockedNotice = (responseCode: string, hours: string): TemplateResult =>
  notice(html`${messageForCode(responseCode)}<br>${Lang_txt_G[txtG.tryAgainIn]} ${formatHourCount(hours)}`, 'red', {
    title: Lang_txt_G[txtG.error],
  })

export const focusField = (id: string): void => document.getElementById(id)?.focus()

const boxId = 'Page_virificationPIN'
export const pinFieldId = 'input_virificationPIN_pass'

/** The user who was last asked for their PIN. Responses about other users are ignored. */
let currentUser: DeviceUser

/** Returns the view that asks for the user's PIN. A correct PIN signs the user in. */
export const createPinSignInView = (user: DeviceUser): (() => TemplateResult) => {
  currentUser = user
  let state: 'typing' | 'checking' | 'wrong' = 'typing'
  let lockMessage: unknown
  // Store the user's name and picture now, because signing in only stores the user's id.
  storeUserProfile(user)

  const isStillWanted = () => pageHasElement(boxId) && currentUser === user

  const function_VerificationPIN = async (pin: string) => {
    const { code, wait } = await requestPinCheck(user.id, pin, isStillWanted)
    if (!isStillWanted()) return
    if (code === pinCodes.correct) return signIn(user.id)
    if (code === pinCodes.wrong) {
      state = 'wrong'
    } else {
      lockMessage = pinLockedNotice(code, wait)
      reloadIfElementRemains(boxId, 5000)
    }
    redrawScreen()
    focusField(pinFieldId)
  }

  const onPinEntered = (pin: string) => {
    state = 'checking'
    redrawScreen()
    // Even if the server responds at once, the user sees that the PIN is being checked.
    setTimeout(function_VerificationPIN, 200, pin)
  }

  const wrongPinError = () =>
    html`${Lang_txt_G[txtG.error]}<br><strong>${Lang_txt_G[txtG.wrongCode]}</strong><br>${Lang_txt_G[txtG.retryPin]}`

  return () => {
    const isChecking = state === 'checking'
    const error = state === 'wrong' && wrongPinError()
    return html`
    <section id=${boxId} class="pin_box">
      <h2 id="txt_13">${Lang_txt_G[txtG.logInAsUser]}</h2>
      ${userWithPinInput({ id: pinFieldId, user, isChecking, error, lockMessage, onComplete: onPinEntered })}
    </section>`
  }
}
