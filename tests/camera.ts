// Simulates the phone's camera: the browser plays a short video file in place of a real camera.
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { encodeQR } from 'qr'
import config from '../playwright.config'

const videoFile = resolve(`test-results/camera-${process.pid}.y4m`)

/** For `test.use`. The camera shows the QR code that was last passed to `showToCamera`. */
export const fakeCameraOptions = {
  permissions: ['camera'],
  launchOptions: {
    ...config.use?.launchOptions,
    // Grant access to the camera automatically, because a headless browser can't ask for it.
    args: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-video-capture=${videoFile}`,
    ],
  },
}

// The video has the size of the phone's screen.
const width = 390
const height = 844
/** Each module, or square, of the QR code is this many pixels wide. */
const moduleSize = 7

/** Shows a QR code to the camera. The app sees it when it starts the camera the next time. */
export const showToCamera = (text: string) => {
  const code = encodeQR(text, 'raw')
  // A frame of the video consists of the brightness of each pixel, then of the colours. 235 is white, 16 is black.
  const brightness = Buffer.alloc(width * height, 235)
  const margin = { x: (width - code.length * moduleSize) >> 1, y: (height - code.length * moduleSize) >> 1 }
  for (const [y, row] of code.entries()) {
    for (const [x, isDark] of row.entries()) {
      for (let line = 0; isDark && line < moduleSize; line++) {
        const start = (margin.y + y * moduleSize + line) * width + margin.x + x * moduleSize
        brightness.fill(16, start, start + moduleSize)
      }
    }
  }
  const frame = Buffer.concat([Buffer.from('FRAME\n'), brightness, Buffer.alloc((width * height) / 2, 128)])
  mkdirSync(dirname(videoFile), { recursive: true })
  writeFileSync(
    videoFile,
    Buffer.concat([Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 C420mpeg2\n`), frame, frame]),
  )
}
