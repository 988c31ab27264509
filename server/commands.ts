// Commands for the terminal, such as "publish". They do what a real platform's staff or another user would do.
import { encodeQR } from 'qr'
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
