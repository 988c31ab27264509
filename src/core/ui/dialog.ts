// What lies over the whole screen: messages, advertisements, large photos.

/** What the back key does to a dialog: it closes, unless the dialog has reasons to stay. */
export const dismiss = (dialog: HTMLDialogElement) => {
  if (dialog.dispatchEvent(new Event('cancel', { cancelable: true }))) dialog.close()
}

/** Opens a dialog. It has the focus until it closes, and nothing below it can be reached. */
export const openDialog = (dialog: HTMLDialogElement, page = document) => {
  dialog.addEventListener('close', () => dialog.remove())
  dialog.addEventListener('keydown', event => {
    if (event.key !== 'Escape') return
    // Escape is the back key here, and closes no more than this. The browser would ask a dialog only once.
    event.preventDefault()
    event.stopPropagation()
    dismiss(dialog)
  })
  page.body.append(dialog)
  dialog.showModal()
}
