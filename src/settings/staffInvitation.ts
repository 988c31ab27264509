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
import { liveText } from '../core/ui/liveRegion'
import { encrypt } from '../core/wire/envelope'
import { writeFailedCode } from '../core/wire/responseCodes'
import { createOrCheckInvitationRequest, staffInvitationCodes } from '../core/wire/settings'

/** Instructions for the colleague. The name of the card that opens the scanner is added at the end. */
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

type Result = keyof typeof resultIcons

const pollIntervalMs = 10_000

/** Waits until the app is in the foreground, so that it sends no requests while the user can't see the result. */
const waitUntilAppIsVisible = async () => {
  if (!document.hidden) return
  await new Promise(resolve => document.addEventListener('visibilitychange', resolve, { once: true }))
}

interface Invitation {
  /** The address of the picture with the QR code, or '' until the invitation is created. */
  qrCodeUrl: string
  /** The result of the invitation. Undefined until the invitation has ended. */
  result: Result | undefined
}

const codeWithResult = ({ qrCodeUrl, result }: Invitation) => html`
  <div class="staff_code">
    ${qrCodeUrl ? html`<img src=${qrCodeUrl} alt="QR">` : nothing}
    ${result ? resultIcons[result] : nothing}
  </div>`

/** Returns the instructions for scanning the code, or the result when the invitation has ended. */
const instructionsOrResult = ({ result }: Invitation) =>
  result
    ? localized(resultTexts)[result]
    : html`${localized(scanInstructions)} <strong>${Lang_txt_G[txtG.qrInvitation]}</strong>`

const isLoading = ({ qrCodeUrl, result }: Invitation) => !qrCodeUrl && !result

/**
 * Returns the lit-html directive that makes screen readers read the instructions, and later the result. While the code is
 * loading, they only read `loadingMessage`.
 */
const readAloudUnlessLoading = (invitation: Invitation) => (isLoading(invitation) ? nothing : liveText())

/**
 * Displays the QR code, and below it a text that screen readers read aloud: the instructions for scanning or, when the
 * invitation has ended, the result. An icon on the code also shows the result.
 */
const invitationCard = (invitation: Invitation) =>
  card(
    html`
      <p>${Lang_txt_G[txtG.addSupervisorByQr]}</p>
      ${isLoading(invitation) ? loadingMessage() : codeWithResult(invitation)}
      <p class="scan_instructions" ${readAloudUnlessLoading(invitation)}>${instructionsOrResult(invitation)}</p>`,
    { id: 'PAGE_AddUserbyQR', class: 'staff_invitation' },
  )

/**
 * Creates an invitation, and asks the servers every ten seconds whether a colleague has used it. Returns the function that
 * renders the invitation's QR code, and later the result.
 */
export const createStaffInvitationView = (): (() => TemplateResult) => {
  let qrCodeUrl = ''
  let result: Result | undefined

  /** Shows how the invitation has ended. After two seconds, the screen reloads and shows the list of staff. */
  const showResult = (newResult: Result) => {
    userStorage.staffInvitation = ''
    result = newResult
    reloadScreen(2000)
  }

  /**
   * Requests a new invitation, or the state of the stored one. Calls itself again every ten seconds while the invitation
   * is valid and nobody has used it.
   */
  const Function_Gistion_AddUserbyQR = async () => {
    const getValues = () => ({ invitation: userStorage.staffInvitation || 'new' })
    // If the server has failed to save the invitation, `sendRequest` repeats the request. All other response codes are handled
    // below.
    const isExpected = ({ code }: { code: string }) => code !== writeFailedCode
    const response = await sendRequest(createOrCheckInvitationRequest, getValues, { codes: isExpected })
    switch (response.code) {
      case staffInvitationCodes.waiting:
        userStorage.staffInvitation = response.invitation
        qrCodeUrl = await qrImageUrl(encrypt(releaseSettings.passphrases.qr, response.invitation))
        setTimeout(() => waitUntilAppIsVisible().then(Function_Gistion_AddUserbyQR), pollIntervalMs)
        break
      case staffInvitationCodes.joined:
        showResult('joined')
        break
      case staffInvitationCodes.unknown:
        showResult('invalid')
        break
      default:
        // The user may no longer have access to the account.
        leaveAccount()
    }
    redrawScreen()
  }
  void Function_Gistion_AddUserbyQR()

  return () => invitationCard({ qrCodeUrl, result })
}
