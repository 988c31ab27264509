// A log for developers, which the servers can turn on for an installation. Never log passphrases, PINs, codes or
// session tokens.
import { logSectionStorageKey } from './storage/keys'
import { persistent, session } from './storage/stores'

/** The sections of the log, by the numbers that the server uses to choose which one is printed. */
export const logSection = {
  installation: 1,
  signIn: 2,
  /** Screens that report a problem or a state, such as a missing connection. */
  status: 3,
  settings: 4,
  /** Everything else. */
  general: 5,
} as const

export type LogSection = (typeof logSection)[keyof typeof logSection]
const sections = Object.values(logSection)
const isSection = (section: unknown): section is LogSection => sections.includes(section as LogSection)

/** The most characters to store for each section, because the session store only has a few megabytes for everything. */
const maxStoredLength = 200_000

/** Returns whether the log is on, and which sections are printed when a screen starts. */
const readSettings = () => {
  const [isOn, printsAll, section] = persistent.logSettings.split(',')
  return { isOn: isOn === 'y', printsAll: printsAll === 'y', section: Number(section) }
}

/**
 * Writes a text to the developers' log if the servers have turned it on: prints the text, and stores it until the user
 * closes the app. A section that becomes too long loses its oldest text.
 */
const writeLog = (section: LogSection, text: string): void => {
  if (!readSettings().isOn) return
  const key = logSectionStorageKey(section)
  session[key] = `${session[key]} \n ${section} _ ${text}`.slice(-maxStoredLength)
  console.log(`CONSOLE : ${section} =  \n ${text} \n `)
}

/**
 * Prints what earlier screens have written to the developers' log. The servers' settings decide whether it prints all
 * sections that aren't empty, a single section, or nothing. The platform's documents define the printed words, also
 * "ALLCONSOLE", which stands in front of a single section.
 */
const printEarlierLog = (): void => {
  const { isOn, printsAll, section } = readSettings()
  if (!isOn) return
  if (printsAll) {
    for (const loggedSection of sections) {
      const log = session[logSectionStorageKey(loggedSection)]
      if (log) console.log(`${log} \n `)
    }
  } else if (isSection(section)) {
    console.log(`( ${section} ) ___ ALLCONSOLE :   \n ${session[logSectionStorageKey(section)]} \n `)
  }
}

// The platform's documents call these functions by the names after `as`.
export { printEarlierLog as Function_consolelog, writeLog as Function_console }
