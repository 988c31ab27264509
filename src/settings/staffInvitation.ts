// Invites a colleague to join the staff of the account. The colleague scans a QR code with their own phone.
import { html, nothing, type TemplateResult } from 'lit-html'
import { releaseSettings } from '../core/constants'
import { qrImageUrl } from '../core/device/qr'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { userStorage } from '../core/storage/userStorage'
import { card, loadingMessage, uiText } from '../core/ui'
import { liveText } from '../core/ui/screenReaders'
import { encrypt } from '../core/wire/envelope'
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
  const { code, invitation } = await sendRequest(createOrCheckInvitationRequest, getValues, {
    codes: Object.values(staffInvitationCodes),
    unexpectedCodeAction: 'leaveAccount',
  })
  if (code === staffInvitationCodes.waiting) {
    userStorage.staffInvitation = invitation
    qrCodeUrl = await qrImageUrl(encrypt(releaseSettings.passphrases.qr, invitation))
    state = 'waiting'
    setTimeout(createAndWatchInvitation, 10_000)
  } else {
    userStorage.staffInvitation = ''
    state = code === staffInvitationCodes.joined ? 'joined' : 'invalid'
    // The reloaded screen shows the list of staff.
    reloadScreen(2000)
  }
  redrawScreen()
}

// ---- The view ----

export const invitationCard = (): TemplateResult =>
  card(
    html`
      <p>${Lang_txt_G[txtG.addSupervisorByQr]}</p>
      ${state === 'loading' ? loadingMessage() : qrCodeWithOutcome()}`,
    { id: 'PAGE_AddUserbyQR', class: 'staff_invitation' },
  )

const qrCodeWithOutcome = () => html`
  <div class="staff_code">
    ${qrCodeUrl ? html`<img src=${qrCodeUrl} alt="QR">` : nothing}
    ${state === 'joined' ? html`<img id="infoQR__ON" src="img/webp/on.webp" alt=${liveText(uiText('done'))}>` : nothing}
    ${state === 'invalid' ? html`<img id="infoQR__OFF" src="img/webp/off.webp" alt=${liveText(uiText('refused'))}>` : nothing}
  </div>`

// Exported under the name that the platform's documentation uses.
export { createAndWatchInvitation as Function_Gistion_AddUserbyQR }
