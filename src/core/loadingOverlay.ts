// What the user sees while a screen loads, and how the page appears afterwards.
import { currentAccount } from './account'
import { persistent } from './storage/stores'
import { focusHeading } from './ui/focus'
import { announce } from './ui/liveRegion'
import { uiText } from './ui/uiTexts'
import { textOrVide } from './wire/codec'

const elementById = (id: string) => document.getElementById(id) as HTMLElement

/**
 * Puts the app's logo into the loading overlay, or for patients the logo of their practice. `textOrVide` returns '' if
 * the practice has no logo, which is stored as "vide". Does nothing if the user hasn't entered an account yet.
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

/** Shows the loading overlay, which screen readers announce, or hides it. */
export const setLoadingOverlayVisible = (isVisible: boolean): void => {
  const overlay = elementById('Bodychargepage')
  overlay.hidden = !isVisible
  if (!isVisible) return
  overlay.ariaLabel = uiText('busy')
  announce(uiText('busy'), { isStillTrue: () => !overlay.hidden })
}

/** Shows the page of the screen, or the loading overlay in its place while a request is running. */
export const setPageVisible = (isVisible: boolean): void => {
  const page = elementById('AllPage')
  setLoadingOverlayVisible(!isVisible)
  page.hidden = !isVisible
  if (isVisible) focusHeading(page)
}

/** How a new screen appears. The page has the class of the animation from the start: see `index.html`. */
export const revealMode = { atOnce: 'a', animated: 'b' } as const
type RevealMode = (typeof revealMode)[keyof typeof revealMode]

/**
 * Shows the page of a new screen, which is hidden until then. Also shows a spinner until the pictures of the page have
 * loaded.
 */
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
