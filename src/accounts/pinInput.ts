// The input for a user's PIN, and the request that checks it. Only the servers can check a PIN.
import { html, nothing, type TemplateResult } from 'lit-html'
import { pinLength } from '../core/constants'
import { formatHourCount } from '../core/formats/counts'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { avatar, codeInput, notice } from '../core/ui'
import { checkPinRequest, type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { unknownUserCode } from '../core/wire/responseCodes'
import { detailsOfThisPhone } from './userSignIn'

interface PinInputOptions {
  id: string
  user: Pick<DeviceUser, 'avatar' | 'name' | 'created'>
  isChecking: boolean
  error?: unknown
  /** Shown in place of the input while no PIN is accepted. */
  lockMessage?: unknown
  onComplete: (pin: string) => void
}

const pinInput = ({ id, isChecking, error, onComplete }: PinInputOptions) => html`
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

export const userWithPinInput = (options: PinInputOptions): TemplateResult => html`
  <div class="portrait">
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
