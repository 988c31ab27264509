// What a person sees while a screen gets ready.
import { currentAccount } from './account'
import { persistent } from './storage/stores'
import { beginReading } from './ui/focus'
import { announce } from './ui/liveRegion'
import { uiText } from './ui/uiTexts'
import { textOrVide } from './wire/codec'

const element = (id: string) => document.getElementById(id) as HTMLElement

/** Puts the logo into the loading overlay: the clinic's own inside a patient's space. */
export const fonction_pageAjaxLoding = () => {
  if (!persistent.accountSummary) return
  const clinic = textOrVide.read(persistent.practiceLogo)
  const hasLogo = currentAccount().kind === 'patientdentiste' && clinic !== ''
  const logo = new Image()
  logo.src = hasLogo ? clinic : '/img/Logo-ajax.svg'
  logo.alt = ''
  logo.className = hasLogo ? 'loading_clinic' : 'loading_logo'
  element('divpageAjaxLoding').replaceChildren(logo)
}

export const showLoadingOverlay = (shown: boolean) => {
  const overlay = element('Bodychargepage')
  overlay.hidden = !shown
  if (!shown) return
  overlay.ariaLabel = uiText('busy')
  announce(uiText('busy'), () => !overlay.hidden)
}

/** Shows the screen's body again after a request that took its place, or the overlay while one runs. */
export const showPage = (shown: boolean) => {
  showLoadingOverlay(!shown)
  element('AllPage').hidden = !shown
  if (shown) beginReading(element('AllPage'))
}

/** Shows the screen's body: "a" in its place, "b" sliding in. The spinner stays until the last picture is there. */
export const DocumentReadyStateCompleteAllPage = (mode: 'a' | 'b') => {
  const body = element('AllPage')
  if (mode === 'a') body.classList.remove('AllPage_animation')
  body.hidden = false
  beginReading(body)
  if (document.readyState === 'complete') return
  const spinner = element('IDajaxpage')
  spinner.hidden = false
  window.addEventListener('load', () => {
    spinner.hidden = true
  })
}
