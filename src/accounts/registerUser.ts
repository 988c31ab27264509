// Registers a new user of this phone, and signs them in.
import { html, type TemplateResult } from 'lit-html'
import { deviceField, deviceInfo } from '../core/device/info'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { openScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { avatar } from '../core/ui'
import { registerUserRequest, userRegisteredCode } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { reloadIfElementRemains } from './stillOnScreen'
import { detailsOfThisPhone, signIn, storeUserProfile } from './userSignIn'

export const emptyUser = { firstName: '', name: '', day: '', month: '', year: '', sex: '', pin: '' }

const readingTimeMs = 10_000
const messageId = 'Page_inscrption_MSG'

const inactiveUserMessage = (name: string, reason: unknown) => html`
  <section id=${messageId} class="pin_box">
    <div class="portrait">${avatar(name)}<strong>${name}</strong></div>
    <p>${Lang_txt_G[txtG.accountCreatedToday]}</p>
    <p>${reason}</p>
  </section>`

/** If the user can't sign in yet, shows a message that says why, and then opens the list of users. */
export const registerUser = async (newUser: typeof emptyUser, showMessage: (message: TemplateResult) => void) => {
  setPageVisible(false)
  const { day, month, year, ...otherValues } = newUser
  const { user } = await sendRequest(
    registerUserRequest,
    () => ({
      ...detailsOfThisPhone(),
      ...otherValues,
      birthDate: { day, month, year },
      platform: deviceInfo(deviceField.platform),
      city: persistent.city,
      district: persistent.district,
    }),
    { codes: [userRegisteredCode] },
  )
  const name = `${newUser.firstName} ${newUser.name}`
  if (user.state === activation.active) {
    storeUserProfile({ avatar: '', name })
    return signIn(user.id)
  }
  if (user.state === activation.pending) {
    const reason = html`${Lang_txt_G[txtG.pleaseWait]}<br><strong>${Lang_txt_G[txtG.awaitingActivation]}</strong>`
    showMessage(inactiveUserMessage(name, reason))
    reloadIfElementRemains(messageId, readingTimeMs)
  } else {
    showMessage(inactiveUserMessage(name, Lang_txt_G[txtG.accountClosed]))
    persistent.startScreen = ''
    openScreen('index', { delayMs: readingTimeMs })
  }
  setPageVisible(true)
}

// Exported under the name that the platform's documentation uses.
export { registerUser as function_new_inscription }
