// The privacy policy for the user's country.
import { html } from 'lit-html'
import { currentCountry } from '../core/account/currentAccount'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { card, markNumbersAsLtr } from '../core/ui'
import { fetchPrivacyPolicyRequest } from '../core/wire/settings'
import { defineSettingsScreen, settingsHeader } from './settingsScreen'

let policy = ''

export default defineSettingsScreen({
  isHiddenUntilLoaded: true,
  load: async () => {
    const getValues = () => ({ country: currentCountry().country, language: persistent.language })
    const response = await sendRequest(fetchPrivacyPolicyRequest, getValues)
    policy = response.content
  },
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.privacyPolicy])}
    ${card(html`<p class="policy" dir="auto">${markNumbersAsLtr(policy)}</p>`)}`,
})
