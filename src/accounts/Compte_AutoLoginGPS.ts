// Before an account opens, sends the phone's location if the servers require it.
import { gpsPositionScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { logOutButton } from '../core/exitButtons'
import { openScreen } from '../core/navigation'
import { leaveAccount } from '../core/request/logouts'
import { sendRequest } from '../core/request/sendRequest'
import { session } from '../core/storage/stores'
import { positionSavedCode, saveUserPositionRequest } from '../core/wire/accounts'
import { writeFailedCode } from '../core/wire/responseCodes'

/** Sends the phone's location, and retries if the servers couldn't save it. */
const requestToSavePosition = (position: string) =>
  sendRequest(saveUserPositionRequest, () => ({ position }), { codes: ({ code }) => code !== writeFailedCode })

/** Saves the phone's location on the servers. Opens the account if they accept the location, and leaves it otherwise. */
const savePosition = async (position: string) => {
  const { code } = await requestToSavePosition(position)
  if (code !== positionSavedCode) return leaveAccount()
  session.needsPosition = 'n'
  session.sentPosition = position
  openScreen('Home', { delayMs: 500 })
}

export default gpsPositionScreen({
  section: logSection.signIn,
  showsDataNotice: true,
  cancelButton: () => logOutButton('quiet'),
  onPosition: savePosition,
})
