// Invites a colleague to join the staff of the account. The colleague scans a QR code with their own phone.
import { html, nothing, type TemplateResult } from 'lit-html'
import { releaseSettings } from '../core/constants'
import { qrImageUrl } from '../core/device/qr'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { leaveAccount } from '../core/request/logouts'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { userStorage } from '../core/storage/userStorage'
import { card, loadingMessage } from '../core/ui'
import { liveText } from '../core/ui/screenReaders'
import { encrypt } from '../core/wire/envelope'
import { writeFailedCode } from '../core/wire/responseCodes'
import { createOrCheckInvitationRequest, staffInvitationCodes } from '../core/wire/settings'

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

/** Empty until the invitation is created. */
let qrCodeUrl = ''
/** Undefined until the invitation has ended. */
let result: keyof typeof resultIcons | undefined

const codeWithResult = () => html`
  <div class="staff_code">
    ${qrCodeUrl ? html`<img src=${qrCodeUrl} alt="QR">` : nothing}
    ${result ? resultIcons[result] : nothing}
  </div>`

const instructionsOrResult = () =>
  result
    ? localized(resultTexts)[result]
    : html`${localized(scanInstructions)} <strong>${Lang_txt_G[txtG.qrInvitation]}</strong>`

export const invitationCard = (): TemplateResult => {
  const isLoading = !qrCodeUrl && !result
  // While the code is loading, screen readers only read `loadingMessage`.
  const readAloud = isLoading ? nothing : liveText()
  return card(
    html`
      <p>${Lang_txt_G[txtG.addSupervisorByQr]}</p>
      ${isLoading ? loadingMessage() : codeWithResult()}
      <p class="scan_instructions" ${readAloud}>${instructionsOrResult()}</p>`,
    { id: 'PAGE_AddUserbyQR', class: 'staff_invitation' },
  )
}

/** Keeps the app from sending requests while the user can't see the result. */
const waitUntilAppIsVisible = async () => {
  if (!document.hidden) return
  await new Promise(resolve => document.addEventListener('visibilitychange', resolve, { once: true }))
}

const endInvitation = (newResult: typeof result) => {
  userStorage.staffInvitation = ''
  result = newResult
  // The reloaded screen shows the list of staff.
  reloadScreen(2000)
}

/** Creates or continues an invitation. Then checks every ten seconds whether it has ended, until the screen closes. */
export const createAndWatchInvitation = async (): Promise<void> => {
  const getValues = () => ({ invitation: userStorage.staffInvitation || 'new' })
  const response = await sendRequest(createOrCheckInvitationRequest, getValues, {
    // After this code, `sendRequest` tries again, because the servers have failed to save the invitation.
    codes: ({ code }) => code !== writeFailedCode,
  })
  switch (response.code) {
    case staffInvitationCodes.waiting:
      userStorage.staffInvitation = response.invitation
      qrCodeUrl = await qrImageUrl(encrypt(releaseSettings.passphrases.qr, response.invitation))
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

// Exported under the name that the platform's documentation uses.
export { createAndWatchInvitation as Function_Gistion_AddUserbyQR }
