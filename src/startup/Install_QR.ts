// Shows a QR code that identifies the phone. An advisor of the platform scans it to activate the phone.
import { html } from 'lit-html'
import { currentCountry } from '../core/account'
import { logSection } from '../core/console'
import { deviceField, function_deviceinfox } from '../core/device/info'
import { qrImageUrl } from '../core/device/qr'
import { fonction_ProtictionPageTime } from '../core/installTimeout'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { defineScreen, draw, requireInstallStep } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { loadingState, notice } from '../core/ui'
import { encrypted_replace_b64 } from '../core/wire/envelope'
import { InstallDivor_CodActivationCompte_QR, installQrCodes, qrTimeCodec } from '../core/wire/install'
import { cancelInstallButton } from './contactSteps'
import { Function_InfoCodeActivation } from './installSteps'
import { skipIfVerified } from './skipIfVerified'
import { stepHeader } from './stepHeader'

const notActivatedCodes: string[] = [installQrCodes.created, installQrCodes.renewed]

let qrImage = ''
let errorMessage = ''

/** The advisor's app knows the country and the city, so it can decrypt the QR code. */
const passphrase = () => `${currentCountry().country}-${persistent.city}`

/** Fetches a new QR code again and again, until the phone is activated. */
const GetQR_new = async () => {
  const device = function_deviceinfox(deviceField.id)
  const values = () => ({ device, language: persistent.language })
  const { code, id, key, time } = await ask(InstallDivor_CodActivationCompte_QR, values, { codes: 'any' })
  if (code === installQrCodes.activated) {
    openScreen(Function_InfoCodeActivation(), { delayMs: 100 })
  } else if (notActivatedCodes.includes(code)) {
    qrImage = await qrImageUrl(encrypted_replace_b64(passphrase(), [id, key, device, time].join('@_@')))
    const refreshSeconds = Number(qrTimeCodec.read(time).refresh)
    // Without a valid time from the servers, use ten seconds.
    setTimeout(GetQR_new, 1000 * (refreshSeconds >= 1 ? refreshSeconds : 10))
  } else {
    errorMessage = Function_Lang_CODEERROR(code)
    reloadScreen(2000)
  }
  draw()
}

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireInstallStep, skipIfVerified('state_QR', 'NbrRefrcheQR_QR')],
  view: () => html`
    ${stepHeader('qr', Lang_txt_G[txtG.qrCode], Lang_txt_G[txtG.activatedByAdvisor])}
    ${errorMessage && notice(errorMessage, 'red')}
    ${qrImage ? html`<img class="install_qr" src=${qrImage} alt=${Lang_txt_G[txtG.qrCode]}>` : loadingState()}
    ${cancelInstallButton()}`,
  load: () => void GetQR_new(),
  onFirstRender: fonction_ProtictionPageTime,
})
