// Opens dialogs over the whole screen: messages, advertisements and enlarged photos.
import { dismissDialog } from '../back'

const closeWithEscape = (event: KeyboardEvent, dialog: HTMLDialogElement) => {
  if (event.key !== 'Escape') return
  // Browsers close any dialog when the user presses Escape twice, even if it has to stay open.
  event.preventDefault()
  // In browsers, Escape is also the app's back key, so it would close the screen, too.
  event.stopPropagation()
  dismissDialog(dialog)
}

/** When the dialog closes, it is removed. The browser moves the focus back to where it was. */
export const openDialog = (dialog: HTMLDialogElement): void => {
  dialog.addEventListener('close', () => dialog.remove())
  dialog.addEventListener('keydown', event => closeWithEscape(event, dialog))
  document.body.append(dialog)
  dialog.showModal()
}
