// The terminal in which the platform runs: it shows messages, and accepts the commands in `commands.ts`.
import { createInterface } from 'node:readline'
import type { PreviewServer, ViteDevServer } from 'vite'
import { terminalCommands } from './commands'
import type { Platform } from './platform'

/** Prints a text without its control characters, which could manipulate the terminal. Colours and line breaks are kept. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: each colour begins with one
export const print = (text: string) => console.log(`  ${text.replace(/(?!\n|\x1b\[[\d;]*m)\p{Cc}/gu, '')}`)

export const listCommandsAtStart = (server: PreviewServer | ViteDevServer) => {
  const { printUrls } = server
  // The list appears below the server's addresses, which Vite prints with this function.
  server.printUrls = () => {
    printUrls()
    print('\n  Codes that would be sent by SMS or e-mail appear here. You can type:')
    print(`${terminalCommands.list()}\n`)
  }
}

export const acceptTerminalCommands = (platform: Platform, server: PreviewServer | ViteDevServer) => {
  const terminal = createInterface({ input: process.stdin }).on('line', line => {
    const [command = '', ...words] = line.trim().split(/\s+/)
    if (!command) return
    print(terminalCommands.run(platform, command, words))
    platform.notifyListeners()
  })
  // Keep the terminal's input open: Vite may restart the server in the same process, and the new server reads the same input.
  server.httpServer?.on('close', () => terminal.removeAllListeners())
}
