// Asks for the phone's location if the country or the first installation screen requires it.
import { gpsPositionScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { requireCurrentInstallStep } from '../core/guards'
import { openAndStoreInstallScreen, openNextInstallScreen } from '../core/installSteps'
import { persistent } from '../core/storage/stores'

export default gpsPositionScreen({
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  onPosition: position => {
    persistent.position = position
    if (!persistent.screenAfterPosition) return openNextInstallScreen()
    // Store the next screen first, because the app may close in between.
    void openAndStoreInstallScreen('Install__ApiInfoBaze')
    persistent.screenAfterPosition = ''
  },
})
