// Defines screens that scan a QR code. The frame in which the user places the code also displays the result.
import { html } from 'lit-html'
import './qrScanner.css'
import { startQRScanner } from '../device/qr'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../screen'
import { iconButton, liveText, uiText } from '../ui'

const hint = {
  fr: 'Placez le code QR dans le cadre',
  ar: 'ضع رمز QR داخل الإطار',
  en: 'Place the QR code in the frame',
}

const pictures = {
  busy: 'img/webp/ajax.webp',
  done: 'img/webp/imgscan_check.png',
  refused: 'img/webp/imgscan_last.webp',
  unknownCode: 'img/webp/imgscan_inconu.webp',
}

interface QRScanner extends Pick<ScreenDefinition, 'section' | 'guards'> {
  onBackKey: () => void
  /** Called once, with the text of the first QR code that the camera reads. */
  onText: (text: string, showState: (state: keyof typeof pictures, message?: string) => void) => unknown
}

export const qrScannerScreen = ({ onBackKey, onText, ...screenOptions }: QRScanner): ScreenDefinition => {
  let picture = 'img/webp/imgscan.webp'
  let heading: unknown

  return defineScreen({
    ...screenOptions,
    window: 'whole',
    onBackKey,
    view: () => html`
      <div class="qr_scanner">
        ${iconButton('back', Lang_txt_G[txtG.goBack], () => onBackKey())}
        <img src=${picture} alt="" width="360" height="240">
        <h1>${heading ?? localized(hint)}</h1>
      </div>`,
    onFirstRender: () => {
      const scanning = startQRScanner(text =>
        onText(text, (state, message = uiText(state === 'unknownCode' ? 'refused' : state)) => {
          picture = pictures[state]
          heading = liveText(message)
          redrawScreen()
        }),
      )
      // Without a camera, the user can only go back.
      scanning.catch(console.error)
    },
  })
}
