// Defines screens that scan a QR code. The frame in which the user places the code also displays the result.
import { html } from 'lit-html'
import './qrScanner.css'
import { startQRScanner } from '../device/qr'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../screen'
import { iconButton, liveText, notice, uiText } from '../ui'

const texts = {
  fr: {
    hint: 'Placez le code QR dans le cadre',
    noCamera: 'L’appareil photo ne répond pas.',
  },
  ar: {
    hint: 'ضع رمز QR داخل الإطار',
    noCamera: 'الكاميرا لا تستجيب.',
  },
  en: {
    hint: 'Place the QR code in the frame',
    noCamera: 'The camera isn’t responding.',
  },
}

/** For each state of the scanner, the picture in the frame, and the text that screen readers announce. */
const frames = {
  ready: { picture: 'img/webp/imgscan.webp', label: undefined },
  busy: { picture: 'img/webp/ajax.webp', label: 'busy' },
  done: { picture: 'img/webp/imgscan_check.png', label: 'done' },
  refused: { picture: 'img/webp/imgscan_last.webp', label: 'refused' },
  unknownCode: { picture: 'img/webp/imgscan_inconu.webp', label: 'refused' },
} as const
type ScannerState = keyof typeof frames

interface QRScanner extends Pick<ScreenDefinition, 'section' | 'guards' | 'textTables'> {
  onBackKey: () => void
  /** Called when the user taps the back arrow on the screen. By default, this does the same as the phone's back key. */
  onBackArrow?: () => void
  hint?: () => string
  /** Called once, with the text of the first QR code that the camera reads. `show` displays the result. */
  onText: (text: string, show: (state: ScannerState, error?: string) => void) => unknown
}

export const qrScannerScreen = ({
  onBackKey,
  onBackArrow = onBackKey,
  hint = () => localized(texts).hint,
  onText,
  ...screenOptions
}: QRScanner): ScreenDefinition => {
  let state: ScannerState = 'ready'
  let errorMessage = ''

  const show = (newState: ScannerState, error = '') => {
    state = newState
    errorMessage = error
    redrawScreen()
  }

  /** First says what to scan. Later, shows the progress and the result, and screen readers announce them. */
  const heading = () => {
    const { label } = frames[state]
    return html`<h1>${label ? liveText(uiText(label)) : hint()}</h1>`
  }

  return defineScreen({
    ...screenOptions,
    window: 'whole',
    onBackKey,
    view: () => html`
      <div class="qr_scanner">
        ${iconButton('back', Lang_txt_G[txtG.goBack], () => onBackArrow())}
        <img src=${frames[state].picture} alt="" width="360" height="240" ?hidden=${errorMessage && state === 'ready'}>
        ${errorMessage ? notice(errorMessage, 'red') : heading()}
      </div>`,
    load: async () => {
      try {
        await startQRScanner(text => {
          // Show immediately that the code was read, so that the user can lower the phone.
          show('busy')
          onText(text, show)
        })
      } catch (error) {
        console.error(error)
        show('ready', localized(texts).noCamera)
      }
    },
  })
}
