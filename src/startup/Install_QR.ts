// The phone shows who it is; an advisor of the platform activates it.
import { html } from 'lit-html'
import { currentCountry } from '../core/account'
import { logSection } from '../core/console'
import { function_deviceinfox } from '../core/device/info'
import { qrImageUrl } from '../core/device/qr'
import { fonction_ProtictionPageTime } from '../core/installTimeout'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { draw, requireInstallStep, screen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { loadingState, notice } from '../core/ui'
import { encrypted_replace_b64 } from '../core/wire/envelope'
import { InstallDivor_CodActivationCompte_QR, installQrCodes, qrTimeCodec } from '../core/wire/install'
import { cancelInstallButton } from './contacts'
import { Function_InfoCodeActivation } from './installSteps'
import { skipIfVerified } from './skipIfVerified'
import { stepHead } from './stepHead'

const waiting: string[] = [installQrCodes.created, installQrCodes.renewed]

let picture = ''
let message = ''

/** Whoever reads the code knows where the phone is being installed. */
const passphrase = () => `${currentCountry().country}-${persistent.city}`

const GetQR_new = async () => {
  const device = function_deviceinfox(4)
  const values = () => ({ device, language: persistent.language })
  const { code, id, key, time } = await ask(InstallDivor_CodActivationCompte_QR, values, { codes: 'any' })
  if (code === installQrCodes.activated) {
    openScreen(Function_InfoCodeActivation(), { after: 100 })
  } else if (waiting.includes(code)) {
    picture = await qrImageUrl(encrypted_replace_b64(passphrase(), [id, key, device, time].join('@_@')))
    const seconds = Number(qrTimeCodec.read(time).refresh)
    setTimeout(GetQR_new, 1000 * (seconds >= 1 ? seconds : 10))
  } else {
    message = Function_Lang_CODEERROR(code)
    reloadScreen(2000)
  }
  draw()
}

export default screen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireInstallStep, skipIfVerified('state_QR', 'NbrRefrcheQR_QR')],
  view: () => html`
    ${stepHead('qr', Lang_txt_G[txtG.qrCode], Lang_txt_G[txtG.activatedByAdvisor])}
    ${message && notice(message, 'red')}
    ${picture ? html`<img class="install_qr" src=${picture} alt=${Lang_txt_G[txtG.qrCode]}>` : loadingState()}
    ${cancelInstallButton()}`,
  load: () => void GetQR_new(),
  bind: fonction_ProtictionPageTime,
})
