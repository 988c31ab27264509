// A connection test ends here: the screen tests again while it fails and returns as soon as it passes.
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
import { screen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { badge, loadingState } from '../core/ui'
import { statusPage } from './statusPage'

const tests: Record<string, () => Promise<void>> = {
  Pays: () => Function_TestConnexion_IX_Pays('n'),
  Pays_parent: () => Function_TestConnexion_IX_Pays('z'),
}

/**
 * A request can go on failing although the test passes. The first return is immediate; one that comes back here within
 * ten seconds waits, twice as long each time.
 */
const wait = () => {
  const [at = 0, last = 0] = session.connectionReturn.split(',').map(Number)
  // Below zero when the clock was set back.
  const age = Date.now() - at
  const isBack = age >= 0 && age < last * 1000 + 10_000
  const seconds = isBack ? Math.min(30, Math.max(2, last * 2)) : 0
  session.connectionReturn = `${Date.now()},${seconds}`
  // A section that goes on failing must not keep the person from all the others: the shell opens at home.
  if (seconds > 2) session.contentScreen = ''
  return seconds * 1000
}

const passed = session.connectionTest === 'on'
const code = session.connectionError
const stay = passed ? wait() : 2000

/** What goes on failing may fail for this person or this account alone. */
const waysOut = () =>
  stay > 2000 && persistent.userId
    ? html`<div class="status_exits">${isGuest() ? nothing : switchAccountButton()} ${logOutButton()}</div>`
    : undefined

const goBack = () => {
  clearTestResult()
  setTimeout(GoLastPage, 100)
}

const testAgain = async () => {
  await (tests[session.connectionTestType] ?? Function_TestConnexion_IX_General)()
  setTimeout(testAgain, stay)
}

export default screen({
  window: 'whole',
  section: logSection.status,
  view: () =>
    passed && stay === 0
      ? loadingState()
      : statusPage({
          title: Lang_txt_G[txtG.message],
          picture: 'img/webp/server-error.webp',
          message: Lang_txt_G[txtG.serverError],
          lines: [Lang_txt_G[txtG.notConnectedToServices], Lang_txt_G[txtG.tryAgainLater]],
          tries: true,
          more: passed
            ? waysOut()
            : code &&
              html`${badge(`${Lang_txt_G[txtG.code]}${code}`, 'orange')} <p>${Function_Lang_CODEERROR(code)}</p>`,
        }),
  bind: async () => {
    // Without any network it is no fault of the servers.
    if (!passed && (await Function_checkConnection1()) === noNetwork) return openNoConnectionScreen()
    setTimeout(passed ? goBack : testAgain, stay)
  },
})
