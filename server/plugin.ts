// Runs the local platform inside Vite's server, so that the app and its servers are one process on one port.
import { mkdirSync, readFileSync } from 'node:fs'
import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import { createInterface } from 'node:readline'
import { LowSync, MemorySync } from 'lowdb'
import { JSONFileSync } from 'lowdb/node'
import type { Plugin } from 'vite'
import type { Release } from '../src/core/wire/release'
import './accounts'
import './deviceUsers'
import './update'
import { commands } from './commands'
import { servePages } from './pages'
import { createPlatform, type Platform } from './platform'
import { connectPush } from './push'
import { serveUploads } from './uploads'
import { seedWorld, shape, type World } from './world'

const folder = '.local'

/** The world as it was left, or a fresh one. */
const openWorld = (kept: boolean) => {
  if (kept) mkdirSync(folder, { recursive: true })
  const store = new LowSync<World>(kept ? new JSONFileSync(`${folder}/world.json`) : new MemorySync(), seedWorld())
  store.read()
  if (store.data.shape !== shape) store.data = seedWorld()
  return store
}

export interface LocalPlatform {
  plugin: Plugin
  platform: Platform
}

export const localPlatform = ({ kept = true } = {}): LocalPlatform => {
  const release = JSON.parse(readFileSync(process.env.RELEASE_SETTINGS ?? 'release.json', 'utf8')) as Release
  const store = openWorld(kept)
  const tell = (text: string) => kept && console.log(`  ${text}`)
  const platform = createPlatform(store.data, release, tell)

  const handle = (request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const { pathname, search } = new URL(request.url ?? '/', 'http://platform')
    response.setHeader('Access-Control-Allow-Origin', '*')
    if (pathname !== '/Apps.php') return next()
    const reply = platform.receive(search.slice(1), request.headers.host ?? '')
    if (typeof reply === 'number') response.statusCode = reply
    response.setHeader('Content-Type', 'application/json')
    response.end(typeof reply === 'number' ? '' : JSON.stringify(reply))
    store.write()
  }

  const join = ({
    middlewares,
    httpServer,
  }: {
    middlewares: { use(handler: typeof handle): unknown }
    httpServer: unknown
  }) => {
    const server = httpServer as (Server & { maxHeaderSize?: number }) | null
    if (server) {
      // A long Arabic text makes an address of several kilobytes.
      server.maxHeaderSize = 65_536
      connectPush(server, platform, release)
    }
    middlewares.use(handle)
    middlewares.use(serveUploads(kept ? `${folder}/pictures` : undefined))
    middlewares.use(servePages)
    if (kept && process.stdin.isTTY) {
      createInterface({ input: process.stdin }).on('line', line => {
        const [word = '', ...rest] = line.trim().split(/\s+/)
        if (word) tell(commands.run(platform, word, rest))
        store.write()
      })
    }
  }

  return { platform, plugin: { name: 'local-platform', configureServer: join, configurePreviewServer: join } }
}
