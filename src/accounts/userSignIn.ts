// Signs a user of this phone in when they have tapped their name and, if they have a PIN, entered it. Only the servers can check a
// PIN. The next screen (`accountList.ts`) then opens one of the user's accounts.
import { html, type TemplateResult } from 'lit-html'
import { logSection, writeLog } from '../core/console'
import { deviceField, deviceInfo } from '../core/device/info'
import { formatSignInTime } from '../core/formats/times'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { openScreen, redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { defaultAvatar, notice } from '../core/ui'
import { checkPinRequest, type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { unknownUserCode } from '../core/wire/responseCodes'
import { pinInput, userPortrait } from './userViews'

// ---- The PIN ----

/** The servers find the users of a phone by its device id, the phone number and the e-mail address. */
export const detailsOfThisPhone = () => ({
  device: deviceInfo(deviceField.id),
  phone: { contact: persistent.phoneNumber, isVerified: persistent.isPhoneNumberVerified },
  mail: { contact: persistent.email, isVerified: persistent.isEmailVerified },
  position: persistent.position,
  language: persistent.language,
})

export const requestPinCheck = (user: string, pin: string) =>
  sendRequest(checkPinRequest, () => ({ ...detailsOfThisPhone(), user, pin }), {
    codes: [pinCodes.correct, pinCodes.wrong, unknownUserCode, pinCodes.locked],
  })

/** Lets the user type a PIN at once, if the screen asks for one. */
export const focusCodeField = (): void => document.querySelector<HTMLElement>('.code input')?.focus()

/** What the user sees: the field for the PIN in one of three states, or a message that says how long no PIN is accepted. */
let pinEntry: 'typing' | 'checking' | 'wrong' | { lockMessage: TemplateResult } = 'typing'

/** Asks the user for their PIN, and signs them in if it is correct. */
export const pinSignIn = (user: DeviceUser): TemplateResult => html`
  <section id="Page_virificationPIN" class="pin_box">
    <h2 id="txt_13">${Lang_txt_G[txtG.logInAsUser]}</h2>
    ${userPortrait(user)}
    ${
      typeof pinEntry === 'object'
        ? pinEntry.lockMessage
        : pinInput({
            id: 'input_virificationPIN_pass',
            isChecking: pinEntry === 'checking',
            error: pinEntry === 'wrong' && wrongPinError(),
            onComplete: pin => checkPin(user, pin),
          })
    }
  </section>`

const wrongPinError = () =>
  html`${Lang_txt_G[txtG.error]}<br><strong>${Lang_txt_G[txtG.wrongCode]}</strong><br>${Lang_txt_G[txtG.retryPin]}`

const checkPin = async (user: DeviceUser, pin: string) => {
  pinEntry = 'checking'
  redrawScreen()
  const { code, wait } = await requestPinCheck(user.id, pin)
  if (code === pinCodes.correct) return signIn(user)
  if (code === pinCodes.wrong) {
    pinEntry = 'wrong'
  } else {
    const text = html`${messageForCode(code)}<br>${Lang_txt_G[txtG.tryAgainIn]} ${wait} (${Lang_txt_G[txtG.hour]} )`
    pinEntry = { lockMessage: notice(text, 'red', { title: Lang_txt_G[txtG.error] }) }
    // The reloaded screen shows the list of users again.
    reloadScreen(5000)
  }
  redrawScreen()
  focusCodeField()
}

// ---- Signing in ----

/** Doesn't check the PIN. Also called for users who have none. */
export const signIn = ({ id, name, avatar }: Pick<DeviceUser, 'id' | 'name' | 'avatar'>): void => {
  writeLog(logSection.signIn, `User : ${id}`)
  persistent.userPicture = avatar || defaultAvatar
  // Some users have no name. Store a space, because '' would count as missing data at the next start of the app.
  persistent.userName = name || ' '
  persistent.signInTime = formatSignInTime()
  persistent.userId = id
  openScreen('Compte_UserLogin', { delayMs: redirectDelayMs })
}

// Exported under the names that the platform's documentation uses.
export { checkPin as function_VerificationPIN, signIn as function_goto_UserLogin }
