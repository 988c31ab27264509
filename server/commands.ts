// What a person can let the platform do from its terminal.
import type { Platform } from './platform'

type Command = (platform: Platform, words: string[]) => string

const known = new Map<string, { help: string; run: Command }>()

export const commands = {
  add: (word: string, help: string, run: Command) => known.set(word, { help, run }),
  run: (platform: Platform, word: string, words: string[]) => known.get(word)?.run(platform, words) ?? commands.list(),
  list: () => [...known].map(([word, { help }]) => `${word}: ${help}`).join('\n  '),
}
