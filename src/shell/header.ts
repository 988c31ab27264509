// The strip on top of the shell: the account with its menu, and the connection by which the servers announce things.
import { html, nothing } from 'lit-html'
import './shell.css'
import { accountKindLabel, accountScreen, currentAccount, isGuest, openAccountScreen } from '../core/account'
import { openWithReturn } from '../core/back'
import { Site } from '../core/constants'
import { localized } from '../core/langjs'
import { contentFrame, openScreen, reloadScreen } from '../core/navigation'
import { defineScreen, draw } from '../core/screen'
import { currentAccountScreens } from '../core/startScreens'
import { persistent, session } from '../core/storage/stores'
import { avatar, type IconName, icon, iconButton, showPressedThen } from '../core/ui'
import { textOrVide } from '../core/wire/codec'

const words = {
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

const word = (name: keyof typeof words.fr) => localized(words)[name]

const inContent = { target: 'content', delayMs: 400 } as const
const goHome = () => openScreen(currentAccountScreens().startScreen, inContent)
const goToSettings = () => openWithReturn('Gistion', inContent)

const generalMenu = () => {
  const { name, kind, icon: entered } = currentAccount()
  // A new picture is here before the next sign-in brings it, and so is the one that a new account wears.
  const uploaded = textOrVide.read(persistent.accountIcon) || textOrVide.read(entered)
  const picture = uploaded || (kind && `photo/typeboutique/${encodeURIComponent(kind)}.webp`)
  return html`
    <nav id="pagemenu_tous" class="shell_menu">
      <button type="button" id="btn_gotoHomeframe" class="shell_account" @click=${showPressedThen(goHome)}>
        <span class="unseen">${word('home')},</span>
        <span class="shell_home">${avatar(name, picture)} ${icon('home', 14)}</span>
        <span class="shell_name"><small class="clamped">${accountKindLabel(kind)}</small><strong class="clamped">${name}</strong></span>
      </button>
      <span id="txt_1"></span>
      ${iconButton('help', word('guide'), () => openWithReturn('Gistion_page_Guide', inContent), { id: 'btn_gotoGuide' })}
      ${iconButton('settings', word('settings'), goToSettings, { id: 'btn_gotoGistion' })}
    </nav>`
}

const directorEntries: Record<string, { icon: IconName; name: keyof typeof words.fr; open: () => unknown }> = {
  Onlineuser: { icon: 'activity', name: 'online', open: () => openAccountScreen(accountScreen.onlineUsers, 400) },
  Advertisinguser: { icon: 'megaphone', name: 'ads', open: () => openAccountScreen(accountScreen.ads, 400) },
  Home2: { icon: 'home', name: 'home', open: goHome },
  ListUserCompte: { icon: 'users', name: 'accounts', open: () => openAccountScreen(accountScreen.accounts, 400) },
  Gistion2: { icon: 'settings', name: 'settings', open: goToSettings },
}

const entryOf = (screen: string) => {
  if (screen.startsWith('Gistion')) return 'Gistion2'
  const part = /_directeur_general_(p\d)/.exec(screen)?.[1] ?? ''
  const { accounts, ads, onlineUsers } = accountScreen
  return { [accounts]: 'ListUserCompte', [ads]: 'Advertisinguser', [onlineUsers]: 'Onlineuser' }[part] ?? 'Home2'
}

let active = entryOf(session.contentScreen)

const inactive_menu2 = (key: string) => {
  active = key
  draw()
}

/** However the director came to the screen below. */
const followContent = () => {
  const frame = contentFrame()
  frame?.addEventListener('load', () => inactive_menu2(entryOf(frame.contentWindow?.location.search.slice(1) ?? '')))
}

const directorMenu = () => html`
  <nav id="pagemenu_admin" class="shell_menu">
    ${Object.entries(directorEntries).map(([key, { icon: picture, name, open }]) => {
      const mark = key === active ? 'ACTIVE' : ''
      const tap = () => {
        inactive_menu2(key)
        open()
      }
      return html`
        <button type="button" id="btn_goto_${key}" class="svgMenu${mark}" aria-current=${mark ? 'page' : nothing} @click=${tap}>
          <span id="grid_MenuX_${key}" class="grid_MenuX${mark}">${icon(picture)}</span> ${word(name)}
        </button>`
    })}
  </nav>`

/** The header takes the room that its words need, however large a person has them. */
const makeRoom = () => {
  const parts = [...document.querySelectorAll<HTMLElement>('.shell_menu > *')]
  const height = Math.max(64, ...parts.map(({ offsetHeight }) => offsetHeight + 10))
  window.parent.document.documentElement.style.setProperty('--header', `${height}px`)
}

/** The product's web site counts who uses the app, and takes the values as they are stored. */
const countVisit = () => {
  const { kind, name } = currentAccount()
  const person = `${persistent.city}_${kind}_${name}@${persistent.userName}`
  const frame = document.createElement('iframe')
  frame.hidden = true
  frame.src = `${Site}statistics.html?${isGuest() ? 'GUEST' : person}`
  document.body.append(frame)
}

export default defineScreen({
  window: 'header',
  textTables: 'none',
  view: () => {
    const infix = session.screenInfix
    if (infix === '' || infix === 'p0') return nothing
    return infix === '_directeur_general_' ? directorMenu() : generalMenu()
  },
  onFirstRender: () => {
    if (!session.screenInfix) reloadScreen(500)
    followContent()
    new ResizeObserver(makeRoom).observe(document.querySelector('.shell_menu > *') ?? document.body)
    // The person's screen comes first.
    setTimeout(() => {
      countVisit()
      if (persistent.realTimeSettings.split('<_>')[0] === 'y') {
        void import('./realTime').then(({ connect }) => connect())
      }
    }, 300)
  },
})
