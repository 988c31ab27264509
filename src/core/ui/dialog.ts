// Opens dialogs over the whole screen: messages, advertisements and enlarged photos.
import { findContentFrame } from '../navigation'
import { dismissDialog } from './dismissDialog'
import { findHeading, moveFocus } from './focus'

/** Returns the element that has the focus in the whole app, even if it is inside a frame. */
const findFocusedElement = (page = window.parent.document): Element | null => {
  const frameDocument = (page.activeElement as HTMLIFrameElement | null)?.contentDocument
  return frameDocument ? findFocusedElement(frameDocument) : page.activeElement
}

/**
 * True for an element on a screen that is still open. False for the body, because the browser reports the body as
 * focused when no element is.
 */
const isOnOpenScreen = (element: Element | null): element is HTMLElement =>
  Boolean(element?.isConnected && element.ownerDocument.defaultView && !element.matches('body'))

const findHeadingOfScreen = () => {
  // The shell displays screens in a frame.
  const { body } = findContentFrame()?.contentDocument ?? window.parent.document
  // A screen that is still loading has no body yet.
  return body && findHeading(body)
}

/**
 * Moves the focus back to the element that had it before the dialog opened, or to the heading of the screen if that
 * element is gone.
 */
const restoreFocus = (previousElement: Element | null) => {
  // Another element may have the focus already, for example in a second dialog that has opened in the meantime.
  if (isOnOpenScreen(findFocusedElement())) return
  const target = isOnOpenScreen(previousElement) ? previousElement : findHeadingOfScreen()
  if (target) moveFocus(target)
}

/** Opens a modal dialog. When it closes, it is removed, and the focus returns to where it was. */
export const openDialog = (dialog: HTMLDialogElement, page = document): void => {
  const previousElement = findFocusedElement()
  dialog.addEventListener('close', () => {
    dialog.remove()
    restoreFocus(previousElement)
  })
  dialog.addEventListener('keydown', event => {
    if (event.key !== 'Escape') return
    // At the second press, browsers would close even a dialog that has to stay open. `dismissDialog` doesn't.
    event.preventDefault()
    // Escape is also the back key in browsers. Without this, it would close the screen, too.
    event.stopPropagation()
    dismissDialog(dialog)
  })
  page.body.append(dialog)
  dialog.showModal()
}
