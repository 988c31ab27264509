// The shell's header. It also starts the real-time connection.
import { nothing } from 'lit-html'
import './shell.css'
import { currentAccountScreenNames } from '../core/account/accountScreens'
import { currentAccount, isGuest } from '../core/account/currentAccount'
import { Site } from '../core/constants'
import { defineScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { realTimeSettingsCodec } from '../core/wire/enteredAccount'
import { accountMenu } from './accountMenu'
import { directorMenu } from './directorMenu'

const minHeight = 64
const verticalPadding = 10

/** Makes the header high enough for its texts, which the user may have enlarged. */
const fitHeight = () => {
  const menuItems = [...document.querySelectorAll<HTMLElement>('.shell_menu > *')]
  const height = Math.max(minHeight, ...menuItems.map(({ offsetHeight }) => offsetHeight + verticalPadding))
  window.parent.document.documentElement.style.setProperty('--header', `${height}px`)
}

/**
 * Counts the visit by loading a page of the product's web site, with the visitor's details in the query. The query isn't
 * encoded, because the page doesn't decode it.
 */
const countVisit = () => {
  const { kind, name } = currentAccount()
  const visitor = isGuest() ? 'GUEST' : `${persistent.city}_${kind}_${name}@${persistent.userName}`
  const frame = document.createElement('iframe')
  frame.hidden = true
  frame.src = `${Site}statistics.html?${visitor}`
  document.body.append(frame)
}

const startRealTimeConnection = () => {
  if (!realTimeSettingsCodec.read(persistent.realTimeSettings).enabled) return
  import('./realTime').then(
    ({ connectToRealTimeServer }) => connectToRealTimeServer(),
    // In browsers, the script may fail to load.
    () => setTimeout(startRealTimeConnection, 30_000),
  )
}

const startHeader = () => {
  // Accounts of an unknown kind have no menu, so observe the page instead. `fitHeight` then sets the minimum height.
  new ResizeObserver(fitHeight).observe(document.querySelector('.shell_menu > *') ?? document.body)
  // These steps are less urgent, so the screen below the header loads first.
  setTimeout(() => {
    countVisit()
    startRealTimeConnection()
  }, 300)
}

export default defineScreen({
  window: 'header',
  textTables: 'none',
  view: () => {
    const { startScreen } = currentAccountScreenNames()
    if (startScreen === 'HomeAplication_p0') return nothing
    return startScreen === 'HomeAplication_directeur_general_p1' ? directorMenu() : accountMenu()
  },
  onFirstRender: startHeader,
})
