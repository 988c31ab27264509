// Provides the links to the privacy policy and the general terms, and the checkboxes with which users accept them.
import { html, type TemplateResult } from 'lit-html'
import './legal.css'
import { GOTO_PrivacyPolicy, GOTO_TermsService } from '../constants'
import { Lang_txt_G } from '../langjs'
import * as txtG from '../langjs/txtG'
import { persistent } from '../storage/stores'
import { checkbox } from './form'
import { card } from './layout'

const documentLink = (id: string, label: string, address: string) =>
  html`<a id=${id} href=${address} target="_blank" rel="noopener">${label}</a>`

const privacyPolicyLink = () => documentLink('txt_pp', Lang_txt_G[txtG.privacyPolicyLink], GOTO_PrivacyPolicy)
const generalTermsLink = () => documentLink('txt_cg', Lang_txt_G[txtG.generalTerms], GOTO_TermsService)

/**
 * Returns the CSS class that displays a text from right to left if the app's language is Arabic. Only summaries and
 * legal texts need it, because the rest of a screen is arranged in the same way in all languages.
 */
export const textDirectionClass = (): string => (persistent.language === 'ar' ? 'direction_rtl' : '')

/** Returns a text that explains why the app asks for personal data, with links to the legal documents. */
export const privacyNotice = (text: unknown): TemplateResult => html`
  <div id="divtxt_ppcg" class="data_notice ${textDirectionClass()}">
    <p id="txt_rz">${text}</p>
    <p>${privacyPolicyLink()} &amp; ${generalTermsLink()}</p>
  </div>`

/** Which documents the user has accepted: the privacy policy (`pp`) and the general terms (`cg`). */
const accepted = { pp: false, cg: false }

export const hasAcceptedTerms = (): boolean => accepted.pp && accepted.cg

/**
 * Returns the two checkboxes with which the user accepts the privacy policy (`pp`) and the general terms (`cg`). Calls
 * `onChange` after each tap.
 */
export const consentCheckboxes = (onChange: () => void): TemplateResult => {
  const documentCheckbox = (id: keyof typeof accepted, link: unknown) =>
    checkbox({
      id,
      label: html`${Lang_txt_G[txtG.acceptDocument]}${link}`,
      checked: accepted[id],
      onChange: checked => {
        // Once both checkboxes are ticked, `hasAcceptedTerms` returns true.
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
