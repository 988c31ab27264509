// The shell: one frame for the header (`header.ts`), and one for the current screen. It stays open while the user moves from
// screen to screen.
import './shell.css'
import { currentAccountScreenNames } from '../core/account/accountScreens'
import { currentAccount, isGuest } from '../core/account/currentAccount'
import { goBackInShell } from '../core/back'
import { appName, appStorePage, Site } from '../core/constants'
import { saveContact } from '../core/device/contacts'
import { dialNumber, openExternalPage, shareLink } from '../core/device/links'
import { toInternationalNumber } from '../core/formats/phoneNumbers'
import { requireSignIn } from '../core/guards'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, redirectDelayMs, screenUrl } from '../core/navigation'
import { defineScreen } from '../core/screen'
import { findContentFrame, type Shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { announce } from '../core/ui/screenReaders'
import { uiText } from '../core/ui/texts/uiTexts'
import { realTimeSettingsCodec } from '../core/wire/enteredAccount'
import { toScreenName } from '../core/wire/knownScreens'
import type { ScreenName } from '../core/wire/screenNames'
import { popupRecord } from '../core/wire/shell'
import { reopenAdvertisement, showAdvertisement } from './advertisement'
import { openTappedNotifications, showNotifications } from './notifications'

// ---- What screens call through `mainWindow()` ----

const openWhatsApp = (number: string, encodedText: string): void => {
  openExternalPage(`https://wa.me/${toInternationalNumber(number)}?text=${encodedText}`)
}

const addContact = async (kind: string, name: string, number: string, iconId: string): Promise<void> => {
  const isSaved = await saveContact(`${kind} : ${name}`, number).then(
    () => true,
    () => false,
  )
  announce(uiText(isSaved ? 'done' : 'error'))
  const icon = findContentFrame()?.contentDocument?.getElementById(iconId) as HTMLImageElement | null | undefined
  if (icon) icon.src = isSaved ? 'img/svg/check3.svg' : 'img/svg/Close1.svg'
}

const shareApp = (): Promise<void> => shareLink(`${Lang_txt_G[txtG.appDownloadLink]} ${appName}`, appStorePage)

Object.assign(window, { dialNumber, openWhatsApp, addContact, shareApp } satisfies Shell)

// Under the names that the platform's documentation uses.
Object.assign(window, {
  phonecall_globalfonction: dialNumber,
  whatsapp_globalfonction: openWhatsApp,
  addcontacts_globalfonction: addContact,
  socialsharing_globalfonction: shareApp,
  NOTIFICATION_globalfonction: showNotifications,
  PUBPOPUP_globalfonction: (record: string) => showAdvertisement(popupRecord.read(record)),
})

// ---- The start ----

const startShell = () => {
  openFrames()
  persistent.notifications ??= true
  openTappedNotifications()
  reopenAdvertisement()
  // After the notifications, because it opens its screen even in place of a tapped one's.
  askForNotificationPermissionAtThirdStart()
  // Less urgent than the screen, which loads first.
  setTimeout(countVisit, 300)
  if (realTimeSettingsCodec.read(persistent.realTimeSettings).enabled) setTimeout(startRealTimeConnection, 300)
}

/** Opens the header, and the screen where the user left off. */
const openFrames = () => {
  const { startScreen, screenInfix } = currentAccountScreenNames()
  // `openFirstSection` reads this infix, for example "_fournisseur_" for suppliers.
  session.screenInfix = screenInfix
  const contentScreen = toScreenName(session.contentScreen) ?? startScreen
  session.contentScreen = contentScreen
  openFrame('idHomeconfig', Lang_txt_G[txtG.quickAccessMenu], 'HomeAplication_config')
  openFrame('idHomeframe', document.title, contentScreen)
}

const openFrame = (id: string, title: string, screen: ScreenName) => {
  const frame = document.createElement('iframe')
  Object.assign(frame, { id, name: id, title, allowFullscreen: true, src: screenUrl(screen) })
  document.getElementById('AllPage')?.append(frame)
}

const askForNotificationPermissionAtThirdStart = () => {
  const { notificationPermission: earlierStarts } = persistent
  if (earlierStarts === 'granted') return
  // `PageEvents_notifications` asks for the permission, and resets the count if the user refuses.
  if (earlierStarts >= 2) openScreen('PageEvents_notifications', { delayMs: redirectDelayMs })
  else persistent.notificationPermission = earlierStarts + 1
}

/** Loads a hidden page of the product's web site, which reads the visitor's details from its address. */
const countVisit = () => {
  const { kind, name } = currentAccount()
  const visitor = isGuest() ? 'GUEST' : `${persistent.city}_${kind}_${name}@${persistent.userName}`
  const frame = document.createElement('iframe')
  frame.hidden = true
  // Unlike `encodeURIComponent`, `encodeURI` keeps "@", which the web site expects, but also "#", which would end the query.
  frame.src = `${Site}statistics.html?${encodeURI(visitor).replaceAll('#', '%23')}`
  document.body.append(frame)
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
  slidesIn: false,
  view: () => '',
  onFirstRender: startShell,
})
