// The header's menu for the platform's director.
import { html, nothing } from 'lit-html'
import { localized } from '../core/langjs'
import { openScreen, pressEffectMs } from '../core/navigation'
import { redrawScreen } from '../core/screen'
import { type IconName, icon } from '../core/ui'
import type { ScreenName } from '../core/wire/screenNames'

const labels = {
  fr: { home: 'Accueil', settings: 'Paramètres', accounts: 'Comptes', ads: 'Annonces', online: 'En ligne' },
  ar: { home: 'الرئيسية', settings: 'الإعدادات', accounts: 'الحسابات', ads: 'الإعلانات', online: 'متصلون' },
  en: { home: 'Home', settings: 'Settings', accounts: 'Accounts', ads: 'Ads', online: 'Online' },
}

interface Tab {
  /** The platform's documentation uses these keys in the ids of the elements. */
  key: string
  icon: IconName
  label: keyof typeof labels.fr
  screen: ScreenName
}

const tabs: Tab[] = [
  { key: 'Onlineuser', icon: 'activity', label: 'online', screen: 'HomeAplication_directeur_general_p4' },
  { key: 'Advertisinguser', icon: 'megaphone', label: 'ads', screen: 'HomeAplication_directeur_general_p3' },
  { key: 'Home2', icon: 'home', label: 'home', screen: 'HomeAplication_directeur_general_p1' },
  { key: 'ListUserCompte', icon: 'users', label: 'accounts', screen: 'HomeAplication_directeur_general_p2' },
  { key: 'Gistion2', icon: 'settings', label: 'settings', screen: 'Gistion' },
]

let activeKey = 'Home2'

const markActiveTab = (key: string): void => {
  activeKey = key
  redrawScreen()
}

const openTab = ({ key, screen }: Tab) => {
  markActiveTab(key)
  openScreen(screen, { target: 'content', delayMs: pressEffectMs })
}

export const directorMenu = () => html`
  <nav id="pagemenu_admin" class="shell_menu">
    ${tabs.map(tab => {
      const isActive = tab.key === activeKey
      const buttonClass = isActive ? 'svgMenuACTIVE' : 'svgMenu'
      const iconClass = isActive ? 'grid_MenuXACTIVE' : 'grid_MenuX'
      return html`
        <button type="button" id="btn_goto_${tab.key}" class=${buttonClass} aria-current=${isActive ? 'page' : nothing} @click=${() => openTab(tab)}>
          <span id="grid_MenuX_${tab.key}" class=${iconClass}>${icon(tab.icon)}</span> ${localized(labels)[tab.label]}
        </button>`
    })}
  </nav>`

// Exported under the name that the platform's documentation uses.
export { markActiveTab as inactive_menu2 }
