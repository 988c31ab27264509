/** Closes a dialog, as the back key does. A dialog can prevent this in its `cancel` event. */
export const dismissDialog = (dialog: HTMLDialogElement) => {
  const mayClose = dialog.dispatchEvent(new Event('cancel', { cancelable: true }))
  if (mayClose) dialog.close()
}
