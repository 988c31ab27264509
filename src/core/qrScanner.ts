// A screen through which the phone looks for a QR code: the camera's picture, and a frame that tells how it went.
import { html } from 'lit-html'
import './qrScanner.css'
import { scanQR } from './device/qr'
import { Lang_txt_G } from './langjs'
import { draw, type Screen, screen } from './screen'
import { iconButton, notice, type Picture } from './ui'

interface Scan {
  /** Puts another picture into the frame's place, with what went wrong above it. */
  show: (frame: Picture, trouble?: string) => void
  /** Gives the camera back. */
  stop: () => void
}

interface QRScanner extends Pick<Screen, 'section' | 'checks' | 'tables'> {
  backKey: () => void
  /** Gets the first text that is read, and no other. */
  onText: (text: string, scan: Scan) => unknown
}

export const qrScanner = ({ backKey, onText, ...of }: QRScanner) => {
  let frame: Picture = 'img/webp/imgscan.webp'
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

  const leave = () => {
    stop()
    backKey()
  }

  return screen({
    ...of,
    window: 'whole',
    backKey: leave,
    // Not every phone has a back key.
    view: () => html`
      <div class="qr_scanner">
        ${iconButton('back', Lang_txt_G[125], leave)}
        <img src=${frame} alt="" width="360" height="240">
        ${message && notice(message, 'red')}
      </div>`,
    load: async () => {
      try {
        stop = await scanQR(text => {
          if (found) return
          found = true
          onText(text, scan)
        })
      } catch (reason) {
        // Without a camera the person can only go back.
        console.error(reason)
      }
    },
  })
}
