// Uploads photos.
import { Capacitor } from '@capacitor/core'
import { makeid } from '../formats/ids'
import { photoQuality } from './camera'
import { defaultIdleTimeoutMs, sendNativeHttpRequest, startIdleTimer } from './http'

/**
 * Converts a photo to a small JPEG. Redrawing it also removes hidden data, such as the place where it was taken, and
 * applies its rotation.
 */
const redraw = async (photo: Blob) => {
  const image = await createImageBitmap(photo)
  const canvas = new OffscreenCanvas(image.width, image.height)
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
  // JPEGs can't be transparent. Without a background, transparent areas would turn black.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, image.width, image.height)
  context.drawImage(image, 0, 0)
  // The photo and the canvas can need hundreds of megabytes of memory, so free it before the upload.
  image.close()
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: photoQuality / 100 })
  // An empty canvas needs no memory.
  canvas.width = 0
  return jpeg
}

/** Returns the content of a file in Base64, the format in which the phone accepts files. */
const toBase64 = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    // The result is "data:image/jpeg;base64,…".
    reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '')
    reader.onerror = reject
    reader.readAsDataURL(file)
  })

/** The speed of the slowest network on which an upload still has enough time. */
const minBytesPerMs = 5

/**
 * Rejects when the time is over. The phone's own timeout only limits the wait for the response, so it doesn't end an
 * upload that is stuck.
 */
const rejectAfter = (timeoutMs: number) =>
  new Promise<never>((_, reject) => setTimeout(() => reject(new Error('The upload timed out.')), timeoutMs))

/** Lets the phone upload a photo, and returns the response. Fails if the upload takes too long. */
const uploadNatively = async (address: string, photo: Blob, fileName: string) => {
  // The phone doesn't report progress, so the timeout has to include the time that a slow network needs.
  const timeoutMs = defaultIdleTimeoutMs + photo.size / minBytesPerMs
  const value = await toBase64(photo)
  const timeout = rejectAfter(timeoutMs)
  const response = sendNativeHttpRequest(address, timeoutMs, {
    method: 'POST',
    headers: { 'Content-Type': 'multipart/form-data' },
    dataType: 'formData',
    data: [{ type: 'base64File', key: 'file', value, contentType: 'image/jpeg', fileName }],
  })
  return Promise.race([response, timeout])
}

/** Uploads a photo from the browser, and returns the response. `onProgress` receives the sent part, from 0 to 1. */
const uploadFromPage = (address: string, photo: Blob, fileName: string, onProgress: (part: number) => void) => {
  const form = new FormData()
  form.append('file', photo, fileName)
  return new Promise<unknown>((resolve, reject) => {
    // Unlike `fetch`, this reports the progress of an upload.
    const request = new XMLHttpRequest()
    // The timer isn't stopped after the upload, because aborting a finished request has no effect.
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
 * Uploads a photo as a small JPEG, and returns the response as text. `onProgress` receives the part that has been sent,
 * from 0 to 1. From 1 on, callers show a spinner, because nobody knows how long the server still needs.
 */
export const uploadPhoto = async (
  address: string,
  photo: Blob,
  onProgress: (part: number) => void = () => {},
): Promise<string> => {
  const isPhone = Capacitor.isNativePlatform()
  // Phones don't report the sent part, so show the spinner during the whole upload.
  if (isPhone) onProgress(1)
  const jpeg = await redraw(photo)
  const fileName = `${makeid(20)}.jpg`
  const response = isPhone
    ? await uploadNatively(address, jpeg, fileName)
    : await uploadFromPage(address, jpeg, fileName, onProgress)
  return String(response).trim()
}
