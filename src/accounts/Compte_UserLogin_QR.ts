// Scans the QR code with which an administrator invites staff. The user then joins the administrator's account.
import { goBackInShell } from '../core/back'
import { qrScannerScreen } from '../core/capture/qrScanner'
import { logSection } from '../core/console'
import { releaseSettings } from '../core/constants'
import { openScreen, reloadScreen } from '../core/navigation'
import { runWithLogoutFunctions } from '../core/request/changeTokens'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { joinAccountCodes, joinAccountRequest } from '../core/wire/accounts'
import { decrypt, ERROR_DECRYPTED } from '../core/wire/envelope'
import { writeFailedCode } from '../core/wire/responseCodes'

export default qrScannerScreen({
  section: logSection.signIn,
  onBackKey: goBackInShell,
  onBackArrow: () => openScreen('Compte_UserLogin'),
  // `text` is what the QR code contains. `show` displays a picture in the frame, and `stop` turns the camera off.
  onText: async (text, { show, stop }) => {
    const invitation = decrypt(releaseSettings.passphrases.qr, text)
    const isInvitation = invitation !== ERROR_DECRYPTED
    if (!isInvitation) {
      show('img/webp/imgscan_inconu.webp')
      return reloadScreen(1500)
    }
    // `sendRequest` repeats the request if this function returns false.
    const isFinalResponse = ({ code }: { code: string }) => code !== writeFailedCode
    const { code } = await sendRequest(
      joinAccountRequest,
      () => ({ user: persistent.userId, language: persistent.language, invitation }),
      // If there is no response, the user can see in the list of accounts whether they have joined the account.
      { codes: isFinalResponse, screenToCheck: 'Compte_UserLogin' },
    )
    if (code === joinAccountCodes.unknownInvitation) {
      show('img/webp/imgscan_last.webp')
      return reloadScreen(1500)
    }
    // With any other code, the user has to sign in again.
    if (code !== joinAccountCodes.joined) return runWithLogoutFunctions(({ Logout_user }) => Logout_user())
    show('img/webp/imgscan_check.png')
    setTimeout(() => {
      stop()
      openScreen('Compte_UserLogin')
    }, 500)
  },
})
