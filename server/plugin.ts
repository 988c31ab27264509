// Runs the local platform inside Vite's server, so that the app and its servers are one process on one port.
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
import { serveGoodsDrawings } from './goods'
import { serveSitePages } from './pages'
import { createPlatform, type Platform } from './platform'
import { servePortraits } from './portraits'
import { servePush } from './push'
import { serveUploads } from './uploads'
import { sampleWorld, schemaHash, type World } from './world'

/** The world as it was left, or a fresh one. Without a place to keep it, it ends with the server. */
const openWorld = (file?: string) => {
  if (!file) return { data: sampleWorld(), write: () => {} }
  const store = new LowSync<World>(new JSONFileSync(file), sampleWorld())
  store.read()
  if (store.data.shape !== schemaHash) {
    print('The platform’s data has a new form, so its kept world begins anew.')
    store.data = sampleWorld()
  }
  const write = () => {
    // Whoever wants to start over may delete the folder while the server runs.
    mkdirSync(dirname(file), { recursive: true })
    store.write()
  }
  return { data: store.data, write }
}

/** Over plain HTTP a browser tells a server in the network only the origin of what it sends there; a phone tells none. */
const isFromOtherSite = ({ 'sec-fetch-site': site, origin, host }: IncomingHttpHeaders) =>
  site ? site === 'cross-site' : origin !== undefined && !origin.endsWith(`//${host}`)

const serveRequests =
  (platform: Platform) => (request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const address = request.url ?? ''
    if (!URL.canParse(address, 'http://platform')) {
      response.statusCode = 400
      return response.end()
    }
    const [path = '', query = ''] = address.split(/\?(.*)/s)
    // Their names change with what is in them.
    if (path.startsWith('/assets/')) response.setHeader('Cache-Control', 'max-age=31536000, immutable')
    // A page of any web site can have a browser send this. It could write without reading the answer.
    const writes = path === '/Apps.php' || request.method === 'POST'
    if (writes && isFromOtherSite(request.headers)) {
      response.statusCode = 403
      return response.end()
    }
    if (path !== '/Apps.php') return next()
    const reply = platform.receive(query, request.headers.host ?? '')
    if (typeof reply === 'number') response.statusCode = reply
    response.setHeader('Content-Type', 'application/json')
    response.end(typeof reply === 'number' ? '' : JSON.stringify(reply))
  }

/** Vite's server can't read every address, and throws where nobody catches it. */
const outlive = (http: Server) => {
  const [serve] = http.listeners('request') as RequestListener[]
  http.removeAllListeners('request').on('request', (request, response) => {
    try {
      serve?.(request, response)
    } catch {
      response.destroy()
    }
  })
}

/** Any web site can run a script from elsewhere, and some of those that Vite serves tell the release's passphrases. */
const serveOnlyTheApp = (_request: IncomingMessage, response: ServerResponse, next: () => void) => {
  response.setHeader('Cross-Origin-Resource-Policy', 'same-origin')
  next()
}

/** What people write may hold signs that command a terminal: of those only colours pass. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: each colour begins with one
const print = (text: string) => console.log(`  ${text.replace(/(?!\n|\x1b\[[\d;]*m)\p{Cc}/gu, '')}`)

/** Lets whoever looks at the terminal type what a real platform's staff would do. */
const takeCommands = (platform: Platform, server: PreviewServer | ViteDevServer) => {
  const terminal = createInterface({ input: process.stdin }).on('line', line => {
    const [word = '', ...rest] = line.trim().split(/\s+/)
    if (!word) return
    print(terminalCommands.run(platform, word, rest))
    platform.changed()
  })
  // A server that starts again listens by itself.
  server.httpServer?.on('close', () => terminal.removeAllListeners())
  const { printUrls } = server
  server.printUrls = () => {
    printUrls()
    print('\n  Codes that would go out by SMS or e-mail appear here. You can type:')
    print(`${terminalCommands.list()}\n`)
  }
}

/** A platform that is kept in a file talks in the terminal; any other is a test's own. */
export const localPlatform = (file?: string, show = file ? print : undefined) => {
  const release = JSON.parse(readFileSync(process.env.RELEASE_SETTINGS ?? 'release.json', 'utf8')) as ReleaseSettings
  const world = openWorld(file)
  const platform = createPlatform(world.data, release, show)
  platform.onChange(() => world.write())

  const serve = (server: PreviewServer | ViteDevServer) => {
    const folder = file ? join(dirname(file), 'pictures') : mkdtempSync(join(tmpdir(), 'pictures-'))
    const http = server.httpServer as (Server & { maxHeaderSize?: number }) | null
    if (http) {
      // A long Arabic text makes an address of several kilobytes.
      http.maxHeaderSize = 65_536
      servePush(http, platform)
      outlive(http)
      if (!file) http.on('close', () => rmSync(folder, { recursive: true, force: true }))
    }
    server.middlewares.use(serveRequests(platform))
    server.middlewares.use(serveUploads(folder))
    server.middlewares.use(serveSitePages(release))
    server.middlewares.use(serveGoodsDrawings)
    server.middlewares.use(serveDocuments)
    server.middlewares.use(servePortraits)
    server.middlewares.use(serveAppointmentSite(platform))
    server.middlewares.use(serveOnlyTheApp)
    if (file && process.stdin.isTTY) takeCommands(platform, server)
  }
  const plugin: Plugin = { name: 'local-platform', configureServer: serve, configurePreviewServer: serve }
  return { platform, plugin }
}
