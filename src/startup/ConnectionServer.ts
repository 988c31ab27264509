// The screen that is shown after a connection test. It repeats a failed test, and returns to the previous screen after a
// successful one.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { logOutButton, switchAccountButton } from '../core/account/exitButtons'
import { logSection } from '../core/console'
import { checkNetwork, noNetwork } from '../core/device/network'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import {
  clearConnectionTestResult,
  connectionStates,
  openNoConnectionScreen,
  repeatFailedTest,
} from '../core/request/connectivity'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { installState } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import { badge, loadingMessage } from '../core/ui'
import { cancelInstallButton } from './installStepUi'
import { openLastScreen } from './openLastScreen'
import { statusPage } from './statusPage'

type Behaviour = Pick<ScreenDefinition, 'view' | 'onFirstRender'>

const connectionProblem = (extraContent: unknown) =>
  statusPage({
    title: Lang_txt_G[txtG.message],
    picture: 'img/webp/server-error.webp',
    message: Lang_txt_G[txtG.serverError],
    lines: [Lang_txt_G[txtG.notConnectedToServices], Lang_txt_G[txtG.tryAgainLater]],
    isRetrying: true,
    extraContent,
  })

// ---- After a failed test ----

const retryDelayMs = 2000

const repeatTest = async () => {
  // If the result has changed, this reloads the screen.
  await repeatFailedTest()
  setTimeout(repeatTest, retryDelayMs)
}

const afterFailedTest = (): Behaviour => {
  const code = session.connectionError
  return {
    view: () =>
      connectionProblem(
        code && html`${badge(`${Lang_txt_G[txtG.code]}${code}`, 'orange')} <p>${messageForCode(code)}</p>`,
      ),
    onFirstRender: async () => {
      // If the phone is offline, say so instead of testing the servers.
      if ((await checkNetwork()) === noNetwork) return openNoConnectionScreen()
      setTimeout(repeatTest, retryDelayMs)
    },
  }
}

// ---- After a passed test ----

const firstDelaySeconds = 2

/**
 * Usually, the app returns to the previous screen immediately. If the connection fails again less than ten seconds after a
 * return, the app waits for 2, 4, 8, 16 and then 30 seconds.
 */
const nextReturnDelaySeconds = () => {
  const [testPassedAt = 0, lastDelaySeconds = 0] = session.connectionReturn.split(',').map(Number)
  const now = Date.now()
  // If the last test seems to have passed in the future, the phone's clock was set back.
  const wasClockSetBack = now < testPassedAt
  const hasFailedAgain = now < testPassedAt + lastDelaySeconds * 1000 + 10_000
  if (wasClockSetBack || !hasFailedAgain) return 0
  return lastDelaySeconds === 0 ? firstDelaySeconds : Math.min(30, lastDelaySeconds * 2)
}

/**
 * Requests may fail only for this country or account. So the user can select another country during the installation, or leave
 * the account later. There is no button for users who have signed out.
 */
const exitButtons = () => {
  if (persistent.installState === installState.begun) return cancelInstallButton()
  if (!persistent.userId) return undefined
  return html`<div class="status_exits">${isGuest() ? nothing : switchAccountButton()} ${logOutButton()}</div>`
}

const returnToLastScreen = () => {
  clearConnectionTestResult()
  setTimeout(openLastScreen, 100)
}

const afterPassedTest = (): Behaviour => {
  const delaySeconds = nextReturnDelaySeconds()
  // Remember the delay, so that the next one can be longer.
  session.connectionReturn = `${Date.now()},${delaySeconds}`
  /** The delay only gets longer if requests keep failing although each connection test passes. */
  const hasFailedRepeatedly = delaySeconds > firstDelaySeconds
  // The previous screen may be the cause, so make the shell open its start screen instead.
  if (hasFailedRepeatedly) session.contentScreen = ''
  return {
    view: () =>
      delaySeconds === 0 ? loadingMessage() : connectionProblem(hasFailedRepeatedly ? exitButtons() : undefined),
    onFirstRender: () => void setTimeout(returnToLastScreen, delaySeconds * 1000),
  }
}

export default defineScreen({
  window: 'whole',
  section: logSection.status,
  ...(session.connectionTest === connectionStates.works ? afterPassedTest() : afterFailedTest()),
})
