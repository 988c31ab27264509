import { Capacitor } from '@capacitor/core'
import { makeid } from '../formats/ids'
import { photoQuality } from './camera'
import { defaultIdleTimeoutMs, sendNativeHttpRequest, startIdleTimer } from './http'

/**
 * Receives the progress of an upload, from 0 to 1. At 1, callers show a spinner, because it's unknown how long the
 * server still needs. Phones don't report the progress, so they always show the spinner.
 */
type ProgressListener = (sentPart: number) => void

/** Makes the file small, and removes metadata such as the photo's location. */
const toSmallJpeg = async (photo: Blob) => {
  // This also applies the rotation that is stored in the photo's metadata.
  const image = await createImageBitmap(photo)
  const canvas = new OffscreenCanvas(image.width, image.height)
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
  // JPEGs can't be transparent, so transparent areas would turn black.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, image.width, image.height)
  context.drawImage(image, 0, 0)
  image.close()
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: photoQuality / 100 })
  // Free the canvas before the upload starts, because it can take up hundreds of megabytes.
  canvas.width = 0
  return jpeg
}

/** The phone only accepts files in this format. */
const toBase64 = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    // The result is a data URL, in which the Base64 text follows the comma.
    reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '')
    reader.onerror = reject
    reader.readAsDataURL(file)
  })

/** On phones, the timeout covers the whole upload, so it leaves enough time for uploads at this speed or faster. */
const minBytesPerMs = 5

/** The phone's own timeout only limits the wait for the response, so it doesn't end an upload that is stuck. */
const rejectAfter = (timeoutMs: number) =>
  new Promise<never>((_, reject) => setTimeout(() => reject(new Error('The upload timed out.')), timeoutMs))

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

const uploadFromPage = (address: string, photo: Blob, fileName: string, onProgress: ProgressListener) => {
  const form = new FormData()
  form.append('file', photo, fileName)
  return new Promise<unknown>((resolve, reject) => {
    // `fetch` can't report the progress of an upload.
    const request = new XMLHttpRequest()
    const restartIdleTimer = startIdleTimer(defaultIdleTimeoutMs, () => request.abort())
    request.open('POST', address)
    request.upload.onprogress = ({ loaded, total }) => {
      restartIdleTimer()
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

/** Returns the response of the server. */
export const uploadPhoto = async (address: string, photo: Blob, onProgress: ProgressListener): Promise<string> => {
  const isPhone = Capacitor.isNativePlatform()
  if (isPhone) onProgress(1)
  const jpeg = await toSmallJpeg(photo)
  const fileName = `${makeid(20)}.jpg`
  const response = isPhone
    ? await uploadNatively(address, jpeg, fileName)
    : await uploadFromPage(address, jpeg, fileName, onProgress)
  return String(response).trim()
}
