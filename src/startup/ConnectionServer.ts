// Shown after a connection test. While the test fails, this screen repeats it. When it passes, the app returns to the
// previous screen.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { logSection } from '../core/console'
import { Function_checkConnection1, noNetwork } from '../core/device/network'
import { logOutButton, switchAccountButton } from '../core/exitButtons'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { GoLastPage } from '../core/navigation'
import {
  clearTestResult,
  Function_TestConnexion_IX_General,
  Function_TestConnexion_IX_Pays,
  openNoConnectionScreen,
} from '../core/request/connectivity'
import { placements } from '../core/request/screenContext'
import { defineScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { badge, loadingState } from '../core/ui'
import { statusPage } from './statusPage'

const testsByType: Record<string, () => Promise<void>> = {
  Pays: () => Function_TestConnexion_IX_Pays(placements.whole),
  Pays_parent: () => Function_TestConnexion_IX_Pays(placements.header),
}

/**
 * Returns how many milliseconds to wait before the app returns to the previous screen. Usually none. But a request may keep
 * failing although the test passes: if this screen opens again within ten seconds of the last return, the app waits, each time
 * twice as long. The wait is stored for that comparison.
 */
const startReturnDelay = () => {
  const [lastReturnAt = 0, lastSeconds = 0] = session.connectionReturn.split(',').map(Number)
  // Negative if the phone's clock was set back.
  const age = Date.now() - lastReturnAt
  const isServerErrorScreenOpen = age >= 0 && age < lastSeconds * 1000 + 10_000
  const seconds = isServerErrorScreenOpen ? Math.min(30, Math.max(2, lastSeconds * 2)) : 0
  session.connectionReturn = `${Date.now()},${seconds}`
  // The screen in the shell may cause the failure, so let the shell open its home screen instead.
  if (seconds > 2) session.contentScreen = ''
  return seconds * 1000
}

const hasPassed = session.connectionTest === 'on'
const errorCode = session.connectionError
const delay = hasPassed ? startReturnDelay() : 2000

/** Lets the user leave the account if requests keep failing, because they may fail only for this user or account. */
const exitButtons = () => {
  const hasFailedRepeatedly = delay > 2000
  if (!hasFailedRepeatedly || !persistent.userId) return undefined
  return html`<div class="status_exits">${isGuest() ? nothing : switchAccountButton()} ${logOutButton()}</div>`
}

const errorDetails = () =>
  errorCode &&
  html`${badge(`${Lang_txt_G[txtG.code]}${errorCode}`, 'orange')} <p>${Function_Lang_CODEERROR(errorCode)}</p>`

const returnToLastScreen = () => {
  clearTestResult()
  setTimeout(GoLastPage, 100)
}

const repeatTest = async () => {
  const test = testsByType[session.connectionTestType] ?? Function_TestConnexion_IX_General
  await test()
  setTimeout(repeatTest, delay)
}

export default defineScreen({
  window: 'whole',
  section: logSection.status,
  view: () => {
    const returnsImmediately = hasPassed && delay === 0
    if (returnsImmediately) return loadingState()
    return statusPage({
      title: Lang_txt_G[txtG.message],
      picture: 'img/webp/server-error.webp',
      message: Lang_txt_G[txtG.serverError],
      lines: [Lang_txt_G[txtG.notConnectedToServices], Lang_txt_G[txtG.tryAgainLater]],
      isRetrying: true,
      more: hasPassed ? exitButtons() : errorDetails(),
    })
  },
  onFirstRender: async () => {
    // Without a network, the servers aren't the problem.
    if (!hasPassed && (await Function_checkConnection1()) === noNetwork) return openNoConnectionScreen()
    setTimeout(hasPassed ? returnToLastScreen : repeatTest, delay)
  },
})
