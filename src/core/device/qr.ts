// QR codes: drawn as vector pictures, read by the camera behind the screen.

/** A QR code as the address of a picture. */
export const drawQR = async (text: string) => {
  const { encodeQR } = await import('qr')
  return `data:image/svg+xml,${encodeURIComponent(encodeQR(text, 'svg'))}`
}

/**
 * Shows the camera behind the screen and hands over each text that it reads; fails when there is no camera to use.
 * The answer ends the reading and gives the camera back.
 */
export const scanQR = async (found: (text: string) => void) => {
  const { QRCanvas, frameLoop, rearCamera } = await import('qr/dom.js')
  const player = document.createElement('video')
  player.className = 'scanner'
  player.ariaHidden = 'true'
  player.playsInline = true
  player.muted = true
  document.body.prepend(player)
  const release = () => {
    player.remove()
    document.documentElement.classList.remove('scanning')
  }
  const camera = await rearCamera(player).catch(reason => {
    release()
    throw reason
  })
  document.documentElement.classList.add('scanning')
  const canvas = new QRCanvas()
  let reading = false
  const stop = frameLoop(async () => {
    if (reading) return
    reading = true
    // The whole frame: the one on the screen is distorted to its size.
    const text = await camera.readFrame(canvas, true).catch(() => undefined)
    reading = false
    if (typeof text === 'string') found(text)
  })
  return () => {
    stop()
    camera.stop()
    release()
  }
}
