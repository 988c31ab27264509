// The links to the privacy policy and the general terms, and the checkboxes with which users accept them.
import { html, type TemplateResult } from 'lit-html'
import './legal.css'
import { GOTO_PrivacyPolicy, GOTO_TermsService } from '../constants'
import { Lang_txt_G } from '../langjs'
import * as txtG from '../langjs/txtG'
import { persistent } from '../storage/stores'
import { checkbox } from './checkboxesAndSwitches'
import { card } from './layout'

const documentLink = (id: string, label: string, address: string) =>
  html`<a id=${id} href=${address} target="_blank" rel="noopener">${label}</a>`

const privacyPolicyLink = () => documentLink('txt_pp', Lang_txt_G[txtG.privacyPolicyLink], GOTO_PrivacyPolicy)
const generalTermsLink = () => documentLink('txt_cg', Lang_txt_G[txtG.generalTerms], GOTO_TermsService)

/** Only for summaries and legal texts, because the rest of a screen is arranged in the same way in all languages. */
export const textDirectionClass = (): string => (persistent.language === 'ar' ? 'direction_rtl' : '')

/** `text` explains why the app asks for personal data. */
export const privacyNotice = (text: unknown): TemplateResult => html`
  <div id="divtxt_ppcg" class="data_notice ${textDirectionClass()}">
    <p id="txt_rz">${text}</p>
    <p>${privacyPolicyLink()} &amp; ${generalTermsLink()}</p>
  </div>`

/** The privacy policy (`pp`) and the general terms (`cg`). */
const accepted = { pp: false, cg: false }

export const hasAcceptedTerms = (): boolean => accepted.pp && accepted.cg

export const consentCheckboxes = (onChange: () => void): TemplateResult => {
  const documentCheckbox = (id: keyof typeof accepted, link: unknown) =>
    checkbox({
      id,
      label: html`${Lang_txt_G[txtG.acceptDocument]}${link}`,
      checked: accepted[id],
      onChange: checked => {
        accepted[id] = checked
        onChange()
      },
    })
  return html`
    <div id="divtxt_ppcg" class="consent ${textDirectionClass()}">
      <p id="txt_ppcg">${Lang_txt_G[txtG.readAndAccept]}</p>
      ${card([documentCheckbox('pp', privacyPolicyLink()), documentCheckbox('cg', generalTermsLink())])}
    </div>`
}
