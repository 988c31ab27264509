import { Capacitor } from '@capacitor/core'
import { makeid } from '../formats/ids'
import { photoQuality } from './camera'
import { sendNativeHttpRequest } from './http'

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

const uploadNatively = async (address: string, photo: Blob, fileName: string) =>
  sendNativeHttpRequest(address, {
    method: 'POST',
    headers: { 'Content-Type': 'multipart/form-data' },
    dataType: 'formData',
    data: [{ type: 'base64File', key: 'file', value: await toBase64(photo), contentType: 'image/jpeg', fileName }],
  })

const uploadFromPage = async (address: string, photo: Blob, fileName: string) => {
  const body = new FormData()
  body.append('file', photo, fileName)
  const response = await fetch(address, { method: 'POST', body })
  return response.text()
}

/** Returns the response of the server. */
export const uploadPhoto = async (address: string, photo: Blob): Promise<string> => {
  const upload = Capacitor.isNativePlatform() ? uploadNatively : uploadFromPage
  return String(await upload(address, await toSmallJpeg(photo), `${makeid(20)}.jpg`))
}
