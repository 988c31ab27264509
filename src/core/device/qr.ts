import { loadOrReloadScreen } from '../navigation'

export const qrImageUrl = async (text: string): Promise<string> => {
  const encodeQR = await loadOrReloadScreen(import('qr').then(({ encodeQR }) => encodeQR))
  return `data:image/svg+xml,${encodeURIComponent(encodeQR(text, 'svg'))}`
}

// ---- Reading codes ----

/** Returns the text of the QR code in a video's current frame. If there is no code, returns undefined or rejects. */
type ReadFrame = (video: HTMLVideoElement) => Promise<string | undefined>

/** The phone's built-in reader for QR codes. */
interface BarcodeDetectorClass {
  new (options: { formats: string[] }): { detect: (video: HTMLVideoElement) => Promise<{ rawValue: string }[]> }
  getSupportedFormats: () => Promise<string[]>
}

/** For phones whose built-in reader is missing or doesn't work. */
const createAppReader = async (): Promise<ReadFrame> => {
  // Selects the function here, so that the build leaves out the rest of the module.
  const decodeQR = await loadOrReloadScreen(import('qr/decode.js').then(({ decodeQR }) => decodeQR))
  const context = document.createElement('canvas').getContext('2d', { willReadFrequently: true })
  return async video => {
    const { videoWidth: width, videoHeight: height } = video
    // The width is 0 while the video has no picture yet.
    if (!context || !width) return undefined
    Object.assign(context.canvas, { width, height })
    context.drawImage(video, 0, 0)
    // Throws an error if the picture contains no code.
    return decodeQR(context.getImageData(0, 0, width, height))
  }
}

/** Returns undefined if the phone has no built-in reader. */
const createPhoneReader = async (): Promise<ReadFrame | undefined> => {
  const { BarcodeDetector } = window as { BarcodeDetector?: BarcodeDetectorClass }
  if (!BarcodeDetector) return undefined
  const formats = await BarcodeDetector.getSupportedFormats().catch((): string[] => [])
  if (!formats.includes('qr_code')) return undefined
  const detector = new BarcodeDetector({ formats: ['qr_code'] })
  return async video => {
    // If reading a picture fails, treat it as a picture without a code.
    const [code] = await detector.detect(video).catch(() => [])
    return code?.rawValue
  }
}

/** After this many frames without a code, about two seconds in total, the app also tries its own reader. */
const maxFramesWithoutCode = 60

const withAppReaderAsFallback = (readWithPhone: ReadFrame): ReadFrame => {
  let readWithApp: ReadFrame | undefined
  let framesWithoutCode = 0
  return async video => {
    // The video has no picture yet.
    if (video.readyState < video.HAVE_CURRENT_DATA) return undefined
    const text = await readWithPhone(video)
    if (text !== undefined) return text
    framesWithoutCode++
    if (framesWithoutCode <= maxFramesWithoutCode) return undefined
    // On some phones, the built-in reader never finds a code, because it needs a service that is missing.
    readWithApp ??= await createAppReader()
    return readWithApp(video)
  }
}

/** Prefers the phone's reader, because it is faster than the app's reader, and also reads codes at an angle. */
const createReader = async (): Promise<ReadFrame> => {
  const phoneReader = await createPhoneReader()
  return phoneReader ? withAppReaderAsFallback(phoneReader) : createAppReader()
}

const showCamera = (camera: MediaStream) => {
  const video = document.createElement('video')
  video.className = 'scanner'
  video.setAttribute('aria-hidden', 'true')
  video.playsInline = true
  video.muted = true
  video.autoplay = true
  video.srcObject = camera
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
  const readFrame = await createReader()
  const camera = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: screen.width }, height: { ideal: screen.height } },
  })
  const video = showCamera(camera)
  const readNextFrame = async () => {
    // Some readers throw an error if the picture contains no code.
    const text = await readFrame(video).catch(() => undefined)
    if (text) onText(text)
    else requestAnimationFrame(readNextFrame)
  }
  void readNextFrame()
}
