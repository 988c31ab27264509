// Opens dialogs over the whole screen: messages, advertisements and enlarged photos.
import { findContentFrame } from '../navigation'
import { dismissDialog } from './dismissDialog'
import { findHeading, moveFocus } from './focus'

/** Returns the element that has the focus in the whole app, even if it is inside a frame. */
const findFocusedElement = (page = window.parent.document): Element | null => {
  const frameDocument = (page.activeElement as HTMLIFrameElement | null)?.contentDocument
  return frameDocument ? findFocusedElement(frameDocument) : page.activeElement
}

/** False for the body, which has the focus if no other element has it, and for elements of a screen that has closed. */
const isOnOpenScreen = (element: Element | null): element is Element =>
  Boolean(element?.ownerDocument.defaultView) && !element?.matches('body')

/**
 * Moves the focus back to the element that had it before the dialog opened. If that element is gone, moves it to the
 * heading.
 */
const restoreFocus = (previousElement: Element | null) => {
  // Don't take the focus away from another element, for example in a second dialog that has opened in the meantime.
  if (isOnOpenScreen(findFocusedElement())) return
  const isStillThere = isOnOpenScreen(previousElement) && previousElement.isConnected
  if (isStillThere) return moveFocus(previousElement as HTMLElement)
  const page = findContentFrame()?.contentDocument ?? window.parent.document
  // A screen that is still loading has no body yet.
  const heading = page.body && findHeading(page.body)
  if (heading) moveFocus(heading)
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
    // Browsers close a dialog at the second press, even if it has to stay open.
    event.preventDefault()
    // Escape is also the back key in browsers. Close only this dialog, not the screen.
    event.stopPropagation()
    dismissDialog(dialog)
  })
  page.body.append(dialog)
  dialog.showModal()
}
