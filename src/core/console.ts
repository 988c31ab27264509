// A log for developers, switched on by the server for an installation. What is logged never holds a passphrase,
// a PIN, a code or a session token.
import { logKey } from './storage/keys'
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

/** The session store holds a few megabytes for everybody; the oldest lines go first. */
const longestLog = 200_000

const setting = () => {
  const [on, all, section] = persistent.logSettings.split(',')
  return { on: on === 'y', all: all === 'y', section: Number(section) }
}

/** Keeps one line for the rest of the app's run and prints it. */
export const Function_console = (section: LogSection, text: string) => {
  if (!setting().on || !isSection(section)) return
  session[logKey(section)] = `${session[logKey(section)]} \n ${section} _ ${text}`.slice(-longestLog)
  console.log(`CONSOLE : ${section} =  \n ${text} \n `)
}

/** Prints what earlier screens logged. */
export const Function_consolelog = () => {
  const { on, all, section } = setting()
  if (!on) return
  if (all) {
    for (const each of sections) {
      const log = session[logKey(each)]
      if (log) console.log(`${log} \n `)
    }
  } else if (isSection(section)) {
    console.log(`( ${section} ) ___ ALLCONSOLE :   \n ${session[logKey(section)]} \n `)
  }
}
