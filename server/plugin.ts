// Runs the local platform inside Vite's server, so that a single process and port serve the app and its requests.
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { LowSync } from 'lowdb'
import { JSONFileSync } from 'lowdb/node'
import type { Plugin, PreviewServer, ViteDevServer } from 'vite'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import { createPlatform, type Platform, splitAddress } from './platform'
import { startRealTimeServer } from './realTime'
import { acceptTerminalCommands, listCommandsAtStart, print } from './terminal'
import { serveGoodsImages } from './web/goods'
import { serveSitePages } from './web/pages'
import { servePortraits } from './web/portraits'
import { serveUploads } from './web/uploads'
import { formatHash, sampleWorld, type World } from './world'

/** Creates new sample data if the file is missing or has another format. */
const openWorld = (file?: string) => {
  // Without a file, the data is only kept in memory.
  if (!file) return { data: sampleWorld(), save: () => {} }
  const store = new LowSync<World>(new JSONFileSync(file), sampleWorld())
  store.read()
  if (store.data.shape !== formatHash) {
    print('The format of the platform’s data has changed, so it starts with new sample data.')
    store.data = sampleWorld()
  }
  const save = () => {
    // Developers delete the folder to reset the platform.
    mkdirSync(dirname(file), { recursive: true })
    store.write()
  }
  return { data: store.data, save }
}

type Middleware = (request: IncomingMessage, response: ServerResponse, next: () => void) => void

/** Other web sites could otherwise make the developer's browser change the platform's data. */
const refuseForgedRequests: Middleware = ({ url = '', method, headers }, response, next) => {
  const couldChangeData = splitAddress(url).path === '/Apps.php' || method === 'POST'
  if (couldChangeData && headers['sec-fetch-site'] === 'cross-site') response.writeHead(403).end()
  else next()
}

const answerAppRequests =
  (platform: Platform): Middleware =>
  ({ url = '', headers }, response, next) => {
    const { path, query } = splitAddress(url)
    if (path !== '/Apps.php') return next()
    const responseOrStatus = platform.receive(query, headers.host ?? '')
    response.setHeader('Content-Type', 'application/json')
    // When a test simulates a failure, the platform returns an HTTP status in place of a response.
    if (typeof responseOrStatus === 'number') response.writeHead(responseOrStatus).end()
    else response.end(JSON.stringify(responseOrStatus))
  }

const addHeadersForAppFiles: Middleware = ({ url = '' }, response, next) => {
  // A file in this folder that changes gets a new address.
  if (url.startsWith('/assets/')) response.setHeader('Cache-Control', 'max-age=31536000, immutable')
  next()
}

/** The folder is deleted when the server stops. */
const createTemporaryPhotoFolder = (server: PreviewServer | ViteDevServer) => {
  const folder = mkdtempSync(join(tmpdir(), 'pictures-'))
  server.httpServer?.on('close', () => rmSync(folder, { recursive: true, force: true }))
  return folder
}

const prepareHttpServer = (http: Server & { maxHeaderSize?: number }, platform: Platform) => {
  // Requests carry their values in the address, where a long Arabic text takes several kilobytes.
  http.maxHeaderSize = 65_536
  startRealTimeServer(http, platform)
  // Vite looks for a host name in an address such as "//%@x#", and would crash. Valid addresses begin with a single slash.
  http.prependListener('request', request => {
    if (!/^\/(?![/\\])/.test(request.url ?? '')) request.url = '/'
  })
}

/** Each handler passes on the requests that it doesn't handle. */
const addHandlers = (server: PreviewServer | ViteDevServer, platform: Platform, photoFolder: string) => {
  server.middlewares.use(refuseForgedRequests)
  server.middlewares.use(answerAppRequests(platform))
  server.middlewares.use(serveUploads(photoFolder))
  server.middlewares.use(serveSitePages(platform))
  server.middlewares.use(serveGoodsImages)
  server.middlewares.use(servePortraits)
  // Vite serves the remaining requests, such as those for the app's scripts.
  server.middlewares.use(addHeadersForAppFiles)
}

/**
 * `worldFile` keeps the platform's data. Browser tests pass none: they begin with new data, keep nothing, and accept no
 * commands. `showMessage` receives messages such as verification codes, which developers see in the terminal.
 */
export const createLocalPlatform = (worldFile?: string, showMessage = print) => {
  const release = JSON.parse(readFileSync(process.env.RELEASE_SETTINGS ?? 'release.json', 'utf8')) as ReleaseSettings
  const world = openWorld(worldFile)
  const platform = createPlatform(world.data, release, showMessage)
  platform.onChange(() => world.save())

  const serve = (server: PreviewServer | ViteDevServer) => {
    const photoFolder = worldFile ? join(dirname(worldFile), 'pictures') : createTemporaryPhotoFolder(server)
    if (server.httpServer) prepareHttpServer(server.httpServer as Server, platform)
    addHandlers(server, platform, photoFolder)
    if (worldFile && process.stdin.isTTY) {
      acceptTerminalCommands(platform, server)
      listCommandsAtStart(server)
    }
  }
  const plugin: Plugin = { name: 'local-platform', configureServer: serve, configurePreviewServer: serve }
  return { platform, plugin }
}
