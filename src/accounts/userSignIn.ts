// Signs a user of this phone in when they have tapped their name and, if they have a PIN, entered it. Hidden users enter their PIN
// first, to find their name. Only the servers can check a PIN. The next screen then opens one of the user's accounts.
import { html, nothing, type TemplateResult } from 'lit-html'
import { logSection, writeLog } from '../core/console'
import { pinLength } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { formatHourCount } from '../core/formats/counts'
import { formatSignInTime } from '../core/formats/times'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { openScreen, redirectDelayMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { avatar, button, codeInput, defaultAvatar, notice } from '../core/ui'
import { checkPinRequest, type DeviceUser, pinCodes } from '../core/wire/deviceUsers'
import { unknownUserCode } from '../core/wire/responseCodes'
import { userCard } from './userCard'

export const storeUserProfile = ({ avatar, name }: Pick<DeviceUser, 'avatar' | 'name'>): void => {
  persistent.userPicture = avatar || defaultAvatar
  // Some users have no name. Store a space, because '' would count as missing data at the next start of the app.
  persistent.userName = name || ' '
  persistent.signInTime = formatSignInTime()
}

// ---- The PIN ----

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

const userWithPinInput = (options: PinInputOptions) => html`
  <div class="portrait">
    ${avatar(options.user.name, options.user.avatar)}
    <strong>${options.user.name}</strong>
    <small>${options.user.created}</small>
  </div>
  ${options.lockMessage || pinInput(options)}`

/** The servers find the users of a phone by its device id, the phone number and the e-mail address. */
export const detailsOfThisPhone = () => ({
  device: deviceInfo(deviceField.id),
  phone: { contact: persistent.phoneNumber, isVerified: persistent.isPhoneNumberVerified },
  mail: { contact: persistent.email, isVerified: persistent.isEmailVerified },
  position: persistent.position,
  language: persistent.language,
})

const requestPinCheck = (user: string, pin: string, isStillWanted: () => boolean) =>
  sendRequest(checkPinRequest, () => ({ ...detailsOfThisPhone(), user, pin }), {
    codes: [pinCodes.correct, pinCodes.wrong, unknownUserCode, pinCodes.locked],
    isStillWanted,
  })

const pinLockedNotice = (responseCode: string, hours: string) =>
  notice(html`${messageForCode(responseCode)}<br>${Lang_txt_G[txtG.tryAgainIn]} ${formatHourCount(hours)}`, 'red', {
    title: Lang_txt_G[txtG.error],
  })

export const focusField = (id: string): void => document.getElementById(id)?.focus()

interface PinEntry {
  user: DeviceUser
  state: 'typing' | 'checking' | 'wrong' | 'locked'
  /** Says how long no PIN is accepted. */
  lockMessage?: TemplateResult
}

const boxId = 'Page_virificationPIN'
export const pinFieldId = 'input_virificationPIN_pass'

const wrongPinError = () =>
  html`${Lang_txt_G[txtG.error]}<br><strong>${Lang_txt_G[txtG.wrongCode]}</strong><br>${Lang_txt_G[txtG.retryPin]}`

/** The entry that was opened last. What happens to earlier ones is ignored. */
let currentEntry: PinEntry

/** Returns the view that asks the user for their PIN, and signs them in if it is correct. */
export const createPinSignInView = (user: DeviceUser): (() => TemplateResult) => {
  const entry: PinEntry = { user, state: 'typing' }
  currentEntry = entry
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

const onPinEntered = (entry: PinEntry, pin: string) => {
  entry.state = 'checking'
  redrawScreen()
  // Even if the server responds at once, the user sees that the PIN is being checked.
  setTimeout(checkPin, 200, entry, pin)
}

const checkPin = async (entry: PinEntry, pin: string) => {
  const isDisplayed = () => document.getElementById(boxId) !== null && currentEntry === entry
  const { code, wait } = await requestPinCheck(entry.user.id, pin, isDisplayed)
  if (!isDisplayed()) return
  if (code === pinCodes.correct) return signIn(entry.user.id)
  if (code === pinCodes.wrong) {
    entry.state = 'wrong'
  } else {
    entry.state = 'locked'
    entry.lockMessage = pinLockedNotice(code, wait)
    // The reloaded screen shows the list of users again.
    setTimeout(() => {
      if (isDisplayed()) reloadScreen()
    }, 5000)
  }
  redrawScreen()
  focusField(pinFieldId)
}

// ---- Signing in ----

export const signIn = (userId: string, delayMs = 500): void => {
  // Another user may have signed in while the PIN was being checked.
  if (persistent.userId) return
  writeLog(logSection.signIn, `User : ${userId}`)
  persistent.userId = userId
  openScreen('Compte_UserLogin', { delayMs })
}

/** Doesn't ask for the PIN, because the user has none or has already entered it. */
export const storeProfileAndSignIn = (user: DeviceUser): void => {
  storeUserProfile(user)
  signIn(user.id, redirectDelayMs)
}

// ---- Hidden users, who are found by their PIN ----

const hiddenBoxId = 'Page_Hide'
export const hiddenPinFieldId = 'input_HidePIN_pass'

/** Returns the view that asks for a PIN, and then lists the hidden users who have this PIN. */
export const createHiddenUsersView = (
  hiddenUsers: DeviceUser[],
  onEnterOtherPin: () => void,
): (() => TemplateResult) => {
  let isChecking = false
  /** Undefined until the PIN has been checked for all users. */
  let foundUsers: DeviceUser[] | undefined
  let hasWrongPin = false
  /** Set if a user is locked, so that their PIN can't be checked. */
  let lockMessage: unknown

  const function_ListCompte_Hide = async (pin: string) => {
    isChecking = true
    redrawScreen()
    // A set, because a user can be listed several times: for this phone, their phone number and their e-mail address.
    const idsWithPin = new Set(hiddenUsers.filter(user => user.pin).map(user => user.id))
    const foundIds = new Set<string>()
    for (const id of idsWithPin) {
      const { code, wait } = await requestPinCheck(id, pin, () => document.getElementById(hiddenBoxId) !== null)
      if (code === pinCodes.correct) foundIds.add(id)
      else if (code === pinCodes.locked) lockMessage = pinLockedNotice(code, wait)
      else hasWrongPin = true
    }
    foundUsers = hiddenUsers.filter(user => foundIds.has(user.id))
    redrawScreen()
  }

  const nothingFound = () => [
    hasWrongPin || !lockMessage ? notice(Lang_txt_G[txtG.wrongCode], 'red') : '',
    lockMessage,
    button(Lang_txt_G[txtG.retryPin], onEnterOtherPin, { kind: 'secondary' }),
  ]

  const result = (users: DeviceUser[]) => html`
    <h2 id="txt_133">${Lang_txt_G[hiddenUsers.length ? txtG.hiddenAccountList : txtG.noHiddenAccounts]}</h2>
    <div id="ListCompte_HidePIN">
      ${users.map(user =>
        userCard(user, {
          id: `AutoConnectezHide_${user.id}`,
          foundBy: 'telephone',
          onTap: () => storeProfileAndSignIn(user),
        }),
      )}
    </div>
    ${hiddenUsers.length && !users.length ? nothingFound() : ''}`

  const entry = () =>
    userWithPinInput({
      id: hiddenPinFieldId,
      // The app doesn't know yet whose PIN it is, so the name and the date are placeholders.
      user: { avatar: defaultAvatar, name: Lang_txt_G[txtG.hiddenAccount], created: '* * * * * * *' },
      isChecking,
      onComplete: function_ListCompte_Hide,
    })

  return () =>
    html`<section id=${hiddenBoxId} class=${foundUsers ? '' : 'pin_box'}>${foundUsers ? result(foundUsers) : entry()}</section>`
}

// Exported under the names that the platform's documentation uses.
export { checkPin as function_VerificationPIN, signIn as function_goto_UserLogin }
