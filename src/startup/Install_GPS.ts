// Where the phone is, when its country wants to know. The first install screen may ask for it too, and gets it back.
import { positionCaptureScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { openScreen } from '../core/navigation'
import { requireInstallStep } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'
import { cancelInstallButton } from './contacts'
import { Function_InfoCodeActivation } from './installSteps'

const next = (): ScreenName => {
  if (!persistent.screenAfterPosition) return Function_InfoCodeActivation()
  persistent.installScreen = 'Install__ApiInfoBaze'
  persistent.screenAfterPosition = ''
  return 'Install__ApiInfoBaze'
}

export default positionCaptureScreen({
  section: logSection.installation,
  guards: [requireInstallStep],
  notice: true,
  cancel: cancelInstallButton,
  onPosition: position => {
    persistent.position = position
    openScreen(next(), { after: 100 })
  },
})
