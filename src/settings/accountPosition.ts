// Saves the phone's current location as the location of the account.
import { openShell } from '../core/back'
import { gpsPositionScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { requireSignIn } from '../core/guards'
import { pressEffectMs, redirectDelayMs } from '../core/navigation'
import { readScreenParams, requireScreenParams } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { changeAccountPositionRequest } from '../core/wire/settings'
import { saveSettings } from './loadAndSaveSettings'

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
    const getValues = () => ({ place: { id: accountId, position } })
    await saveSettings(changeAccountPositionRequest, getValues, { onRefusal: returnToAccountInfo })
    returnToAccountInfo()
  },
})

// Exported under the name that the platform's documentation uses.
export { returnToAccountInfo as onclickBackbutton }
