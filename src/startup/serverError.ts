// The screen that is shown after a connection test. It repeats a failed test, and returns to the previous screen after a
// successful one.
import { html, nothing } from 'lit-html'
import { logSection } from '../core/console'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { clearConnectionTestResult, connectionStates, repeatFailedTest } from '../core/request/failures'
import { defineScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { badge } from '../core/ui'
import { connectionPassedCode } from '../core/wire/responseCodes'
import { openLastScreen, statusPage } from './statusPage'

/** Read at the start, because a successful result is then cleared. */
const resultCode = session.connectionError

/** After a successful test, this would say that there is no error, although requests may keep failing. */
const testResult = () =>
  resultCode === connectionPassedCode
    ? nothing
    : html`${badge(`${Lang_txt_G[txtG.code]}${resultCode}`, 'orange')} <p>${messageForCode(resultCode)}</p>`

/**
 * Usually, the app returns at once. If requests keep failing although each test passes, it waits for 2, 4, 8, 16 and then 30
 * seconds.
 */
const nextReturnDelaySeconds = () => {
  const [returnedAt = 0, lastDelaySeconds = 0] = session.connectionReturn.split(',').map(Number)
  const hasFailedAgain = Date.now() < returnedAt + 10_000
  return hasFailedAgain ? Math.min(30, lastDelaySeconds * 2 || 2) : 0
}

const returnToLastScreen = () => {
  clearConnectionTestResult()
  const delaySeconds = nextReturnDelaySeconds()
  session.connectionReturn = `${Date.now() + delaySeconds * 1000},${delaySeconds}`
  // The previous screen may be the cause, so make the shell open its start screen instead. If that keeps failing, too, open the
  // settings, which need no request: there, the user can switch to another account.
  if (delaySeconds > 2) session.contentScreen = delaySeconds > 4 ? 'Gistion' : ''
  setTimeout(openLastScreen, delaySeconds * 1000)
}

export default defineScreen({
  window: 'whole',
  section: logSection.status,
  view: () =>
    statusPage({
      title: Lang_txt_G[txtG.message],
      picture: 'img/webp/server-error.webp',
      message: Lang_txt_G[txtG.serverError],
      lines: [Lang_txt_G[txtG.notConnectedToServices], Lang_txt_G[txtG.tryAgainLater]],
      extraContent: testResult(),
    }),
  onFirstRender: () => {
    if (session.connectionTest === connectionStates.works) returnToLastScreen()
    // The result reloads this screen.
    else setTimeout(repeatFailedTest, 2000)
  },
})
