// Opens dialogs over the whole screen: messages, advertisements and enlarged photos.
import { contentFrame } from '../navigation'
import { dismissDialog } from './dismissDialog'
import { findHeading, moveFocus } from './focus'

/** Returns the element that has the focus in the app's window. It can be inside a frame. */
const findFocusedElement = (page = window.parent.document): Element | null => {
  const frameDocument = (page.activeElement as HTMLIFrameElement | null)?.contentDocument
  return frameDocument ? findFocusedElement(frameDocument) : page.activeElement
}

/** False for the body, which has the focus if no other element has it, and for elements of a screen that has closed. */
const isOnOpenScreen = (element: Element | null): element is Element =>
  Boolean(element?.ownerDocument.defaultView) && !element?.matches('body')

/** Returns the focus to the element that had it before the dialog opened, or to the heading if that element is gone. */
const restoreFocus = (previousElement: Element | null) => {
  if (isOnOpenScreen(findFocusedElement())) return
  if (isOnOpenScreen(previousElement) && previousElement.isConnected) return moveFocus(previousElement as HTMLElement)
  const page = contentFrame()?.contentDocument ?? window.parent.document
  // A screen that is still loading has no body yet.
  const heading = page.body && findHeading(page.body)
  if (heading) moveFocus(heading)
}

/** Opens a modal dialog, and removes it when it closes. */
export const openDialog = (dialog: HTMLDialogElement, page = document) => {
  const previousElement = findFocusedElement()
  dialog.addEventListener('close', () => {
    dialog.remove()
    restoreFocus(previousElement)
  })
  dialog.addEventListener('keydown', event => {
    if (event.key !== 'Escape') return
    // In browsers, Escape is the back key. Here, it closes only this dialog. Without `preventDefault`, the browser would
    // close it at the second press, even if the dialog has to stay open.
    event.preventDefault()
    event.stopPropagation()
    dismissDialog(dialog)
  })
  page.body.append(dialog)
  dialog.showModal()
}
