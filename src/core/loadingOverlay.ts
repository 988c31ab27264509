// What the user sees while a screen loads, and how the page appears afterwards.
import { currentAccount } from './account'
import { persistent } from './storage/stores'
import { focusHeading } from './ui/focus'
import { announce } from './ui/liveRegion'
import { uiText } from './ui/uiTexts'
import { textOrVide } from './wire/codec'

const elementById = (id: string) => document.getElementById(id) as HTMLElement

/** Puts a logo into the loading overlay. Patients see that of their practice, if it has one. */
export const fonction_pageAjaxLoding = () => {
  if (!persistent.accountSummary) return
  const practiceLogo = textOrVide.read(persistent.practiceLogo)
  const showsPracticeLogo = currentAccount().kind === 'patientdentiste' && practiceLogo !== ''
  const logo = new Image()
  logo.src = showsPracticeLogo ? practiceLogo : '/img/Logo-ajax.svg'
  logo.alt = ''
  logo.className = showsPracticeLogo ? 'loading_clinic' : 'loading_logo'
  elementById('divpageAjaxLoding').replaceChildren(logo)
}

export const setLoadingOverlayVisible = (isVisible: boolean) => {
  const overlay = elementById('Bodychargepage')
  overlay.hidden = !isVisible
  if (!isVisible) return
  overlay.ariaLabel = uiText('busy')
  announce(uiText('busy'), { isStillTrue: () => !overlay.hidden })
}

/** Replaces the page by the loading overlay during a request, or shows it again afterwards. */
export const setPageVisible = (isVisible: boolean) => {
  const page = elementById('AllPage')
  setLoadingOverlayVisible(!isVisible)
  page.hidden = !isVisible
  if (isVisible) focusHeading(page)
}

/** Shows the page of a new screen: immediately ("a"), or with an animation ("b"). A spinner shows until images load. */
export const DocumentReadyStateCompleteAllPage = (mode: 'a' | 'b') => {
  const page = elementById('AllPage')
  if (mode === 'a') page.classList.remove('AllPage_animation')
  page.hidden = false
  focusHeading(page)
  if (document.readyState === 'complete') return
  const spinner = elementById('IDajaxpage')
  spinner.hidden = false
  window.addEventListener('load', () => {
    spinner.hidden = true
  })
}
