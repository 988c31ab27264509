// The page on which the user continues as a guest or with an account.
import { html, type TemplateResult } from 'lit-html'
import { appName } from '../core/constants'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { card, pageHeader, row, tapHandlerWithPressEffect } from '../core/ui'

export const welcomeHeader = (subtitle?: string): TemplateResult => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${appName}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry], { subtitle })}`

export const guestAndAccountCards = (continueAsGuest: () => void, openForm: () => void): TemplateResult[] => [
  card(
    row({
      leading: 'eye',
      tone: 'orange',
      title: Lang_txt_G[txtG.guest],
      text: Lang_txt_G[txtG.logInAsGuest],
      onTap: tapHandlerWithPressEffect(continueAsGuest),
    }),
    { id: 'divafiche__slect_guest' },
  ),
  card(
    row({
      leading: 'user',
      title: Lang_txt_G[txtG.yourAccount],
      text: Lang_txt_G[txtG.logInOrCreateAccount],
      onTap: tapHandlerWithPressEffect(openForm),
    }),
    { id: 'divafiche__slect_compte' },
  ),
]
