// The shell: one frame for the header (`header.ts`), and one for the current screen. It stays open while the user moves from
// screen to screen.
import './shell.css'
import { currentAccountScreenNames } from '../core/account/accountScreens'
import { goBackInShell } from '../core/back'
import { dialNumber } from '../core/device/links'
import { requireSignIn } from '../core/guards'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, redirectDelayMs, screenUrl } from '../core/navigation'
import { defineScreen } from '../core/screen'
import { isInsideIframe, type Shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { isUserSignedIn } from '../core/storage/userStorage'
import { realTimeSettingsCodec } from '../core/wire/enteredAccount'
import { toScreenName } from '../core/wire/knownScreens'
import type { ScreenName } from '../core/wire/screenNames'
import { reopenAdvertisement, showAdvertisement } from './advertisement'
import { openTappedNotifications, showNotifications } from './notifications'
import { addContact, openWhatsApp, shareApp } from './phoneFeatures'

// ---- What screens call through `mainWindow()` ----

Object.assign(window, { dialNumber, openWhatsApp, addContact, shareApp } satisfies Shell)

// Under the names that the platform's documentation uses.
Object.assign(window, {
  phonecall_globalfonction: dialNumber,
  whatsapp_globalfonction: openWhatsApp,
  addcontacts_globalfonction: addContact,
  socialsharing_globalfonction: shareApp,
  NOTIFICATION_globalfonction: showNotifications,
  PUBPOPUP_globalfonction: showAdvertisement,
})

// ---- The start, as soon as this file has loaded ----

const createFrame = (id: string, screen: ScreenName) => {
  const frame = document.createElement('iframe')
  frame.id = id
  frame.name = id
  frame.title = document.title
  frame.allowFullscreen = true
  frame.src = screenUrl(screen)
  return frame
}

/** Opens the frames for the header and for the screen where the user left off. */
const openFrames = () => {
  const { startScreen, screenInfix } = currentAccountScreenNames()
  // `openScreenForAccountKind` reads this infix, for example "_fournisseur_" for suppliers.
  session.screenInfix = screenInfix
  const contentScreen = toScreenName(session.contentScreen) ?? startScreen
  session.contentScreen = contentScreen
  const header = createFrame('idHomeconfig', 'HomeAplication_config')
  const content = createFrame('idHomeframe', contentScreen)
  const page = document.getElementById('AllPage') as HTMLElement
  page.classList.remove('AllPage_animation')
  page.append(header, content)
  page.hidden = false
}

// Don't wait for the shell's texts, so that the frames load at the same time.
if (!isInsideIframe() && isUserSignedIn()) openFrames()

// ---- The start, when the texts have loaded ----

const startShell = () => {
  // The texts weren't loaded yet when the header's frame was created.
  document.getElementById('idHomeconfig')?.setAttribute('title', Lang_txt_G[txtG.quickAccessMenu])
  persistent.notifications ??= true
  openTappedNotifications()
  reopenAdvertisement()
  // After the notifications, because it opens its screen even in place of a tapped one's.
  askForNotificationPermissionAtThirdStart()
  // Less urgent than the screen, which loads first.
  if (realTimeSettingsCodec.read(persistent.realTimeSettings).enabled) setTimeout(startRealTimeConnection, 300)
}

const askForNotificationPermissionAtThirdStart = () => {
  const { notificationPermission: earlierStarts } = persistent
  if (earlierStarts === 'granted') return
  // `PageEvents_notifications` asks for the permission, and resets the count if the user refuses.
  if (earlierStarts >= 2) openScreen('PageEvents_notifications', { delayMs: redirectDelayMs })
  else persistent.notificationPermission = earlierStarts + 1
}

const startRealTimeConnection = () => {
  import('./realTime').then(
    ({ connectToRealTimeServer }) => connectToRealTimeServer(),
    // In browsers, the script may fail to load.
    () => setTimeout(startRealTimeConnection, 30_000),
  )
}

export default defineScreen({
  window: 'whole',
  onBackKey: goBackInShell,
  guards: [requireSignIn],
  view: () => '',
  onFirstRender: startShell,
})
