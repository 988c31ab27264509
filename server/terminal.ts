// The terminal in which the platform runs: it shows messages, and accepts commands such as "publish", which do what a real
// platform's staff or another user would do.
import { createInterface } from 'node:readline'
import { encodeQR } from 'qr'
import type { PreviewServer, ViteDevServer } from 'vite'
import type { Platform } from './platform'

/** Runs a command with the words typed after its name. Returns the text to show. */
type Command = (platform: Platform, words: string[]) => string

const commands = new Map<string, { usage: string; help: string; run: Command }>()

export const terminalCommands = {
  /** `usage` consists of the command's name and its arguments, such as "appointment [name]". */
  add: (usage: string, help: string, run: Command) => commands.set(usage.split(' ')[0]!, { usage, help, run }),
  run: (platform: Platform, name: string, words: string[]) =>
    commands.get(name)?.run(platform, words) ?? terminalCommands.list(),
  list: () => [...commands.values()].map(({ usage, help }) => `${usage}: ${help}`).join('\n  '),
}

/** Draws a QR code that a phone can scan: white on black, whatever the terminal's colours are. */
export const terminalQrCode = (text: string): string =>
  `\n${encodeQR(text, 'ascii', { ecc: 'low' }).replace(/^.+$/gm, '\x1b[97;40m$&\x1b[0m')}`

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
