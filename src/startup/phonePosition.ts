// Asks for the phone's location if the country or the first installation screen requires it.
import { gpsPositionScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { requireCurrentInstallStep } from '../core/guards'
import { openAndStoreInstallScreen, openNextInstallScreen } from '../core/installSteps'
import { persistent } from '../core/storage/stores'
import { cancelInstallButton } from './installStepUi'

export default gpsPositionScreen({
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  showsDataNotice: true,
  cancelButton: cancelInstallButton,
  onPosition: position => {
    persistent.position = position
    const isForFirstScreen = persistent.screenAfterPosition !== ''
    if (isForFirstScreen) {
      // Store the next screen first, because the app may close in between.
      openAndStoreInstallScreen('Install__ApiInfoBaze')
      persistent.screenAfterPosition = ''
    } else {
      openNextInstallScreen()
    }
  },
})
