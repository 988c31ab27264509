import { makeid } from '../formats/ids'
import { quality } from './camera'
import { onSilence, usualPatience } from './http'

/**
 * The picture as people see it, without what the phone wrote beside it, such as the place where it was taken. A browser's
 * becomes as small as a phone's.
 */
const redraw = async (picture: File) => {
  const seen = await createImageBitmap(picture)
  const paper = new OffscreenCanvas(seen.width, seen.height)
  const brush = paper.getContext('2d') as OffscreenCanvasRenderingContext2D
  // Where a picture is transparent, it would turn black.
  brush.fillStyle = '#fff'
  brush.fillRect(0, 0, seen.width, seen.height)
  brush.drawImage(seen, 0, 0)
  return paper.convertToBlob({ type: 'image/jpeg', quality: quality / 100 })
}

/** Sends a picture to an upload script and gives the script's plain answer. Tells how much has gone out, from 0 to 1. */
export const upload = async (address: string, picture: File, onProgress: (part: number) => void = () => {}) => {
  const form = new FormData()
  form.append('file', await redraw(picture), `${makeid(20)}.jpg`)
  return new Promise<string>((resolve, reject) => {
    // Only this kind of request tells its progress.
    const request = new XMLHttpRequest()
    const heard = onSilence(usualPatience, () => request.abort())
    request.open('POST', address)
    request.upload.onprogress = ({ loaded, total }) => {
      heard()
      if (total) onProgress(loaded / total)
    }
    request.onerror = request.onabort = () => reject(new Error('The upload did not get through.'))
    request.onload = () =>
      request.status < 400
        ? resolve(request.responseText.trim())
        : reject(new Error(`The upload was answered with ${request.status}.`))
    request.send(form)
  })
}
