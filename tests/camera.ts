// What the phone's camera sees: the browser plays a short film in its place.
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { encodeQR } from 'qr'
import config from '../playwright.config'

const film = resolve(`test-results/camera-${process.pid}.y4m`)

/** For `test.use`: a phone whose camera looks at what `showToCamera` holds up. */
export const fakeCameraOptions = {
  permissions: ['camera'],
  launchOptions: {
    ...config.use?.launchOptions,
    // A browser without windows has no way to ask for the camera.
    args: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-video-capture=${film}`,
    ],
  },
}

// The camera takes the size of the phone's screen.
const width = 390
const height = 844
const module = 7

/** Holds up a QR code. The camera sees it from its next start on. */
export const showToCamera = (text: string) => {
  const code = encodeQR(text, 'raw')
  const light = Buffer.alloc(width * height, 235)
  const margin = { x: (width - code.length * module) >> 1, y: (height - code.length * module) >> 1 }
  for (const [y, row] of code.entries()) {
    for (const [x, dark] of row.entries()) {
      for (let line = 0; dark && line < module; line++) {
        const start = (margin.y + y * module + line) * width + margin.x + x * module
        light.fill(16, start, start + module)
      }
    }
  }
  const frame = Buffer.concat([Buffer.from('FRAME\n'), light, Buffer.alloc((width * height) / 2, 128)])
  mkdirSync(dirname(film), { recursive: true })
  writeFileSync(film, Buffer.concat([Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 C420mpeg2\n`), frame, frame]))
}
