// The upload server: stores each photo at full size and at a reduced size, and serves both.
import { randomUUID } from 'node:crypto'
import { createReadStream, existsSync, mkdirSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'
import { pipeline } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import busboy from 'busboy'
import sharp from 'sharp'
import { successState } from '../../src/core/wire/responseCodes'

const uploadPaths = [
  'up_APPS_PERSONALINFOAVATAR',
  'up_APPS_ICONAVATAR',
  'up_APPS_LOGOHEDER',
  'up_Mirvale',
  'up_Mirvale_COLISBONCOMANDLIVRAISON',
  'up_Mirvale_DERIRIRIVERIV',
  'up_Mirvale_JOBESTAGE',
  'up_Mirvale_VENDEUR',
  'up_Mirvale_SYNDICATS',
].map(name => `/upload/${name}.php`)

const photoPath = /^\/upload\/([\w-]+\.jpg)$/

/** Returns undefined if the address doesn't belong to this server. */
export const uploadedPictureUrl = ({ base, name }: { base: string; name: string }): string | undefined => {
  const address = `${base}/${name}`
  return photoPath.test(address) ? address : undefined
}

/** The app only sends JPEG files. Other formats, such as vector drawings, could take minutes to convert. */
const isJpeg = (bytes: Buffer) => bytes.toString('hex', 0, 3) === 'ffd8ff'

const receivePhoto = (request: IncomingMessage) =>
  new Promise<Buffer | undefined>((resolve, reject) => {
    const form = busboy({ headers: request.headers, limits: { fileSize: 20_000_000 } })
    let photo: Promise<Buffer> | undefined
    form.on('file', (_, file) => {
      photo = buffer(file)
      // Handle the rejection here, because an interrupted upload would otherwise crash Node.js.
      photo.catch(reject)
    })
    form.on('close', () => resolve(photo))
    form.on('error', reject)
    request.on('error', reject)
    request.pipe(form)
  })

/** Returns the name of the reduced photo. The app removes "_RESIZE" from it to load the photo at full size. */
const storePhoto = async (folder: string, bytes: Buffer) => {
  const name = randomUUID()
  // Phones only store the orientation as metadata, which is missing in the files that the server creates.
  // A small file can contain a huge photo, which would fill the memory. This limit is enough for 64 megapixels.
  const photo = sharp(bytes, { limitInputPixels: 70_000_000 }).autoOrient()
  mkdirSync(folder, { recursive: true })
  await photo
    .clone()
    .jpeg()
    .toFile(join(folder, `${name}.jpg`))
  const reduced = photo.clone().resize(640, 640, { fit: 'inside', withoutEnlargement: true })
  await reduced.jpeg().toFile(join(folder, `${name}_RESIZE.jpg`))
  return `${name}_RESIZE.jpg`
}

/** The response if an upload fails or contains no valid photo. The app then shows a message of its own. */
const uploadFailed = 'off'

const processUpload = async (request: IncomingMessage, folder: string) => {
  try {
    const photo = await receivePhoto(request)
    if (!photo || !isJpeg(photo)) return uploadFailed
    const fileName = await storePhoto(folder, photo)
    return `${successState}@_@${fileName}`
  } catch {
    return uploadFailed
  }
}

export const serveUploads =
  (folder: string) => async (request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const [pathname = ''] = (request.url ?? '').split('?')
    const fileName = pathname.match(photoPath)?.[1]
    if (request.method === 'GET' && fileName && existsSync(join(folder, fileName))) {
      response.setHeader('Content-Type', 'image/jpeg')
      // Ignores errors, because a phone may stop loading the photo at any time.
      return pipeline(createReadStream(join(folder, fileName)), response, () => {})
    }
    if (request.method !== 'POST' || !uploadPaths.includes(pathname)) return next()
    response.setHeader('Content-Type', 'text/plain')
    response.end(await processUpload(request, folder))
  }
