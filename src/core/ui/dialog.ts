// What lies over the whole screen: messages, advertisements, large photos.
import { contentFrame } from '../navigation'
import { dismissDialog } from './dismissDialog'
import { findHeading, moveFocus } from './focus'

/** What has the keys, in whatever frame of the app. */
const focused = ({ activeElement } = window.parent.document): Element | null => {
  const frame = (activeElement as HTMLIFrameElement | null)?.contentDocument
  return frame ? focused(frame) : activeElement
}

/** Leads back to where a person was before something lay over the app, or to what stands there by now. */
const giveBack = (before: Element | null) => {
  const isNowhere = (element: Element | null) => !element?.ownerDocument.defaultView || element.matches('body')
  if (!isNowhere(focused())) return
  const page = contentFrame()?.contentDocument ?? window.parent.document
  // A screen that is just arriving has nothing yet.
  const next = before?.isConnected && !isNowhere(before) ? before : page.body && findHeading(page.body)
  if (next) moveFocus(next as HTMLElement)
}

/** Opens a dialog. It has the focus until it closes, and nothing below it can be reached. */
export const openDialog = (dialog: HTMLDialogElement, page = document) => {
  const before = focused()
  dialog.addEventListener('close', () => {
    dialog.remove()
    giveBack(before)
  })
  dialog.addEventListener('keydown', event => {
    if (event.key !== 'Escape') return
    // Escape is the back key here, and closes no more than this. The browser would ask a dialog only once.
    event.preventDefault()
    event.stopPropagation()
    dismissDialog(dialog)
  })
  page.body.append(dialog)
  dialog.showModal()
}
