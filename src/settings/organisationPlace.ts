// Where the account is: the phone reads it, standing there.
import { positionCaptureScreen } from '../core/capture/positionCapture'
import { logSection } from '../core/console'
import { openScreen } from '../core/navigation'
import { readScreenParams, requireScreenParams } from '../core/screenParams'
import { session } from '../core/storage/stores'
import { Gistion_G2_Info_editGPRS } from '../core/wire/settings'
import { sendChange } from './settingsScreen'

const toShell = (after: number) => openScreen('HomeAplication', { target: 'window', delayMs: after })

const onclickBackbutton = () => {
  session.screenParams = ''
  toShell(400)
}

const [idx = ''] = readScreenParams()

export default positionCaptureScreen({
  section: logSection.settings,
  autoStart: true,
  guards: [requireScreenParams(['PAGE_GPS'], () => toShell(100))],
  onBackKey: onclickBackbutton,
  onPosition: async position => {
    await sendChange(Gistion_G2_Info_editGPRS, () => ({ place: { idx, position } }), { giveUp: onclickBackbutton })
    onclickBackbutton()
  },
})
