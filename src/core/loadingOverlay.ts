// Shows the loading overlay until a screen is ready, and then the content of the screen.
import { currentAccount } from './account/currentAccount'
import { persistent } from './storage/stores'
import { userStorage } from './storage/userStorage'
import { focusHeading } from './ui/focus'
import { announce } from './ui/screenReaders'
import { uiText } from './ui/texts/uiTexts'
import { text } from './wire/codec'

const elementById = (id: string) => document.getElementById(id) as HTMLElement

/** Shows the app's logo in the loading overlay. Patients see the logo of their practice instead, if it has one. */
export const initLoadingOverlay = (): void => {
  const hasEnteredAccount = persistent.accountSummary !== ''
  if (!hasEnteredAccount) return
  const isPatient = currentAccount().kind === 'patientdentiste'
  const practiceLogo = isPatient ? text.read(userStorage.practiceLogo) : ''
  const logo = new Image()
  logo.src = practiceLogo || '/img/Logo-ajax.svg'
  logo.alt = ''
  logo.className = practiceLogo ? 'loading_clinic' : 'loading_logo'
  elementById('divpageAjaxLoding').replaceChildren(logo)
}

export const setLoadingOverlayVisible = (isVisible: boolean): void => {
  const overlay = elementById('Bodychargepage')
  overlay.hidden = !isVisible
  if (!isVisible) return
  overlay.setAttribute('aria-label', uiText('busy'))
  announce(uiText('busy'), () => !overlay.hidden)
}

/** While the page is hidden, the loading overlay takes its place. */
export const setPageVisible = (isVisible: boolean): void => {
  const page = elementById('AllPage')
  setLoadingOverlayVisible(!isVisible)
  page.hidden = !isVisible
  if (isVisible) focusHeading(page)
}

/** How a new screen appears. */
export const revealMode = { atOnce: 'a', animated: 'b' } as const
type RevealMode = (typeof revealMode)[keyof typeof revealMode]

/** Shows the page of a new screen. Until the page's pictures have loaded, also shows a spinner. */
export const revealScreen = (mode: RevealMode): void => {
  const page = elementById('AllPage')
  // `index.html` already contains the class for the animation.
  if (mode === revealMode.atOnce) page.classList.remove('AllPage_animation')
  page.hidden = false
  focusHeading(page)
  if (document.readyState === 'complete') return
  const spinner = elementById('IDajaxpage')
  spinner.hidden = false
  window.addEventListener('load', () => {
    spinner.hidden = true
  })
}

// Exported under the names that the platform's documentation uses.
export { initLoadingOverlay as fonction_pageAjaxLoding, revealScreen as DocumentReadyStateCompleteAllPage }
