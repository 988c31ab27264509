// QR codes: drawn as vector pictures, read by the camera behind the screen.

/** A QR code as the address of a picture. */
export const qrImageUrl = async (text: string) => {
  const { encodeQR } = await import('qr')
  return `data:image/svg+xml,${encodeURIComponent(encodeQR(text, 'svg'))}`
}

type Read = (picture: HTMLVideoElement) => Promise<string | undefined>

interface PhoneReader {
  new (of: { formats: string[] }): { detect: (picture: HTMLVideoElement) => Promise<{ rawValue: string }[]> }
  getSupportedFormats: () => Promise<string[]>
}

/** The app's own reader. */
const ownReader = async (): Promise<Read> => {
  const { decodeQR } = await import('qr/decode.js')
  const paper = document.createElement('canvas').getContext('2d', { willReadFrequently: true })
  return async picture => {
    const { videoWidth: width, videoHeight: height } = picture
    if (!paper || !width) return
    // Setting the size also empties it.
    Object.assign(paper.canvas, { width, height })
    paper.drawImage(picture, 0, 0)
    return decodeQR(paper.getImageData(0, 0, width, height))
  }
}

/** About two seconds of the camera's picture. */
const enoughAttempts = 60

/** Most phones read codes by themselves, at once and while they are held at an angle. */
const reader = async (): Promise<Read> => {
  const { BarcodeDetector } = window as { BarcodeDetector?: PhoneReader }
  const formats = (await BarcodeDetector?.getSupportedFormats().catch(() => [])) ?? []
  if (!BarcodeDetector || !formats.includes('qr_code')) return ownReader()
  const phone = new BarcodeDetector({ formats: ['qr_code'] })
  let fallback: Read | undefined
  let attempts = 0
  return async picture => {
    if (picture.readyState < picture.HAVE_CURRENT_DATA) return
    const [code] = await phone.detect(picture).catch(() => [])
    if (code || attempts++ < enoughAttempts) return code?.rawValue
    // Some phones offer a reader whose service isn't there, or not yet: it fails, or sees nothing.
    fallback ??= await ownReader()
    return fallback(picture)
  }
}

/**
 * Shows the camera behind the screen and hands over each text that it reads; fails when there is no camera to use.
 * The answer ends the reading and gives the camera back.
 */
export const startQRScanner = async (found: (text: string) => void) => {
  const read = await reader()
  const camera = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: screen.width }, height: { ideal: screen.height } },
  })
  const player = document.createElement('video')
  player.className = 'scanner'
  player.ariaHidden = 'true'
  player.playsInline = true
  player.muted = true
  player.autoplay = true
  player.srcObject = camera
  document.body.prepend(player)
  document.documentElement.classList.add('scanning')
  let stopped = false
  const readFrame = async () => {
    if (stopped) return
    // A picture without a code is no answer.
    const text = await read(player).catch(() => undefined)
    if (text && !stopped) found(text)
    requestAnimationFrame(readFrame)
  }
  void readFrame()
  return () => {
    stopped = true
    for (const track of camera.getTracks()) track.stop()
    player.remove()
    document.documentElement.classList.remove('scanning')
  }
}
