import { Capacitor } from '@capacitor/core'
import { makeid } from '../formats/ids'
import { photoQuality } from './camera'
import { defaultIdleTimeoutMs, sendNatively, startIdleTimer } from './http'

/**
 * The picture as people see it, without what the phone wrote beside it, such as the place where it was taken. A browser's
 * becomes as small as a phone's.
 */
const redraw = async (picture: Blob) => {
  const image = await createImageBitmap(picture)
  const paper = new OffscreenCanvas(image.width, image.height)
  const brush = paper.getContext('2d') as OffscreenCanvasRenderingContext2D
  // Where a picture is transparent, it would turn black.
  brush.fillStyle = '#fff'
  brush.fillRect(0, 0, image.width, image.height)
  brush.drawImage(image, 0, 0)
  // A large one would hold hundreds of megabytes while it goes out.
  image.close()
  const jpeg = await paper.convertToBlob({ type: 'image/jpeg', quality: photoQuality / 100 })
  paper.width = 0
  return jpeg
}

const inBase64 = (picture: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '')
    reader.onerror = reject
    reader.readAsDataURL(picture)
  })

/** At the least, so many bytes go out in a millisecond. */
const slowest = 5

/** The phone doesn't tell how far it is, so the time that a weak network needs is no silence. */
const uploadByPhone = async (address: string, picture: Blob, fileName: string) => {
  const idleTimeout = defaultIdleTimeoutMs + picture.size / slowest
  const value = await inBase64(picture)
  return new Promise<unknown>((resolve, reject) => {
    // It would wait for ever for a network that takes nothing any more.
    startIdleTimer(idleTimeout, () => reject(new Error('The upload fell silent.')))
    sendNatively(address, idleTimeout, {
      method: 'POST',
      headers: { 'Content-Type': 'multipart/form-data' },
      dataType: 'formData',
      data: [{ type: 'base64File', key: 'file', value, contentType: 'image/jpeg', fileName }],
    }).then(resolve, reject)
  })
}

const uploadByPage = (address: string, picture: Blob, fileName: string, onProgress: (part: number) => void) => {
  const form = new FormData()
  form.append('file', picture, fileName)
  return new Promise<unknown>((resolve, reject) => {
    // Only this kind of request tells its progress.
    const request = new XMLHttpRequest()
    const heard = startIdleTimer(defaultIdleTimeoutMs, () => request.abort())
    request.open('POST', address)
    request.upload.onprogress = ({ loaded, total }) => {
      heard()
      if (total) onProgress(loaded / total)
    }
    request.onerror = request.onabort = () => reject(new Error('The upload did not get through.'))
    request.onload = () =>
      request.status < 400
        ? resolve(request.responseText)
        : reject(new Error(`The upload was answered with ${request.status}.`))
    request.send(form)
  })
}

/**
 * Sends a picture to an upload script and gives the script's plain answer. Tells how much has gone out, from 0 to 1, and
 * 1 when nobody knows.
 */
export const uploadPhoto = async (address: string, picture: Blob, onProgress: (part: number) => void = () => {}) => {
  const byPhone = Capacitor.isNativePlatform()
  if (byPhone) onProgress(1)
  const jpeg = await redraw(picture)
  const name = `${makeid(20)}.jpg`
  const answer = await (byPhone ? uploadByPhone(address, jpeg, name) : uploadByPage(address, jpeg, name, onProgress))
  return String(answer).trim()
}
