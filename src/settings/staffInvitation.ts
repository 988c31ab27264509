// Invites a colleague to join the staff of the account. The colleague scans a QR code with their own phone.
import { html, nothing, type TemplateResult } from 'lit-html'
import { leaveAccount } from '../core/account/signInState'
import { releaseSettings } from '../core/constants'
import { qrImageUrl } from '../core/device/qr'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { userStorage } from '../core/storage/userStorage'
import { card, loadingMessage } from '../core/ui'
import { liveText } from '../core/ui/screenReaders'
import { encrypt } from '../core/wire/envelope'
import { writeFailedCode } from '../core/wire/responseCodes'
import { createOrCheckInvitationRequest, staffInvitationCodes } from '../core/wire/settings'

/** Stays `none` while the list of staff is displayed. */
let state: 'none' | 'loading' | 'waiting' | 'joined' | 'invalid' = 'none'
/** Empty if an invitation from an earlier visit has already ended. */
let qrCodeUrl = ''

export const isInviting = (): boolean => state !== 'none'

export const showInvitation = (): void => {
  // Tapping the tab again shows the same invitation, instead of creating another one.
  if (!isInviting()) {
    state = 'loading'
    void createAndWatchInvitation()
  }
  redrawScreen()
}

/** Creates or continues an invitation. Then checks every ten seconds whether it has ended, until the screen closes. */
const createAndWatchInvitation = async (): Promise<void> => {
  const getValues = () => ({ invitation: userStorage.staffInvitation || 'new' })
  const response = await sendRequest(createOrCheckInvitationRequest, getValues, {
    // After this code, `sendRequest` tries again, because the servers have failed to save the invitation.
    codes: ({ code }) => code !== writeFailedCode,
  })
  switch (response.code) {
    case staffInvitationCodes.waiting:
      userStorage.staffInvitation = response.invitation
      qrCodeUrl = await qrImageUrl(encrypt(releaseSettings.passphrases.qr, response.invitation))
      state = 'waiting'
      setTimeout(() => waitUntilAppIsVisible().then(createAndWatchInvitation), 10_000)
      break
    case staffInvitationCodes.joined:
      endInvitation('joined')
      break
    case staffInvitationCodes.unknown:
      endInvitation('invalid')
      break
    default:
      // The user may no longer have access to the account.
      leaveAccount()
  }
  redrawScreen()
}

/** Keeps the app from sending requests while the user can't see the result. */
const waitUntilAppIsVisible = async () => {
  if (!document.hidden) return
  await new Promise(resolve => document.addEventListener('visibilitychange', resolve, { once: true }))
}

const endInvitation = (result: 'joined' | 'invalid') => {
  userStorage.staffInvitation = ''
  state = result
  // The reloaded screen shows the list of staff.
  reloadScreen(2000)
}

// ---- The view ----

/** Followed by the name of the card that opens the scanner. */
const scanInstructions = {
  fr: 'Sur l’autre téléphone, au moment de choisir le compte, scannez ce code avec\u00a0:',
  ar: 'في الهاتف الآخر، عند اختيار الحساب، امسح هذا الرمز باستخدام:',
  en: 'On the other phone, when choosing an account, scan this code with:',
}

const resultTexts = {
  fr: { joined: 'Votre collègue a rejoint le compte.', invalid: 'Ce code n’est plus valable. Recommencez.' },
  ar: { joined: 'انضم المشرف الجديد إلى الحساب.', invalid: 'هذا الرمز لم يعد صالحا. أعد المحاولة.' },
  en: { joined: 'Your colleague has joined the account.', invalid: 'This code is no longer valid. Please try again.' },
}

const resultIcons = {
  joined: html`<img id="infoQR__ON" src="img/webp/on.webp" alt="">`,
  invalid: html`<img id="infoQR__OFF" src="img/webp/off.webp" alt="">`,
}

const codeWithResult = (result?: keyof typeof resultIcons) => html`
  <div class="staff_code">
    ${qrCodeUrl ? html`<img src=${qrCodeUrl} alt="QR">` : nothing}
    ${result ? resultIcons[result] : nothing}
  </div>`

export const invitationCard = (): TemplateResult => {
  const isLoading = state === 'loading'
  const result = state === 'joined' || state === 'invalid' ? state : undefined
  const instructions = html`${localized(scanInstructions)} <strong>${Lang_txt_G[txtG.qrInvitation]}</strong>`
  // While the code is loading, screen readers only read `loadingMessage`.
  const readAloud = isLoading ? nothing : liveText()
  return card(
    html`
      <p>${Lang_txt_G[txtG.addSupervisorByQr]}</p>
      ${isLoading ? loadingMessage() : codeWithResult(result)}
      <p class="scan_instructions" ${readAloud}>${result ? localized(resultTexts)[result] : instructions}</p>`,
    { id: 'PAGE_AddUserbyQR', class: 'staff_invitation' },
  )
}

// Exported under the name that the platform's documentation uses.
export { createAndWatchInvitation as Function_Gistion_AddUserbyQR }
