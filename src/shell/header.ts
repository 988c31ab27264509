// The shell's header, with a menu. The platform's director has a menu of their own.
import { html, nothing } from 'lit-html'
import './shell.css'
import { currentAccountScreenNames } from '../core/account/accountScreens'
import { accountKindLabel, currentAccount } from '../core/account/currentAccount'
import { localized } from '../core/langjs'
import { openScreen, pressEffectMs } from '../core/navigation'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { avatar, type IconName, icon, iconButton, tapHandlerWithPressEffect } from '../core/ui'
import type { ScreenName } from '../core/wire/screenNames'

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

const openBelowHeader = (screen: ScreenName) => openScreen(screen, { target: 'content', delayMs: pressEffectMs })

// ---- The menu of most accounts ----

/** Prefers the latest picture, because the user may have changed it since signing in. */
const accountPicture = () => {
  const { kind, icon: pictureAtSignIn } = currentAccount()
  return persistent.accountIcon || pictureAtSignIn || (kind && `photo/typeboutique/${encodeURIComponent(kind)}.webp`)
}

const accountMenu = () => {
  const { name, kind } = currentAccount()
  const { home, guide, settings } = localized(labels)
  const openStartScreen = () => openBelowHeader(currentAccountScreenNames().startScreen)
  return html`
    <nav id="pagemenu_tous" class="shell_menu">
      <button type="button" id="btn_gotoHomeframe" class="shell_account" @click=${tapHandlerWithPressEffect(openStartScreen)}>
        <span class="unseen">${home},</span>
        <span class="shell_home">${avatar(accountPicture())} ${icon('home', 14)}</span>
        <span class="shell_name"><small class="clamped">${accountKindLabel(kind)}</small><strong class="clamped">${name}</strong></span>
      </button>
      ${iconButton('help', guide, () => openBelowHeader('Gistion_page_Guide'), { id: 'btn_gotoGuide' })}
      ${iconButton('settings', settings, () => openBelowHeader('Gistion'), { id: 'btn_gotoGistion' })}
    </nav>`
}

// ---- The director's menu ----

interface Tab {
  /** The platform's documentation uses these keys in the ids of the elements. */
  key: string
  icon: IconName
  label: keyof typeof labels.fr
  screen: ScreenName
}

const directorTabs: Tab[] = [
  { key: 'Onlineuser', icon: 'activity', label: 'online', screen: 'HomeAplication_directeur_general_p4' },
  { key: 'Advertisinguser', icon: 'megaphone', label: 'ads', screen: 'HomeAplication_directeur_general_p3' },
  { key: 'Home2', icon: 'home', label: 'home', screen: 'HomeAplication_directeur_general_p1' },
  { key: 'ListUserCompte', icon: 'users', label: 'accounts', screen: 'HomeAplication_directeur_general_p2' },
  { key: 'Gistion2', icon: 'settings', label: 'settings', screen: 'Gistion' },
]

let activeTabKey = 'Home2'

const markActiveTab = (key: string): void => {
  activeTabKey = key
  redrawScreen()
}

const directorTab = ({ key, icon: iconName, label, screen }: Tab) => {
  const isActive = key === activeTabKey
  const openTab = () => {
    markActiveTab(key)
    openBelowHeader(screen)
  }
  return html`
    <button type="button" id="btn_goto_${key}" class=${isActive ? 'svgMenuACTIVE' : 'svgMenu'} aria-current=${isActive ? 'page' : nothing} @click=${openTab}>
      <span id="grid_MenuX_${key}" class=${isActive ? 'grid_MenuXACTIVE' : 'grid_MenuX'}>${icon(iconName)}</span> ${localized(labels)[label]}
    </button>`
}

const directorMenu = () => html`<nav id="pagemenu_admin" class="shell_menu">${directorTabs.map(directorTab)}</nav>`

// ---- The header ----

export default defineScreen({
  window: 'header',
  textTables: 'none',
  view: () => {
    const { startScreen } = currentAccountScreenNames()
    // Accounts of an unknown kind have no menu.
    if (startScreen === 'HomeAplication_p0') return nothing
    return startScreen === 'HomeAplication_directeur_general_p1' ? directorMenu() : accountMenu()
  },
})

// Exported under the name that the platform's documentation uses.
export { markActiveTab as inactive_menu2 }
