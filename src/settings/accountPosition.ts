// Saves the phone's current location as the location of the account.
import { openShell } from '../core/back'
import { gpsPositionScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { requireSignIn } from '../core/guards'
import { pressEffectMs, redirectDelayMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { readScreenParams, requireScreenParams } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { changedCode } from '../core/wire/responseCodes'
import { changeAccountPositionRequest } from '../core/wire/settings'

/** The shell then opens the account's information again. */
const returnToAccountInfo = () => {
  session.screenParams = ''
  openShell(pressEffectMs)
}

const [accountId = ''] = readScreenParams()

export default gpsPositionScreen({
  section: logSection.settings,
  guards: [requireSignIn, requireScreenParams(['PAGE_GPS'], () => openShell(redirectDelayMs))],
  onCancel: returnToAccountInfo,
  onPosition: async position => {
    await sendRequest(changeAccountPositionRequest, () => ({ place: { id: accountId, position } }), {
      codes: [changedCode],
      unexpectedCodeAction: 'leaveAccount',
    })
    returnToAccountInfo()
  },
})

// Exported under the name that the platform's documentation uses.
export { returnToAccountInfo as onclickBackbutton }
