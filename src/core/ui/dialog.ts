// Opens dialogs over the whole screen: messages, advertisements and enlarged photos.
import { dismissDialog } from '../back'
import { findContentFrame } from '../shell'
import { findHeading, moveFocusTo } from './focus'

/** Also finds elements inside frames. */
const findFocusedElement = (page = window.parent.document): Element | null => {
  const frameDocument = (page.activeElement as HTMLIFrameElement | null)?.contentDocument
  return frameDocument ? findFocusedElement(frameDocument) : page.activeElement
}

/** False for the body, which browsers report as the focused element when nothing has the focus. */
const isOnOpenScreen = (element: Element | null): element is HTMLElement =>
  Boolean(element?.isConnected && element.ownerDocument.defaultView && !element.matches('body'))

const findHeadingOfScreen = () => {
  // The shell displays screens in a frame. Screens outside the shell fill the window.
  const { body } = findContentFrame()?.contentDocument ?? window.parent.document
  // A screen that is still loading has no body yet.
  return body && findHeading(body)
}

const restoreFocus = (previousElement: Element | null) => {
  // Do nothing if another element already has the focus, for example in a second dialog.
  if (isOnOpenScreen(findFocusedElement())) return
  const target = isOnOpenScreen(previousElement) ? previousElement : findHeadingOfScreen()
  if (target) moveFocusTo(target)
}

const closeWithEscape = (event: KeyboardEvent, dialog: HTMLDialogElement) => {
  if (event.key !== 'Escape') return
  // Browsers close any dialog when the user presses Escape twice, even if it has to stay open.
  event.preventDefault()
  // In browsers, Escape is also the app's back key, so it would close the screen, too.
  event.stopPropagation()
  dismissDialog(dialog)
}

/** When the dialog closes, it is removed, and the focus returns to where it was. */
export const openDialog = (dialog: HTMLDialogElement): void => {
  const previousElement = findFocusedElement()
  dialog.addEventListener('close', () => {
    dialog.remove()
    restoreFocus(previousElement)
  })
  dialog.addEventListener('keydown', event => closeWithEscape(event, dialog))
  document.body.append(dialog)
  dialog.showModal()
}
