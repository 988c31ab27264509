// Shows the loading overlay, and then the page of the screen.
import { currentAccount } from './account'
import { persistent } from './storage/stores'
import { focusHeading } from './ui/focus'
import { announce } from './ui/liveRegion'
import { uiText } from './ui/uiTexts'
import { textOrVide } from './wire/codec'

const elementById = (id: string) => document.getElementById(id) as HTMLElement

/**
 * Shows the app's logo in the loading overlay, or the logo of the practice for its patients. `textOrVide` returns '' if
 * the practice has no logo, which is stored as "vide". Does nothing before the user has entered an account.
 */
const initLoadingOverlay = (): void => {
  const hasEnteredAccount = persistent.accountSummary !== ''
  if (!hasEnteredAccount) return
  const isPatient = currentAccount().kind === 'patientdentiste'
  const practiceLogo = isPatient ? textOrVide.read(persistent.practiceLogo) : ''
  const logo = new Image()
  logo.src = practiceLogo || '/img/Logo-ajax.svg'
  logo.alt = ''
  logo.className = practiceLogo ? 'loading_clinic' : 'loading_logo'
  elementById('divpageAjaxLoding').replaceChildren(logo)
}

/** Shows or hides the loading overlay. Screen readers announce it when it appears. */
export const setLoadingOverlayVisible = (isVisible: boolean): void => {
  const overlay = elementById('Bodychargepage')
  overlay.hidden = !isVisible
  if (!isVisible) return
  overlay.ariaLabel = uiText('busy')
  announce(uiText('busy'), { isStillTrue: () => !overlay.hidden })
}

/** Shows the screen's page, or the loading overlay in its place. */
export const setPageVisible = (isVisible: boolean): void => {
  const page = elementById('AllPage')
  setLoadingOverlayVisible(!isVisible)
  page.hidden = !isVisible
  if (isVisible) focusHeading(page)
}

/** How a new screen appears. The page has the class of the animation from the start: see `index.html`. */
export const revealMode = { atOnce: 'a', animated: 'b' } as const
type RevealMode = (typeof revealMode)[keyof typeof revealMode]

/** Shows the page of a new screen, which is hidden at first, and a spinner until the page's pictures have loaded. */
const revealScreen = (mode: RevealMode): void => {
  const page = elementById('AllPage')
  if (mode === revealMode.atOnce) page.classList.remove('AllPage_animation')
  page.hidden = false
  focusHeading(page)
  const hasLoadedPictures = document.readyState === 'complete'
  if (hasLoadedPictures) return
  const spinner = elementById('IDajaxpage')
  spinner.hidden = false
  window.addEventListener('load', () => {
    spinner.hidden = true
  })
}

// The platform's documents call these functions by the names after `as`.
export { initLoadingOverlay as fonction_pageAjaxLoding, revealScreen as DocumentReadyStateCompleteAllPage }
