// The shell's header, with the account and its menu. This screen also starts the real-time connection.
import { html, nothing } from 'lit-html'
import './shell.css'
import {
  type AccountScreen,
  accountKindLabel,
  accountScreen,
  currentAccount,
  isGuest,
  openScreenForAccountKind,
} from '../core/account'
import { Site } from '../core/constants'
import { findContentFrame } from '../core/frames'
import { localized } from '../core/langjs'
import { openScreen, pressEffectMs } from '../core/navigation'
import { defineScreen, redrawScreen } from '../core/screen'
import { openScreenThatReturnsHere } from '../core/shortcuts'
import { currentAccountScreenNames } from '../core/startScreens'
import { persistent, session } from '../core/storage/stores'
import { avatar, type IconName, icon, iconButton, tapHandlerWithPressEffect } from '../core/ui'
import { optionalText } from '../core/wire/codec'

const labels = {
  fr: {
    home: 'Accueil',
    guide: 'Guide',
    settings: 'Paramètres',
    accounts: 'Comptes',
    ads: 'Annonces',
    online: 'En ligne',
  },
  ar: {
    home: 'الرئيسية',
    guide: 'الدليل',
    settings: 'الإعدادات',
    accounts: 'الحسابات',
    ads: 'الإعلانات',
    online: 'متصلون',
  },
  en: { home: 'Home', guide: 'Guide', settings: 'Settings', accounts: 'Accounts', ads: 'Ads', online: 'Online' },
}

const label = (name: keyof typeof labels.fr) => localized(labels)[name]

const inContent = { target: 'content', delayMs: pressEffectMs } as const
const openStartScreen = () => openScreen(currentAccountScreenNames().startScreen, inContent)
const openSettings = () => openScreenThatReturnsHere('Gistion', inContent)

/** Prefers the latest picture, because the user may have changed it since signing in. */
const accountPicture = () => {
  const { kind, icon: pictureAtSignIn } = currentAccount()
  const latestPicture = optionalText.read(persistent.accountIcon)
  const ownPicture = latestPicture || optionalText.read(pictureAtSignIn)
  return ownPicture || (kind && `photo/typeboutique/${encodeURIComponent(kind)}.webp`)
}

/** An empty element that widens the gap between the account's name and the buttons. */
const spacer = html`<span id="txt_1"></span>`

const accountMenu = () => {
  const { name, kind } = currentAccount()
  return html`
    <nav id="pagemenu_tous" class="shell_menu">
      <button type="button" id="btn_gotoHomeframe" class="shell_account" @click=${tapHandlerWithPressEffect(openStartScreen)}>
        <span class="unseen">${label('home')},</span>
        <span class="shell_home">${avatar(name, accountPicture())} ${icon('home', 14)}</span>
        <span class="shell_name"><small class="clamped">${accountKindLabel(kind)}</small><strong class="clamped">${name}</strong></span>
      </button>
      ${spacer}
      ${iconButton('help', label('guide'), () => openScreenThatReturnsHere('Gistion_page_Guide', inContent), { id: 'btn_gotoGuide' })}
      ${iconButton('settings', label('settings'), openSettings, { id: 'btn_gotoGistion' })}
    </nav>`
}

// ---- The menu of the platform's director ----

interface DirectorTab {
  icon: IconName
  name: keyof typeof labels.fr
  open: () => unknown
}

const openList = (screen: AccountScreen) => () => openScreenForAccountKind(screen, pressEffectMs)

const directorTabs: Record<string, DirectorTab> = {
  Onlineuser: { icon: 'activity', name: 'online', open: openList(accountScreen.onlineUsers) },
  Advertisinguser: { icon: 'megaphone', name: 'ads', open: openList(accountScreen.ads) },
  Home2: { icon: 'home', name: 'home', open: openStartScreen },
  ListUserCompte: { icon: 'users', name: 'accounts', open: openList(accountScreen.accounts) },
  Gistion2: { icon: 'settings', name: 'settings', open: openSettings },
}

/** The tab for each of the director's lists. The keys are parts of the screens' names, such as "p2". */
const tabsByScreen: Record<string, string> = {
  [accountScreen.accounts]: 'ListUserCompte',
  [accountScreen.ads]: 'Advertisinguser',
  [accountScreen.onlineUsers]: 'Onlineuser',
}

/** Screens without a tab of their own belong to the tab of the start screen. */
const tabOf = (screen: string) => {
  if (screen.startsWith('Gistion')) return 'Gistion2'
  const screenEnding = /_directeur_general_(p\d)/.exec(screen)?.[1] ?? ''
  return tabsByScreen[screenEnding] ?? 'Home2'
}

let activeTab = tabOf(session.contentScreen)

const markActiveTab = (tab: string): void => {
  activeTab = tab
  redrawScreen()
}

/** The director may also open a screen without tapping its tab. */
const updateTabOnLoad = () => {
  const frame = findContentFrame()
  frame?.addEventListener('load', () => {
    const screen = frame.contentDocument?.location.search.slice(1) ?? ''
    markActiveTab(tabOf(screen))
  })
}

/** Opens the screen of a tab. Marks the tab as active at once, before the screen has loaded. */
const openTab = (key: string, { open }: DirectorTab) => {
  markActiveTab(key)
  open()
}

const directorMenu = () => html`
  <nav id="pagemenu_admin" class="shell_menu">
    ${Object.entries(directorTabs).map(([key, tab]) => {
      const isActive = key === activeTab
      const buttonClass = isActive ? 'svgMenuACTIVE' : 'svgMenu'
      const iconClass = isActive ? 'grid_MenuXACTIVE' : 'grid_MenuX'
      return html`
        <button type="button" id="btn_goto_${key}" class=${buttonClass} aria-current=${isActive ? 'page' : nothing} @click=${() => openTab(key, tab)}>
          <span id="grid_MenuX_${key}" class=${iconClass}>${icon(tab.icon)}</span> ${label(tab.name)}
        </button>`
    })}
  </nav>`

// ---- The header ----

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
  const isEnabled = persistent.realTimeSettings.split('<_>')[0] === 'y'
  if (!isEnabled) return
  import('./realTime').then(
    ({ connectToRealTimeServer }) => connectToRealTimeServer(),
    // In browsers, the script may fail to load.
    () => setTimeout(startRealTimeConnection, 30_000),
  )
}

const startHeader = () => {
  updateTabOnLoad()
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
    // Accounts of a kind that the app doesn't know have no menu.
    if (startScreen === 'HomeAplication_p0') return nothing
    return startScreen === 'HomeAplication_directeur_general_p1' ? directorMenu() : accountMenu()
  },
  onFirstRender: startHeader,
})

// Exported under the name that the platform's documentation uses.
export { markActiveTab as inactive_menu2 }
