// Shows a QR code that identifies the phone. An advisor of the platform scans it to activate the phone.
import { html } from 'lit-html'
import './startup.css'
import { currentCountry } from '../core/account/currentAccount'
import { logSection } from '../core/console'
import { deviceField, deviceInfo } from '../core/device/info'
import { qrImageUrl } from '../core/device/qr'
import { requireCurrentInstallStep } from '../core/guards'
import { openNextInstallScreen, startInstallTimeout } from '../core/installSteps'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { loadingMessage, notice, pageHeader } from '../core/ui'
import { encrypt } from '../core/wire/envelope'
import { fetchInstallQrCodeRequest, installQrCodes, qrTimeCodec } from '../core/wire/install'

let qrImage = ''
let errorMessage = ''

/** The advisor's app can decrypt the QR code, because it also knows the phone's country and city. */
const passphrase = () => `${currentCountry().country}-${persistent.city}`

/** The default is ten seconds. */
const validSeconds = (time: string) => {
  const seconds = Number(qrTimeCodec.read(time).refresh)
  return seconds >= 1 ? seconds : 10
}

/** Shows a new QR code whenever the last one expires, until an advisor has activated the phone. */
const showNewQrCode = async (): Promise<void> => {
  const device = deviceInfo(deviceField.id)
  const values = () => ({ device, language: persistent.language })
  const { code, id, key, time } = await sendRequest(fetchInstallQrCodeRequest, values, { codes: () => true })
  if (code === installQrCodes.activated) {
    openNextInstallScreen()
  } else if (code === installQrCodes.created || code === installQrCodes.renewed) {
    qrImage = await qrImageUrl(encrypt(passphrase(), [id, key, device, time].join('@_@')))
    setTimeout(showNewQrCode, 1000 * validSeconds(time))
  } else {
    errorMessage = messageForCode(code)
    // Try again.
    reloadScreen(2000)
  }
  redrawScreen()
}

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep],
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.qrCode], { subtitle: Lang_txt_G[txtG.activatedByAdvisor] })}
    ${errorMessage && notice(errorMessage, 'red')}
    ${qrImage ? html`<img class="install_qr" src=${qrImage} alt=${Lang_txt_G[txtG.qrCode]}>` : loadingMessage()}`,
  load: () => void showNewQrCode(),
  onFirstRender: startInstallTimeout,
})

// Exported under the name that the platform's documentation uses.
export { showNewQrCode as GetQR_new }
