// Asks for the phone's location if the country or the first installation screen requires it.
import { gpsPositionScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { openScreen } from '../core/navigation'
import { requireCurrentInstallStep } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'
import { cancelInstallButton } from './contactSteps'
import { nextInstallScreen } from './installSteps'

/** Returns the next screen of the installation. If the first screen needed the location, returns the first screen again. */
const nextScreen = (): ScreenName => {
  const isForFirstScreen = persistent.screenAfterPosition !== ''
  if (!isForFirstScreen) return nextInstallScreen()
  persistent.installScreen = 'Install__ApiInfoBaze'
  persistent.screenAfterPosition = ''
  return 'Install__ApiInfoBaze'
}

export default gpsPositionScreen({
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  showsDataNotice: true,
  cancelButton: cancelInstallButton,
  onPosition: position => {
    persistent.position = position
    openScreen(nextScreen(), { delayMs: 100 })
  },
})
