// A screen through which the phone looks for a QR code: the camera's picture, and a frame that tells how it went.
import { html } from 'lit-html'
import './qrScanner.css'
import { startQRScanner } from '../device/qr'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { reloadScreen } from '../navigation'
import { refreshOnResume } from '../request/refresh'
import { defineScreen, draw, type ScreenDefinition } from '../screen'
import { type ImageUrl, iconButton, liveText, notice, uiText } from '../ui'

const words = {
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

/** What the pictures in the frame's place mean. */
const meanings: Partial<Record<ImageUrl, Parameters<typeof uiText>[0]>> = {
  'img/webp/ajax.webp': 'busy',
  'img/webp/imgscan_check.png': 'done',
  'img/webp/imgscan_last.webp': 'refused',
  'img/webp/imgscan_inconu.webp': 'refused',
}

interface Scan {
  /** Puts another picture into the frame's place, with what went wrong above it. */
  show: (frame: ImageUrl, trouble?: string) => void
  /** Gives the camera back. */
  stop: () => void
}

interface QRScanner extends Pick<ScreenDefinition, 'section' | 'guards' | 'textTables'> {
  onBackKey: () => void
  /** Where the arrow on the screen leads, when that isn't where the phone's key does. */
  onBackArrow?: () => void
  /** Says which code is meant, for whoever has none before them yet. */
  hint?: () => string
  /** Gets the first text that is read, and no other. */
  onText: (text: string, scan: Scan) => unknown
}

export const qrScannerScreen = ({
  onBackKey: backKey,
  onBackArrow: arrow = backKey,
  hint = () => localized(words).hint,
  onText,
  ...of
}: QRScanner) => {
  const ready = 'img/webp/imgscan.webp'
  let frame: ImageUrl = ready
  let message = ''
  let stop = () => {}
  let found = false

  const scan: Scan = {
    show: (picture, trouble = '') => {
      frame = picture
      message = trouble
      draw()
    },
    stop: () => stop(),
  }

  const leave = (by: () => void) => () => {
    stop()
    by()
  }

  return defineScreen({
    ...of,
    window: 'whole',
    onBackKey: leave(backKey),
    // Not every phone has a back key.
    view: () => {
      const meaning = meanings[frame]
      return html`
      <div class="qr_scanner">
        ${iconButton('back', Lang_txt_G[txtG.goBack], leave(arrow))}
        <img src=${frame} alt="" width="360" height="240" ?hidden=${message && frame === ready}>
        ${message ? notice(message, 'red') : html`<h1>${meaning ? liveText(uiText(meaning)) : hint()}</h1>`}
      </div>`
    },
    load: async () => {
      try {
        stop = await startQRScanner(text => {
          if (found) return
          found = true
          // Nobody goes on aiming while it is being checked.
          scan.show('img/webp/ajax.webp')
          onText(text, scan)
        })
      } catch (reason) {
        console.error(reason)
        scan.show(frame, localized(words).noCamera)
      }
    },
    // By then the camera may be allowed, or another app may have taken it away.
    onFirstRender: () => refreshOnResume(() => found || reloadScreen()),
  })
}
