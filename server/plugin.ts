// Runs the local platform inside Vite's server, so that a single process and port serve the app and its requests.
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import type { IncomingHttpHeaders, IncomingMessage, RequestListener, Server, ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { createInterface } from 'node:readline'
import { LowSync } from 'lowdb'
import { JSONFileSync } from 'lowdb/node'
import type { Plugin, PreviewServer, ViteDevServer } from 'vite'
import type { ReleaseSettings } from '../src/core/wire/releaseSettings'
import { serveAppointmentSite } from './appointmentSite'
import { terminalCommands } from './commands'
import { serveDocuments } from './documents'
import { serveGoodsImages } from './goods'
import { serveSitePages } from './pages'
import { createPlatform, type Platform, splitAddress } from './platform'
import { servePortraits } from './portraits'
import { startRealTimeServer } from './realTime'
import { serveUploads } from './uploads'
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

const isFromOtherSite = ({ 'sec-fetch-site': site, origin, host }: IncomingHttpHeaders) => {
  if (site) return site === 'cross-site'
  // Browsers omit `Sec-Fetch-Site` for plain HTTP over the network, so check `Origin`. The app on a phone sends neither.
  return origin !== undefined && !origin.endsWith(`//${host}`)
}

/**
 * True if another web site makes the user's browser send a request that could change data. The site can't read the response,
 * but the platform would process the request.
 */
const isForgedRequest = ({ method, headers }: IncomingMessage, path: string) =>
  (path === '/Apps.php' || method === 'POST') && isFromOtherSite(headers)

const serveRequests =
  (platform: Platform) => (request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const endWithStatus = (status: number) => {
      response.statusCode = status
      response.end()
    }
    const url = request.url ?? ''
    if (!URL.canParse(url, 'http://platform')) return endWithStatus(400)

    const { path, query } = splitAddress(url)
    // A file in this folder that changes gets a new address.
    if (path.startsWith('/assets/')) response.setHeader('Cache-Control', 'max-age=31536000, immutable')
    if (isForgedRequest(request, path)) return endWithStatus(403)
    if (path !== '/Apps.php') return next()

    const responseOrStatus = platform.receive(query, request.headers.host ?? '')
    response.setHeader('Content-Type', 'application/json')
    // When a test simulates a failure, the platform returns an HTTP status in place of a response.
    if (typeof responseOrStatus === 'number') return endWithStatus(responseOrStatus)
    response.end(JSON.stringify(responseOrStatus))
  }

/** Keeps the server running when Vite throws an error, for example because of a malformed URL. */
const catchRequestErrors = (http: Server) => {
  const listeners = http.listeners('request') as RequestListener[]
  http.removeAllListeners('request').on('request', (request, response) => {
    try {
      for (const listener of listeners) listener(request, response)
    } catch {
      response.destroy()
    }
  })
}

/** Keeps other web sites from loading the app's scripts, because some of them contain the release's passphrases. */
const forbidUseByOtherSites = (_request: IncomingMessage, response: ServerResponse, next: () => void) => {
  response.setHeader('Cross-Origin-Resource-Policy', 'same-origin')
  next()
}

/** Prints a text without its control characters, which could manipulate the terminal. Colours and line breaks are kept. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: each colour begins with one
const print = (text: string) => console.log(`  ${text.replace(/(?!\n|\x1b\[[\d;]*m)\p{Cc}/gu, '')}`)

const listCommandsAtStart = (server: PreviewServer | ViteDevServer) => {
  const { printUrls } = server
  // The list appears below the server's addresses, which Vite prints with this function.
  server.printUrls = () => {
    printUrls()
    print('\n  Codes that would be sent by SMS or e-mail appear here. You can type:')
    print(`${terminalCommands.list()}\n`)
  }
}

const acceptTerminalCommands = (platform: Platform, server: PreviewServer | ViteDevServer) => {
  const terminal = createInterface({ input: process.stdin }).on('line', line => {
    const [command = '', ...words] = line.trim().split(/\s+/)
    if (!command) return
    print(terminalCommands.run(platform, command, words))
    platform.notifyListeners()
  })
  // Keep the terminal's input open: Vite may restart the server in the same process, and the new server reads the same input.
  server.httpServer?.on('close', () => terminal.removeAllListeners())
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
  catchRequestErrors(http)
}

/** Each handler passes on the requests that it doesn't handle. */
const addHandlers = (server: PreviewServer | ViteDevServer, platform: Platform, photoFolder: string) => {
  server.middlewares.use(serveRequests(platform))
  server.middlewares.use(serveUploads(photoFolder))
  server.middlewares.use(serveSitePages(platform.release))
  server.middlewares.use(serveGoodsImages)
  server.middlewares.use(serveDocuments)
  server.middlewares.use(servePortraits)
  server.middlewares.use(serveAppointmentSite(platform))
  // Vite serves the remaining requests, such as those for the app's scripts.
  server.middlewares.use(forbidUseByOtherSites)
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
