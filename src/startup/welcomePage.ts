// The first page of the installation, on which the user continues as a guest or with an account.
import { html, type TemplateResult } from 'lit-html'
import { appName } from '../core/constants'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { guestMode } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { card, pageHeader, row, tapHandlerWithPressEffect } from '../core/ui'
import { guestRecord } from '../core/wire/install'
import type { InstallChoices } from './installChoices'
import { continueInstallation, countryName } from './installPlace'

export const welcomeHeader = (subtitle?: string): TemplateResult => html`
  <div class="welcome">
    <span class="welcome_logo"><img src="img/logo2.png" alt="" width="160" height="160"></span>
    <strong>${appName}</strong>
  </div>
  ${pageHeader(Lang_txt_G[txtG.languageAndCountry], { subtitle })}`

let isContinuingAsGuest = false

const continueAsGuest = (choices: InstallChoices) => {
  isContinuingAsGuest = true
  // Sign the last user out, so that the guest doesn't use the app in their name.
  persistent.userId = ''
  const { guest, countries, defaultCountryRecord } = choices
  const { pin, country, city, district } = guest.account
  // Don't store the PIN, because the phone only needs to know whether it exists.
  persistent.guestAccount = guestRecord.write({ ...guest, account: { ...guest.account, pin: pin && 'y' } })
  persistent.guestMode = guestMode.on
  // The list of countries may be empty, so look at the default country, too.
  const records = [...countries.map(({ record }) => record), defaultCountryRecord]
  const countryRecord = records.find(record => countryName(record) === country) ?? country
  continueInstallation(choices, { countryRecord, city, district }, 300)
}

export const guestAndAccountCards = (choices: InstallChoices, openForm: () => void): TemplateResult[] => [
  card(
    row({
      leading: 'eye',
      tone: 'orange',
      title: Lang_txt_G[txtG.guest],
      text: Lang_txt_G[txtG.logInAsGuest],
      onTap: tapHandlerWithPressEffect(() => continueAsGuest(choices)),
    }),
    { id: 'divafiche__slect_guest' },
  ),
  card(
    row({
      leading: 'user',
      title: Lang_txt_G[txtG.yourAccount],
      text: Lang_txt_G[txtG.logInOrCreateAccount],
      onTap: tapHandlerWithPressEffect(() => {
        if (!isContinuingAsGuest) openForm()
      }),
    }),
    { id: 'divafiche__slect_compte' },
  ),
]
