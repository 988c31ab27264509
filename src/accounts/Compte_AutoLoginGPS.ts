// Sends the phone's position, if the servers require it before the account opens.
import { positionCaptureScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { logOutButton } from '../core/exitButtons'
import { openScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { Logout_compte as leaveAccount } from '../core/request/logouts'
import { session } from '../core/storage/stores'
import { CompteUser_sendAUTOLOGINGPRS, positionSavedCode } from '../core/wire/accounts'
import { writeFailedCode } from '../core/wire/responseCodes'

/** Sends the position, and opens the account. If the servers reject the position, the user has to leave the account. */
const sendPosition = async (position: string) => {
  const { code } = await ask(CompteUser_sendAUTOLOGINGPRS, () => ({ position }), {
    // Repeat the request only if saving has failed. All other codes are final.
    codes: ({ code }) => code !== writeFailedCode,
  })
  if (code !== positionSavedCode) return leaveAccount()
  session.needsPosition = 'n'
  session.sentPosition = position
  openScreen('Home', { delayMs: 500 })
}

export default positionCaptureScreen({
  section: logSection.signIn,
  showsDataNotice: true,
  cancelButton: () => logOutButton('quiet'),
  onPosition: sendPosition,
})
