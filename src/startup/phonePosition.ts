// Asks for the phone's location if the country or the first installation screen requires it.
import { gpsPositionScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { requireCurrentInstallStep } from '../core/guards'
import { storePositionAndContinue } from '../core/installSteps'
import { cancelInstallButton } from './installStepUi'

export default gpsPositionScreen({
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  showsDataNotice: true,
  cancelButton: cancelInstallButton,
  onPosition: position => {
    storePositionAndContinue(position)
  },
})
