// Before an account opens, sends the phone's location if the servers require it.
import { leaveAccount } from '../core/account/signInState'
import { gpsPositionScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { openScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { session } from '../core/storage/stores'
import { positionSavedCode, saveUserPositionRequest } from '../core/wire/accounts'
import { writeFailedCode } from '../core/wire/responseCodes'

export default gpsPositionScreen({
  section: logSection.signIn,
  onPosition: async position => {
    const { code } = await sendRequest(saveUserPositionRequest, () => ({ position }), {
      codes: ({ code }) => code !== writeFailedCode,
    })
    if (code !== positionSavedCode) return leaveAccount()
    session.needsPosition = false
    openScreen('Home', { delayMs: 500 })
  },
})
