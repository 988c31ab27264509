// Where the account is: the phone reads it, standing there.

import { html } from 'lit-html'
import { positionCapture } from '../core/capture/positionCapture'
import { Lang_txt_G } from '../core/langjs'
import { openScreen, reopen } from '../core/navigation'
import { handOver } from '../core/screen'
import { session } from '../core/storage/stores'
import { button } from '../core/ui'
import { Gistion_G2_Info_editGPRS } from '../core/wire/settings'
import { sendChange } from './frame'

const toShell = (after: number) => openScreen('HomeAplication', { in: 'window', after })

const onclickBackbutton = () => {
  session.PAGE_TempValue = ''
  toShell(400)
}

const [, idx = ''] = session.PAGE_TempValue.split('<@@>')

export default positionCapture({
  section: 4,
  autoStart: true,
  checks: [handOver(['PAGE_GPS'], () => toShell(100))],
  backKey: onclickBackbutton,
  buttons: () => html`
    ${button(Lang_txt_G[188], () => reopen(), { icon: 'refresh' })}
    ${button(Lang_txt_G[187], onclickBackbutton, { kind: 'secondary' })}`,
  onPosition: async position => {
    await sendChange(Gistion_G2_Info_editGPRS, () => ({ place: { idx, position } }), { giveUp: onclickBackbutton })
    onclickBackbutton()
  },
})
