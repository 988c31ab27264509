// Asks for the phone's location if the country or the first installation screen requires it.
import { gpsPositionScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { requireCurrentInstallStep } from '../core/guards'
import { storePositionAndContinue } from '../core/installSteps'

export default gpsPositionScreen({
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  onPosition: storePositionAndContinue,
})
