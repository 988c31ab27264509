// Writes a log for developers, which the servers can turn on for an installation. Never log passphrases, PINs, codes or
// session tokens.
import { storageKeyOfLogSection } from './storage/keys'
import { persistent, session } from './storage/stores'
import { count, separatedFields, yesNo } from './wire/codec'

/** The sections of the log. The servers use these numbers to choose which section is printed. */
export const logSection = {
  installation: 1,
  signIn: 2,
  /** Problems and states that screens report, such as a missing connection. */
  status: 3,
  settings: 4,
  /** Everything else. */
  general: 5,
} as const

export type LogSection = (typeof logSection)[keyof typeof logSection]
const sections = Object.values(logSection)

/** In characters for each section. The whole session store only has a few megabytes. */
const maxStoredLength = 200_000

/** `printsAll` and `section` say which sections are printed when a screen starts. */
const settingsCodec = separatedFields(',', { isOn: yesNo, printsAll: yesNo, section: count })
const readSettings = () => settingsCodec.read(persistent.logSettings)

/** Prints a message, and stores it until the user closes the app. */
export const writeLog = (section: LogSection, text: string): void => {
  if (!readSettings().isOn) return
  const key = storageKeyOfLogSection(section)
  // If the section becomes too long, its oldest messages are deleted.
  session[key] = `${session[key]} \n ${section} _ ${text}`.slice(-maxStoredLength)
  console.log(`CONSOLE : ${section} =  \n ${text} \n `)
}

export const printEarlierLog = (): void => {
  const settings = readSettings()
  if (!settings.isOn) return
  for (const section of sections) {
    const log = session[storageKeyOfLogSection(section)]
    if (settings.printsAll) {
      if (log) console.log(`${log} \n `)
    } else if (section === settings.section) {
      // The platform's documentation requires this different format for a single section, even if the section is empty.
      console.log(`( ${section} ) ___ ALLCONSOLE :   \n ${log} \n `)
    }
  }
}

// Exported under the names that the platform's documentation uses.
export { printEarlierLog as Function_consolelog, writeLog as Function_console }
