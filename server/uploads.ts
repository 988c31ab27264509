// The upload server: takes a picture, keeps it in its full size and in a reduced one, and serves both.
import { randomUUID } from 'node:crypto'
import { createReadStream, existsSync, mkdirSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'
import { pipeline } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import busboy from 'busboy'
import sharp from 'sharp'
import { successState } from '../src/core/wire/responseCodes'

const scripts = [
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

/** A stored picture, by the names that we give. Whatever else an address says never becomes a path. */
const storedName = /^\/upload\/([\w-]+\.jpg)$/

/** Where a picture stands that the app asks to record; none when we don't keep it under that address. */
export const pictureUrl = ({ base, name }: { base: string; name: string }) => {
  const address = `${base}/${name}`
  return storedName.test(address) ? address : undefined
}

const mostBytes = 20_000_000

/** The app sends no other kind, and a drawing may take for ever. */
const isJpeg = (bytes: Buffer) => bytes.toString('hex', 0, 3) === 'ffd8ff'

/** The picture of the form's field "file"; none when it is missing, too large or of another kind. */
const receive = (request: IncomingMessage) =>
  new Promise<Buffer | undefined>((resolve, reject) => {
    const form = busboy({ headers: request.headers, limits: { files: 1, fileSize: mostBytes } })
    let picture: Promise<Buffer | undefined> | undefined
    form.on('file', (field, file) => {
      picture = buffer(file).then(bytes => (field === 'file' && !file.truncated && isJpeg(bytes) ? bytes : undefined))
      picture.catch(reject)
    })
    form.on('close', () => resolve(picture))
    form.on('error', reject)
    request.on('error', reject).pipe(form)
  })

const store = async (folder: string, bytes: Buffer) => {
  const name = randomUUID()
  const picture = sharp(bytes).rotate()
  mkdirSync(folder, { recursive: true })
  await picture
    .clone()
    .jpeg()
    .toFile(join(folder, `${name}.jpg`))
  const reduced = picture.clone().resize(640, 640, { fit: 'inside', withoutEnlargement: true })
  await reduced.jpeg().toFile(join(folder, `${name}_RESIZE.jpg`))
  return `${name}_RESIZE.jpg`
}

/** One picture after the other: a few large ones at once would keep everybody waiting. */
let turn: Promise<unknown> = Promise.resolve()
const storeInTurn = (folder: string, bytes: Buffer) => {
  const stored = turn.then(() => store(folder, bytes))
  turn = stored.catch(() => {})
  return stored
}

export const serveUploads =
  (folder: string) => async (request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const { pathname } = new URL(request.url ?? '/', 'http://platform')
    const file = join(folder, pathname.match(storedName)?.[1] ?? '')
    if (request.method === 'GET' && file !== folder && existsSync(file)) {
      response.setHeader('Content-Type', 'image/jpeg')
      return pipeline(createReadStream(file), response, () => {})
    }
    if (request.method !== 'POST' || !scripts.includes(pathname)) return next()
    response.setHeader('Content-Type', 'text/plain')
    try {
      const picture = await receive(request)
      response.end(picture ? `${successState}@_@${await storeInTurn(folder, picture)}` : 'off')
    } catch {
      // The app has its own words for a reply without a message.
      response.end('off')
    }
  }
