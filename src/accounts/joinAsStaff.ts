// Scans the QR code with which an administrator invites staff. The user then joins the administrator's account.
import { logOutUser } from '../core/account/signInState'
import { goBackInShell } from '../core/back'
import { qrScannerScreen } from '../core/capture/qrScanner'
import { logSection } from '../core/console'
import { releaseSettings } from '../core/constants'
import { openScreen, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { joinAccountCodes, joinAccountRequest } from '../core/wire/accounts'
import { decrypt, ERROR_DECRYPTED } from '../core/wire/envelope'
import { writeFailedCode } from '../core/wire/responseCodes'

export default qrScannerScreen({
  section: logSection.signIn,
  onBackKey: goBackInShell,
  onText: async (text, showState) => {
    const invitation = decrypt(releaseSettings.passphrases.qr, text)
    if (invitation === ERROR_DECRYPTED) {
      showState('unknownCode')
      return reloadScreen(1500)
    }
    const { code } = await sendRequest(
      joinAccountRequest,
      () => ({ user: persistent.userId, language: persistent.language, invitation }),
      { codes: ({ code }) => code !== writeFailedCode },
    )
    if (code === joinAccountCodes.unknownInvitation) {
      showState('refused')
      return reloadScreen(1500)
    }
    // With any other code, the user has to sign in again.
    if (code !== joinAccountCodes.joined) return logOutUser()
    showState('done')
    openScreen('Compte_UserLogin', { delayMs: 500 })
  },
})
