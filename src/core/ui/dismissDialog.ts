/** What the back key does to a dialog: it closes, unless the dialog has reasons to stay. */
export const dismissDialog = (dialog: HTMLDialogElement) => {
  if (dialog.dispatchEvent(new Event('cancel', { cancelable: true }))) dialog.close()
}
