// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { logSection, printEarlierLog, writeLog } from './console'
import { currentScreen, setCurrentScreen } from './currentScreen'
import { persistent, session } from './storage/stores'

const print = vi.spyOn(console, 'log').mockImplementation(() => {})
beforeEach(() => print.mockClear())

test.each([
  ['y,n,5', 1, 1],
  ['y,y,', 1, 2],
  ['y', 1, 0],
  ['n,y,1', 0, 0],
  ['', 0, 0],
])(
  'with the log settings "%s", prints %i new messages at once and %i stored sections on the next screen',
  (settings, newTexts, storedSections) => {
    sessionStorage.clear()
    persistent.logSettings = 'y'
    writeLog(logSection.signIn, 'earlier')
    writeLog(logSection.general, 'earlier')
    persistent.logSettings = settings
    print.mockClear()
    writeLog(logSection.installation, 'now')
    expect(print).toHaveBeenCalledTimes(newTexts)

    session.console_log1 = ''
    print.mockClear()
    printEarlierLog()
    expect(print).toHaveBeenCalledTimes(storedSections)
  },
)

test('logs what happens on the screens for an ad’s photos as general, because they pass on a missing section', () => {
  setCurrentScreen('index', { window: 'whole', section: undefined, view: () => '' })
  expect(currentScreen.section).toBe(logSection.general)
})
