// Opens dialogs over the whole screen: messages, advertisements and enlarged photos.
import { findContentFrame } from '../navigation'
import { dismissDialog } from './dismissDialog'
import { findHeading, moveFocusTo } from './focus'

/** Returns the focused element of the whole app, even if it is inside a frame. */
const findFocusedElement = (page = window.parent.document): Element | null => {
  const frameDocument = (page.activeElement as HTMLIFrameElement | null)?.contentDocument
  return frameDocument ? findFocusedElement(frameDocument) : page.activeElement
}

/**
 * Whether an element is on a screen that is still open. False for the body, which browsers report as the focused
 * element when nothing has the focus.
 */
const isOnOpenScreen = (element: Element | null): element is HTMLElement =>
  Boolean(element?.isConnected && element.ownerDocument.defaultView && !element.matches('body'))

const findHeadingOfScreen = () => {
  // The shell displays screens in a frame. Screens outside the shell fill the window.
  const { body } = findContentFrame()?.contentDocument ?? window.parent.document
  // A screen that is still loading has no body yet.
  return body && findHeading(body)
}

/**
 * Returns the focus to the element that had it before the dialog opened, or to the heading of the screen if that
 * element is gone.
 */
const restoreFocus = (previousElement: Element | null) => {
  // Do nothing if another element already has the focus, for example in a second dialog.
  if (isOnOpenScreen(findFocusedElement())) return
  const target = isOnOpenScreen(previousElement) ? previousElement : findHeadingOfScreen()
  if (target) moveFocusTo(target)
}

/** Closes a dialog when the user presses Escape, unless the dialog has to stay open. */
const closeWithEscape = (event: KeyboardEvent, dialog: HTMLDialogElement) => {
  if (event.key !== 'Escape') return
  // Browsers close any dialog when the user presses Escape twice, even if it has to stay open.
  event.preventDefault()
  // In browsers, Escape is also the app's back key, so it would close the screen, too.
  event.stopPropagation()
  dismissDialog(dialog)
}

/**
 * Opens a modal dialog over a document, by default the current one. When the dialog closes, it is removed, and the
 * focus returns to where it was.
 */
export const openDialog = (dialog: HTMLDialogElement, documentToCover = document): void => {
  const previousElement = findFocusedElement()
  dialog.addEventListener('close', () => {
    dialog.remove()
    restoreFocus(previousElement)
  })
  // Escape only closes the dialog, not the screen behind it.
  dialog.addEventListener('keydown', event => closeWithEscape(event, dialog))
  documentToCover.body.append(dialog)
  dialog.showModal()
}
