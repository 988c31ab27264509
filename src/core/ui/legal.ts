// The two pages that a person accepts, and what the app says about the data that it takes.
import { html } from 'lit-html'
import './legal.css'
import { GOTO_PrivacyPolicy, GOTO_TermsService } from '../constants'
import { Lang_txt_G } from '../langjs'
import * as txtG from '../langjs/txtG'
import { persistent } from '../storage/stores'
import { checkbox } from './form'
import { card } from './layout'

const page = (id: string, label: unknown, address: string) =>
  html`<a id=${id} href=${address} target="_blank" rel="noopener">${label}</a>`

const privacyPolicy = () => page('txt_pp', Lang_txt_G[txtG.privacyPolicyLink], GOTO_PrivacyPolicy)
const generalTerms = () => page('txt_cg', Lang_txt_G[txtG.generalTerms], GOTO_TermsService)

/** Summaries and legal texts run as their language does. */
export const directionClass = () => (persistent.language === 'ar' ? 'direction_rtl' : '')

/** Why the app asks for something, with the pages to read. */
export const dataNotice = (text: unknown) => html`
  <div id="divtxt_ppcg" class="data_notice ${directionClass()}">
    <p id="txt_rz">${text}</p>
    <p>${privacyPolicy()} &amp; ${generalTerms()}</p>
  </div>`

const accepted = { pp: false, cg: false }

/** True once both pages are accepted. */
export const hasConsented = () => accepted.pp && accepted.cg

/** The two boxes to tick. */
export const consentCheckboxes = (onChange: () => void) => {
  const box = (id: keyof typeof accepted, link: unknown) =>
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
    <div id="divtxt_ppcg" class="consent ${directionClass()}">
      <p id="txt_ppcg">${Lang_txt_G[txtG.readAndAccept]}</p>
      ${card([box('pp', privacyPolicy()), box('cg', generalTerms())])}
    </div>`
}
