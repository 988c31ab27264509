// Where the phone is, when its country wants to know. The first install screen may ask for it too, and gets it back.
import { Function_InfoCodeActivation } from '../core/installSteps'
import { openScreen } from '../core/navigation'
import { positionCapture } from '../core/positionCapture'
import { installStep } from '../core/screen'
import { persistent } from '../core/stores'
import type { ScreenName } from '../core/wire/screenNames'

const next = (): ScreenName => {
  if (!persistent.Temp_PageGoINSTALL_Goback) return Function_InfoCodeActivation()
  persistent.Temp_PageGoINSTALL_Goback = ''
  persistent.LS_PageGoINSTALL = 'Install__ApiInfoBaze'
  return 'Install__ApiInfoBaze'
}

let taken = false

export default positionCapture({
  section: 1,
  checks: [installStep],
  notice: true,
  onPosition: position => {
    if (taken) return
    taken = true
    persistent.LS_ActivationGPS_position = position
    openScreen(next(), { after: 100 })
  },
})
