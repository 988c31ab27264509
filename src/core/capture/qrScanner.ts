// Defines screens that scan a QR code. The frame in which the user places the code also displays the result.
import { html } from 'lit-html'
import './qrScanner.css'
import { startQRScanner } from '../device/qr'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { reloadScreen } from '../navigation'
import { refreshOnResume } from '../request/refresh'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../screen'
import { type ImageUrl, iconButton, liveText, notice, uiText } from '../ui'

const texts = {
  fr: {
    hint: 'Placez le code QR dans le cadre',
    noCamera: 'L’appareil photo ne répond pas. Autorisez l’application à l’utiliser, puis revenez ici.',
  },
  ar: {
    hint: 'ضع رمز QR داخل الإطار',
    noCamera: 'الكاميرا لا تستجيب. اسمح للتطبيق باستخدامها ثم عد إلى هنا.',
  },
  en: {
    hint: 'Place the QR code in the frame',
    noCamera: 'The camera isn’t responding. Allow the app to use it, then come back here.',
  },
}

/** The text that screen readers announce for each picture in the frame. */
const frameLabels: Partial<Record<ImageUrl, Parameters<typeof uiText>[0]>> = {
  'img/webp/ajax.webp': 'busy',
  'img/webp/imgscan_check.png': 'done',
  'img/webp/imgscan_last.webp': 'refused',
  'img/webp/imgscan_inconu.webp': 'refused',
}

interface QRScanner extends Pick<ScreenDefinition, 'section' | 'guards' | 'textTables'> {
  onBackKey: () => void
  /** Called when the user taps the back arrow on the screen. By default, this does the same as the phone's back key. */
  onBackArrow?: () => void
  hint?: () => string
  /**
   * Called once, with the text of the first QR code that the camera reads. `show` replaces the picture in the frame, and
   * displays an error above it.
   */
  onText: (text: string, show: (frame: ImageUrl, error?: string) => void) => unknown
}

export const qrScannerScreen = ({
  onBackKey,
  onBackArrow = onBackKey,
  hint = () => localized(texts).hint,
  onText,
  ...screenOptions
}: QRScanner): ScreenDefinition => {
  const emptyFrame = 'img/webp/imgscan.webp'
  let frame: ImageUrl = emptyFrame
  let errorMessage = ''

  const show = (newFrame: ImageUrl, error = '') => {
    frame = newFrame
    errorMessage = error
    redrawScreen()
  }

  /** First says what to scan. Later, shows the progress and the result, and screen readers announce them. */
  const heading = () => {
    const label = frameLabels[frame]
    return html`<h1>${label ? liveText(uiText(label)) : hint()}</h1>`
  }

  return defineScreen({
    ...screenOptions,
    window: 'whole',
    onBackKey,
    view: () => html`
      <div class="qr_scanner">
        ${iconButton('back', Lang_txt_G[txtG.goBack], () => onBackArrow())}
        <img src=${frame} alt="" width="360" height="240" ?hidden=${errorMessage && frame === emptyFrame}>
        ${errorMessage ? notice(errorMessage, 'red') : heading()}
      </div>`,
    load: async () => {
      try {
        await startQRScanner(text => {
          // Show immediately that the code was read, so that the user can lower the phone.
          show('img/webp/ajax.webp')
          onText(text, show)
        })
      } catch (error) {
        console.error(error)
        show(emptyFrame, localized(texts).noCamera)
      }
    },
    onFirstRender: () =>
      refreshOnResume(() => {
        // The user may have allowed the camera in the settings, or another app may have released it.
        if (frame === emptyFrame) reloadScreen()
      }),
  })
}
