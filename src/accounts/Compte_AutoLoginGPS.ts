// Sends the phone's position, if the servers require it before the account opens.
import { gpsPositionScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { logOutButton } from '../core/exitButtons'
import { openScreen } from '../core/navigation'
import { Logout_compte as leaveAccount } from '../core/request/logouts'
import { sendRequest } from '../core/request/sendRequest'
import { session } from '../core/storage/stores'
import { CompteUser_sendAUTOLOGINGPRS, positionSavedCode } from '../core/wire/accounts'
import { writeFailedCode } from '../core/wire/responseCodes'

/**
 * Sends the phone's GPS position, which the servers require before the account opens. Then opens the account, or leaves it if
 * the servers reject the position.
 */
const sendPosition = async (position: string) => {
  // `sendRequest` repeats the request if this function returns false.
  const isFinalResponse = ({ code }: { code: string }) => code !== writeFailedCode
  const { code } = await sendRequest(CompteUser_sendAUTOLOGINGPRS, () => ({ position }), { codes: isFinalResponse })
  if (code !== positionSavedCode) return leaveAccount()
  session.needsPosition = 'n'
  session.sentPosition = position
  openScreen('Home', { delayMs: 500 })
}

export default gpsPositionScreen({
  section: logSection.signIn,
  showsDataNotice: true,
  cancelButton: () => logOutButton('quiet'),
  onPosition: sendPosition,
})
