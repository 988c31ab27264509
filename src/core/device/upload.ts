// Uploads photos.
import { Capacitor } from '@capacitor/core'
import { makeid } from '../formats/ids'
import { photoQuality } from './camera'
import { defaultIdleTimeoutMs, sendNativeHttpRequest, startIdleTimer } from './http'

/**
 * The colour that replaces transparent areas of a photo. JPEGs can't be transparent, so these areas would turn black.
 */
const background = '#fff'

/** Frees the memory of a canvas before the upload starts. A canvas can take up hundreds of megabytes. */
const freeMemory = (canvas: OffscreenCanvas) => {
  canvas.width = 0
}

/**
 * Converts a photo to a JPEG of low quality, so that the file is small. Also removes metadata, such as the photo's
 * location.
 */
const redraw = async (photo: Blob) => {
  // This also applies the rotation that is stored in the photo's metadata.
  const image = await createImageBitmap(photo)
  const canvas = new OffscreenCanvas(image.width, image.height)
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
  // JPEGs can't be transparent, so transparent areas get a background colour.
  context.fillStyle = background
  context.fillRect(0, 0, image.width, image.height)
  context.drawImage(image, 0, 0)
  image.close()
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: photoQuality / 100 })
  freeMemory(canvas)
  return jpeg
}

/** Converts a file to Base64, the format in which the phone accepts files. */
const toBase64 = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => {
      const dataUrl = String(reader.result)
      resolve(dataUrl.split(',')[1] ?? '')
    }
    reader.onerror = reject
    reader.readAsDataURL(file)
  })

/**
 * The timeout leaves enough time for uploads at this speed or faster. Phones don't report the progress of an upload, so
 * the timeout has to cover the whole upload.
 */
const minBytesPerMs = 5

/**
 * Rejects after `timeoutMs`. The phone's own timeout only limits the wait for the response, so it doesn't end an upload
 * that is stuck.
 */
const rejectAfter = (timeoutMs: number) =>
  new Promise<never>((_, reject) => setTimeout(() => reject(new Error('The upload timed out.')), timeoutMs))

/** Uploads a photo with the phone's native HTTP client, and returns the response. */
const uploadNatively = async (address: string, photo: Blob, fileName: string) => {
  // Large photos get more time, so that their upload can finish on a slow network.
  const slowestUploadMs = photo.size / minBytesPerMs
  const timeoutMs = defaultIdleTimeoutMs + slowestUploadMs
  const value = await toBase64(photo)
  // Needed because the phone's own timeout doesn't end an upload that is stuck.
  const timeout = rejectAfter(timeoutMs)
  const response = sendNativeHttpRequest(address, timeoutMs, {
    method: 'POST',
    headers: { 'Content-Type': 'multipart/form-data' },
    dataType: 'formData',
    data: [{ type: 'base64File', key: 'file', value, contentType: 'image/jpeg', fileName }],
  })
  return Promise.race([response, timeout])
}

/** Uploads a photo from the browser, and returns the response. */
const uploadFromPage = (address: string, photo: Blob, fileName: string, onProgress: ProgressListener) => {
  const form = new FormData()
  form.append('file', photo, fileName)
  return new Promise<unknown>((resolve, reject) => {
    // `fetch` can't report the progress of an upload.
    const request = new XMLHttpRequest()
    // The timer needn't be stopped, because aborting a finished upload has no effect.
    const idleTimer = startIdleTimer(defaultIdleTimeoutMs, () => request.abort())
    request.open('POST', address)
    request.upload.onprogress = ({ loaded, total }) => {
      idleTimer.restart()
      if (total) onProgress(loaded / total)
    }
    request.onerror = request.onabort = () => reject(new Error('The upload failed.'))
    request.onload = () => {
      if (request.status < 400) resolve(request.responseText)
      else reject(new Error(`The upload failed with status ${request.status}.`))
    }
    request.send(form)
  })
}

/**
 * Receives the progress of an upload, from 0 to 1. At 1, callers show a spinner, because it's unknown how long the
 * server still needs.
 */
type ProgressListener = (sentPart: number) => void

/** Uploads a photo as a small JPEG, and returns the response as a string. `onProgress` receives numbers from 0 to 1. */
export const uploadPhoto = async (
  address: string,
  photo: Blob,
  onProgress: ProgressListener = () => {},
): Promise<string> => {
  const isPhone = Capacitor.isNativePlatform()
  // Phones don't report the progress, so report 1, which makes the caller show a spinner.
  if (isPhone) onProgress(1)
  const jpeg = await redraw(photo)
  const fileName = `${makeid(20)}.jpg`
  const response = isPhone
    ? await uploadNatively(address, jpeg, fileName)
    : await uploadFromPage(address, jpeg, fileName, onProgress)
  return String(response).trim()
}
