import { loadOrReloadScreen } from '../navigation'

export const qrImageUrl = async (text: string): Promise<string> => {
  const encodeQR = await loadOrReloadScreen(import('qr').then(({ encodeQR }) => encodeQR))
  return `data:image/svg+xml,${encodeURIComponent(encodeQR(text, 'svg'))}`
}

const showCamera = async () => {
  const video = document.createElement('video')
  video.className = 'scanner'
  video.setAttribute('aria-hidden', 'true')
  video.playsInline = true
  video.muted = true
  video.autoplay = true
  video.srcObject = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: screen.width }, height: { ideal: screen.height } },
  })
  document.body.prepend(video)
  // Makes the screen transparent, because the camera's picture is behind it.
  document.documentElement.classList.add('scanning')
  return video
}

/**
 * Displays the camera's picture behind the screen until the screen closes, and calls `onText` with the text of the first
 * QR code. Rejects if the app can't use a camera.
 */
export const startQRScanner = async (onText: (text: string) => void): Promise<void> => {
  // Selects the function here, so that the build leaves out the rest of the module.
  const decodeQR = await loadOrReloadScreen(import('qr/decode.js').then(({ decodeQR }) => decodeQR))
  const video = await showCamera()
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D

  const readFrame = () => {
    const { videoWidth: width, videoHeight: height } = video
    Object.assign(canvas, { width, height })
    try {
      context.drawImage(video, 0, 0)
      return decodeQR(context.getImageData(0, 0, width, height))
    } catch {
      // The picture contains no code, or the video has no picture yet.
      return undefined
    }
  }
  const readNextFrame = () => {
    const text = readFrame()
    if (text) onText(text)
    else requestAnimationFrame(readNextFrame)
  }
  readNextFrame()
}
