// What a person can let the platform do from its terminal.
import { encodeQR } from 'qr'
import type { Platform } from './platform'

type Command = (platform: Platform, words: string[]) => string

const known = new Map<string, { help: string; run: Command }>()

export const terminalCommands = {
  /** The help says what the command does; what can be typed behind the word stands before a dash. */
  add: (word: string, help: string, run: Command) => known.set(word, { help, run }),
  run: (platform: Platform, word: string, words: string[]) =>
    known.get(word)?.run(platform, words) ?? terminalCommands.list(),
  list: () =>
    [...known]
      .map(([word, { help }]) => (help.includes(' – ') ? `${word} ${help.replace(' – ', ': ')}` : `${word}: ${help}`))
      .join('\n  '),
}

/** A QR code for a phone to scan. It is white on black, whatever the terminal's colours are. */
export const terminalQr = (text: string) =>
  `\n${encodeQR(text, 'ascii', { ecc: 'low' }).replace(/^.+$/gm, '\x1b[97;40m$&\x1b[0m')}`
