// Shows a QR code that identifies the phone. An advisor of the platform scans it to activate the phone.
import { html } from 'lit-html'
import { currentCountry } from '../core/account'
import { logSection } from '../core/console'
import { deviceField, deviceInfo } from '../core/device/info'
import { qrImageUrl } from '../core/device/qr'
import { startInstallTimeout } from '../core/installTimeout'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { openScreen, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen, requireCurrentInstallStep } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { loadingMessage, notice } from '../core/ui'
import { encrypt } from '../core/wire/envelope'
import { fetchInstallQrCodeRequest, installQrCodes, qrTimeCodec } from '../core/wire/install'
import { cancelInstallButton } from './contactSteps'
import { installStepHeader } from './installStepHeader'
import { nextInstallScreen } from './installSteps'
import { skipCompletedVerification } from './skipCompletedVerification'

/** The response codes that come with a new QR code. */
const codesWithQrCode: string[] = [installQrCodes.created, installQrCodes.renewed]

let qrImage = ''
let errorMessage = ''

/** Returns the passphrase that encrypts the QR code: the phone's country and city, which the advisor's app also knows. */
const passphrase = () => `${currentCountry().country}-${persistent.city}`

/** Returns how many seconds a QR code stays valid. The default is ten. */
const validSeconds = (time: string) => {
  const seconds = Number(qrTimeCodec.read(time).refresh)
  return seconds >= 1 ? seconds : 10
}

/** Creates the image of a QR code that contains the encrypted values. */
const createQrImage = (values: string[]) => qrImageUrl(encrypt(passphrase(), values.join('@_@')))

/** Asks the servers whether an advisor has activated the phone. If not, the response contains the data for a new QR code. */
const requestState = () => {
  const values = () => ({ device: deviceInfo(deviceField.id), language: persistent.language })
  return sendRequest(fetchInstallQrCodeRequest, values, { codes: 'any' })
}

/** Shows a QR code, and replaces it with a new one when it expires. */
const showQrCode = async ({ id, key, time }: Awaited<ReturnType<typeof requestState>>) => {
  qrImage = await createQrImage([id, key, deviceInfo(deviceField.id), time])
  setTimeout(showNewQrCode, 1000 * validSeconds(time))
}

/** Shows an error, and reloads the screen after two seconds to try again. */
const showErrorAndReload = (code: string) => {
  errorMessage = messageForCode(code)
  reloadScreen(2000)
}

/** Shows a new QR code. When an advisor has activated the phone, opens the next screen of the installation instead. */
const showNewQrCode = async (): Promise<void> => {
  const response = await requestState()
  const { code } = response
  if (code === installQrCodes.activated) openScreen(nextInstallScreen(), { delayMs: 100 })
  else if (codesWithQrCode.includes(code)) await showQrCode(response)
  else showErrorAndReload(code)
  redrawScreen()
}

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  guards: [requireCurrentInstallStep, skipCompletedVerification('state_QR', 'NbrRefrcheQR_QR')],
  view: () => html`
    ${installStepHeader('qr', Lang_txt_G[txtG.qrCode], Lang_txt_G[txtG.activatedByAdvisor])}
    ${errorMessage && notice(errorMessage, 'red')}
    ${qrImage ? html`<img class="install_qr" src=${qrImage} alt=${Lang_txt_G[txtG.qrCode]}>` : loadingMessage()}
    ${cancelInstallButton()}`,
  load: () => void showNewQrCode(),
  onFirstRender: startInstallTimeout,
})

// Exported under the name that the platform's documentation uses.
export { showNewQrCode as GetQR_new }
