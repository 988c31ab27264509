// Builds the app and serves it together with the local platform, on one port: `npm start -- --port 8080 --host`.
import { parseArgs } from 'node:util'
import { build, preview } from 'vite'

const { port, host } = parseArgs({ options: { port: { type: 'string' }, host: { type: 'boolean' } } }).values

await build({ logLevel: 'warn' })
const server = await preview({ preview: { port: port ? Number(port) : undefined, host } })
server.printUrls()
