// The header's menu, with the account, the guide and the settings.
import { html } from 'lit-html'
import { currentAccountScreenNames } from '../core/account/accountScreens'
import { accountKindLabel, currentAccount } from '../core/account/currentAccount'
import { localized } from '../core/langjs'
import { openScreen, pressEffectMs } from '../core/navigation'
import { persistent } from '../core/storage/stores'
import { avatar, icon, iconButton, tapHandlerWithPressEffect } from '../core/ui'

const labels = {
  fr: { home: 'Accueil', guide: 'Guide', settings: 'Paramètres' },
  ar: { home: 'الرئيسية', guide: 'الدليل', settings: 'الإعدادات' },
  en: { home: 'Home', guide: 'Guide', settings: 'Settings' },
}

const inContent = { target: 'content', delayMs: pressEffectMs } as const
const openStartScreen = () => openScreen(currentAccountScreenNames().startScreen, inContent)
const openGuide = () => openScreen('Gistion_page_Guide', inContent)
const openSettings = () => openScreen('Gistion', inContent)

/** Prefers the latest picture, because the user may have changed it since signing in. */
const accountPicture = () => {
  const { kind, icon: pictureAtSignIn } = currentAccount()
  return persistent.accountIcon || pictureAtSignIn || (kind && `photo/typeboutique/${encodeURIComponent(kind)}.webp`)
}

/** The platform's documentation gives the menu a title without text. It widens the gap between the account and the buttons. */
const emptyTitle = html`<span id="txt_1"></span>`

export const accountMenu = () => {
  const { name, kind } = currentAccount()
  const { home, guide, settings } = localized(labels)
  return html`
    <nav id="pagemenu_tous" class="shell_menu">
      <button type="button" id="btn_gotoHomeframe" class="shell_account" @click=${tapHandlerWithPressEffect(openStartScreen)}>
        <span class="unseen">${home},</span>
        <span class="shell_home">${avatar(accountPicture())} ${icon('home', 14)}</span>
        <span class="shell_name"><small class="clamped">${accountKindLabel(kind)}</small><strong class="clamped">${name}</strong></span>
      </button>
      ${emptyTitle}
      ${iconButton('help', guide, openGuide, { id: 'btn_gotoGuide' })}
      ${iconButton('settings', settings, openSettings, { id: 'btn_gotoGistion' })}
    </nav>`
}
