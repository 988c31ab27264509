// Uploads photos.
import { Capacitor } from '@capacitor/core'
import { makeid } from '../formats/ids'
import { photoQuality } from './camera'
import { defaultIdleTimeoutMs, sendNativeHttpRequest, startIdleTimer } from './http'

/** The colour behind transparent areas of a photo. JPEGs can't be transparent, so these areas would turn black. */
const background = '#fff'

/** Frees the memory of a canvas before the upload, because it can be hundreds of megabytes. */
const freeMemory = (canvas: OffscreenCanvas) => {
  canvas.width = 0
}

/**
 * Converts a photo to a JPEG of low quality, so that the file is small. Redrawing it also removes hidden data, such as
 * the place where it was taken, and applies its rotation.
 */
const redraw = async (photo: Blob) => {
  const image = await createImageBitmap(photo)
  const canvas = new OffscreenCanvas(image.width, image.height)
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
  context.fillStyle = background
  context.fillRect(0, 0, image.width, image.height)
  context.drawImage(image, 0, 0)
  image.close()
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: photoQuality / 100 })
  freeMemory(canvas)
  return jpeg
}

/** Returns the content of a file in Base64, the format in which the phone accepts files. */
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
 * The speed of the slowest network on which an upload still has enough time. Phones don't report its progress, so the
 * timeout has to include the time that such a network needs.
 */
const minBytesPerMs = 5

/**
 * Rejects when the time is over. The phone's own timeout only limits the wait for the response, so it doesn't end an
 * upload that is stuck.
 */
const rejectAfter = (timeoutMs: number) =>
  new Promise<never>((_, reject) => setTimeout(() => reject(new Error('The upload timed out.')), timeoutMs))

/**
 * Lets the phone upload a photo, and returns the response. The time limit is what a slow network needs for the photo,
 * plus the usual wait for a response. `rejectAfter` is needed because the phone's own timeout doesn't end an upload
 * that is stuck.
 */
const uploadNatively = async (address: string, photo: Blob, fileName: string) => {
  const slowestUploadMs = photo.size / minBytesPerMs
  const timeoutMs = defaultIdleTimeoutMs + slowestUploadMs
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

/**
 * Uploads a photo from the browser, and returns the response. Doesn't use `fetch`, because that can't report the
 * progress of an upload. The idle timer needn't be stopped: aborting has no effect once the upload has ended.
 */
const uploadFromPage = (address: string, photo: Blob, fileName: string, onProgress: ProgressListener) => {
  const form = new FormData()
  form.append('file', photo, fileName)
  return new Promise<unknown>((resolve, reject) => {
    const request = new XMLHttpRequest()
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
 * Receives the part of a photo that has been sent, from 0 to 1. At 1, callers show a spinner, because nobody knows how
 * long the server still needs.
 */
type ProgressListener = (sentPart: number) => void

/**
 * Uploads a photo as a small JPEG, and returns the response as text. `onProgress` receives the part that has been sent,
 * from 0 to 1. Phones don't report the progress, so there it only receives 1: the caller then shows a spinner.
 */
export const uploadPhoto = async (
  address: string,
  photo: Blob,
  onProgress: ProgressListener = () => {},
): Promise<string> => {
  const isPhone = Capacitor.isNativePlatform()
  if (isPhone) onProgress(1)
  const jpeg = await redraw(photo)
  const fileName = `${makeid(20)}.jpg`
  const response = isPhone
    ? await uploadNatively(address, jpeg, fileName)
    : await uploadFromPage(address, jpeg, fileName, onProgress)
  return String(response).trim()
}
